#include "engine/regions/region_content.h"

#include <algorithm>
#include <climits>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

bool is_text(const POLY_BASE& node) {
  const POLY_REGN* region = as_region(&node);
  return region && region->region_type == TEXT_REGN;
}

/// Whether a region's own outline tells where its content lies.
bool has_own_outline(const POLY_REGN& region) {
  switch (region.region_type) {
    case BOX_REGN:
    case NONBOX_REGN:
    case CONT_GR_REGN:
    case TABLE_REGN:
      return true;
    default:
      return region.graphic_hint() == Hint::yes || region.test_flags(RegionFlag::own_outline);
  }
}

void add_content(const POLY_BASE& node, const RowBand& band, I2BOX& extent) {
  const I2BOX& box = node.box;
  if (box.right <= band.left || box.left >= band.right) return;
  if (box.top >= band.top && box.bottom <= band.bottom) {
    extent |= box;
    return;
  }
  if (box.bottom <= band.top || box.top >= band.bottom) return;
  if (extent.left <= box.left && box.right <= extent.right) return;
  const POLY_STEP* chain = as_chain(&node);
  if (chain) {
    chain->horizontal_extent_in_rows(band.top, band.bottom, extent, band.left, band.right);
  } else {
    static_cast<const POLY_VECT&>(node).subbox_tb_chop(band.top, band.bottom, extent, band.left, band.right);
  }
  if (!chain || (band.left <= box.left && box.right <= band.right)) return;
  for (const POLY_BASE* child : node.children) {
    if (!is_text(*child)) add_content(*child, band, extent);
  }
}

void narrow_run(const POLY_BASE& parent, I2COORD point, ColumnRun& run) {
  for (const POLY_BASE* child : parent.children) {
    const I2BOX& box = child->box;
    if (box.left >= point.x || box.right <= point.x || box.top >= run.bottom || box.bottom <= run.top) continue;
    if (is_text(*child)) continue;
    if (const POLY_STEP* chain = as_chain(child)) {
      chain->column_extent(point, run.top, run.bottom);
      continue;
    }
    static_cast<const POLY_VECT&>(*child).cross_range(point, run.top, run.bottom);
    if (as_region(child) && box.contains(point)) narrow_run(*child, point, run);
  }
}

/// Hands out nodes to the bands whose rows they reach into.
class BandContents {
 public:
  explicit BandContents(std::span<const RowBand> bands) : extents_(bands.size()) {
    for (std::size_t i = 0; i < bands.size(); ++i) bands_.push_back({bands[i], i, 0});
    std::ranges::sort(bands_, {}, [](const FiledBand& filed) { return filed.band.top; });
    int lowest = INT_MIN;
    for (FiledBand& filed : bands_) filed.lowest = lowest = std::max(lowest, filed.band.bottom);
  }

  void add(const POLY_BASE& node) {
    const I2BOX& box = node.box;
    const auto ends_above = [&box](const FiledBand& filed) { return filed.lowest <= box.top; };
    for (auto at = std::ranges::partition_point(bands_, ends_above); at != bands_.end(); ++at) {
      if (at->band.top >= box.bottom) break;
      add_content(node, at->band, extents_[at->number]);
    }
  }
  const std::vector<I2BOX>& extents() const { return extents_; }

 private:
  struct FiledBand {
    RowBand band;
    std::size_t number;
    int lowest;  // bottom of the bands up to this one
  };
  std::vector<FiledBand> bands_;  // from top to bottom
  std::vector<I2BOX> extents_;
};

}  // namespace

std::vector<I2BOX> content_in_bands(const POLY_REGN& region, std::span<const RowBand> bands) {
  BandContents contents(bands);
  if (has_own_outline(region) || region.test_flags(RegionFlag::crowded)) {
    contents.add(region);
  } else {
    for (const POLY_BASE* child : region.children) contents.add(*child);
  }
  return contents.extents();
}

ColumnRun column_free_run(const POLY_REGN& region, I2COORD point) {
  ColumnRun run{region.box.top - 1, region.box.bottom + 1};
  if (has_own_outline(region)) region.cross_range(point, run.top, run.bottom);
  narrow_run(region, point, run);
  return run;
}

}  // namespace tevk
