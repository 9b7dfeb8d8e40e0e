/*
 * Writes surviving candidates to the page as frames. A region brings its own border width, marks
 * and colour, while a box drawn by lines gets a fixed border and a white fill. Frames with a
 * border look for page lines along their sides, take over the colours of these and mark them as
 * frame sides. A borderless region that covers the page becomes page colour instead of a frame,
 * unless the original image is there.
 */
#include "engine/zones/frames/host_frames.h"

#include <array>
#include <cstdlib>

#include "engine/lines/page/line_course.h"
#include "engine/model/outlines/node_colour.h"
#include "engine/model/regions/region.h"
#include "engine/zones/reading_image.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// Marks of frames.
constexpr uint32_t kProtectedFrame = 0x80;
// Contains the bit of `kProtectedFrame`, so a framed region carries both bits whether it is
// protected or not.
constexpr uint32_t kFramedOutline = 0x81;

// `distance` starts as the limit of the search and has to be set before the first offer; -1 means
// that no line came closer.
struct NearestLine {
  int line = -1;
  int distance;
};

/// Takes the line when its middle or its edge lies nearer to the side than any before.
void offer_line(NearestLine& nearest, int line, int middle, int edge, int side) {
  // With a side at 100, a line with its middle at 104 and its near edge at 101 counts as 1 away.
  // On equal distance the earlier line stays.
  for (const int distance : {std::abs(middle - side), std::abs(edge - side)}) {
    if (distance < nearest.distance) nearest = {line, distance};
  }
}

/// The sides of the frame take the colours of the lines that run along them.
void assign_frame_side_lines(CPage& page, CELL_INFO& frame) {
  const CImage* image = page.GetImage(kBilevelImage);
  if (!image) return;
  const I2BOX box = to_box(frame.rect);
  const int dx = image->x_resolution(), dy = image->y_resolution();
  std::array<NearestLine, 4> nearest;
  nearest[kLeft].distance = nearest[kRight].distance = dx / 30;
  nearest[kTop].distance = nearest[kBottom].distance = dy / 30;
  for (int i = 0; i < page.LineCount(); ++i) {
    const RLINE& line = page.Line(i);
    if (line.style == PageLineStyle::FrameEdge) continue;
    const Axis axis = line.is_horizontal() ? Axis::horizontal : Axis::vertical;
    const LineCourse course = course_of(line, axis);
    // A marked frame allows its lines more slack at the ends: at 300 dpi 37 pixels instead of 30.
    // The flags therefore have to be set before this function is called.
    const int end_tolerance = (axis == Axis::horizontal ? dx : dy) / (frame.flags ? 8 : 10);
    if (std::abs(course.from - low_side(box, axis)) >= end_tolerance ||
        std::abs(course.to - high_side(box, axis)) >= end_tolerance) {
      continue;
    }
    const Axis across = cross_axis(axis);
    const int middle = course.side_from, half = line.width / 2;
    const bool is_horizontal = axis == Axis::horizontal;
    // Each line is offered to both sides of its direction, with its outer edge for each: the lower
    // coordinate for top or left, the higher for bottom or right.
    offer_line(nearest[is_horizontal ? kTop : kLeft], i, middle, middle - half, low_side(box, across));
    offer_line(nearest[is_horizontal ? kBottom : kRight], i, middle, middle + half, high_side(box, across));
  }
  for (int side = kLeft; side <= kBottom; ++side) {
    frame.side_colours[side] = kUndefinedColour;
    if (nearest[side].line < 0) continue;
    // A copy is changed and then written back. It is read anew for each side, because one line may
    // be nearest to two sides of a thin frame and has to gather the flags of both.
    RLINE line = page.Line(nearest[side].line);
    frame.side_colours[side] = line.colour;
    line.flags.set(PageLineFlag::FrameSide);
    if (side == kLeft || side == kRight) line.flags.set(PageLineFlag::Vertical);
    // Left thus has Vertical, right has both flags, top neither and bottom FarSide alone.
    if (side == kRight || side == kBottom) line.flags.set(PageLineFlag::FarSide);
    page.SetLine(nearest[side].line, line);
  }
}

uint32_t frame_marks(const POLY_REGN& region) {
  return (region.test_flags(RegionFlag::protected_zone) ? kProtectedFrame : 0) |
         (region.test_flag(NodeFlag::framed) ? kFramedOutline : 0);
}

}  // namespace

void insert_host_frame(FrameStep& step, POLY_REGN& region, const FRAME_CHECK& check) {
  const CImage* image = reading_image(step.page);
  if (!image || check.is_dropped()) return;
  const bool is_box = region.region_type == BOX_REGN;
  const bool has_original = step.page.GetImage(kOriginalImage) != nullptr;
  const bool is_coloured = step.retain_colours && (step.palette || has_original) &&
                           (is_box || region.region_type == CONT_REGN) && region.get_color() < kNoColour;
  // `stands_for_parent` is asked again because a child later in the list may have protected this
  // region after its own candidate was made.
  if ((!is_box && !is_coloured) || stands_for_parent(region)) return;
  const bool is_inverse = is_box && step.retain_colours && region.test_flags(RegionFlag::inverse);
  const uint32_t border = is_box ? region.frame_width : 0;
  const Colour fill = palette_colour(step.palette, region.get_color());

  if (border == 0 && !has_original && covers_page(check.rect, *image)) {
    if (is_coloured) step.offer_page_colour(fill);
    // Black for an inverse box is a last resort: a page colour that is already defined stays.
    if (is_inverse && !is_defined(step.page_colour)) step.page_colour = kBlack;
    return;
  }
  if (check.rect.is_empty()) return;

  CELL_INFO frame;
  frame.rect = check.rect;
  frame.flags = frame_marks(region);
  // A kept colour goes before the inverse mark, and white is what remains.
  frame.colour = is_coloured ? fill : is_inverse ? kBlack : kWhite;
  if (border > 0) {
    frame.side_styles.fill(SideStyle::Single);
    frame.side_widths.fill(static_cast<uint8_t>(border));
    // Needs the rectangle and the flags from above, and has to run before the frame is appended,
    // as it fills in the side colours.
    assign_frame_side_lines(step.page, frame);
  }
  step.page.AppendFrame(frame);
}

void insert_line_frame(CPage& page, const FRAME_CHECK& check) {
  constexpr uint8_t kBorder = 3;  // pixels
  // A frame can have shrunk to nothing without being dropped.
  if (check.is_dropped() || check.rect.is_empty()) return;
  CELL_INFO frame;
  frame.rect = check.rect;
  frame.colour = kWhite;
  frame.side_styles.fill(SideStyle::Single);
  frame.side_widths.fill(kBorder);
  assign_frame_side_lines(page, frame);
  page.AppendFrame(frame);
}

}  // namespace tevk
