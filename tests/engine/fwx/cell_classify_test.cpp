/*
 * Runs the candidate list of a cell through its scoring steps: adding votes, turning network
 * outputs into scores, and the rules that settle look-alikes by the ink. The fixture installs a
 * base model of six characters, which the engine holds globally, so it is set before each test and
 * freed after it. Tests build a cell, add candidates, apply a rule and compare the list as one
 * line of text.
 */
#include <gtest/gtest.h>

#include <string>

#include "engine/fwx/candidate_list.h"
#include "engine/fwx/dot_above_rule.h"
#include "engine/fwx/shape_models.h"
#include "engine/fwx/stem_rule.h"
#include "tests/engine/fwx/drawn_bitmap.h"

namespace tevk {
namespace {

class CellClassify : public testing::Test {
 protected:
  void SetUp() override {
    FWX_CHARACTERS characters;
    for (const char code : std::string("1Iilco")) {
      characters.classes.push_back({.code = static_cast<uint16_t>(code), .attributes = kFwxAlwaysActive});
    }
    fwx_set_base_model(std::move(characters), 1252);
  }
  void TearDown() override { fwx_free_models(); }

  // Scale repeats rows downwards only: six rows of six pixels at scale 5 give a cell 6 wide and 30
  // high. The box starts at 100, 100, so row y of the ink is row 100 + y of the page.
  static FWX_CELL drawn(const std::vector<std::string>& rows, int scale = 1) {
    FWX_CELL cell;
    cell.box = {100, 100, static_cast<int>(100 + rows[0].size()), static_cast<int>(100 + rows.size() * scale)};
    std::vector<std::string> scaled;
    for (int y = 0; y < cell.box.height(); ++y) scaled.push_back(rows[y / scale]);
    // The qualifier is needed because this method hides the free function of the same name.
    cell.ink = tevk::drawn(scaled);
    return cell;
  }
  // The list is read in its stored order, so a wrong order fails as well as a wrong score. Each
  // entry ends in a space, the last one too.
  static std::string order(const FWX_CELL& cell) {
    std::string text;
    for (const FWX_CANDIDATE& candidate : cell.candidates) {
      text += candidate.codes + " " + std::to_string(candidate.score) + " ";
    }
    return text;
  }
};

TEST_F(CellClassify, VotesOfSeveralStagesAddUp) {
  FWX_CELL cell;
  fwx_add_candidate(cell, {.codes = "o", .score = 550, .votes = kTemplateVote});
  fwx_add_candidate(cell, {.codes = "c", .score = 500, .votes = kTemplateVote});
  fwx_add_candidate(cell, {.codes = "x", .score = 900, .votes = kTemplateVote});
  EXPECT_EQ(order(cell), "o 550 c 500 ") << "the language has no x";
  // A further vote of the same stage replaces the lower score, 500 by 600, and adds nothing to it.
  // The network vote below is another stage and does add up: 550 and 600 become 820, which is 1000
  // - 450 * 400 / 1000.
  fwx_add_candidate(cell, {.codes = "c", .score = 600, .votes = kTemplateVote});
  EXPECT_EQ(order(cell), "c 600 o 550 ");
  fwx_add_candidate(cell, {.codes = "o", .score = 600, .votes = kNetworkVote});
  EXPECT_EQ(order(cell), "o 820 c 600 ");
}

TEST_F(CellClassify, NetworkOutputsBecomeScores) {
  // The pairs 450 and 451 hold the jump from 700 to 767 in place; the outer ones show the limits 0
  // and 1000.
  const struct {
    int activation, score;
  } cases[] = {{-1000, 0}, {-500, 100}, {0, 200}, {450, 700}, {451, 767}, {2000, 1000}};
  for (const auto& [activation, score] : cases) EXPECT_EQ(fwx_activation_score(activation), score) << activation;
}

TEST_F(CellClassify, SerifsTellStrokesApart) {
  const struct {
    const char* name;
    std::vector<std::string> rows;
    const char* candidates;
  } cases[] = {
      {"bar", {"..##..", "..##..", "..##..", "..##..", "..##..", "..##.."}, "I 900 l 720 1 700 "},
      {"serifs", {"######", "..##..", "..##..", "..##..", "..##..", "######"}, "I 900 1 800 l 700 "},
      {"flag and foot", {"####..", "..##..", "..##..", "..##..", "..##..", "######"}, "1 900 l 700 "},
      {"no stem", {"######", "..##..", "....##", "##....", "..##..", "######"}, "1 900 I 800 l 700 "},
  };
  for (const auto& [name, rows, expected] : cases) {
    FWX_CELL cell = drawn(rows, 5);
    int score = 900;
    for (const char* codes : {"1", "I", "l"}) {
      fwx_add_candidate(cell, {.codes = codes, .score = score});
      score -= 100;
    }
    fwx_stem_rule(cell, true);
    EXPECT_EQ(order(cell), expected) << name;
  }
}

TEST_F(CellClassify, StrokeWithADotIsAnI) {
  const std::vector<std::string> dotted = {"###", "###", "###", "...", "...", "...", "###", "###",
                                           "###", "###", "###", "###", "###", "###", "###"};
  const std::vector<std::string> plain(15, "###");
  // The cell covers rows 100 to 114. Its dot starts at the top line, the gap is rows 103 to 105,
  // and the body starts at 106, the mean line.
  const LineRows rows{.base = 115, .second = 120, .mean = 106, .top = 100};
  for (const auto* image : {&dotted, &plain}) {
    FWX_CELL cell = drawn(*image);
    fwx_add_candidate(cell, {.codes = "l", .score = 700});
    fwx_dot_above_rule(cell, rows);
    EXPECT_EQ(order(cell), image == &dotted ? "i 708 l 700 " : "l 700 ");
  }
}

}  // namespace
}  // namespace tevk
