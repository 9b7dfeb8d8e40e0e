/*
 * Draws small maps as rows of characters, runs the gap search on them and compares the regions,
 * gaps and map that come out. SegmentedPage keeps the map, the regions and the gaps together, so a
 * second search on the same page starts from what the first one left. Gap ends are compared in
 * cells as they stand, while region boxes are divided by 8 to bring them to cells. Both go into
 * multisets, so the order in which they are found does not matter.
 */
#include "engine/decomp/gaps/segment_search.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <sstream>

#include "engine/decomp/gaps/gap_search.h"
#include "engine/decomp/maps/map_regions.h"
#include "engine/model/regions/region.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

using Lines = std::multiset<std::string>;

struct Rows {
  int count;
  const char* row;
};
Picture rows(std::initializer_list<Rows> parts) {
  Picture picture;
  for (const Rows& part : parts) picture.insert(picture.end(), part.count, part.row);
  return picture;
}

/// A page whose text areas are searched. '#' is text, 'a' the white around it.
class SegmentedPage {
 public:
  /// `text_size` in half cells.
  SegmentedPage(std::initializer_list<Rows> parts, int text_size) : map_(rows(parts)) {
    const RegionMaps maps = map_.maps();
    // Text cells get the given size as their score and the rest 0. The values are written through
    // `maps` into map_, from which the searches take them later.
    std::ranges::transform(maps.classes.cells(), maps.scores.cells().begin(),
                           [=](uint8_t cell) { return (cell & cell::text) != 0 ? text_size : 0; });
    regions_from_map(maps.classes, MapLevels::outer, regions_);
  }
  ~SegmentedPage() {
    while (POLY_REGN* region = regions_.pop_front()) delete region;
  }

  SegmentedPage& search(bool rows_only = false) {
    find_region_segments({map_.maps().classes, map_.maps().scores, rows_only}, regions_, gaps_);
    return *this;
  }
  SegmentedPage& search_vertical_text() {
    find_rotated_region_segments({map_.maps().classes, map_.maps().scores}, regions_, gaps_);
    return *this;
  }
  void make_text_vertical() {
    for (POLY_REGN* region : regions_) region->set_flags(RegionFlag::vertical_text, true);
  }

  /// Left, top, right and bottom in cells.
  Lines regions() const {
    Lines boxes;
    for (const POLY_REGN* region : regions_) {
      std::ostringstream text;
      text << region->box.left / 8.0 << ',' << region->box.top / 8.0 << ' ' << region->box.right / 8.0 << ','
           << region->box.bottom / 8.0;
      boxes.insert(text.str());
    }
    return boxes;
  }
  /// The way they run, and their ends.
  Lines gaps() const {
    Lines lines;
    for (const CLUMP* gap : gaps_) {
      std::ostringstream text;
      text << (gap->kind == ClumpKind::row ? "row " : "column ") << gap->end_a.x << ',' << gap->end_a.y << ' '
           << gap->end_b.x << ',' << gap->end_b.y;
      lines.insert(text.str());
    }
    return lines;
  }
  Picture picture() const { return map_.picture(); }

 private:
  PictureMap map_;
  DLIST<POLY_REGN> regions_;
  GapList gaps_;
};

// The white rows 3 to 5 give a row gap through their middle, 4.5, and the white columns 9 to 11 a
// column gap at 10.5. The column starts at the row gap, which is therefore listed as two pieces
// meeting at 10.5. Regions end where the white of a gap begins, at 3 and 9, not at its middle
// line.
TEST(SegmentSearchTest, GapsCutAPageAndEndWhereTheyMeet) {
  SegmentedPage page({{1, "aaaaaaaaaaaaaaaaaaaa"},
                      {2, "a##################a"},
                      {3, "aaaaaaaaaaaaaaaaaaaa"},
                      {9, "a########aaa#######a"},
                      {1, "aaaaaaaaaaaaaaaaaaaa"}},
                     2);
  EXPECT_EQ(page.search().regions(), Lines({"0,0 20,3", "0,6 9,16", "12,6 20,16"}));
  EXPECT_EQ(page.gaps(), Lines({"row 0,4.5 10.5,4.5", "row 10.5,4.5 20,4.5", "column 10.5,4.5 10.5,16"}));
  // The white that belongs to a gap is cleared from the map, here also in the last row, where the
  // column runs out to the page edge.
  EXPECT_EQ(page.picture(), rows({{1, "aaaaaaaaaaaaaaaaaaaa"},
                                  {2, "a##################a"},
                                  {3, "...................."},
                                  {9, "a########...#######a"},
                                  {1, "aaaaaaaaa...aaaaaaaa"}}));
}

// The white is three cells or six half cells wide: enough for text of 3 half cells, too little for
// text of 4.
TEST(SegmentSearchTest, LargeTextNeedsWiderGaps) {
  const std::initializer_list<Rows> columns = {
      {1, "aaaaaaaaaaaaaaaaaaaa"}, {8, "a########aaa#######a"}, {1, "aaaaaaaaaaaaaaaaaaaa"}};
  EXPECT_EQ(SegmentedPage(columns, 3).search().regions(), Lines({"0,0 9,10", "12,0 20,10"}));
  EXPECT_EQ(SegmentedPage(columns, 4).search().regions(), Lines({"0,0 20,10"}));
}

// The row gap at 7.5 ends at the column gap at 20.5, and together they cut the note out of the
// corner. The rest is an L, so its box still spans the page and overlaps that of the note.
TEST(SegmentSearchTest, AShortGapIsFoundFromTheEndOfAnother) {
  // Beside the note the white is too short to show in the profile of the whole page.
  SegmentedPage page({{1, "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"},
                      {5, "a##################aaa#######a"},
                      {3, "a##################aaaaaaaaaaa"},
                      {28, "a############################a"},
                      {1, "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"}},
                     2);
  EXPECT_EQ(page.search().regions(), Lines({"0,0 30,38", "22,0 30,6"}));
  EXPECT_EQ(page.gaps(), Lines({"row 20.5,7.5 30,7.5", "column 20.5,0 20.5,7.5"}));
}

// The notch opens to the right edge but runs into text on its left, so it gives no gap and the map
// stays as it was. White between columns may end in text: one gap is recorded, yet the two rows of
// text below it hold the columns together as one region.
TEST(SegmentSearchTest, OnlyStrongGapsBetweenColumnsMayEndInText) {
  SegmentedPage notch({{1, "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"},
                       {9, "a############################a"},
                       {3, "a##################aaaaaaaaaaa"},
                       {9, "a############################a"},
                       {1, "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"}},
                      2);
  const Picture before = notch.picture();
  EXPECT_EQ(notch.search().gaps(), Lines());
  EXPECT_EQ(notch.picture(), before);

  SegmentedPage joined_columns({{1, "aaaaaaaaaaaaaaaaaaaa"},
                                {13, "a########aaa#######a"},
                                {2, "a##################a"},
                                {1, "aaaaaaaaaaaaaaaaaaaa"}},
                               2);
  EXPECT_EQ(joined_columns.search().regions(), Lines({"0,0 20,17"}));
  EXPECT_EQ(joined_columns.gaps().size(), 1u);
}

TEST(SegmentSearchTest, AColumnOfTextIsCutIntoRowsOnly) {
  SegmentedPage page({{1, "aaaaaaaaaaaaaaaaaaaa"},
                      {8, "a########aaa#######a"},
                      {3, "aaaaaaaaaaaaaaaaaaaa"},
                      {8, "a########aaa#######a"},
                      {1, "aaaaaaaaaaaaaaaaaaaa"}},
                     2);
  EXPECT_EQ(page.search(true).regions(), Lines({"0,0 20,9", "0,12 20,21"}));
}

// Four white cells do not part text of this size in an ordinary search, and the turned search
// leaves a region without the vertical_text flag whole. Once the flag is set the turned search
// cuts it, and gives the gap as a column in the page's own direction.
TEST(SegmentSearchTest, VerticalTextIsSearchedAsIfTurned) {
  // Wide enough between two lines, but not between two columns of such large letters.
  SegmentedPage page({{1, "aaaaaaaaaaaaaaaaaaaaa"}, {8, "a########aaaa#######a"}, {1, "aaaaaaaaaaaaaaaaaaaaa"}}, 4);
  EXPECT_EQ(page.search().search_vertical_text().regions(), Lines({"0,0 21,10"}));
  page.make_text_vertical();
  EXPECT_EQ(page.search().regions(), Lines({"0,0 21,10"}));
  EXPECT_EQ(page.search_vertical_text().regions(), Lines({"0,0 9,10", "13,0 21,10"}));
  EXPECT_EQ(page.gaps(), Lines({"column 11,0 11,10"}));
  EXPECT_EQ(page.picture(),
            rows({{1, "aaaaaaaaa....aaaaaaaa"}, {8, "a########....#######a"}, {1, "aaaaaaaaa....aaaaaaaa"}}));
}

}  // namespace
}  // namespace tevk
