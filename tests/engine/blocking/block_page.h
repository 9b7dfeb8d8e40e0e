#pragma once
// A page around regions of blocks, for the stages that follow the line assignment.
#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {

class BlockPage {
 public:
  explicit BlockPage(POLY_REGN& region) { regions.append_at_end(&region); }
  ~BlockPage() { free_text_size_list(sizes); }

  BlockingPage page() {
    return {.image = pixels_,
            .tree = tree_,
            .text_regions = regions,
            .other_regions = others_,
            .text_sizes = sizes,
            .margins = margins_};
  }

  /// Text lines with baselines and letter heights.
  void make_lines() {
    assign_lines(regions, 300);
    BlockingPage blocking = page();
    make_line_metrics(blocking);
  }

  ISLIST<POLY_REGN> regions;
  DLIST<TEXT_SIZE> sizes;

 private:
  CImage image_{100, 100, 1};
  PIXELS pixels_{&image_};
  DLIST<POLY_BASE> tree_;
  ISLIST<POLY_REGN> others_;
  DLIST<POLY_BASE> margins_;
};

}  // namespace tevk
