/*
 * Sorts out candidates that something else on the page explains better. Tables and pictures inside
 * or across a frame can replace it or make it shrink, a thick line can turn out to be the whole
 * frame, and user zones limit where frames may stay. A frame that goes may leave its colour
 * behind, to a zone without one or, if it covers the page, to the page colour in the shared step.
 * Rectangles and states are changed in place, so each check sees what the one before it left.
 */
#include "engine/zones/frames/frame_checks.h"

#include <algorithm>
#include <cstdlib>

#include "engine/debug/page_view.h"
#include "engine/lines/page/line_course.h"
#include "engine/model/outlines/node_colour.h"
#include "engine/params/pipeline.h"
#include "engine/params/zones.h"
#include "engine/zones/reading_image.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kLineWidthTolerance = 7;  // pixels

void colour_zone(FrameStep& step, int zone, const FRAME_CHECK& check) {
  // A colour that the zone already has is kept, so the first frame to offer one wins. Frames from
  // line boxes have kNoColour and give nothing.
  if (is_defined(step.page.OCRZone(zone).colour) || check.colour >= kNoColour) return;
  step.page.SetOCRZoneColor(zone, palette_colour(step.palette, check.colour));
}

/// A picture lies over the frame's border: only the frame's text can stay framed, if it stands apart.
void leave_graphic(FRAME_CHECK& check, const tagRECT& graphic, const CPage& page) {
  // A drawn frame with text inside keeps its border even where a picture crosses it.
  if (check.is_fixed()) return;
  // The text and this picture share ground, so no smaller frame could hold one without the other.
  if (check.inner.overlaps(graphic)) {
    check.drop();
  } else if (count_crossing_zone_rects(check.inner, page, ZoneKind::table_or_graphic) > 0) {
    check.rect = check.inner;
  } else {
    shrink_frame_to_zones(check, page, ZoneKind::table_or_graphic);
  }
}

/// Whether the frame lies on a picture of at least five times its size.
bool lies_on(const FRAME_CHECK& check, const tagRECT& graphic) {
  const int64_t size = check.rect.area();
  // Whole division: a picture of 499 over a frame of 100 gives 4 and fails, one of 500 passes. The
  // size is tested first to avoid dividing by zero.
  return graphic.contains(check.rect) && size > 0 && graphic.area() / size >= 5;
}

void check_frame(FrameStep& step, FRAME_CHECK& check, const CImage& image) {
  int inside = 0, crossing_tables = 0, inner_zone = -1;
  for (int i = 0; i < step.page.OCRZoneCount(); ++i) {
    const CZone& zone = step.page.OCRZone(i);
    if (zone.type != WT_TABLE && zone.type != WT_GRAPHIC) continue;
    for (const tagRECT& rect : zone.rects()) {
      // `leave_graphic` may have moved the frame's sides for an earlier picture, so later parts
      // are measured against the new rectangle.
      if (!rect.overlaps(check.rect)) continue;
      if (check.rect.contains(rect)) {
        ++inside;
        inner_zone = i;
      } else if (zone.type == WT_TABLE) {
        ++crossing_tables;
      } else {
        // The colour is passed on first, because `leave_graphic` may shrink the frame and
        // `lies_on` depends on its size.
        if (check.inner_count > 0 && lies_on(check, rect)) colour_zone(step, i, check);
        leave_graphic(check, rect, step.page);
      }
    }
  }
  // Counted by parts, not zones: a table of two parts inside the frame does not come in here. A
  // lone picture replaces a frame without text when its bounding box has more than 80 percent of
  // the frame's area; a lone table does so when it comes within a twentieth of an inch of all four
  // sides.
  if (inside == 1) {
    const CZone& zone = step.page.OCRZone(inner_zone);
    const tagRECT box = zone.bounding_rect();
    if (zone.type == WT_GRAPHIC) {
      if (check.inner_count == 0 && box.area() > check.rect.area() * 80 / 100) check.drop();
    } else if (reaches_sides(box, check.rect, image, 20)) {
      colour_zone(step, inner_zone, check);
      check.drop();
    }
  }
  // A single table part across the border takes the frame's place. With two or more, or with
  // anything inside, the frame encloses more than that table and stays.
  if (crossing_tables == 1 && inside == 0) check.drop();
}

/// Whether a line fills a narrow frame, both measured along the axis.
bool is_line(const tagRECT& frame, const RLINE& line, Axis axis, const CImage& image) {
  const Axis across = cross_axis(axis);
  const I2BOX box = to_box(frame);
  const int resolution = axis == Axis::horizontal ? image.x_resolution() : image.y_resolution();
  const LineCourse course = course_of(line, axis);
  // The line's position has to fall within the frame, its ends within a thirtieth of an inch of
  // the frame's (10 pixels at 300 dpi), and its width may differ from the frame's thickness by 6
  // pixels at most.
  return low_side(box, across) <= course.side_from && course.side_from <= high_side(box, across) &&
         std::abs(course.from - low_side(box, axis)) <= resolution / 30 &&
         std::abs(course.to - high_side(box, axis)) <= resolution / 30 &&
         std::abs(extent(box, across) - line.width) < kLineWidthTolerance;
}

/// Whether a user zone is left out of the search, and the frame lies in it but for its own border.
bool is_ignored(const tagRECT& frame, const CZone& user_zone) {
  if (user_zone.type != WT_IGNORE) return false;
  // The border may stick out by one percent of the size, kept between 4 and 8 pixels: 4 for a
  // width of 100, 5 for 500, 8 for 2000.
  const int dx = std::clamp(frame.width() / 100, 4, 8), dy = std::clamp(frame.height() / 100, 4, 8);
  return user_zone.RectInZone({frame.left + dx, frame.top + dy, frame.right - dx, frame.bottom - dy});
}

/// The first user zone that has a say in it decides. None keeps frames on a page that is searched beside them as well.
bool is_wanted(const tagRECT& frame, const CPage& page) {
  const uint32_t descriptor = page.GetPageDescriptor();
  const bool more_is_searched =
      std::max({text_search(descriptor), table_search(descriptor), graphic_search(descriptor)}) > kNotSearched;
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    const CZone& zone = page.UserZone(i);
    if (is_ignored(frame, zone)) return false;
    if (zone.type != WT_IGNORE && !more_is_searched && zone.RectInZone(frame)) return true;
  }
  return false;
}

}  // namespace

void FrameStep::offer_page_colour(Colour colour) {
  // A later offer replaces an earlier one. White passes when `cpparse_debuglikeqk` is set.
  if (colour != kWhite || cpparse_debuglikeqk) page_colour = colour;
}

bool covers_page(const tagRECT& rect, const CImage& image) {
  // At 300 dpi each side has to come closer than 30 pixels to its edge: on a page 2400 wide, right
  // must exceed 2370.
  const int dx = image.x_resolution() / 10, dy = image.y_resolution() / 10;
  return rect.left < dx && rect.top < dy && rect.right > image.x_size() - dx && rect.bottom > image.y_size() - dy;
}

void CheckFrame(FrameStep& step, std::span<FRAME_CHECK> checks) {
  const CImage* image = reading_image(step.page);
  if (!image) return;
  if (zone_Display) show_zones(&step.page, PIXELS(step.page.GetImage(kOcrImage)), "Before CheckFrame");
  for (FRAME_CHECK& check : checks) check_frame(step, check, *image);
}

void drop_line_frames(std::span<FRAME_CHECK> checks, const CPage& page) {
  const CImage* image = page.GetImage(kBilevelImage);
  if (!image) return;
  for (FRAME_CHECK& check : checks) {
    // A small frame can be both narrow and low; then a line of either direction may explain it.
    const bool is_narrow = check.rect.width() < image->x_resolution() / 10;
    const bool is_low = check.rect.height() < image->y_resolution() / 10;
    if (check.is_dropped() || (!is_narrow && !is_low)) continue;
    const auto is_frame = [&](const RLINE& line) {
      return (is_narrow && line.is_vertical() && is_line(check.rect, line, Axis::vertical, *image)) ||
             (is_low && line.is_horizontal() && is_line(check.rect, line, Axis::horizontal, *image));
    };
    if (std::ranges::any_of(page.Lines(), is_frame)) check.drop();
  }
}

void check_frames_against_user_zones(FrameStep& step, std::span<FRAME_CHECK> checks) {
  if (step.page.UserZoneCount() == 0) return;
  const CImage* image = reading_image(step.page);
  if (!image) return;
  for (FRAME_CHECK& check : checks) {
    if (check.is_dropped() || is_wanted(check.rect, step.page)) continue;
    // Before a page-wide frame is dropped here, its colour is saved as page colour, as no later
    // step would see it.
    if (step.retain_colours && step.palette && check.colour < kNoColour && covers_page(check.rect, *image)) {
      step.offer_page_colour(palette_colour(step.palette, check.colour));
    }
    check.drop();
  }
}

}  // namespace tevk
