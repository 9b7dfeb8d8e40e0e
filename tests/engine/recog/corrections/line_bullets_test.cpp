/*
 * Checks which solid marks at the start of a line become bullets. A small region is built from two
 * rectangles, the mark and a block standing for the text, and fix_bullets may then replace the
 * first choice of the mark.
 */
#include "engine/recog/corrections/line_bullets.h"

#include <gtest/gtest.h>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

constexpr int kMean = 100, kBase = 140;

/// A line of two blocks.
class BlockPair : public POLY_REGN {
 public:
  // The second block reaches from the mean line to the base line like a small letter, so the gap
  // alone tells whether the mark belongs to the word.
  BlockPair(const I2BOX& first, int gap) {
    add(first);
    add({first.right + gap, kMean, first.right + gap + 30, kBase});
    auto* line = new TEXT_LINE;
    line->first_group = groups.front();
    text_lines.append_at_end(line);
  }
  bool begins_with_bullet() const {
    const CHOICE* choice = groups.front()->starting_results.front()->choices.front();
    return choice && choice_codes(*choice) == u"•";
  }

 private:
  void add(const I2BOX& ink) {
    POLY_STEP* outline = make_rectangle(ink).release();
    add_child(outline);
    CHAR_GROUP* group = group_init_from_outline(outline);
    group->rows = {.base = kBase, .second = kBase + 15, .mean = kMean, .top = kMean - 20};
    groups.append_at_end(group);
    group_add_result(group, nullptr);
  }
};

TEST(LineBullets, AreSolidAndFloatInFrontOfTheText) {
  struct Case {
    I2BOX mark;
    int gap;
    bool is_bullet;
  };
  const Case cases[] = {
      {{0, 106, 25, 131}, 20, true},  {{0, 106, 25, 131}, 8, false},  // part of a word
      {{0, 115, 25, 140}, 20, false},                                 // a full stop
      {{0, 100, 40, 140}, 20, false},                                 // a filled letter
      {{0, 80, 20, 100}, 20, false},                                  // a quotation mark
      {{0, 116, 30, 122}, 20, false},                                 // a dash
  };
  for (const auto& [mark, gap, is_bullet] : cases) {
    BlockPair line(mark, gap);
    fix_bullets(line);
    EXPECT_EQ(line.begins_with_bullet(), is_bullet) << mark.top << ", " << gap;
  }
}

}  // namespace
}  // namespace tevk
