/*
 * Asks is_drawing about blocks of 400 by 300 pixels, whole or with a white hole. Each case traces
 * its page afresh and passes the outer outline together with cut characters that hold a copy of
 * it, plus the outline's children where the inside counts as cut off.
 */
#include "engine/lines/cutting/removal_check.h"

#include <gtest/gtest.h>

#include "engine/lines/cutting/rule_cutting.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

TEST(RemovalCheck, FramesAreNoBlocks) {
  constexpr int kResolution = 300;
  const struct {
    const char* what;
    I2BOX hole;  // in a block from 100, 100 to 500, 400
    bool is_cut_off, is_block;
  } cases[] = {{"a block", {}, false, true},
               {"a frame whose inside was cut off", {104, 104, 496, 396}, true, false},
               {"a frame that still has its inside", {104, 104, 496, 396}, false, false},
               {"a light letter on a block", {200, 200, 230, 230}, false, true}};
  for (const auto& [what, hole, is_cut_off, is_block] : cases) {
    TracedPage page(900, 900);
    page.ink(100, 100, 400, 300);
    page.paper(hole.left, hole.top, hole.width(), hole.height());
    page.trace();
    POLY_STEP& outline = page.at(100, 100);
    CutOutlines cut;
    cut.characters.append_at_end(outline.duplicate());
    // The two frames have the same ink and differ in this step alone; neither may pass for a
    // block.
    if (is_cut_off) cut.characters.splice_back(outline.children);
    EXPECT_EQ(is_drawing(outline, cut, {}, kResolution), is_block) << what;
    delete_poly_list(cut.characters);
  }
}

}  // namespace
}  // namespace tevk
