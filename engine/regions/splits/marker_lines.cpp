/*
 * Tells single-group lines that are bullets or dashes by the size and shape of the group's box,
 * marks the group and fills in an x-height where the line has none.
 */
#include "engine/regions/splits/marker_lines.h"

#include <algorithm>

#include "engine/blocking/block_records.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD regntidy_marker_dash_max_height{5.0};  // pixels
DOUBLE_THRESHOLD regntidy_marker_dash_min_aspect{3.0};
INT_THRESHOLD regntidy_marker_default_xheight{9};

bool looks_like_marker(const I2BOX& box, int resolution) {
  const int width = box.width(), height = box.height();
  if (std::max(width, height) >= resolution / 5) return false;
  // At a resolution of 300 both sides must be under 60 pixels. A box of 13 by 4 is just compact
  // enough, as 3.25 * 4 = 13; one of 20 by 4 passes only as a dash, being low and over three times
  // as wide as high.
  const bool is_compact = width <= 3.25 * height && height <= 1.31 * width;
  return is_compact || (height <= regntidy_marker_dash_max_height && width > height * regntidy_marker_dash_min_aspect);
}

void set_x_height(DLIST<TEXT_SIZE>& sizes, float& copy, int x_height) {
  copy = static_cast<float>(x_height);
  if (sizes.front()) sizes.front()->x_height = x_height;
}

}  // namespace

bool marker_line(POLY_REGN& region, TEXT_LINE& line, int resolution) {
  BK_LINE& figures = *bk_line_of(line);
  if (figures.members.size() != 1 || !looks_like_marker(figures.members.front()->box, resolution)) return false;
  figures.members.front()->flags.set(GroupFlag::marker);
  if (line_size(figures).x_height == 0) {
    set_x_height(figures.line_sizes, line.x_height, regntidy_marker_default_xheight);
    BK_REGN& blocking = blocking_of(region);
    // The region takes the default height only when this group is its sole member; otherwise other
    // text has a say in its size.
    if (blocking.member_count == 1) set_x_height(blocking.sizes, region.x_height, regntidy_marker_default_xheight);
  }
  return true;
}

}  // namespace tevk
