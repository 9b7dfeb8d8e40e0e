/*
 * Makes whole rule lines of the pieces in one flat list, changing that list in place. Horizontal
 * and vertical lines share the same code: a line is read as a course with a start and an end along
 * its axis and a side across it, changed, and written back. The two joining steps take the lines
 * of one direction out, work on them in order of their side and append the result, so horizontal
 * lines end up before vertical ones. The later steps move line ends and add the edges of boxes and
 * frames.
 */
#include "engine/pdf/parse/rule_joining.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "engine/lines/page/line_course.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

constexpr std::array kAxes = {Axis::horizontal, Axis::vertical};

bool runs_along(const RLINE& line, Axis axis) {
  return axis == Axis::horizontal ? line.is_horizontal() : line.is_vertical();
}

/// Those that run along the axis, ordered across it.
std::vector<RLINE> take_lines(std::vector<RLINE>& lines, Axis axis) {
  std::vector<RLINE> taken;
  std::ranges::copy_if(lines, std::back_inserter(taken), [axis](const RLINE& line) { return runs_along(line, axis); });
  // Taken out of the source as well, so that the caller can append the joined lines without
  // doubling them. Lines of neither direction stay where they are.
  std::erase_if(lines, [axis](const RLINE& line) { return runs_along(line, axis); });
  // The joining below relies on this order to stop early and to get distances that are not
  // negative.
  std::ranges::stable_sort(taken, {}, [axis](const RLINE& line) { return course_of(line, axis).side_from; });
  return taken;
}

void join_along(std::vector<RLINE>& lines, Axis axis, int resolution) {
  // At 300 dpi pieces may lie 5 pixels beside each other, and the gap must be below 15.
  const int most_beside = resolution / 60, most_gap = resolution / 20;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    for (std::size_t k = i + 1; k < lines.size();) {
      LineCourse line = course_of(lines[i], axis);
      const LineCourse other = course_of(lines[k], axis);
      // All that follow lie at least as far off, so the search for this line is over.
      if (other.side_from - line.side_from > most_beside) break;
      // The larger value is the true gap, whichever piece comes first. For pieces from 100 to 200
      // and from 210 to 300 it is max(10, -200) = 10, and they become one from 100 to 300. Pieces
      // that overlap give a negative gap and are not joined; those that just touch are.
      const int gap = std::max(other.from - line.to, line.from - other.to);
      if (gap < 0 || gap >= most_gap) {
        ++k;
        continue;
      }
      line.from = std::min(line.from, other.from);
      line.to = std::max(line.to, other.to);
      // Only the ends change, not the side, so the list stays in order.
      set_course(lines[i], axis, line);
      lines.erase(lines.begin() + static_cast<std::ptrdiff_t>(k));
      k = i + 1;  // the longer line may reach those that were passed
    }
  }
}

/// The double line that two lines make; nothing when they don't.
std::optional<RLINE> double_line(const RLINE& a, const RLINE& b, Axis axis) {
  constexpr int kMostApart = 20;  // pixels
  // Thin lines must lie closer together: a width of 3 allows 12 pixels, and from a width of 5 on
  // the limit is 20. The same reach holds for the distance between the lines and for the
  // difference at either end.
  const int reach = std::min(4 * a.width, kMostApart);
  const LineCourse first = course_of(a, axis), second = course_of(b, axis);
  // Not negative as long as `b` follows `a` in the order of `take_lines`.
  const int apart = second.side_from - first.side_from;
  if (apart > reach || std::abs(first.from - second.from) > reach || std::abs(first.to - second.to) > reach) return {};
  RLINE both = a;
  const int side = (first.side_from + second.side_from) / 2;
  set_course(both, axis, {std::min(first.from, second.from), side, std::max(first.to, second.to), side});
  // Lines at sides 100 and 108 with widths 2 and 4 make one at side 104 with a width of 8 + 3 =
  // 11. Colour and whatever else is not set here come from the first line.
  both.width = static_cast<uint16_t>(apart + (a.width + b.width) / 2);
  both.style = PageLineStyle::Double;
  return both;
}

std::vector<RLINE> joined_pairs(const std::vector<RLINE>& lines, Axis axis) {
  std::vector<RLINE> result;
  std::vector<bool> is_joined(lines.size());
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (is_joined[i]) continue;
    // Only simple lines pair up; those with another style go into the result as they are.
    for (std::size_t k = i + 1; k < lines.size() && lines[i].style == PageLineStyle::Simple; ++k) {
      if (is_joined[k] || lines[k].style != PageLineStyle::Simple) continue;
      const std::optional<RLINE> both = double_line(lines[i], lines[k], axis);
      if (!both) continue;
      result.push_back(*both);
      is_joined[i] = is_joined[k] = true;
    }
    if (!is_joined[i]) result.push_back(lines[i]);
  }
  // A pair lies midway between its lines, which can put it behind a line that was added later, so
  // the order is made anew.
  std::ranges::stable_sort(result, {}, [axis](const RLINE& line) { return course_of(line, axis).side_from; });
  return result;
}

/// Moves each end of a line to the first line across it that it nearly reaches.
void snap_to_lines(LineCourse& line, const RLINE& record, Axis axis, const std::vector<RLINE>& lines) {
  bool is_from_snapped = false, is_to_snapped = false;
  for (const RLINE& other : lines) {
    // Lines of another colour don't stop this one. As only lines across it count, the line never
    // meets itself here.
    if (!runs_along(other, cross_axis(axis)) || other.colour != record.colour) continue;
    const LineCourse across = course_of(other, cross_axis(axis));
    // The crossing line must reach this one, give or take this one's width.
    if (across.from > line.side_from + record.width || across.to < line.side_from - record.width) continue;
    // A line from 105 on, with a crossing line at 102 that is 5 wide, is 3 away and gets the start
    // 101, one pixel past the crossing. An end that already reaches the crossing gives zero or
    // less and isn't moved back.
    const int before = line.from - across.side_from, behind = across.side_from - line.to;
    if (!is_from_snapped && before > 0 && before < other.width) {
      line.from = across.side_from - 1;
      is_from_snapped = true;
    } else if (!is_to_snapped && behind > 0 && behind < other.width) {
      line.to = across.side_from + 1;
      is_to_snapped = true;
    }
  }
}

bool has_colour(const RLINE& line, int index, const Palette* palette) {
  // Without a palette the low byte of the colour is itself the index; with one, the entry's three
  // bytes are made into a colour first.
  if (!palette) return static_cast<int>(line.colour & 0xFF) == index;
  const uint8_t* const entry = palette->data() + 3 * index;
  return line.colour == make_colour(entry[0], entry[1], entry[2]);
}

/// Lengthens a line over the sides of boxes that begin where it ends.
void go_on_in_boxes(LineCourse& line, const RLINE& record, Axis axis, std::span<POLY_REGN* const> boxes,
                    const Palette* palette) {
  constexpr int kNear = 4;  // pixels
  const int far = kNear + record.width;
  bool is_from_moved = false, is_to_moved = false;
  for (const POLY_REGN* region : boxes) {
    if (!has_colour(record, region->get_color(), palette)) continue;
    const I2BOX& box = region->box;
    const Axis across = cross_axis(axis);
    for (const int side : {low_side(box, across), high_side(box, across)}) {
      // The line must run along one of the two sides of the box, not through its middle.
      if (std::abs(side - line.side_from) > record.width) continue;
      const int before = line.from - high_side(box, axis), behind = low_side(box, axis) - line.to;
      if (!is_from_moved && before >= -kNear && before <= far) {
        // The line now reaches to the far end of the box. Each end moves once at most, so the
        // first box that fits decides.
        line.from = low_side(box, axis);
        is_from_moved = true;
      } else if (!is_to_moved && behind >= -kNear && behind <= far) {
        line.to = high_side(box, axis);
        is_to_moved = true;
      }
    }
  }
}

/// Whether a line covers a whole side of a box.
bool covers_side(const RLINE& line, const I2BOX& box) {
  const Axis axis = line.is_horizontal() ? Axis::horizontal : Axis::vertical, across = cross_axis(axis);
  const LineCourse course = course_of(line, axis);
  // Wider lines get more leeway: one of width 3 may miss by 4 pixels. Both ends and one of the two
  // sides have to fit.
  const auto is_near = [&line](int a, int b) { return std::abs(a - b) <= line.width + 1; };
  return is_near(course.from, low_side(box, axis)) && is_near(course.to, high_side(box, axis)) &&
         (is_near(course.side_from, low_side(box, across)) || is_near(course.side_from, high_side(box, across)));
}

}  // namespace

void join_broken_lines(std::vector<RLINE>& lines, int resolution) {
  for (const Axis axis : kAxes) {
    std::vector<RLINE> taken = take_lines(lines, axis);
    // Pieces are joined only within one direction, after the others were set apart.
    join_along(taken, axis, resolution);
    lines.insert(lines.end(), taken.begin(), taken.end());
  }
}

void join_double_lines(std::vector<RLINE>& lines) {
  for (const Axis axis : kAxes) {
    const std::vector<RLINE> joined = joined_pairs(take_lines(lines, axis), axis);
    lines.insert(lines.end(), joined.begin(), joined.end());
  }
}

void snap_line_ends(std::vector<RLINE>& lines, std::span<POLY_REGN* const> regions, const Palette* palette) {
  constexpr int kColours = 256;
  std::vector<POLY_REGN*> boxes;
  std::ranges::copy_if(regions, std::back_inserter(boxes), [](const POLY_REGN* region) {
    // Boxes with a frame of their own are left out, and so are colours that are no index into 256
    // entries.
    return region->region_type == BOX_REGN && region->frame_width == 0 && region->get_color() < kColours;
  });
  for (RLINE& record : lines) {
    const Axis axis = record.is_horizontal() ? Axis::horizontal : Axis::vertical;
    LineCourse line = course_of(record, axis);
    // Snapping comes first, so boxes are looked for from the ends that it gave. Both steps work on
    // a copy of the course, which is written back once at the end; lines later in the list see the
    // moved ends.
    snap_to_lines(line, record, axis, lines);
    go_on_in_boxes(line, record, axis, boxes, palette);
    set_course(record, axis, line);
  }
}

void add_frame_edges(std::vector<RLINE>& lines, const tagRECT& rect) {
  const auto add = [&lines](int x1, int y1, int x2, int y2, PageLineFlag direction) {
    RLINE& line = lines.emplace_back();
    line.x1 = x1;
    line.y1 = y1;
    line.x2 = x2;
    line.y2 = y2;
    // With this style an edge is not taken for half of a double line, as only simple lines are
    // paired.
    line.style = PageLineStyle::FrameEdge;
    line.flags = direction;
  };
  add(rect.left, rect.top, rect.right, rect.top, PageLineFlag::Horizontal);
  add(rect.left, rect.bottom, rect.right, rect.bottom, PageLineFlag::Horizontal);
  add(rect.left, rect.top, rect.left, rect.bottom, PageLineFlag::Vertical);
  add(rect.right, rect.top, rect.right, rect.bottom, PageLineFlag::Vertical);
}

void add_box_sides(std::vector<RLINE>& lines, std::span<POLY_REGN* const> regions) {
  for (const POLY_REGN* region : regions) {
    if (region->region_type != BOX_REGN) continue;
    // A box with a frame gets no new edges, but lines that already cover one of its sides are
    // still turned into frame edges below.
    if (region->frame_width == 0) add_frame_edges(lines, to_rect(region->box));
    for (RLINE& line : lines) {
      if (covers_side(line, region->box)) line.style = PageLineStyle::FrameEdge;
    }
  }
}

}  // namespace tevk
