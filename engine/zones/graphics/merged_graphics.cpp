/*
 * Joins graphic zones that overlap or stand in one frame, trims thin strips off them, and cuts
 * page lines where they cross graphics. Zones that belong to the user are kept out of the merging
 * and trimming, but lines are cut at them too. Zones and frames are addressed by number, and a
 * deletion shifts the numbers behind it. The loops therefore delete from the back, stay on the
 * same number, or start their search afresh.
 */
#include "engine/zones/graphics/merged_graphics.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/lines/page/line_course.h"
#include "engine/model/regions/rect_area.h"
#include "engine/zones/inner_lines.h"
#include "engine/zones/zone_coordinates.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kLowStrip = 3;  // pixels

/// Graphics that the user didn't mark are the engine's to change.
bool is_changeable_graphic(const CPage& page, const CZone& zone) {
  return zone.type == WT_GRAPHIC && !page.IsFixed(zone);
}

bool have_common_area(const CZone& a, const CZone& b) {
  // Goes rectangle by rectangle, since the bounding boxes of two zones may overlap where the zones
  // themselves don't.
  return std::ranges::any_of(a.rects(), [&b](const tagRECT& rect) { return rect_array_hit(rect, b.rects()); });
}

std::optional<std::pair<int, int>> find_overlapping_graphics(const CPage& page) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!is_changeable_graphic(page, page.OCRZone(i))) continue;
    for (int j = i + 1; j < page.OCRZoneCount(); ++j) {
      if (is_changeable_graphic(page, page.OCRZone(j)) && have_common_area(page.OCRZone(i), page.OCRZone(j))) {
        return std::pair(i, j);
      }
    }
  }
  return std::nullopt;
}

/// How much of a rectangle graphics cover; nothing when other zones reach into it.
std::optional<int64_t> graphic_cover_of_rect(const CPage& page, const tagRECT& rect) {
  int64_t area = 0;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    // The bounding box decides, so a zone of another type prevents the merge even if none of its
    // own rectangles reaches in.
    if (!zone.bounding_rect().overlaps(rect)) continue;
    if (zone.type != WT_GRAPHIC || zone.Zflags.has_any(Flags(ZoneFlag::User) | ZoneFlag::Protected))
      return std::nullopt;
    area += rect_list_overlap_area(zone.rects(), std::span(&rect, 1));
  }
  return area;
}

/// Whether nothing but graphics stands in a rectangle, and enough of them. Those that lie all inside become one.
bool merge_graphics_in(CPage& page, const tagRECT& rect) {
  const std::optional<int64_t> cover = graphic_cover_of_rect(page, rect);
  // A rectangle of 400 by 200 needs more than 80000 / 8 = 10000 pixels of graphics.
  if (!cover || *cover <= rect.area() / 8) return false;
  std::vector<int> inside;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (rect.contains(page.OCRZone(i).bounding_rect())) inside.push_back(i);
  }
  // Graphics that only reach in from outside stay as they are. The answer is still true, so the
  // caller deletes the frame around them.
  if (inside.empty()) return true;
  page.SetOCRZoneLayout(inside[0], std::span(&rect, 1));
  // From the back, so that the numbers still to be deleted stay right. The first zone has taken
  // over the whole rectangle.
  for (size_t i = inside.size() - 1; i > 0; --i) delete_zone_and_letters(page, inside[i]);
  return true;
}

tagRECT inside_of(const CELL_INFO& frame) {
  // Half the border and one pixel more: a width of 5 gives 2 + 1 = 3.
  const auto border = [&frame](Side side) { return frame.side_widths[side] / 2 + 1; };
  return {frame.rect.left + border(kLeft), frame.rect.top + border(kTop), frame.rect.right - border(kRight),
          frame.rect.bottom - border(kBottom)};
}

/// The long pieces that a line keeps beside a rectangle; nothing when they don't meet.
std::optional<std::vector<RLINE>> cut_line(const RLINE& line, const tagRECT& rect, const CImage& image) {
  const Axis axis = line.x2 - line.x1 <= line.y2 - line.y1 ? Axis::vertical : Axis::horizontal;
  const LineCourse course = course_of(line, axis);
  const Axis across = cross_axis(axis);
  const I2BOX box = to_box(rect);
  // Rounded up, so a line of width 5 reaches 3 pixels to either side.
  const int half = (line.width + 1) / 2;
  // One that only grazes the graphics is moved off them later.
  if (course.from >= high_side(box, axis) || course.to <= low_side(box, axis) ||
      course.side_from + half < low_side(box, across) + kGraze ||
      course.side_from - half > high_side(box, across) - kGraze) {
    // Not the same as an empty list, which tells the caller that nothing of the line is left.
    return std::nullopt;
  }

  const int resolution = axis == Axis::horizontal ? image.x_resolution() : image.y_resolution();
  const int min_length = least_rule_length(resolution);
  std::vector<RLINE> pieces;
  for (const auto& [from, to] :
       {std::pair(course.from, int{low_side(box, axis)}), std::pair(int{high_side(box, axis)}, course.to)}) {
    // A line from 0 to 1000 across a rectangle from 300 to 400 leaves 0 to 300 and 400 to 1000.
    // Where it begins or ends inside the rectangle, the piece on that side has a negative length
    // and drops out here.
    if (to - from <= min_length) continue;
    RLINE piece = line;
    // Both ends get side_from, so even a slanted line leaves pieces that run straight along the
    // axis.
    set_course(piece, axis, {from, course.side_from, to, course.side_from});
    pieces.push_back(piece);
  }
  return pieces;
}

}  // namespace

void merge_overlapping_graphic_zones(CPage& page) {
  while (const auto pair = find_overlapping_graphics(page)) {
    const auto [first, second] = *pair;
    // Copied before the deletions: all pieces take their other properties from the first zone.
    CZone merged = page.OCRZone(first);
    TRGV_Shape shape = merged.shape();
    shape.Union(page.OCRZone(second).shape());
    // The second has the higher number and must go first, or the first deletion would shift it.
    delete_zone_and_letters(page, second);
    delete_zone_and_letters(page, first);
    // The union may come apart into several shapes, and each becomes a zone of its own at the end
    // of the list.
    for (const TRGV_Shape& piece : shape.ExtractShapes()) {
      merged.SetRects(piece.GetRectArray());
      page.InsertOCRZone(page.OCRZoneCount(), merged);
    }
  }
}

void trim_graphic_zone_strips(CPage& page) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (!is_changeable_graphic(page, zone)) continue;
    std::vector<tagRECT> rects(zone.rects().begin(), zone.rects().end());
    const size_t count = rects.size();
    // The number left is tested again for the second end, so one rectangle always remains: heights
    // of 2, 40 and 3 leave the 40, and heights of 2 and 3 leave the 2.
    if (rects.size() > 1 && rects.back().height() <= kLowStrip) rects.pop_back();
    if (rects.size() > 1 && rects.front().height() <= kLowStrip) rects.erase(rects.begin());
    if (rects.size() != count) page.SetOCRZoneLayout(i, rects);
  }
}

void merge_framed_graphics(CPage& page) {
  for (int i = 0; i < page.FrameCount();) {
    const tagRECT inside = inside_of(page.Frame(i));
    if (!merge_graphics_in(page, inside)) {
      ++i;
      continue;
    }
    // The next frame takes the number of the deleted one, so i isn't raised. Frames inside go as
    // well, and i moves down for each of them that stood before it.
    page.DeleteFrame(i);
    for (int j = page.FrameCount() - 1; j >= 0; --j) {
      if (!inside.contains(page.Frame(j).rect)) continue;
      page.DeleteFrame(j);
      if (j < i) --i;
    }
  }
  const CImage* image = page.GetImage(kBilevelImage);
  // Without user zones the whole page is treated like the inside of a frame, so its graphics may
  // become a single zone.
  if (image && page.UserZoneCount() == 0) merge_graphics_in(page, {0, 0, image->x_size(), image->y_size()});
}

void cut_lines_at_graphics(CPage& page) {
  const CImage* image = page.GetImage(kBilevelImage);
  if (!image) return;
  std::vector<RLINE> lines = page.Lines();
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).type != WT_GRAPHIC) continue;
    for (const tagRECT& rect : page.OCRZone(i).rects()) {
      std::vector<RLINE> left;
      // What is left after one rectangle goes on to the next, so a line that crosses several
      // graphics is cut at each of them.
      for (const RLINE& line : lines) {
        const auto pieces = cut_line(line, rect, *image);
        if (pieces) {
          left.insert(left.end(), pieces->begin(), pieces->end());
        } else {
          left.push_back(line);
        }
      }
      lines = std::move(left);
    }
  }
  page.SetLines(std::move(lines));
}

}  // namespace tevk
