/*
 * Fits frames and page lines to each other: nested frames are merged, sides with two lines become
 * double, and lines that repeat the sides of frames are taken off the page. It also judges how a
 * new frame would lie to the zones. add_rulelines counts the lines that are on the page when it
 * runs, so it can't see those that the removing functions have already taken. Distances come from
 * the resolution of the reading image, and without that image the functions that measure leave the
 * page as it is.
 */
#include "engine/zones/frames/rule_line_zones.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>
#include <ranges>
#include <vector>

#include "engine/lines/page/line_course.h"
#include "engine/zones/frames/frame_candidates.h"
#include "engine/zones/reading_image.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr float kMergeGap = 0.09375f;  // inches

/// How far a rectangle lies inside another one, from each side; below 0: outside.
std::array<int, 4> distances_inside(const tagRECT& rect, const tagRECT& outer) {
  return {rect.left - outer.left, rect.top - outer.top, outer.right - rect.right, outer.bottom - rect.bottom};
}

/// The frame that two nested ones make. Where the one that the other side belongs to has no line, the gap is the line.
CELL_INFO merged_frame(const CELL_INFO& frame, const CELL_INFO& other, bool is_inside, const std::array<int, 4>& gaps) {
  // The inner frame gives everything but the rectangle, which is the outer one's. A side that
  // becomes double therefore keeps the width and colour of the inner frame.
  CELL_INFO merged = is_inside ? frame : other;
  merged.rect = is_inside ? other.rect : frame.rect;
  for (int side = kLeft; side <= kBottom; ++side) {
    if (other.side_styles[side] != SideStyle::None) {
      merged.side_styles[side] = SideStyle::Double;
      continue;
    }
    const bool has_line = !is_inside && frame.side_styles[side] != SideStyle::None;
    merged.side_styles[side] = SideStyle::Single;
    merged.side_widths[side] = static_cast<uint8_t>(std::abs(gaps[side]));
    // The gap gets the colour of the outer frame's own line where it has one on this side, else
    // that frame's general colour.
    merged.side_colours[side] = has_line ? frame.side_colours[side] : is_inside ? other.colour : frame.colour;
  }
  return merged;
}

void merge_nested_frames(CPage& page, int index, const CImage& image) {
  // The mean resolution serves both directions. At 300 the limit is 28 pixels, so gaps of 1 to 27
  // make two frames nested.
  const int limit = static_cast<int>(static_cast<float>((image.x_resolution() + image.y_resolution()) / 2) * kMergeGap);
  const tagRECT rect = page.Frame(index).rect;
  // Only later frames are compared, since the earlier ones have had their turn with this one.
  // After a deletion the next frame has moved to the same number, so `other` stays.
  for (int other = index + 1; other < page.FrameCount();) {
    const std::array<int, 4> gaps = distances_inside(rect, page.Frame(other).rect);
    // All four gaps must have the same sign and none may be 0, so frames that cross or share an
    // edge aren't merged. They are measured from the rectangle read at the start, even after a
    // merge has changed the frame.
    const bool is_inside = std::ranges::all_of(gaps, [limit](int gap) { return 0 < gap && gap < limit; });
    const bool is_around = std::ranges::all_of(gaps, [limit](int gap) { return -limit < gap && gap < 0; });
    if (!is_inside && !is_around) {
      ++other;
      continue;
    }
    page.SetFrame(index, merged_frame(page.Frame(index), page.Frame(other), is_inside, gaps));
    page.DeleteFrame(other);
  }
}

/// The lines along one side of a frame.
struct SideLines {
  int count = 0;  // a double line counts as two
  std::optional<RLINE> last;
};

/// Whether a line runs along three quarters of the side between two corners, and not past them.
bool runs_along(const RLINE& line, Axis axis, const I2BOX& corners, int side, const CImage& image) {
  // A tenth of an inch in each direction: at 300 dots per inch a line may pass a corner by 29
  // pixels, but not by 30.
  const int dx = image.x_resolution() / 10, dy = image.y_resolution() / 10;
  const int along_tolerance = axis == Axis::horizontal ? dx : dy;
  const int across_tolerance = axis == Axis::horizontal ? dy : dx;
  const LineCourse course = course_of(line, axis);
  const int low = low_side(corners, axis), high = high_side(corners, axis);
  return std::abs(course.side_from - side) < across_tolerance && course.from > low - along_tolerance &&
         course.to < high + along_tolerance &&
         std::min(high, course.to) - std::max(low, course.from) > 3 * (high - low) / 4;
}

void double_frame_sides(CPage& page, int index, const tagRECT& rect, const CImage& image) {
  CELL_INFO frame = page.Frame(index);
  const auto half_width = [&frame](Side side) { return frame.side_widths[side] / 2; };
  // The middle of the border, half a width in from each side. The widths are those of the frame
  // after merging, the rectangle is the one from before.
  const I2BOX corners = to_box({rect.left + half_width(kLeft), rect.top + half_width(kTop),
                                rect.right - half_width(kRight), rect.bottom - half_width(kBottom)});
  std::array<SideLines, 4> sides;
  for (const RLINE& line : page.Lines()) {
    if (line.style == PageLineStyle::FrameEdge) continue;
    const bool is_vertical = line.x2 - line.x1 <= line.y2 - line.y1;
    const Axis axis = is_vertical ? Axis::vertical : Axis::horizontal;
    for (const int step : {-1, 1}) {
      SideLines& side = sides[is_vertical ? (step < 0 ? kLeft : kRight) : (step < 0 ? kTop : kBottom)];
      // A side that has two takes no more, so further lines don't upset the count of exactly two
      // below. A double line that follows a single one still brings it to 3.
      if (side.count >= 2 || !runs_along(line, axis, corners, side_towards(corners, cross_axis(axis), step), image)) {
        continue;
      }
      side.count += line.style == PageLineStyle::Double ? 2 : 1;
      side.last = line;
    }
  }
  int count = 0;
  for (const SideLines& side : sides) count += side.count;
  for (int side = kLeft; side <= kBottom; ++side) {
    // A side becomes double when it has exactly two lines, or when all sides together have more
    // than six. Counts of 2, 2, 2 and 1 make 7 and so double the last side too, while 2, 2, 2 and
    // 0 leave it.
    if (sides[side].count != 2 && count <= 6) continue;
    frame.side_styles[side] = SideStyle::Double;
    // A width that is set stays. There may be no line to copy from when the total alone made the
    // side double.
    if (frame.side_widths[side] != 0 || !sides[side].last) continue;
    frame.side_widths[side] = static_cast<uint8_t>(sides[side].last->width);
    frame.side_colours[side] = sides[side].last->colour;
  }
  page.SetFrame(index, frame);
}

/// Whether a line lies inside the frame, within three thirty-seconds of an inch of the side that it runs along.
bool lies_on_border(const RLINE& line, const tagRECT& frame, const CImage& image) {
  // Strict on all sides: a line that touches the edge of the frame's rectangle or reaches outside
  // it is kept.
  if (line.x1 <= frame.left || line.x2 >= frame.right || line.y1 <= frame.top || line.y2 >= frame.bottom) return false;
  // Whole numbers: 300 dots per inch give 37 - 9 = 28 pixels.
  const auto limit = [](int resolution) { return resolution / 8 - resolution / 32; };
  if (line.x2 - line.x1 > line.y2 - line.y1) {
    return std::min(line.y1 - frame.top, frame.bottom - line.y1) < limit(image.y_resolution());
  }
  return std::min(line.x1 - frame.left, frame.right - line.x1) < limit(image.x_resolution());
}

}  // namespace

void add_rulelines(CPage& page) {
  const CImage* image = reading_image(page);
  if (!image) return;
  // Merging deletes only frames behind i, so i stays right, but the count must be asked for afresh
  // in each round.
  for (int i = 0; i < page.FrameCount(); ++i) {
    // Read before the merge, which may give the frame a larger rectangle. The lines are compared
    // with this one.
    const tagRECT rect = page.Frame(i).rect;
    merge_nested_frames(page, i, *image);
    double_frame_sides(page, i, rect, *image);
  }
}

void remove_line_zones_from_frame_boundaries(CPage& page) {
  const CImage* image = reading_image(page);
  if (!image) return;
  std::vector<RLINE> lines = page.Lines();
  for (int i = 0; i < page.FrameCount(); ++i) {
    std::erase_if(lines, [&](const RLINE& line) { return lies_on_border(line, page.Frame(i).rect, *image); });
  }
  page.SetLines(std::move(lines));
}

void delete_frame_side_lines(CPage& page) {
  std::vector<RLINE> lines = page.Lines();
  // FrameSide or FarSide is enough in any company, while Top and Bottom count only when they are
  // the sole flag.
  std::erase_if(lines, [](const RLINE& line) {
    return line.flags.has_any(Flags(PageLineFlag::FrameSide) | PageLineFlag::FarSide) ||
           line.flags == PageLineFlag::Top || line.flags == PageLineFlag::Bottom;
  });
  page.SetLines(std::move(lines));
}

// A zone is touched when one of its rectangles overlaps, but must then lie inside with its whole
// bounding box; the first one that sticks out decides. A table that is touched together with
// another zone gives `free`, as does a page without a reading image.
FrameFit frame_covers_rect(const CPage& page, const tagRECT& rect) {
  const CImage* image = reading_image(page);
  if (!image) return FrameFit::free;
  std::vector<const CZone*> touching;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (std::ranges::none_of(zone.rects(), [&](const tagRECT& part) { return part.overlaps(rect); })) continue;
    if (!rect.contains(zone.bounding_rect())) return FrameFit::crosses_zone;
    touching.push_back(&zone);
  }
  if (touching.size() != 1 || touching[0]->type != WT_TABLE) return FrameFit::free;
  const tagRECT table = touching[0]->bounding_rect();
  // Asked with 20 first, so that a table for which both calls hold counts as closely framed.
  if (reaches_sides(table, rect, *image, 20)) return FrameFit::frames_table;
  return reaches_sides(table, rect, *image, 3) ? FrameFit::near_table : FrameFit::free;
}

}  // namespace tevk
