/*
 * Grows text areas from character groups over the cells between them and nearby text, and settles
 * whether PDF groups are text or picture. Most cases go through expect_growth(), which runs
 * spread_from() on the picture as written and again on its turned form with the vertical flag.
 * Both directions therefore have to follow the same rules, and a failure names the case and the
 * direction. PDF groups have a test of their own at the end.
 */
#include "engine/decomp/maps/spread_text.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

constexpr int kResolution = 300;

Picture transposed(const Picture& rows) {
  // All rows must be as long as the first, whose length gives the number of new rows.
  Picture columns(rows[0].size());
  for (const std::string& row : rows) {
    for (std::size_t i = 0; i < row.size(); ++i) columns[i] += row[i];
  }
  return columns;
}

/// The other direction's letters in place of each other.
Picture turned(Picture rows) {
  for (std::string& row : rows) {
    for (char& letter : row) {
      // Letters at the same place in both strings are partners. Those in neither, such as t, d, s
      // and the separator, mean the same in both directions and stay.
      const std::string_view upright = "Tu+DS", vertical = "VvxYZ";
      if (const auto i = upright.find(letter); i != upright.npos) {
        letter = vertical[i];
      } else if (const auto j = vertical.find(letter); j != vertical.npos) {
        letter = upright[j];
      }
    }
  }
  return transposed(rows);
}

/// The map after the group of cell `at` has spread. Text cells show without their text-area mark.
Picture spread_from(const Picture& picture, I2COORD at, Flags<GroupFlag> flags = {}) {
  TestGroups groups;
  // The box covers exactly the one cell, in pixels.
  CHAR_GROUP& group = groups.add({8 * at.x, 8 * at.y, 8 * at.x + 8, 8 * at.y + 8}, cell::text);
  group.flags = flags;
  PictureMap map(picture);
  spread_text(groups.list, map.maps(), kResolution);
  for (uint8_t& code : map.maps().classes.cells()) {
    if (code & cell::text) {
      // Checked for each text cell of the map, not just the group's. The mark is then removed so
      // that expected pictures can use the plain letters.
      EXPECT_TRUE(code & cell::text_area);
      code &= static_cast<uint8_t>(~cell::text_area);
    }
  }
  return map.picture();
}

/// Upright text grows so, and vertical text in the same way on the turned map.
void expect_growth(const char* what, const Picture& before, I2COORD at, const Picture& after,
                   Flags<GroupFlag> flags = {}) {
  EXPECT_EQ(spread_from(before, at, flags), after) << what;
  // Turning swaps rows and columns, so the cell's coordinates are swapped as well.
  EXPECT_EQ(spread_from(turned(before), {at.y, at.x}, flags | GroupFlag::vertical_text), turned(after))
      << what << ", turned";
}

// Letters as small as these look for text seven cells along their line and two across it.

TEST(SpreadTextTest, TextAreasReachToTheNeighboursOnTheLine) {
  // From column 9 the text at 3 and 14 is within seven cells, that at 1 and 17 is eight away. The
  // text one row above draws row 1 into the area; the one three rows below is too far.
  expect_growth("to the outermost text that is near enough",
                {"...................",  //
                 "..........T........",  //
                 ".T.T.....T....T..T.",  //
                 "...................",  //
                 "...................",  //
                 ".........T........."},
                {9, 2},
                {"...................",  //
                 "...+++++++T++++....",  //
                 ".T.T+++++T++++T..T.",  //
                 "...................",  //
                 "...................",  //
                 ".........T........."});
  expect_growth("nothing without neighbours", {"....", ".TT.", "...."}, {1, 1}, {"....", ".TT.", "...."});
}

TEST(SpreadTextTest, LikeNeighboursWidenTheSearchAcrossTheLine) {
  // The group stands at row 9 of a single column with text at every second row further out.
  // Without flags nothing is gained; a like neighbour extends the area to the text five cells
  // away, a far one to that seven away, and the text at nine is never reached.
  const std::pair<Flags<GroupFlag>, const char*> cases[] = {
      {{}, "T.T.T.T.TTT.T.T.T.T"},
      {GroupFlag::like_above, "T.T.T+T+TTT.T.T.T.T"},
      {Flags(GroupFlag::like_above) | GroupFlag::like_far_above, "T.T+T+T+TTT.T.T.T.T"},
      {GroupFlag::like_below, "T.T.T.T.TTT+T+T.T.T"},
      {GroupFlag::like_far_below, "T.T.T.T.TTT+T+T+T.T"},
  };
  for (const auto& [flags, after] : cases) {
    expect_growth(after, transposed({"T.T.T.T.TTT.T.T.T.T"}), {0, 9}, transposed({after}), flags);
  }
}

TEST(SpreadTextTest, ObstructionsEndTheArea) {
  struct Case {
    const char* what;
    Picture before;
    Picture after;
  };
  // An obstruction costs either the rows or the columns from it onwards. In the second case two
  // rows go rather than three columns; in the third it would be three of each, and the columns go.
  const Case cases[] = {
      {"a separator", {"dd|ddd", "dd|Tdd"}, {"dd|DDD", "dd|TDD"}},
      {"fewer rows than columns are lost", {"Tdddd", "ddddd", "dd|dd", "ddddd"}, {"TDDDD", "DDDDD", "dd|dd", "ddddd"}},
      {"as many", {"Tdddd", "dd|dd", "ddddd", "ddddd"}, {"TDddd", "DD|dd", "DDddd", "DDddd"}},
      {"text of the other direction, not the own",
       {"Tdddd", "dduvd", "ddddd", "ddddd"},
       {"TDDdd", "DD+vd", "DDDdd", "DDDdd"}},
      {"four specks right behind text",
       {"Tddt", "dtts", "dtts", "dtts", "dtts", "dddd"},
       {"TDDt", "Dtts", "Dtts", "Dtts", "Dtts", "DDDd"}},
      {"three don't",
       {"Tddt", "dtts", "dtts", "dtts", "dddd", "dddd"},
       {"TDDt", "DttS", "DttS", "DttS", "DDDD", "DDDD"}},
      {"a speck far from text", {"Tddd", "ddds", "dddd"}, {"TDDd", "DDDs", "DDDd"}},
      {"a nearer one doesn't", {"Tddd", "ddsd", "dddd"}, {"TDDD", "DDSD", "DDDD"}},
  };
  // Widens the search both ways, so that on these small pictures the obstructions set the limits
  // and not the reach.
  const auto everywhere = Flags(GroupFlag::like_far_above) | GroupFlag::like_far_below;
  for (const Case& c : cases) {
    I2COORD at;
    for (std::size_t row = 0; row < c.before.size(); ++row) {
      const auto column = c.before[row].find('T');
      // Each picture has a single T, the cell of the group.
      if (column != std::string::npos) at = {static_cast<int>(column), static_cast<int>(row)};
    }
    expect_growth(c.what, c.before, at, c.after, everywhere);
  }
  const Picture blocked = {"dd|dd", "dd|dd"};
  expect_growth("a group on a separator", blocked, {2, 0}, blocked, everywhere);
}

TEST(SpreadTextTest, PdfGroupsAreTextOnlyInsideTextAreas) {
  struct Case {
    Picture before;
    int expected;
    Picture after;
  };
  // The group covers the four cells at the upper left. An empty or picture cell among them makes
  // it a picture, while the picture cell in column 2 of the third case lies outside and doesn't
  // matter.
  const Case cases[] = {
      {{"aaaa", "a#aa", "aaaa"}, cell::text, {"QQaa", "QQaa", "aaaa"}},
      {{"aaaa", "a.aa", "aaaa"}, cell::picture, {"ppaa", "ppaa", "aaaa"}},
      {{"aapa", "aaaa", "aaaa"}, cell::text, {"QQpa", "QQaa", "aaaa"}},
      {{"paaa", "##aa", "aaaa"}, cell::picture, {"ppaa", "??aa", "aaaa"}},  // the text stays
  };
  for (const Case& c : cases) {
    TestGroups groups;
    const CHAR_GROUP& group = groups.add({0, 0, 15, 15}, cell::doubtful);
    PictureMap map(c.before);
    spread_pdf_groups(groups.list, map.maps());
    EXPECT_EQ(group.decomp_class, c.expected);
    // Where the group becomes a picture, bare text-area cells turn into plain picture. Text cells
    // end with a mixture that has no letter.
    EXPECT_EQ(map.picture(), c.after);
  }
}

}  // namespace
}  // namespace tevk
