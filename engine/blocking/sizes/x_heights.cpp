/*
 * Takes the letter heights of a page from first measurement to a usable size for lines and
 * regions. Sizes of lines, regions and page are pooled in shared lists, and gaps in one are filled
 * from the others, starting with the page, then lines, then regions. HeightRun keeps the regions
 * still to be measured, and its steps must run in the order make_xheights calls them. A separate
 * pass later deals with lines whose x-height is still zero.
 */
#include "engine/blocking/sizes/x_heights.h"

#include <memory>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/sizes/height_histograms.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

void settle(POLY_REGN& region, TentativeSizes tentative) {
  for (TEXT_LINE* line : region.text_lines) settle_text_sizes(bk_line_of(*line)->line_sizes, tentative);
  settle_text_sizes(blocking_of(region).sizes, tentative);
}

void take_region_size(POLY_REGN& region) {
  const TEXT_SIZE* size = blocking_of(region).sizes.front();
  if (!size) return;
  region.x_height = static_cast<float>(size->x_height);
  region.kern = static_cast<float>(size->kern);
}

/// Whether the size is only what was expected beforehand.
bool is_mere_hint(const TEXT_SIZE& size, int hint) {
  // A tentative size has a negative count and so isn't taken for a hint.
  return size.x_count == 1 && size.cap_count == 0 && size.x_height == hint;
}

/// Takes the region's x-height, or the page's, for a line that told none.
void replace_hint(TEXT_SIZE& size, const BK_REGN& region, const DLIST<TEXT_SIZE>& page_sizes) {
  if (!is_mere_hint(size, region.size_hint)) return;
  const TEXT_SIZE* better = region.sizes.front();
  if (!better || is_mere_hint(*better, region.size_hint)) better = page_sizes.front();
  // A height twice as large or more, or half or less, isn't taken over: a hint of 20 accepts
  // values above 10 and below 40.
  if (!better || size.x_height * 2 <= better->x_height || better->x_height * 2 <= size.x_height) return;
  size.x_height = better->x_height;
  const double square = size.x_height * size.x_height;
  // With a single sample, a sum of squares below the square of the mean would give a negative
  // variance; the small surplus keeps it above zero.
  if (square >= size.x_sum_sq) size.x_sum_sq = square + 0.125;
}

/// The regions that haven't got their letter heights yet, on the way there.
class HeightRun {
 public:
  HeightRun(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes)
      : regions_(regions), page_sizes_(page_sizes) {
    for (POLY_REGN* region : regions) {
      if (!blocking_of(*region).x_heights_done) open_.push_back(region);
    }
  }

  /// Gathers the sizes of the lines in the lists of their regions and the page.
  void gather_sizes() {
    const std::unique_ptr<TEXT_SIZE> page = measure_text_sizes(regions_);
    // A page without samples still goes into the list with a count, as complete_page_size uses the
    // first record without a null test.
    if (page->x_count == 0 && page->cap_count == 0) {
      page->x_height = 0;
      page->x_count = 1;
    }
    add_text_size(*page, page_sizes_);
    for (POLY_REGN* region : open_) {
      // An open region must have its first size record by now, or this dereferences null.
      add_text_size(*blocking_of(*region).sizes.front(), page_sizes_);
      share_line_sizes(*region, SameSize::merge);
    }
    for (POLY_REGN* region : open_) {
      settle(*region, TentativeSizes::merge);
      // The region's values are read after settling, which may change the record at the front.
      take_region_size(*region);
    }
    settle_text_sizes(page_sizes_, TentativeSizes::merge);
  }

  void complete_page_size() {
    TEXT_SIZE& size = *page_sizes_.front();
    if (size.cap_count != 0 && size.x_count != 0) return;
    // A page has no line or region of its own, so its list fills all three places of the chain.
    // Taking the last region relies on make_xheights returning early for an empty list.
    complete_text_size(size, {&page_sizes_, &page_sizes_, &page_sizes_}, regions_.back()->text_lines, regions_);
  }

  void complete_line_sizes() {
    for (POLY_REGN* region : open_) {
      for (const TEXT_LINE* line : region->text_lines) {
        DLIST<TEXT_SIZE>& sizes = bk_line_of(*line)->line_sizes;
        if (sizes.empty()) continue;
        // A hint is replaced before the gaps are filled, so that the missing heights are sought
        // beside the better x-height.
        replace_hint(*sizes.front(), blocking_of(*region), page_sizes_);
        complete(sizes, *region);
      }
    }
  }

  void complete_region_sizes() {
    for (POLY_REGN* region : open_) {
      settle(*region, TentativeSizes::drop);
      complete(blocking_of(*region).sizes, *region);
    }
    // The page's tentative sizes are dropped after the regions are completed, which could still
    // draw on them. Line sizes are added again once that is done, and kept apart this time.
    settle_text_sizes(page_sizes_, TentativeSizes::drop);
    for (POLY_REGN* region : open_) {
      share_line_sizes(*region, SameSize::keep_apart);
      take_region_size(*region);
    }
  }

 private:
  void share_line_sizes(POLY_REGN& region, SameSize same) {
    for (const TEXT_LINE* line : region.text_lines) {
      const TEXT_SIZE* size = bk_line_of(*line)->line_sizes.front();
      if (!size) continue;
      add_text_size(*size, blocking_of(region).sizes, same);
      add_text_size(*size, page_sizes_, same);
    }
  }

  /// Fills in what the first record of a line's or region's list lacks.
  void complete(DLIST<TEXT_SIZE>& sizes, POLY_REGN& region) {
    // Checked for every record, so that a cancelled run ends between two of them. The list must
    // not be empty.
    end_if_cancelled();
    if (text_size_is_known(*sizes.front())) return;
    complete_text_size(*sizes.front(), {&sizes, &blocking_of(region).sizes, &page_sizes_}, region.text_lines, regions_);
  }

  const ISLIST<POLY_REGN>& regions_;
  DLIST<TEXT_SIZE>& page_sizes_;
  std::vector<POLY_REGN*> open_;
};

}  // namespace

void make_xheights(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes) {
  if (regions.empty()) return;
  HeightRun run(regions, page_sizes);
  run.gather_sizes();
  run.complete_page_size();
  run.complete_line_sizes();
  run.complete_region_sizes();
  apply_region_line_metrics(regions);
}

void settle_region_xheights(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes) {
  for (const POLY_REGN* region : regions) {
    for (TEXT_LINE* line : region->text_lines) {
      DLIST<TEXT_SIZE>& line_sizes = bk_line_of(*line)->line_sizes;
      TEXT_SIZE* size = line_sizes.front();
      if (!size || size->x_height != 0) continue;
      line->flags.set(TextLineFlag::no_x_height);
      // The counts go to zero first, so that a zero height isn't backed by samples when the best
      // size of the chain tops it up. The full completion runs just for lines that are still
      // unknown after that.
      size->x_count = 0;
      size->descender_count = 0;
      const TextSizeChain chain{&line_sizes, &blocking_of(*region).sizes, &page_sizes};
      top_up_text_size(*size, *best_text_size_of_chain(chain).size);
      if (!text_size_is_known(*size)) complete_text_size(*size, chain, region->text_lines, regions);
    }
  }
}

}  // namespace tevk
