#include "engine/lines/cutting/removal_check.h"

#include <gtest/gtest.h>

#include "engine/lines/cutting/rule_cutting.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

TEST(RemovalCheck, FramesAreNoBlocks) {
  constexpr int kResolution = 300;
  for (const bool is_block : {false, true}) {
    TracedPage page(900, 900);
    is_block ? page.ink(100, 100, 400, 300) : page.frame(100, 100, 400, 300, 4);
    POLY_REGN& root = page.trace();
    // Pieces of a cut outline: the frame's inside lies beside it.
    CutOutlines cut;
    cut.characters.splice_back(root.children.front()->children);
    cut.characters.splice_back(root.children);
    EXPECT_EQ(is_drawing(cut, {}, kResolution), is_block);
    root.children.splice_back(cut.characters);
  }
}

}  // namespace
}  // namespace tevk
