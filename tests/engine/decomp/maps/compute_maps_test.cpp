/*
 * Checks how groups and a region's children get their classes and are painted into the cell map.
 * The first tests set a group's measures by hand and ask for its class alone, from its shape, from
 * hints or from the letters of a PDF. The later ones paint whole maps and compare them with drawn
 * pictures, and the last follows the score of a cell through several paints.
 */
#include "engine/decomp/maps/compute_maps.h"

#include <gtest/gtest.h>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/maps/group_cells.h"
#include "engine/decomp/maps/group_classes.h"
#include "host/image/image.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

// The image and its pixels are static because the returned run keeps a pointer to them.
DecompositionRun run_at_300_dpi() {
  static CImage page(8, 8, 1);
  static const PIXELS pixels(&page);
  DecompositionRun run;
  run.image = &pixels;
  return run;
}

/// So ragged that it can't be a solid thing.
std::unique_ptr<POLY_STEP> make_comb(int width, int height) {
  // Draws teeth one pixel wide hanging from a top edge one pixel thick. For width 5 and height 3
  // the path goes down 3, makes two turns of E NN E SS, then E, up 3 and back 5. An even width
  // comes out one wider, so the cases use odd ones.
  const std::string tooth_side(height - 1, 'N');
  std::string path(height, 'S');
  for (int x = 1; x < width; x += 2) path += "E" + tooth_side + "E" + std::string(height - 1, 'S');
  path += "E" + std::string(height, 'N') + std::string(width / 2 * 2 + 1, 'W');
  return make_chain({0, 0}, path);
}

// One group with its measures given outright. The band is independent of the height: 40 suits most
// cases, and 0 stands for a group without a line.
struct ShapeCase {
  const char* what;
  enum { solid, ragged } ink;
  int width, height;
  int shape;
  int alignment;
  int expected;
  int band = 40;
  Flags<GroupFlag> flags = {};
};

// Each case has a list of its own and its scores are written straight into the group, so no
// neighbours and no alignment pass play a part.
void expect_classes(const DecompositionRun& run, std::span<const ShapeCase> cases) {
  for (const ShapeCase& c : cases) {
    TestGroups groups;
    CHAR_GROUP& group = c.ink == ShapeCase::ragged ? groups.add(make_comb(c.width, c.height))
                                                   : groups.add(I2BOX(0, 0, c.width, c.height));
    group.shape_class = static_cast<uint8_t>(c.shape);
    group.align_score = static_cast<int16_t>(c.alignment);
    group.band_bottom = static_cast<int16_t>(c.band);
    group.flags = c.flags;
    EXPECT_EQ(group_class_by_shape(run, group), c.expected) << c.what;
  }
}

TEST(GroupClassesTest, ShapeAndPlaceTellTheClass) {
  using enum GroupFlag;
  // Many cases come in pairs that differ in one measure. A scribble turns from doubtful to picture
  // between -8 and -9, a dot without a band turns from doubtful to speck, and a lonely block at
  // -101 is a picture unless it carries row_repeat.
  const ShapeCase cases[] = {
      {"dot of a leader", ShapeCase::solid, 4, 4, kUnevenEdges, -200, cell::text, 0, sure_row_repeat},
      {"rung of a ladder", ShapeCase::solid, 40, 40, kMixedEdges, 1, cell::line, 40, sure_column_repeat},
      {"figure in a column", ShapeCase::solid, 10, 40, kStraightEdges, 12, cell::text, 40, sure_column_repeat},
      {"bar in a text line", ShapeCase::solid, 165, 10, kStraightEdges, 20, cell::line},
      {"dash in a text line", ShapeCase::solid, 39, 10, kStraightEdges, 20, cell::text},
      {"letter among others", ShapeCase::ragged, 21, 40, kMixedEdges, 2, cell::text},
      {"low word alone", ShapeCase::ragged, 91, 40, kMixedEdges, -50, cell::text},
      {"letter nearly alone", ShapeCase::ragged, 21, 40, kMixedEdges, -8, cell::doubtful},
      {"scribble", ShapeCase::ragged, 21, 40, kMixedEdges, -9, cell::picture},
      {"aligned hatching", ShapeCase::ragged, 41, 40, kStraightEdges, 2, cell::text},
      {"long hatching", ShapeCase::ragged, 171, 40, kStraightEdges, 2, cell::line, 0},
      {"solid letter", ShapeCase::solid, 20, 40, kMixedEdges, 2, cell::text},
      {"dot near a line", ShapeCase::solid, 2, 3, kUnevenEdges, 0, cell::doubtful},
      {"blot near a line", ShapeCase::solid, 20, 40, kUnevenEdges, 0, cell::speck},
      {"dot without a line", ShapeCase::solid, 2, 3, kUnevenEdges, 0, cell::speck, 0},
      {"lonely block", ShapeCase::solid, 20, 40, kMixedEdges, -101, cell::picture},
      {"black picture in a row of them", ShapeCase::solid, 300, 200, kStraightEdges, 12, cell::picture, 200},
      {"bar of a headline's letter", ShapeCase::solid, 90, 360, kStraightEdges, 6, cell::text, 360},
      {"lonely block of a leader", ShapeCase::solid, 20, 40, kMixedEdges, -101, cell::text, 40, row_repeat},
  };
  expect_classes(run_at_300_dpi(), cases);

  // With a given tree the same scribble at -9 is only doubtful, no longer a picture.
  DecompositionRun given_tree = run_at_300_dpi();
  given_tree.tree_given = true;
  const ShapeCase scribble[] = {{"scribble", ShapeCase::ragged, 21, 40, kMixedEdges, -9, cell::doubtful}};
  expect_classes(given_tree, scribble);
}

TEST(GroupClassesTest, HintsOfTextAskForBetterAlignment) {
  CImage labels(20, 20, 8);
  // The label is the same everywhere, so the cases differ only in shape, size and alignment.
  std::ranges::fill(labels.data(), uint8_t{4});
  const PIXELS hints(&labels);
  DecompositionRun run = run_at_300_dpi();
  run.hints = &hints;
  // A ragged letter of 21 by 40 needs an alignment of 8 here, where 2 was enough without hints; at
  // 7 it's a speck. A small solid one needs 12 and is doubtful at 11.
  const ShapeCase cases[] = {
      {"letter", ShapeCase::ragged, 21, 40, kMixedEdges, 8, cell::text},
      {"small letter", ShapeCase::ragged, 21, 15, kMixedEdges, 8, cell::doubtful},
      {"unaligned letter", ShapeCase::ragged, 21, 40, kMixedEdges, 7, cell::speck},
      {"solid letter", ShapeCase::solid, 20, 40, kMixedEdges, 4, cell::text},
      {"solid small letter", ShapeCase::solid, 10, 15, kMixedEdges, 11, cell::doubtful},
      {"solid small letter in a good row", ShapeCase::solid, 10, 15, kMixedEdges, 12, cell::text},
      {"blot in a good row", ShapeCase::solid, 20, 40, kUnevenEdges, 12, cell::doubtful},
      {"blot", ShapeCase::solid, 20, 40, kUnevenEdges, 7, cell::speck},
  };
  expect_classes(run, cases);
}

TEST(GroupClassesTest, LettersOfThePdfTellItsText) {
  // In cells of 8 pixels, the second box below covers five letter cells out of twenty. The third
  // has six out of forty and gets no class at all, and the last has one out of 27.
  PictureMap letters({"l.........",  //
                      ".....lll..",  //
                      ".....ll...",  //
                      "..........",  //
                      "....l.....",  //
                      ".........."});
  const CellMap map = letters.maps().classes;
  auto class_at = [&](const I2BOX& box) {
    TestGroups groups;
    return group_class_by_pdf_letters(groups.add(box), map);
  };
  EXPECT_EQ(class_at({0, 0, 50, 30}), cell::text) << "its first cell is a letter";
  EXPECT_EQ(class_at({32, 0, 66, 30}), cell::text) << "small, with several letters in it";
  EXPECT_EQ(class_at({8, 0, 72, 40}), std::nullopt) << "letters inside something larger";
  EXPECT_EQ(class_at({0, 24, 72, 48}), cell::doubtful) << "hardly any letters";
}

TEST(ComputeMapsTest, ChildrenBecomeObstaclesByTheirKind) {
  POLY_REGN region;
  region.set_box({0, 0, 80, 50});
  int left = 0;
  // The expected top row reads in this order: 0 gives s, 1 and 9 give p, 2 and 5 give |, and 3, 4
  // and 7 leave the cell empty, as does the clump after them.
  for (int tag : {0, 1, 2, 3, 4, 5, 7, 9}) {  // a cell each
    auto outline = make_rectangle({left, 0, left + 5, 5});
    outline->set_tag(tag);
    // release() hands the outline over, so the region has to own it from here on.
    region.add_child(outline.release());
    left += 8;
  }
  auto letter = make_rectangle({left, 0, left + 5, 5});
  letter->set_flag(NodeFlag::clump, true);
  region.add_child(letter.release());

  left = 0;
  auto add_region = [&](REGION_TYPE type) -> POLY_REGN& {
    auto* inner = new POLY_REGN;
    // Each inner region is one cell wide and covers rows 2 and 3 of the map.
    inner->set_box({left, 16, left + 6, 30});
    inner->region_type = type;
    region.add_child(inner);
    left += 8;
    return *inner;
  };
  add_region(BOX_REGN);
  add_region(TEXT_REGN);
  // The hint makes the difference: a text region without it is painted p, and with it |. A picture
  // region becomes | by a graphic hint or by its own outline, while the noise region with Hint::no
  // gives p.
  add_region(TEXT_REGN).set_text_hint(Hint::yes);
  add_region(PICTURE_REGN).set_graphic_hint(Hint::yes);
  add_region(PICTURE_REGN).set_flags(RegionFlag::own_outline, true);
  add_region(NOISE_REGN).set_graphic_hint(Hint::no);

  PictureMap map(Picture(5, ".........."));
  // No groups, so whatever is painted comes from the region's children.
  DLIST<CHAR_GROUP> none;
  compute_maps(run_at_300_dpi(), region, none, map.maps());
  EXPECT_EQ(map.picture(), (Picture{"sp|..|.p..", "..........", "|p|||p....", "|p|||p....", ".........."}));
}

TEST(ComputeMapsTest, TextPaintsItsBoxAndOthersTheirOutline) {
  TestGroups groups;
  auto add = [&](const I2BOX& box, Flags<GroupFlag> flags, int alignment) -> CHAR_GROUP& {
    CHAR_GROUP& group = groups.add(box);
    group.shape_class = kMixedEdges;
    group.flags = flags;
    group.align_score = static_cast<int16_t>(alignment);
    return group;
  };
  add({103, 100, 107, 107}, {}, 2);                       // within a cell
  // It touches column 1 and row 2 with a single pixel each, at 115 and 116, and the picture keeps
  // only columns 2 and 3 of rows 0 and 1.
  add({115, 99, 129, 117}, GroupFlag::vertical_text, 2);  // loses its fringe
  // Scored low enough to be a picture, so only the border of its three by four cells is painted.
  add({140, 100, 160, 125}, {}, -101);
  add({95, 130, 120, 180}, {}, 2);  // over two of the map's sides
  // Lies within the cell at column 6, row 6, yet paints three by three cells, columns 4 to 6 and
  // rows 4 to 6.
  CHAR_GROUP& dot = add({148, 148, 152, 152}, GroupFlag::sure_row_repeat, 0);
  dot.band_bottom = 9;

  PictureMap map(Picture(9, ".........."), {100, 100});
  const POLY_REGN region;
  compute_maps(run_at_300_dpi(), region, groups.list, map.maps());
  EXPECT_EQ(map.picture(), (Picture{"T.VV.ppp..",  //
                                    "..VV.p.p..",  //
                                    ".....p.p..",  //
                                    "TTT..ppp..",  //
                                    "TTT.TTT...",  //
                                    "TTT.TTT...",  //
                                    "TTT.TTT...",  //
                                    "TTT.......",  //
                                    ".........."}));
}

TEST(ComputeMapsTest, ScoresOfOverlappingTextAreAveraged) {
  TestGroups groups;
  PictureMap map(Picture(2, "..."));
  const RegionMaps maps = map.maps();
  // The width decides which cells are hit: 16 pixels paint both, 8 only the first.
  auto paint = [&](int right, int score) {
    paint_group_class(groups.add({0, 0, right, 8}), {.group_class = cell::text, .score = score}, maps);
  };
  paint(16, 10);
  paint(8, 21);
  paint(8, 0);
  // 10 and 21 average to 15.5, rounded up to 16, and the score of 0 that follows doesn't pull it
  // down. The second cell was painted once and keeps 10.
  EXPECT_EQ(maps.scores.at(0, 0), 16);
  EXPECT_EQ(maps.scores.at(1, 0), 10);
  paint(8, 300);
  // The mean of 16 and 300 is 158, and it's the mean that is capped at 127. Capping the 300 first
  // would give about 72.
  EXPECT_EQ(maps.scores.at(0, 0), 127);
}

}  // namespace
}  // namespace tevk
