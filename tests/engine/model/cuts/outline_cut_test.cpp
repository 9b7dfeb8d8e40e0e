/*
 * Cuts outlines in two, either along a straight line or along a chain of chops, and compares the
 * ink of both sides with the drawing they came from. A drawing is traced to an outline, which is
 * handed over to the cut; the pieces arrive in sides.left and sides.right, as seen when looking
 * along the cut. They are then rendered back into pictures of the same size, so that lost, added
 * or misplaced pixels show. The fixture keeps the sides and the chain, which have to be emptied
 * between rounds.
 */
#include "engine/model/cuts/outline_cut.h"

#include <gtest/gtest.h>

#include <array>

#include "tests/engine/model/groups/drawn_letters.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

using Drawing = std::vector<std::string>;

/// The outer border of a drawing's only shape.
std::unique_ptr<POLY_STEP> outline_of(const Drawing& drawing) {
  // The first traced outline is taken and others are dropped, so the ink of a drawing has to hang
  // together. Touching at a corner is enough, as one drawing below relies on.
  CImage image = drawn_image(drawing);
  return std::move(traced(image).front());
}

class OutlineCutTest : public testing::Test {
 protected:
  ~OutlineCutTest() override { clear(); }
  // The lists hold plain pointers, so their nodes are deleted explicitly. The cut does not take
  // over the chops of the chain; they are still the fixture's afterwards.
  void clear() {
    delete_poly_list(sides.left);
    delete_poly_list(sides.right);
    clear_chop_list(chain);
  }

  /// The ink of one side, in a picture as large as the model.
  static Drawing ink(const DLIST<POLY_BASE>& side, const Drawing& model) {
    CImage image(static_cast<int>(model[0].size()), static_cast<int>(model.size()), 1);
    for (const POLY_BASE* node : side) {
      // Drawing a piece at the corner of its own box puts it where it lay in the model, which
      // makes the two pictures comparable pixel by pixel.
      as_chain(node)->render_filled(node->box.left, node->box.top, PIXELS(&image));
    }
    return drawing_of(image);
  }

  /// A new chop where the outline, or a hole in it, passes the point for the last time.
  static CHOP* chop_at(POLY_STEP& outline, I2COORD point) {
    CHOP* chop = nullptr;
    for_subtree<POLY_BASE>(outline, [&](POLY_BASE& node) {
      int i = 0;
      for (const ChainStep step : as_chain(&node)->steps()) {
        if (I2COORD(step.x, step.y) == point) {
          delete chop;
          chop = make_chop(point, -step.dx(), false, *as_chain(&node), i);
        }
        ++i;
      }
    });
    return chop;
  }
  /// Two chops that are joined and lie on the outlines.
  static void add_pair(POLY_STEP& outline, I2COORD a, I2COORD b) {
    CHOP* first = chop_at(outline, a);
    chop_set_partner(*first, chop_at(outline, b), 1);
    // The two chops may lie on different borders, so each goes to the list of the outline on which
    // it was found.
    for (CHOP* chop : {first, first->partner}) chop->outline->chop_list().append_at_end(chop);
  }

  CutSides sides;
  DLIST<CHOP> chain;
};

TEST_F(OutlineCutTest, PartsTheInkAtEveryRowAndColumn) {
  const Drawing shape = {
      "..................",  //
      "..####...#....##..",  //
      "..####..###..##...",  //
      ".#...#..#.#.##....",  //
      ".#.#.#.##.###.....",  //
      ".#...####..#......",  //
      ".#####..###.####..",  //
      "....#........#.#..",  //
      "....###########...",  //
      "..................",
  };
  const int width = static_cast<int>(shape[0].size()), height = static_cast<int>(shape.size());
  for (const bool is_row : {false, true}) {
    // At 0 the line runs along the edge of the picture, and all ink has to end up behind it.
    for (int at = 0; at < (is_row ? height : width); ++at) {
      SCOPED_TRACE((is_row ? "row " : "column ") + std::to_string(at));
      std::array<Drawing, 2> expected = {shape, shape};  // before the line, behind it
      for (int y = 0; y < height; ++y) {
        // The comparison picks the picture from which a pixel is erased. With a column cut at 3, a
        // pixel at x = 2 gives true and disappears from expected[1], the part behind the line; one
        // at x = 3 disappears from expected[0].
        for (int x = 0; x < width; ++x) expected[(is_row ? y : x) < at][y][x] = '.';
      }
      // Rightwards a row leaves what is above it to the left, upwards a column what is before it.
      const OutlineCut cut =
          is_row ? OutlineCut{{0, at}, {width, 0}, {width, 0}} : OutlineCut{{at, height}, {0, -height}, {0, -height}};
      // The outline is used up by the cut, so it is traced anew for each line.
      cut_outline_along_line(outline_of(shape), cut, sides);
      EXPECT_EQ(ink(sides.left, shape), expected[0]);
      EXPECT_EQ(ink(sides.right, shape), expected[1]);
      clear();
    }
  }
}

TEST_F(OutlineCutTest, SlantedCutsKeepAllInkAndEachHoleOnItsSide) {
  const Drawing shape = {
      "................",  //
      "..######........",  //
      ".##....##.......",  //
      ".#..##..#####...",  //
      ".#..##..##..##..",  //
      ".##....###...##.",  //
      "..#######....##.",  //
      "....##..##..##..",  //
      "....##..#####...",  //
      ".....####.......",  //
      "................",
  };
  const int width = static_cast<int>(shape[0].size()), height = static_cast<int>(shape.size());
  for (int bottom = 0; bottom <= width; ++bottom) {
    for (int top = 0; top <= width; ++top) {
      // The line runs from the bottom edge to the top one, so y decreases: from column 2 up to
      // column 10 it is (8,-11).
      const I2COORD along(top - bottom, -height);
      cut_outline_along_line(outline_of(shape), {{bottom, height}, along, along}, sides);
      const Drawing left = ink(sides.left, shape), right = ink(sides.right, shape);
      int lost = 0, filled = 0;
      for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
          // A pixel that lies on both sides counts as kept here. What is measured is ink that has
          // gone and blank that has become ink.
          const bool is_ink = left[y][x] == '#' || right[y][x] == '#';
          lost += shape[y][x] == '#' && !is_ink;
          filled += shape[y][x] != '#' && is_ink;
        }
      }
      EXPECT_EQ(lost, 0) << "from column " << bottom << " up to " << top;
      // A slanted line becomes a staircase, and one blank pixel may be filled on the way. A hole
      // that came out on the wrong side would fill more than that.
      EXPECT_LE(filled, 1) << "from column " << bottom << " up to " << top;
      clear();
    }
  }
}

TEST_F(OutlineCutTest, LeavesWholeWhatTheLineDoesNotPart) {
  const Drawing shape = {
      "#####...",  //
      "#.#.#...",  //
      "#####...",  //
      "#...#...",  //
  };
  // The whole shape goes to the side of the line on which it lies: for an upward line at x = 6
  // that is the left, for one at x = -1 the right. If the line ends inside the shape or has no
  // length, ink lies on both sides of it, and left is the answer.
  const struct {
    const char* what;
    OutlineCut cut;
    bool is_left;
  } cases[] = {
      {"behind", {{6, 4}, {0, -4}, {0, -4}}, true},
      {"before", {{-1, 4}, {0, -4}, {0, -4}}, false},
      {"along the feet", {{0, 4}, {8, 0}, {8, 0}}, true},
      {"along the top, leftwards", {{8, 0}, {-8, 0}, {-8, 0}}, true},
      {"at a corner", {{3, 6}, {4, -4}, {4, -4}}, true},
      {"into the ink only", {{5, 1}, {-1, 0}, {-1, 0}}, true},
      {"no length", {{2, 2}, {0, 0}, {1, 0}}, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::unique_ptr<POLY_STEP> outline = outline_of(shape);
    // The address is kept because the very same object must be passed on, with both of its holes,
    // and not a rebuilt copy.
    const POLY_BASE* whole = outline.get();
    cut_outline_along_line(std::move(outline), c.cut, sides);
    EXPECT_EQ((c.is_left ? sides.left : sides.right).front(), whole);
    EXPECT_EQ(sides.left.size() + sides.right.size(), 1u);
    EXPECT_EQ(whole->children.size(), 2u);
    clear();
  }
}

TEST_F(OutlineCutTest, ClosesEachPieceByItself) {
  const Drawing shape = {
      "#...####",  //
      "#...#..#",  //
      "#...####",  //
      "########",  //
  };
  // Rightwards along y = 3, the line leaves the upper three rows to the left. They fall into two
  // separate pieces, and the hole in the second one comes first in the list.
  cut_outline_along_line(outline_of(shape), {{0, 3}, {8, 0}, {8, 0}}, sides);
  std::vector<I2BOX> boxes;
  for (const POLY_BASE* node : sides.left) boxes.push_back(node->box);
  EXPECT_EQ(boxes, (std::vector<I2BOX>{{5, 1, 7, 2}, {0, 0, 1, 3}, {4, 0, 8, 3}})) << "the hole is an entry of its own";
  EXPECT_EQ(sides.right.size(), 1u);
  // The last row alone is left over, 8 pixels wide and 1 high.
  EXPECT_EQ(sides.right.front()->area, 8);
  EXPECT_TRUE(sides.right.front()->test_flag(NodeFlag::made_by_cut));
}

TEST_F(OutlineCutTest, AShortCutPartsOnlyWhatItCrosses) {
  const Drawing shape = {
      "######",  //
      "#....#",  //
      ".....#",  //
      "###..#",  //
      "#.#..#",  //
      "######",  //
  };
  // The cut starts in the hollow at (3,2) and leads up past the top edge, so it crosses the upper
  // bar alone. The lower bar also reaches column 3 but lies below the start; it stays in one piece
  // and hangs on the right part through the last column.
  cut_outline_along_line(outline_of(shape), {{3, 2}, {0, -3}, {0, -3}}, sides);
  EXPECT_EQ(ink(sides.left, shape), (Drawing{"###...", "#.....", "......", "......", "......", "......"}));
  EXPECT_EQ(ink(sides.right, shape), (Drawing{"...###", ".....#", ".....#", "###..#", "#.#..#", "######"}));
}

TEST_F(OutlineCutTest, FollowsAChainOfChopsThroughAHole) {
  const Drawing shape = {
      "##############",  //
      "#......##....#",  //
      "#.##...##....#",  //
      "#.##...##....#",  //
      "#......##....#",  //
      "##############",  //
  };
  std::unique_ptr<POLY_STEP> outline = outline_of(shape);
  // The points lead down through the upper bar, across the hole and through the lower bar, while
  // the direction handed over points up. The chops are made before the outline is given away;
  // moving the unique_ptr leaves the object they point to in place.
  for (const I2COORD point : {I2COORD(5, 0), I2COORD(5, 1), I2COORD(5, 5), I2COORD(5, 6)}) {
    chain.append_at_end(chop_at(*outline, point));
  }
  // These two pairs lie wholly on one side, at x = 2 and x = 10 with the cut at x = 5, and have to
  // survive.
  add_pair(*outline, {2, 0}, {2, 1});
  add_pair(*outline, {10, 6}, {10, 5});
  add_pair(*outline, {3, 6}, {9, 6});  // on both sides of the cut
  CHOP* stray = chop_at(*outline, {12, 0});
  // The link is one-sided, for the first chop of the list already has another partner. Such a chop
  // has to disappear.
  stray->partner = outline->chop_list().front();
  outline->chop_list().append_at_end(stray);

  EXPECT_TRUE(cut_outline_at_chops(std::move(outline), chain, {0, -6}, sides));
  EXPECT_EQ(chain.front()->point, I2COORD(5, 0)) << "the chain keeps its order";
  const Drawing left = {"#####.........", "#.............", "#.##..........",
                        "#.##..........", "#.............", "#####........."};
  const Drawing right = {".....#########", ".......##....#", ".......##....#",
                         ".......##....#", ".......##....#", ".....#########"};
  EXPECT_EQ(ink(sides.left, shape), left);
  EXPECT_EQ(ink(sides.right, shape), right);
  ASSERT_EQ(sides.right.size(), 1u);
  EXPECT_EQ(sides.right.front()->children.size(), 1u) << "the other hole stays where it is";

  std::vector<I2COORD> kept;
  for (const DLIST<POLY_BASE>* side : {&sides.left, &sides.right}) {
    for (POLY_BASE* top : *side) {
      for_subtree<POLY_BASE>(*top, [&](POLY_BASE& node) {
        for (const CHOP* chop : as_chain(&node)->chop_list()) {
          kept.push_back(chop->point);
          // On the left the border and the opened hole have become one outline, and a piece may
          // start at another point than before. The chops therefore need a new owner and a new
          // step, which is recounted here from the start of the piece.
          EXPECT_EQ(chop->outline, &node);
          EXPECT_EQ(chop->partner->partner, chop);
          I2COORD vertex = node.start;
          for (int i = 0; i < chop->step; ++i) vertex += node.step_at(i);
          EXPECT_EQ(chop->point, vertex);
        }
      });
    }
  }
  EXPECT_EQ(kept, (std::vector<I2COORD>{{2, 1}, {2, 0}, {10, 6}, {10, 5}}));
}

TEST_F(OutlineCutTest, ChopsLoseNeitherHolesNorInk) {
  // In the first case the chain crosses the lower bar and the gap but ends on the border of the
  // hole at (3,2), without leaving at the top, so one side stays empty. In the second it runs
  // through border, island and border again, and both sides get ink.
  const struct {
    const char* what;
    Drawing shape;
    std::vector<I2COORD> points;
    bool is_parted;
  } cases[] = {
      {"over a gap and into a hole",
       {
           "######",  //
           "#....#",  //
           "######",  //
           "#.....",  //
           "######",  //
       },
       {{3, 5}, {3, 4}, {3, 3}, {3, 2}},
       false},
      {"through an island",
       {
           "#########",  //
           "#.......#",  //
           "#.#####.#",  //
           "#.#####.#",  //
           "#.......#",  //
           "#########",  //
       },
       {{5, 0}, {5, 1}, {5, 2}, {5, 4}, {5, 5}, {5, 6}},
       true},
      {"to a corner where the ink hardly touches itself",
       {
           "....###",  //
           "...####",  //
           "..####.",  //
           "..####.",  //
           "...###.",  //
           "....##.",  //
           "....##.",  //
           ".###...",  //
           "####...",  //
           "###....",  //
       },
       {{6, 2}, {4, 7}},
       false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::unique_ptr<POLY_STEP> outline = outline_of(c.shape);
    for (const I2COORD point : c.points) chain.append_at_end(chop_at(*outline, point));
    EXPECT_TRUE(cut_outline_at_chops(std::move(outline), chain, {0, -6}, sides));
    EXPECT_EQ(!sides.left.empty() && !sides.right.empty(), c.is_parted);
    Drawing all = ink(sides.left, c.shape);
    const Drawing right = ink(sides.right, c.shape);
    for (std::size_t y = 0; y < all.size(); ++y) {
      for (std::size_t x = 0; x < all[y].size(); ++x) {
        // A pixel on both sides becomes 2, so overlap spoils the comparison just as lost or added
        // ink does.
        if (right[y][x] == '#') all[y][x] = all[y][x] == '#' ? '2' : '#';
      }
    }
    EXPECT_EQ(all, c.shape);
    clear();
  }
}

TEST_F(OutlineCutTest, ForgetsChopsThatLedToAnotherOutline) {
  const Drawing shape = {"######", "######"};
  std::unique_ptr<POLY_STEP> outline = outline_of(shape);
  const std::unique_ptr<POLY_STEP> beside = outline_of(shape);
  CHOP* from = chop_at(*beside, {2, 0});
  CHOP* to = chop_at(*outline, {2, 2});
  chop_set_partner(*from, to, 1);
  beside->chop_list().append_at_end(from);
  outline->chop_list().append_at_end(to);
  // The line at x = 4 does not touch the chops at x = 2. The link is dropped all the same, since
  // it came from an outline that is not being cut.
  cut_outline_along_line(std::move(outline), {{4, 2}, {0, -2}, {0, -2}}, sides);
  EXPECT_EQ(from->partner, nullptr);
}

TEST_F(OutlineCutTest, LeavesWholeWhatTheChopsDoNotStartOn) {
  const Drawing shape = {"###", "###"};
  const std::unique_ptr<POLY_STEP> other = outline_of(shape);
  EXPECT_FALSE(cut_outline_at_chops(outline_of(shape), chain, {0, -2}, sides));
  // The same shape, but another object: what counts is the outline to which a chop belongs, not
  // where its point lies.
  for (const I2COORD point : {I2COORD(0, 0), I2COORD(0, 2)}) chain.append_at_end(chop_at(*other, point));
  EXPECT_FALSE(cut_outline_at_chops(outline_of(shape), chain, {0, -2}, sides));
  // Neither failed cut loses its outline. The sides were not emptied in between, so the two
  // outlines of the two calls are both here.
  EXPECT_EQ(sides.left.size(), 1u);
  EXPECT_EQ(sides.right.size(), 1u);
}

}  // namespace
}  // namespace tevk
