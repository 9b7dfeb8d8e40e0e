/*
 * Measures where a region's content other than text lies, either as one box for each row band or
 * as the free rows around a point. For bands, each node is settled by its box where that is
 * enough, and its outline is followed only for bands that cut it. For a point, the run starts at
 * the region's full height and the outlines crossing the column narrow it.
 */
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

/// False when the box of a node doesn't tell what the band holds of it.
bool add_box(const POLY_BASE& node, BandExtent& extent) {
  const I2BOX& box = node.box;
  const RowBand& band = extent.band;
  if (box.right <= band.left || box.left >= band.right) return true;
  // With a band of rows 100 to 200, a node of rows 120 to 180 counts whole, while one of rows 50
  // to 150 is cut and goes on to the tests below.
  if (box.top >= band.top && box.bottom <= band.bottom) {
    extent.box |= box;
    return true;
  }
  if (box.bottom <= band.top || box.top >= band.bottom) return true;
  // A cut node that can't widen the box to the left or right needs no look at its outline.
  return extent.box.left <= box.left && box.right <= extent.box.right;
}

void add_outline(const POLY_BASE& node, std::span<BandExtent* const> extents) {
  const POLY_STEP* chain = as_chain(&node);
  if (!chain) return static_cast<const POLY_VECT&>(node).subbox_tb_chop(extents);
  for (BandExtent* extent : extents) {
    const RowBand& band = extent->band;
    chain->horizontal_extent_in_rows(band.top, band.bottom, extent->box, band.left, band.right);
    // Only a chain that sticks out of the band sideways has its children tried one by one, for
    // this band alone.
    if (band.left <= chain->box.left && chain->box.right <= band.right) continue;
    for (const POLY_BASE* child : chain->children) {
      if (!is_text(*child) && !add_box(*child, *extent)) add_outline(*child, {&extent, 1});
    }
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
    // Only a region whose box holds the point is entered, and its nodes narrow the same run
    // further.
    if (as_region(child) && box.contains(point)) narrow_run(*child, point, run);
  }
}

/// Hands out nodes to the bands whose rows they reach into.
class BandContents {
 public:
  explicit BandContents(std::span<const RowBand> bands) {
    for (std::size_t i = 0; i < bands.size(); ++i) filed_.push_back({{bands[i], {}}, i, 0});
    std::ranges::sort(filed_, {}, [](const FiledExtent& filed) { return filed.extent.band.top; });
    int lowest = INT_MIN;
    // Sorting by top doesn't put the bottoms in order, so each entry keeps the greatest bottom so
    // far: bands 0 to 50, 10 to 30 and 40 to 60 get 50, 50 and 60. This rising value is what add()
    // can search by halves.
    for (FiledExtent& filed : filed_) filed.lowest = lowest = std::max(lowest, filed.extent.band.bottom);
  }

  void add(const POLY_BASE& node) {
    const I2BOX& box = node.box;
    const auto ends_above = [&box](const FiledExtent& filed) { return filed.lowest <= box.top; };
    cut_.clear();
    for (auto at = std::ranges::partition_point(filed_, ends_above); at != filed_.end(); ++at) {
      if (at->extent.band.top >= box.bottom) break;
      // These pointers hold because filed_ doesn't grow after the constructor.
      if (!add_box(node, at->extent)) cut_.push_back(&at->extent);
    }
    if (!cut_.empty()) add_outline(node, cut_);
  }
  std::vector<I2BOX> extents() const {
    std::vector<I2BOX> boxes(filed_.size());
    // The number puts each box back at its band's place in the caller's order.
    for (const FiledExtent& filed : filed_) boxes[filed.number] = filed.extent.box;
    return boxes;
  }

 private:
  struct FiledExtent {
    BandExtent extent;
    std::size_t number;
    int lowest;  // bottom of the bands up to this one
  };
  std::vector<FiledExtent> filed_;  // from top to bottom
  std::vector<BandExtent*> cut_;    // those that hold a part of the node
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
  // Starts one row outside the box on both sides, so a free column in rows 100 to 300 gives 99 and
  // 301.
  ColumnRun run{region.box.top - 1, region.box.bottom + 1};
  if (has_own_outline(region)) region.cross_range(point, run.top, run.bottom);
  narrow_run(region, point, run);
  return run;
}

}  // namespace tevk
