/*
 * Sorts out regions too small or too thin to stand alone, measured against the image's resolution.
 * Thin text regions are destroyed and small boxes dissolved. Small graphics either become noise,
 * which stays in the list for a later step to take out, or move into the one text region they lie
 * over. Hints and flags can exempt a region.
 */
#include "engine/regions/region_cleanup.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/blocking/noise/noise_regions.h"
#include "engine/blocking/region_tree.h"
#include "host/base/list_moves.h"
#include "host/image/image.h"

namespace tevk {
namespace {

bool is_thin(const I2BOX& box, int x_resolution, int y_resolution) {
  const int width = box.width(), height = box.height();
  // At a resolution of 300 these are widths under 5 with heights over 10, under 10 with over 60,
  // and under 19 with more than 50 times the width: a strip 15 wide needs a height of 800.
  const bool is_low_strip = width < x_resolution / 60 && height > y_resolution / 30;
  const bool is_strip = width < x_resolution / 30 && height > y_resolution / 5;
  const bool is_long_strip = width < x_resolution * 13 / 200 && width < height / 50;
  return is_low_strip || is_strip || is_long_strip;
}

/// What counts as small, in pixels.
struct SmallSizes {
  int graphic_width;
  int graphic_height;
  int box_width;
  int box_height;
};
SmallSizes small_sizes(const PIXELS& image, CleanupScale scale) {
  const int x = image.x_resolution(), y = image.y_resolution();
  // At a resolution of 300, fine gives 10 by 10 for graphics and 75 by 75 for boxes; normal gives
  // 100 by 90 and 150 by 150.
  if (scale == CleanupScale::fine) return {x / 30, y / 30, x / 4, y / 4};
  return {x / 3, y * 3 / 10, x / 2, y / 2};
}

/// The columns of a flat graphic that others, which touch it above or below, go on in; none when it lies alone.
std::optional<I2BOX> part_between_neighbours(const POLY_REGN& strip, const ISLIST<POLY_REGN>& regions) {
  const I2BOX& box = strip.box;
  // Each starts at the opposite edge, so without a neighbour left isn't below right and there is
  // no part.
  int left = box.right, right = box.left;
  for (const POLY_REGN* region : regions) {
    const I2BOX& other = region->box;
    if (!region->is_graphic() || (other.top != box.bottom && other.bottom != box.top)) continue;
    if (other.h_overlap(box) <= 0) continue;
    left = std::min<int>(left, other.left);
    right = std::max<int>(right, other.right);
  }
  if (left >= right) return std::nullopt;
  // A strip from 100 to 500 with neighbours at 150 to 250 and 300 to 600 gives 150 to 500; the gap
  // between the neighbours stays in.
  return I2BOX(std::max<int>(left, box.left), box.top, std::min<int>(right, box.right), box.bottom);
}

/// Whether the region changed.
bool clean_flat_graphic(POLY_REGN& region, const ISLIST<POLY_REGN>& regions) {
  const std::optional<I2BOX> part = part_between_neighbours(region, regions);
  if (!part) {
    region.region_type = NOISE_REGN;
    return true;
  }
  // Only a region that fills its box is cut, since a box can't hold any other outline.
  const bool is_rectangle = region.area == region.box.width() * region.box.height();
  if (*part != region.box && is_rectangle) region.set_box(*part);
  return false;
}

bool stands_below(const POLY_BASE& node, const POLY_BASE& ancestor) {
  const POLY_BASE* above = node.parent;
  while (above && above != &ancestor) above = above->parent;
  return above != nullptr;
}

/// The only text region that the graphic lies over.
POLY_REGN* text_around(const POLY_REGN& graphic, const ISLIST<POLY_REGN>& text_regions) {
  POLY_REGN* found = nullptr;
  for (POLY_REGN* region : text_regions) {
    if (!region->box.overlaps(graphic.box)) continue;
    if (found) return nullptr;
    found = region;
  }
  // A text region below the graphic can't take it in, as the tree would then run in a circle.
  return found && !stands_below(*found, graphic) ? found : nullptr;
}

/// Whether the lines beside the box leave its columns free between them, as text does that runs round a picture.
bool lines_part_beside(const I2BOX& box, const DLIST<TEXT_LINE>& lines) {
  const TEXT_LINE* previous = nullptr;
  for (const TEXT_LINE* line : lines) {
    if (line->box.bottom < box.top) continue;
    // Relies on the lines standing from top to bottom.
    if (line->box.top > box.bottom) break;
    if (previous && line->box.h_overlap(previous->box) < 0) return true;
    previous = line;
  }
  return false;
}

void raise_top(POLY_REGN& region, int top) {
  const int old_top = region.box.top, rise = old_top - top;
  std::vector<I2COORD> steps;
  // Only edges that touch the old top change. When it goes from 100 to 80, a drop of 50 from there
  // becomes 70 and a climb of 50 up to it becomes 70, so the outline still closes.
  for (const VectorEdge edge : region.edges()) {
    int dy = edge.dy;
    if (dy > 0 && edge.y == old_top) dy += rise;
    if (dy < 0 && edge.end_y() == old_top) dy -= rise;
    steps.emplace_back(edge.dx, dy);
  }
  const I2COORD start(region.start.x, region.start.y == old_top ? top : region.start.y);
  region.set_steps(start, steps);
}

/// Whether the graphic lies in the text, or only a little above it.
bool fits_into(const I2BOX& graphic, const I2BOX& text) {
  if (text.contains(graphic)) return true;
  // A graphic 40 high may stand up to 20 above the text, but not reach out at the sides or the
  // bottom.
  return text.left <= graphic.left && graphic.right <= text.right && graphic.bottom <= text.bottom &&
         text.top - graphic.top <= graphic.height() / 2;
}

/// Of the region and of those around it.
void drop_line_records_in_box(POLY_REGN* region, const I2BOX& box) {
  const auto is_inside = [&box](const CLUMP& line) { return box.contains(line.box); };
  for (; region; region = enclosing_region(*region)) {
    take_matching(region->rule_lines, is_inside, [](const CLUMP* line) { delete line; });
  }
}

/// The text region that takes the graphic in, its outline raised as far as that needs.
POLY_REGN* make_room_for(const POLY_REGN& graphic, const ISLIST<POLY_REGN>& text_regions) {
  POLY_REGN* text = text_around(graphic, text_regions);
  if (!text || lines_part_beside(graphic.box, text->text_lines)) return nullptr;
  if (std::abs(text->box_overlap_area(graphic.box)) < std::abs(graphic.area) / 3) return nullptr;
  if (!fits_into(graphic.box, text->box)) return nullptr;
  // The outline changes only after the tests have passed. Text whose hint is yes takes the graphic
  // in too, but keeps its outline.
  if (!text->box.contains(graphic.box) && text->text_hint() != Hint::yes) {
    raise_top(*text, std::max<int>(0, graphic.box.top));
  }
  return text;
}

}  // namespace

void remove_thin_regions(BlockingPage& page) {
  // Gathered first, so that nothing is destroyed while the list is walked.
  std::vector<POLY_REGN*> thin;
  for (POLY_REGN* region : page.text_regions) {
    if (region->text_hint() == Hint::yes) continue;
    if (is_thin(region->box, page.image.x_resolution(), page.image.y_resolution())) thin.push_back(region);
  }
  destroy_text_regions(page, thin);
}

int cleanup_small_regions(BlockingPage& page, CleanupScale scale) {
  const SmallSizes small = small_sizes(page.image, scale);
  int changed = 0;
  ISLIST_ITERATOR<POLY_REGN> at(page.other_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    const int width = region->box.width(), height = region->box.height();
    const bool stays = region->graphic_hint() == Hint::yes || region->test_flags(RegionFlag::vertical_text);
    if (!stays && region->region_type == BOX_REGN && width < small.box_width && height < small.box_height) {
      // The loop goes on without next(), relying on remove() to leave the iterator on the
      // following region.
      at.remove();
      dissolve_region(page, region);
      ++changed;
      continue;
    }
    if (!stays && region->is_graphic() && !region->test_flags(RegionFlag::boxed)) {
      // Narrow graphics are noise at any height; only wider ones are tested for being flat.
      if (width < small.graphic_width) {
        region->region_type = NOISE_REGN;
      } else if (height < small.graphic_height) {
        changed += clean_flat_graphic(*region, page.other_regions);
      }
    }
    at.next();
  }
  return changed;
}

void absorb_small_graphics(BlockingPage& page) {
  ISLIST_ITERATOR<POLY_REGN> at(page.other_regions);
  at.begin();
  while (POLY_REGN* graphic = *at) {
    const bool is_small =
        graphic->box.width() < page.image.x_resolution() && graphic->box.height() < page.image.y_resolution();
    const bool may_go = is_small && graphic->is_graphic() && graphic->graphic_hint() != Hint::yes &&
                        !graphic->test_flags(RegionFlag::vertical_text);
    POLY_REGN* text = may_go ? make_room_for(*graphic, page.text_regions) : nullptr;
    if (!text) {
      at.next();
      continue;
    }
    at.remove();
    // The graphic leaves its old siblings before it gets a new parent, so that it stands in the
    // tree once.
    siblings_of(page, *graphic).remove(graphic);
    text->add_child(graphic);
    I2BOX around = graphic->box;
    // A copy is widened, so rule lines that reach up to 4 pixels past the graphic go as well,
    // while its own box stays.
    around.outset(4, 4);
    drop_line_records_in_box(text, around);
  }
}

}  // namespace tevk
