/*
 * Compares the frames and lines that the user drew with those on the page and appends the ones
 * without a match. Frames match by all four sides, or when frame_covers_rect doesn't find their
 * place free; lines match by direction, distance and overlap.
 */
#include "engine/face/finish/original_frames.h"

#include <cstdlib>

#include "engine/zones/frames/rule_line_zones.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kLineDistance = 5;  // pixels: lines this far apart are two

bool is_same_frame(const tagRECT& a, const tagRECT& b, int tolerance) {
  const auto is_near = [tolerance](int side, int other) { return std::abs(side - other) < tolerance; };
  return is_near(a.left, b.left) && is_near(a.top, b.top) && is_near(a.right, b.right) && is_near(a.bottom, b.bottom);
}

bool has_frame(const CPage& page, const tagRECT& rect) {
  // At 300 dpi this is 10 pixels: a side that is 9 off still matches, one that is 10 off doesn't.
  // The image must exist, which MergeOriginalFrames checks first.
  const int tolerance = page.GetImage(kBilevelImage)->x_resolution() / 30;
  for (int i = 0; i < page.FrameCount(); ++i) {
    if (is_same_frame(page.Frame(i).rect, rect, tolerance)) return true;
  }
  return frame_covers_rect(page, rect) != FrameFit::free;
}

/// A line by its direction: where it starts and ends along it, and where across.
struct Course {
  int from;
  int to;
  int across;
};
Course course_of(const RLINE& line) {
  return line.is_horizontal() ? Course{line.x1, line.x2, line.y1} : Course{line.y1, line.y2, line.x1};
}

bool covers(const RLINE& line, const RLINE& original) {
  if (line.is_horizontal() != original.is_horizontal() || line.is_vertical() != original.is_vertical()) return false;
  const Course a = course_of(line);
  const Course b = course_of(original);
  // Any shared stretch is enough: a line from 100 to 300 matches an original from 250 to 600, but
  // not one that starts at 300.
  return std::abs(a.across - b.across) < kLineDistance && b.from < a.to && a.from < b.to;
}

bool has_line(const CPage& page, const RLINE& original) {
  for (int i = 0; i < page.LineCount(); ++i) {
    if (covers(page.Line(i), original)) return true;
  }
  return false;
}

}  // namespace

void MergeOriginalFrames(CPage& page) {
  if (page.UserZoneCount() == 0 || !page.GetImage(kBilevelImage)) return;
  for (const CELL_INFO& frame : page.UserFrames()) {
    if (!has_frame(page, frame.rect)) page.AppendFrame(frame);
  }
}

void MergeOriginalLines(CPage& page, uint32_t descriptor) {
  if (page.UserZoneCount() == 0 && searched_content(descriptor) != kUserZonesDescriptor) return;
  for (RLINE line : page.UserLines()) {
    if (has_line(page, line)) continue;
    // Changes only the copy; the user's line keeps its style.
    line.style = PageLineStyle::None;
    page.AppendLine(line);
  }
}

}  // namespace tevk
