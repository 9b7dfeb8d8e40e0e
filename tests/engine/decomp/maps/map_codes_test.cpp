/*
 * Checks two steps that tidy a cell map: reducing each cell's mixed bits to one class, and closing
 * gaps in vertical separators. Separators are drawn as strings, turned into columns with a
 * neighbour on either side, and compared after the call.
 */
#include "engine/decomp/maps/map_codes.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

TEST(MapCodesTest, EachCellKeepsItsStrongestClass) {
  using namespace cell;
  // A line beats everything, and a picture drops specks and doubt but keeps text. Speck and text
  // together cancel out to doubtful. The bits for direction survive in each case.
  const struct {
    uint8_t painted;
    uint8_t kept;
  } cases[] = {{line | doubtful | text, line},
               {picture | speck, picture},
               {picture | doubtful | text, picture | text},
               {speck | doubtful, speck},
               {speck | text | upright, doubtful | upright},
               {doubtful | text | vertical, text | vertical},
               {text | text_area, text},
               {line | upright | vertical, line | upright | vertical}};
  for (const auto& [painted, kept] : cases) {
    uint8_t code = painted;
    normalise_map_codes({&code, 1, 1});
    EXPECT_EQ(code, kept) << int{painted};
  }
}

// Stands the strings upright: character i goes to row i, with left, column and right in the middle
// of five cells, so the separator never touches the map's side.
Picture turned(const std::string& column, const std::string& left, const std::string& right) {
  Picture rows;
  for (std::size_t i = 0; i < column.size(); ++i) rows.push_back(std::string{'.', left[i], column[i], right[i], '.'});
  return rows;
}

TEST(MapCodesTest, GapsInVerticalSeparatorsAreClosed) {
  const std::string free = "..........", line = "||||||||||";
  struct Case {
    std::string column, left, right, closed;
  };
  // Four empty cells are closed and five are not. A speck or a line beside the gap also prevents
  // it, whereas text on one side doesn't.
  const Case cases[] = {
      {"||....||..", free, free, "||||||||.."},         {"|||.....||", free, free, "|||.....||"},  // too long
      {"||....||..", free, "....s.....", "||....||.."}, {"||....||..", "...|......", free, "||....||.."},
      {"||....||..", free, "tttttttttt", "||||||||.."},  // text on one side alone
      {"s||..||s..", free, free, "?||||||?.."},          // specks can end a separator
  };
  for (const Case& c : cases) {
    PictureMap map(turned(c.column, c.left, c.right));
    extrapolate_separators(map.maps().classes);
    EXPECT_EQ(map.picture(), turned(c.closed, c.left, c.right)) << c.column << ' ' << c.left << ' ' << c.right;
  }
}

TEST(MapCodesTest, ASlantedSeparatorIsClosedOnBothOfItsColumns) {
  // Runs in column 2, crosses to column 3 at row 3 and returns in the last row. All eight rows are
  // expected to be filled in both columns.
  Picture slanted = {"..|..", "..|..", "..|..", "..||.", "...|.", "...|.", "...|.", "..|.."};
  Picture closed(8, "..||.");
  // These four empty rows are expected to stay empty, though column 2 has a line above and below
  // them.
  for (Picture* rows : {&slanted, &closed}) rows->insert(rows->end(), 4, ".....");
  for (char line : std::string("||....||")) slanted.push_back(std::string("..") + line + "..");
  closed.insert(closed.end(), 8, "..|..");

  PictureMap map(slanted);
  extrapolate_separators(map.maps().classes);
  EXPECT_EQ(map.picture(), closed) << "and a single one below it as well";
}

}  // namespace
}  // namespace tevk
