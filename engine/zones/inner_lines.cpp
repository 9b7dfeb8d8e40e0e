#include "engine/zones/inner_lines.h"

#include <algorithm>
#include <vector>

#include "engine/lines/page/line_course.h"
#include "engine/params/zones.h"
#include "engine/zones/reading_image.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kThickHalf = 10;  // half thickness from which on a line is no side of a frame

/// A stretch of a line, measured along its axis. `side` and `half` tell where its middle lies across and how thick it
/// is.
struct Stretch {
  int from;
  int to;
  int side;
  int half;

  Stretch part(int a, int b) const { return {std::max(from, a), std::min(to, b), side, half}; }
  int length() const { return to - from; }
};

/// Puts the lines of one direction back on the page, without what lies on zones and frames.
class LineCutter {
 public:
  LineCutter(CPage& page, const CImage& image, Axis axis)
      : page_(page),
        axis_(axis),
        is_horizontal_(axis == Axis::horizontal),
        size_across_(is_horizontal_ ? image.y_size() : image.x_size()) {
    const int along = is_horizontal_ ? image.x_resolution() : image.y_resolution();
    const int across = is_horizontal_ ? image.y_resolution() : image.x_resolution();
    min_length_ = least_rule_length(along);
    max_width_ = across / 6;
    const bool is_exact = page.isTextualPdf();
    margin_ = is_exact ? 0 : across / 10;
    frame_tolerance_ = is_exact && is_horizontal_ ? 0 : across / 30;
  }

  void put_back(const RLINE& line) {
    if (line.width > max_width_) return;
    line_ = line;
    const LineCourse course = course_of(line, axis_);
    const Stretch all{course.from, course.to, (course.side_from + course.side_to) / 2, (line.width + 1) / 2};
    if (all.length() < min_length_) {
      cut_at_frames(all, 0);
    } else if (margin_ <= all.side && all.side <= size_across_ - margin_) {
      cut_at_zones(all, 0);
    }
  }

 private:
  bool is_long(const Stretch& stretch) const { return stretch.length() > min_length_; }
  /// The sides of a rectangle: along the line, and across it.
  int low(const tagRECT& r) const { return is_horizontal_ ? r.left : r.top; }
  int high(const tagRECT& r) const { return is_horizontal_ ? r.right : r.bottom; }
  int near(const tagRECT& r) const { return is_horizontal_ ? r.top : r.left; }
  int far(const tagRECT& r) const { return is_horizontal_ ? r.bottom : r.right; }

  bool meets(const Stretch& line, const tagRECT& rect, int tolerance) const {
    return line.side + line.half >= near(rect) - tolerance && line.side - line.half <= far(rect) + tolerance &&
           line.from <= high(rect) && line.to >= low(rect);
  }

  /// Moves a line that only grazes a zone out of it, unless it would leave the page.
  bool nudge_off_zone(Stretch& line, const tagRECT& zone) const {
    int side = line.side;
    if (line.side + line.half < near(zone) + kGraze) side = near(zone) - line.half - 1;
    if (line.side - line.half > far(zone) - kGraze) side = far(zone) + line.half + 1;
    if (side == line.side || side < 0 || side > size_across_) return false;
    line.side = side;
    return true;
  }

  void cut_at_zones(Stretch line, int first) {
    for (int i = first; i < page_.OCRZoneCount(); ++i) {
      const CZone& zone = page_.OCRZone(i);
      const tagRECT box = zone.bounding_rect();
      if (!meets(line, box, 0)) continue;
      if (is_horizontal_ && zone.type != WT_TABLE && nudge_off_zone(line, box)) continue;
      const bool has_parts = zone.rects().size() > 1;
      const auto is_hit = [&](const tagRECT& r) {
        return meets(line, r, 0) && line.from < high(r) && low(r) < line.to;
      };
      const auto part = std::ranges::find_if(zone.rects(), is_hit);
      if (has_parts && part == zone.rects().end()) continue;
      const tagRECT hole = has_parts ? *part : box;
      const int next = has_parts ? i : i + 1;  // other parts of the zone may cut what is left
      for (const Stretch& rest : {line.part(line.from, low(hole)), line.part(high(hole), line.to)}) {
        if (is_long(rest)) cut_at_zones(rest, next);
      }
      return;
    }
    cut_at_frames(line, 0);
  }

  void cut_at_frames(const Stretch& line, int first) {
    int i = first;
    while (i < page_.FrameCount() && !meets(line, page_.Frame(i).rect, frame_tolerance_)) ++i;
    if (i == page_.FrameCount()) {
      if (is_long(line)) append(line);
      return;
    }
    const CELL_INFO& frame = page_.Frame(i);
    const auto half_width = [&frame](Side side) { return (frame.side_widths[side] + 1) / 2; };
    const int low_half = half_width(is_horizontal_ ? kLeft : kTop);
    const int high_half = half_width(is_horizontal_ ? kRight : kBottom);
    const int from = low(frame.rect), to = high(frame.rect);
    const bool is_inside = line.side - line.half >= near(frame.rect) + frame_tolerance_ &&
                           line.side + line.half < far(frame.rect) - frame_tolerance_;
    for (const Stretch& rest : {line.part(line.from, from - low_half), line.part(to + high_half, line.to)}) {
      if (is_long(rest)) cut_at_frames(rest, i + 1);
    }
    if (is_inside) {
      const Stretch middle = line.part(from + low_half, to - high_half);
      if (is_long(middle)) cut_at_frames(middle, i + 1);
    } else if (!is_horizontal_ || line.half < kThickHalf) {
      become_sides(line, i);
    }
  }

  /// The frame draws the line where it has no side yet.
  void become_sides(const Stretch& line, int index) {
    CELL_INFO frame = page_.Frame(index);
    const auto draw = [&](Side side) {
      if (frame.side_widths[side] != 0) return;
      frame.side_styles[side] = SideStyle::Single;
      frame.side_widths[side] = static_cast<uint8_t>(line_.width);
      frame.side_colours[side] = line_.colour;
    };
    if (line.side - line.half < near(frame.rect) + frame_tolerance_) draw(is_horizontal_ ? kTop : kLeft);
    if (line.side + line.half >= far(frame.rect) - frame_tolerance_) draw(is_horizontal_ ? kBottom : kRight);
    page_.SetFrame(index, frame);
  }

  void append(const Stretch& stretch) {
    RLINE line;
    set_course(line, axis_, {stretch.from, stretch.side, stretch.to, stretch.side});
    line.width = line_.width;
    line.style = line_.style;
    line.colour = line_.colour;
    line.kind = PageLineKind::Rule;
    line.flags = is_horizontal_ ? PageLineFlag::Horizontal : PageLineFlag::Vertical;
    page_.AppendLine(line);
  }

  CPage& page_;
  Axis axis_;
  bool is_horizontal_;
  int size_across_;
  int min_length_;
  int max_width_;
  int margin_;
  int frame_tolerance_;
  RLINE line_;  // the one that is put back
};

/// Lines that mean something by themselves. Underlines and leaders belong to their letters, sides of frames to these.
/// Lines around table cells count: tables take what is theirs, and where none was found, nothing else would show them.
bool is_rule(const RLINE& line) {
  constexpr Flags<PageLineFlag> kDirections = Flags(PageLineFlag::Horizontal) | PageLineFlag::Vertical;
  return (line.flags & kDirections) == line.flags && line.style != PageLineStyle::FrameEdge &&
         (line.kind == PageLineKind::Undefined || line.kind == PageLineKind::Frame);
}

}  // namespace

int least_rule_length(int resolution) {
  return static_cast<int>(static_cast<float>(resolution * static_cast<double>(zone_minrulelength)));
}

void remove_inner_lines(CPage& page) {
  const CImage* image = reading_image(page);
  if (!image) return;
  const std::vector<RLINE> lines = page.Lines();
  page.DeleteLines();
  LineCutter horizontal(page, *image, Axis::horizontal);
  LineCutter vertical(page, *image, Axis::vertical);
  for (const RLINE& line : lines) {
    if (is_rule(line)) (line.flags == PageLineFlag::Vertical ? vertical : horizontal).put_back(line);
  }
}

}  // namespace tevk
