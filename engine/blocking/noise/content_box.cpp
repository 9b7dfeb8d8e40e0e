/*
 * Grows a box around the page's content until it no longer changes, then turns text and other
 * regions that reach beyond it into noise or graphics. Ignored regions become noise again first,
 * so that they are judged anew. A separate walk through the tree marks unclaimed noise as ignored
 * and lists it among the other regions.
 */
#include "engine/blocking/noise/content_box.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/noise/content_search.h"
#include "engine/blocking/noise/noise_regions.h"
#include "engine/blocking/region_shapes.h"
#include "engine/model/page_options.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

/// What the host ignores was noise once; it is looked at again, unless it is to be kept.
void drop_ignored_regions(ISLIST<POLY_REGN>& regions) {
  ISLIST_ITERATOR<POLY_REGN> at(regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    if (region->region_type == IGNORE_REGN && !region->test_flags(RegionFlag::keep)) {
      region->region_type = NOISE_REGN;
      region->set_graphic_hint(Hint::no);
      at.remove();
      // The iterator already stands on the following region after a removal, so next() would skip
      // one.
      continue;
    }
    if (region->test_flags(RegionFlag::boxed)) region->set_graphic_hint(Hint::undecided);
    at.next();
  }
}

// Repeats the search because a larger box brings further regions near enough to be taken. The box
// only grows, so the loop ends with the first round that adds nothing.
I2BOX content_box(const BlockingPage& page) {
  const I2BOX whole_page(0, 0, page.image.x_size(), page.image.y_size());
  I2BOX box;
  for (const POLY_BASE* node : page.tree) {
    // The page's own outline tells nothing of what is on it.
    if (node->box != whole_page) box |= node->box;
  }
  I2BOX before;
  do {
    before = box;
    grow_content_box(page, box);
  } while (box != before);
  // With nothing found, the whole page counts as content, so no region on it lies outside.
  return box.is_empty() ? whole_page : box;
}

void add_content_region(const I2BOX& content, DLIST<POLY_BASE>& margins) {
  auto* region = new POLY_REGN;
  region->region_type = NOISE_REGN;
  region->set_box(content);
  margins.append_at_end(region);
}

void drop_text_outside(const I2BOX& content, BlockingPage& page) {
  const bool finds_turned_text = page.options & page_option::rotated_text;
  // A region that is only partly within the content counts as outside too.
  const auto lies_outside = [&content](const POLY_REGN& region) { return !content.contains(region.box); };
  take_matching(page.text_regions, lies_outside, [&](POLY_REGN* region) {
    if (!finds_turned_text && is_vertical_text_region(*region, page.image.x_resolution())) {
      region->region_type = GRAPHIC_REGN;
      // has_meaning looks for this flag, which keeps the region from becoming noise when the other
      // regions are checked afterwards.
      region->set_flags(RegionFlag::vertical_text, true);
    } else {
      make_noise(*region);
    }
    page.other_regions.append_at_end(region);
  });
}

// Each colour has three channels in the palette, so colour 5 starts at byte 15. One channel above
// 30 is enough, and a colour above 255 isn't an index.
bool is_lightly_coloured(const POLY_REGN& region, const Palette* palette) {
  constexpr int kDarkest = 30;
  const int colour = region.get_color();
  if (!region.test_flags(RegionFlag::boxed) || !palette || colour > 255) return false;
  const uint8_t* channels = palette->data() + 3 * colour;
  return std::any_of(channels, channels + 3, [](int channel) { return channel > kDarkest; });
}

bool holds_text_region(const POLY_REGN& region) {
  for (const POLY_BASE* child : region.children) {
    const POLY_REGN* inner = as_region(child);
    if (inner && inner->region_type == TEXT_REGN) return true;
  }
  return false;
}

/// Whether a region beside the content is more than noise.
bool has_meaning(const POLY_REGN& region, const Palette* palette) {
  if (is_lightly_coloured(region, palette)) return true;
  switch (region.region_type) {
    case BOX_REGN:
    case TABLE_REGN:
    case CELL_REGN:
      return holds_text_region(region);
    default:
      return region.test_flags(RegionFlag::vertical_text);
  }
}

// An undecided hint is enough to keep a region; each of the three must be a clear no.
bool is_unclaimed_noise(const POLY_REGN& region) {
  return region.region_type == NOISE_REGN && region.text_hint() == Hint::no && region.table_hint() == Hint::no &&
         region.graphic_hint() == Hint::no && !region.test_flags(RegionFlag::boxed);
}

void ignore(POLY_REGN& region) {
  region.region_type = IGNORE_REGN;
  region.set_graphic_hint(Hint::yes);
}

/// The last one first.
std::vector<POLY_REGN*> inner_regions(const POLY_BASE& node) {
  std::vector<POLY_REGN*> regions;
  for (POLY_BASE* child : node.children) {
    if (POLY_REGN* region = as_region(child)) regions.push_back(region);
  }
  std::ranges::reverse(regions);
  return regions;
}

}  // namespace

// Text that lies outside is moved to the other regions before these are checked, so the last loop
// judges it as well.
void mark_regions_outside_content(BlockingPage& page) {
  drop_ignored_regions(page.other_regions);
  const I2BOX content = content_box(page);
  add_content_region(content, page.margins);
  drop_text_outside(content, page);
  for (POLY_REGN* region : page.other_regions) {
    if (!content.contains(region->box) && !has_meaning(*region, page.palette)) make_noise(*region);
  }
}

void collect_noise_regions(BlockingPage& page) {
  // Any listed region will do, as its parents lead up to the root of the tree.
  POLY_BASE* top = page.text_regions.empty() ? page.other_regions.front() : page.text_regions.front();
  if (!top) return;
  while (top->parent) top = top->parent;

  std::vector<POLY_REGN*> listed;
  for (POLY_REGN* region : page.other_regions) listed.push_back(region);
  // Sorted by address for the binary search below. Regions appended later needn't be added, since
  // the walk meets each node once.
  std::ranges::sort(listed);
  std::vector<POLY_REGN*> open = inner_regions(*top);
  while (!open.empty()) {
    POLY_REGN* region = open.back();
    open.pop_back();
    if (is_unclaimed_noise(*region)) {
      ignore(*region);
      if (!std::ranges::binary_search(listed, region)) page.other_regions.append_at_end(region);
    } else {
      // Only regions that aren't ignored are opened; what stands inside an ignored one is left as
      // it is.
      const std::vector<POLY_REGN*> inner = inner_regions(*region);
      open.insert(open.end(), inner.begin(), inner.end());
    }
  }
}

}  // namespace tevk
