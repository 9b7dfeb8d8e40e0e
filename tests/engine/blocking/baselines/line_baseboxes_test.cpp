/*
 * Checks which shapes of a line `make_line_baseboxes` keeps as members, which it sets aside, and
 * how it joins or cuts them into infos. `BaseboxLine` puts all ink of a drawing into one line, so
 * that line assignment has no say in the result. The test of dashes uses a whole text page
 * instead, as there the neighbours matter.
 */
#include "engine/blocking/baselines/line_baseboxes.h"

#include <gtest/gtest.h>

#include "engine/blocking/line_ops.h"
#include "engine/model/codes/page_languages.h"
#include "host/page/page.h"
#include "host/text/languages.h"
#include "tests/engine/blocking/drawn_region.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

constexpr int kHeight = 20;

/// One line that holds all groups of a drawing.
class BaseboxLine {
 public:
  explicit BaseboxLine(const std::vector<I2BOX>& ink) : region_(ink), page_(region_) {
    owner_.blocking_record = std::make_unique<BK_LINE>(&owner_);
    while (CHAR_GROUP* group = region_.groups.pop_front()) line_add_component(line(), group);
    // Fits the line once all groups are in it, with a slope of 0.
    line_fit(line(), 0);
  }

  BK_LINE& line() { return *bk_line_of(owner_); }
  int make() {
    BlockingPage page = page_.page();
    return make_line_baseboxes(line(), page, kHeight);
  }

 private:
  DrawnRegion region_;
  BlockPage page_;
  TEXT_LINE owner_;
};

TEST(LineBaseboxesTest, CountsWideMembersAsSeveral) {
  BaseboxLine line({{10, 10, 20, 30}, {30, 10, 130, 30}, {140, 10, 170, 30}});
  // The middle shape is 100 wide and is cut into six: five pieces of 16 and a last one of 20 that
  // takes the rest. With its two neighbours the line has eight infos, though the call returns 6.
  EXPECT_EQ(line.make(), 6);
  std::vector<std::pair<int, int>> columns;
  for (const COMPONENT_INFO* info : line.line().infos) columns.push_back({info->box.left, info->box.right});
  EXPECT_EQ(columns, (std::vector<std::pair<int, int>>{
                         {10, 20}, {30, 46}, {46, 62}, {62, 78}, {78, 94}, {94, 110}, {110, 130}, {140, 170}}));
}

TEST(LineBaseboxesTest, SetsAsideWhatIsNoLetterOfTheLine) {
  const I2BOX letter(10, 100, 20, 120);
  const struct {
    const char* what;
    std::vector<I2BOX> ink;
    std::size_t members;
    std::size_t infos;
  } cases[] = {
      {"letters", {letter, {30, 100, 40, 120}}, 2, 2},
      {"a rule", {letter, {30, 120, 60, 122}}, 1, 1},
      {"a wide shape over a letter", {letter, {5, 90, 40, 97}}, 1, 1},
      {"a letter over four lines", {letter, {30, 20, 50, 120}}, 1, 1},
      {"a full stop", {letter, {30, 114, 36, 120}}, 2, 1},
      {"full stops alone", {{10, 114, 16, 120}, {30, 114, 36, 120}}, 2, 2},
      {"nothing but large letters", {{10, 20, 80, 120}, {90, 20, 130, 120}}, 2, 2},
      {"nothing but a frame", {{10, 20, 80, 720}}, 0, 0},
  };
  // Members and infos are counted apart because a full stop beside a letter stays a member without
  // an info; stops alone do get infos. Size counts against the rest of the line too: a shape 100
  // high goes when it stands beside a letter of 20, but stays among its like.
  for (const auto& [what, ink, members, infos] : cases) {
    BaseboxLine line(ink);
    line.make();
    EXPECT_EQ(line.line().members.size(), members) << what;
    EXPECT_EQ(line.line().infos.size(), infos) << what;
    // Every shape that is no longer a member must turn up here, so none gets lost.
    EXPECT_EQ(line.line().set_aside.size(), ink.size() - members) << what;
  }
}

TEST(LineBaseboxesTest, KeepsThinDashesBeforeText) {
  for (const bool has_text : {false, true}) {
    TextPage list;
    POLY_REGN& dash = list.add_text({{100, 115, 120, 117}});
    // The text begins 40 columns right of the dash and isn't added to its line, so only the
    // surroundings differ between the two rounds.
    if (has_text) list.add_paragraph({160, 100}, 400, 2);
    BK_LINE& line = *bk_line_of(*dash.text_lines.front());
    make_line_baseboxes(line, list.page, kLetterHeight);
    EXPECT_EQ(line.members.size(), has_text ? 1u : 0u);
  }
}

TEST(LineBaseboxesTest, KeepsMacronsOnCapitals) {
  CPage page;
  page.GetEnabledLanguages().set(find_language("Latvian")->number);
  for (const bool is_latvian : {true, false}) {
    set_current_page(is_latvian ? &page : nullptr);
    // Has to follow `set_current_page` in each round, so that the line is made under the languages
    // of that round.
    scan_enabled_languages();
    BaseboxLine line({{10, 100, 24, 120}, {12, 96, 22, 98}, {30, 100, 44, 120}, {32, 88, 42, 90}});
    line.make();
    // The bars end 2 and 10 rows above their capitals. Latvian saves just the near one.
    EXPECT_EQ(line.line().set_aside.size(), is_latvian ? 1u : 2u) << "the other one lies too high";
  }
  release_engine_state();
}

TEST(LineBaseboxesTest, JoinsThePiecesOfACharacter) {
  // A dotted stem, a broken ring, and a letter on its own.
  BaseboxLine line({{10, 98, 14, 102}, {10, 106, 14, 120}, {30, 100, 50, 109}, {31, 111, 49, 120}, {60, 100, 80, 120}});
  line.make();
  std::vector<I2BOX> boxes;
  for (const CHAR_GROUP* member : line.line().members) boxes.push_back(member->box);
  // The gaps are 4 rows in the stem and 2 in the ring, so five shapes make three members.
  EXPECT_EQ(boxes, (std::vector<I2BOX>{{10, 98, 14, 120}, {30, 100, 50, 120}, {60, 100, 80, 120}}));
  EXPECT_EQ(line.line().infos.size(), 3u);
}

}  // namespace
}  // namespace tevk
