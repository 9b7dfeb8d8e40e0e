/*
 * Decides whether a tall, narrow piece is a rule between table columns, going by the lines already
 * known for the page. `is_table_rule_bar` first makes cheap checks of the setting, size and ink,
 * then looks for one vertical page line along the piece and horizontal ones across its top and
 * bottom. Distances are fractions of the resolution, so they hold for different scans.
 */
#include "engine/lines/tables/page_line_bars.h"

#include <cmath>
#include <cstdlib>

#include "engine/model/outlines/outline_node.h"
#include "host/base/host_settings.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr double kMostBoxToInk = 1.7;

/// Where the line passes a row or column.
double x_at(const RLINE& line, int y) {
  return line.y1 == line.y2 ? line.x1
                            : line.x1 + static_cast<double>(line.x2 - line.x1) * (y - line.y1) / (line.y2 - line.y1);
}
double y_at(const RLINE& line, int x) {
  return line.x1 == line.x2 ? line.y1
                            : line.y1 + static_cast<double>(line.y2 - line.y1) * (x - line.x1) / (line.x2 - line.x1);
}

// At a resolution of 300 the line may start 20 pixels aside of the box and stop 20 short of its
// ends, but at the box's middle it must be within 10. The first point is taken as the upper end.
bool runs_through(const RLINE& line, const I2BOX& box, int x_resolution, int y_resolution) {
  const int aside = x_resolution / 15;
  const int beyond = y_resolution / 15;
  if (line.x1 < box.left - aside || line.x1 > box.right + aside) return false;
  if (line.y1 > box.top + beyond || line.y2 < box.bottom - beyond) return false;
  const double x = x_at(line, box.centre().y);
  return x >= box.left - x_resolution / 30 && x <= box.right + x_resolution / 30;
}

// With a margin of 100 the line must go 100 past both sides, or 200 past one and at least to the
// edge of the other.
bool reaches_past(const RLINE& line, const I2BOX& box, int margin) {
  const int left = box.left - line.x1;
  const int right = line.x2 - box.right;
  return (left >= margin && right >= margin) || (left >= 2 * margin && right >= 0) ||
         (left >= 0 && right >= 2 * margin);
}

/// Whether the page has a line along the box, and others across it at both ends.
bool page_lines_frame_bar(const CPage& page, const I2BOX& box, int x_resolution, int y_resolution) {
  bool has_bar = false, has_top = false, has_bottom = false;
  for (int i = 0; i < page.LineCount(); ++i) {
    const RLINE& line = page.Line(i);
    if (line.is_vertical()) {
      has_bar |= runs_through(line, box, x_resolution, y_resolution);
    } else if (line.is_horizontal() && reaches_past(line, box, x_resolution / 3)) {
      const double y = y_at(line, box.centre().x) + line.width / 2;
      // At 300 the line must pass within 25 pixels of an end. The caller lets through boxes at
      // least 75 high, so one line can't be near both ends.
      if (std::abs(y - box.top) < y_resolution / 12) {
        has_top = true;
      } else if (std::abs(y - box.bottom) < y_resolution / 12) {
        has_bottom = true;
      }
    }
  }
  return has_bar && has_top && has_bottom;
}

}  // namespace

bool is_table_rule_bar(const POLY_BASE& piece, const PIXELS& image) {
  if (!(sts_DecompTableFlags & kTablesByPageLines)) return false;
  const I2BOX& box = piece.box;
  const int x_resolution = image.x_resolution();
  const int y_resolution = image.y_resolution();
  // At 300 this keeps pieces up to 25 wide and at least 75 high.
  if (box.width() > x_resolution / 12 || box.height() < y_resolution / 4) return false;
  // Slanted or ragged pieces fill little of their box: one of 10 by 100 needs at least 589 pixels
  // of ink.
  if (box.width() * box.height() > kMostBoxToInk * std::abs(piece.area)) return false;
  const CPage* page = image.get_cpage();
  return page && page_lines_frame_bar(*page, box, x_resolution, y_resolution);
}

}  // namespace tevk
