/*
 * Checks the passes that rearrange a page's regions: dissolving undecided ones, gathering a
 * table's text, removing frames, retyping small text and giving labels to graphics. The fixture
 * holds one page in tree_ and two lists, texts_ and others_, that refer to regions of that tree.
 * Tests add regions below page_, enter them in a list where the pass reads it, run the pass and
 * look at parents, types and lists.
 */
#include "engine/decomp/region_edits.h"

#include <gtest/gtest.h>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/maps/region_maps.h"
#include "engine/decomp/outlines/page_frames.h"
#include "engine/decomp/text_region_absorb.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

class RegionEditsTest : public testing::Test {
 protected:
  RegionEditsTest() {
    tree_.append_at_end(&page_);
    page_.set_box({0, 0, 2500, 3300});
  }
  ~RegionEditsTest() override {
    // Loose groups belong to no region any more, so they are cleared on their own and not with the
    // tree.
    group_list_clear(loose_groups_);
    delete_poly_list(tree_);
  }

  // The outline becomes a child of the region and the group refers to it, so a pass that moves the
  // group has to move the outline too.
  static CHAR_GROUP& add_group(POLY_REGN& region, const I2BOX& box) {
    CHAR_GROUP* group = group_init_from_outline(&add_outline(region, box));
    region.groups.append_at_end(group);
    return *group;
  }

  // The bundle works on the fixture's own lists, so a test sees in texts_ and others_ what a pass
  // has moved.
  PageRegions regions() { return {tree_, texts_, others_}; }

  DLIST<POLY_BASE> tree_;
  // Made on the heap because tree_ owns it: delete_poly_list frees it in the destructor. It must
  // be declared after tree_ only in the sense that both exist before the constructor joins them.
  POLY_REGN& page_ = *new POLY_REGN;
  DLIST<CHAR_GROUP> loose_groups_;
  // Regions in these two lists are children in the tree as well, and it is the tree that frees
  // them.
  ISLIST<POLY_REGN> texts_;
  ISLIST<POLY_REGN> others_;
};

TEST_F(RegionEditsTest, UndecidedRegionsDissolveAtAnyDepth) {
  POLY_REGN& undecided = add_region(page_, CONT_GR_REGN, {0, 0, 500, 500});
  CHAR_GROUP& first = add_group(undecided, {10, 10, 20, 20});
  POLY_REGN& nested = add_region(undecided, CONT_GR_REGN, {100, 100, 200, 200});
  CHAR_GROUP& second = add_group(nested, {110, 110, 120, 120});
  POLY_REGN& decided = add_region(page_, CONT_GR_REGN, {600, 0, 700, 100});
  // Lies two undecided levels deep and has to come up to the page when both of them dissolve.
  POLY_REGN& nested_decided = add_region(nested, TABLE_REGN, {150, 150, 180, 180});
  decided.set_graphic_hint(Hint::yes);
  nested_decided.set_table_hint(Hint::yes);
  add_group(decided, {610, 10, 620, 20});

  flatten_undecided_regions(page_, loose_groups_);
  EXPECT_EQ(decided.parent, &page_);
  EXPECT_EQ(nested_decided.parent, &page_);
  // The two decided regions and the outlines of the two loose groups.
  EXPECT_EQ(page_.children.size(), 4u);
  ASSERT_EQ(loose_groups_.size(), 2u);
  for (const CHAR_GROUP* group : {&first, &second}) EXPECT_EQ(group->outlines.front()->parent, &page_);
  EXPECT_EQ(loose_groups_.front(), &first);
  // A decided region keeps its groups, so the third group is not among the loose ones.
  EXPECT_EQ(decided.groups.size(), 1u);
}

TEST_F(RegionEditsTest, ATablesTextIsGathered) {
  POLY_REGN& table = add_region(page_, TABLE_REGN, {100, 100, 900, 700});
  // A table without text must not get an empty text region.
  merge_table_text_regions(table);
  EXPECT_TRUE(table.children.empty());

  POLY_REGN& cell = add_region(table, CELL_REGN, {100, 100, 500, 300});
  for (const I2BOX& box : {I2BOX(110, 110, 300, 200), I2BOX(310, 110, 480, 200)}) {
    POLY_REGN& text = add_region(cell, TEXT_REGN, box);
    text.text_score = 5;
    add_group(text, {box.left, box.top, box.left + 10, box.top + 10});
  }
  merge_table_text_regions(table);
  EXPECT_TRUE(cell.children.empty());
  // The gathered text is appended to the table itself, not to the cell it came from.
  const POLY_REGN* text = as_region(table.children.back());
  EXPECT_EQ(text->region_type, TEXT_REGN);
  EXPECT_EQ(text->text_hint(), Hint::yes);
  EXPECT_EQ(text->table_hint(), Hint::no);
  // The new region covers the whole table, not just the area of the two texts, which ends at (480,
  // 200).
  EXPECT_EQ(text->as_rectangle(), table.box);
  EXPECT_EQ(text->parent, &table);
  EXPECT_EQ(text->depth, 1);
  EXPECT_EQ(text->groups.size(), 2u);
  // Scores add up: 5 + 5.
  EXPECT_EQ(text->text_score, 10);
}

TEST_F(RegionEditsTest, FramesAcrossThePageAreTakenOut) {
  // Added before the upper frame, so that the result shows an order from top to bottom and not
  // that of the children.
  const POLY_REGN& lower = add_region(page_, BOX_REGN, {150, 2000, 2400, 2900});
  const POLY_REGN& upper = add_region(page_, CONT_TABLE_REGN, {100, 300, 2450, 900});
  add_region(page_, BOX_REGN, {100, 1000, 2200, 1500});   // ends too early
  add_region(page_, BOX_REGN, {1000, 50, 1100, 3250});    // runs the other way
  add_region(page_, TEXT_REGN, {100, 1600, 2450, 1700});  // no frame
  OwnedNodes frames;
  frames = take_spanning_frames(page_);
  ASSERT_EQ(frames.size(), 2u);
  EXPECT_EQ(frames.front(), &upper);
  EXPECT_EQ(frames.back(), &lower);
  // Two of the five regions have left the page.
  EXPECT_EQ(page_.children.size(), 3u);
}

TEST_F(RegionEditsTest, TextNeedsRoomInOneDirection) {
  const struct {
    int width;
    int height;
    // A side of 15 is enough in both directions. With a side of 14 the other one has to make up
    // for it: 400 does, 90 doesn't.
    bool is_text;
  } cases[] = {{14, 400, true}, {14, 90, false}, {400, 14, true}, {14, 14, false}, {15, 15, true}};
  for (const auto& [width, height, is_text] : cases) {
    POLY_REGN& region = add_region(page_, TEXT_REGN, {0, 0, width, height});
    texts_.append_at_end(&region);
    retype_small_text_regions(regions(), 300);
    EXPECT_EQ(texts_.contains(&region), is_text) << width << " x " << height;
    // A region is in exactly one list: what is no text moves from texts_ to others_.
    EXPECT_EQ(others_.contains(&region), !is_text);
    EXPECT_EQ(region.region_type, is_text ? TEXT_REGN : GRAPHIC_REGN);
  }
}

TEST_F(RegionEditsTest, GraphicsWithEnoughTextGroupsAreText) {
  POLY_REGN& graphic = add_region(page_, CONT_GR_REGN, {0, 0, 100, 100});
  // A region without groups has no share of text at all.
  EXPECT_FALSE(has_text_share(graphic));
  add_group(graphic, {0, 0, 50, 50}).decomp_class = cell::doubtful;
  // One text group beside one doubtful group is not enough. The next one makes it two of three,
  // although text then covers just 484 + 100 pixels against 2500 doubtful ones.
  add_group(graphic, {50, 50, 72, 72}).decomp_class = cell::text;
  EXPECT_FALSE(has_text_share(graphic));
  add_group(graphic, {80, 80, 90, 90}).decomp_class = cell::text;
  EXPECT_TRUE(has_text_share(graphic));
  // A child region rules the graphic out, however many text groups it has.
  add_region(graphic, TEXT_REGN, {0, 0, 10, 10});
  EXPECT_FALSE(has_text_share(graphic));
}

TEST_F(RegionEditsTest, CellSidesInANodeBecomeLinesAmongPictures) {
  TTBK_INFO maps;
  // Cells are 8 pixels wide, so the map covers 160 x 160 pixels and both rules lie on it.
  maps.set_size(20, 20);
  const CellMap classes = maps.class_map();
  for (uint8_t& cells : classes.cells()) cells = cell::line;
  POLY_REGN& node = add_region(page_, BOX_REGN, {0, 0, 100, 100});
  std::vector<POLY_STEP*> sides;
  for (const I2BOX& box : {I2BOX(10, 10, 90, 14), I2BOX(10, 130, 90, 134)}) {
    CLUMP* rule = new CLUMP;
    rule->kind = ClumpKind::cell_row;
    rule->box = box;
    sides.push_back(&add_outline(node, box));
    rule->members.append_at_end(sides.back());
    // The rules hang on the page while their outlines are children of the node; the pass has to
    // bring the two together.
    page_.rule_lines.append_at_end(rule);
  }
  // Set again because the second side, at y = 130 to 134, was added as a child too; the box has to
  // end at 100 to leave that side out.
  node.box = {0, 0, 100, 100};
  mark_line_outlines_in_node(page_, node, {{0, 0}, classes, maps.score_map()});
  // The side within the box becomes a grid line; the one below it keeps the tag it was made with.
  EXPECT_EQ(sides[0]->get_tag(), static_cast<int>(ClumpKind::grid_row));
  EXPECT_EQ(sides[1]->get_tag(), kUnevenEdges);
  // Row 1 covers y = 8 to 16 and so the first side; row 16 covers 128 to 136 and the second, which
  // stays a line.
  EXPECT_EQ(classes.at(5, 1), cell::picture);
  EXPECT_EQ(classes.at(5, 16), cell::line);
}

TEST_F(RegionEditsTest, FramesRoundTextDissolve) {
  // Two frames, one in the other, round a text; a third one is empty, a fourth as small as a letter.
  POLY_STEP& outer = add_outline(page_, {100, 100, 2400, 3200});
  POLY_STEP& inner = add_outline(outer, {120, 120, 2300, 3100});
  POLY_REGN& text = add_region(inner, TEXT_REGN, {500, 500, 1500, 700});
  POLY_STEP& empty = add_outline(page_, {0, 0, 2500, 400});
  POLY_STEP& small = add_outline(page_, {400, 400, 570, 480});
  texts_.append_at_end(&text);
  // The group of a frame has to go with it, or it would refer to an outline that is no longer
  // there.
  page_.groups.append_at_end(group_init_from_outline(&outer));
  CHAR_GROUP* letter = group_init_from_outline(&small);
  page_.groups.append_at_end(letter);

  dissolve_page_frames(regions());
  EXPECT_EQ(text.parent, &page_);
  // The empty frame, the small one and the text, which has come up from two levels below.
  ASSERT_EQ(page_.children.size(), 3u);
  EXPECT_EQ(page_.children.front(), &empty);
  EXPECT_EQ(page_.groups.front(), letter);
}

TEST_F(RegionEditsTest, AGraphicKeepsItsInkBesideText) {
  POLY_REGN& graphic = add_region(page_, GRAPHIC_REGN, {0, 100, 2100, 1000});
  auto add_axes = [&](int left) {
    // Closes an L one pixel thick: 900 down, 900 right, 1 up, 899 back, 899 up and 1 left.
    const std::string side(899, 'N'), base(899, 'W');
    graphic.add_child(
        make_chain({left, 100}, std::string(900, 'S') + std::string(900, 'E') + "N" + base + side + "W").release());
  };
  add_outline(graphic, {1100, 100, 2000, 1000});  // a frame
  add_axes(0);                                    // black at the page's edge
  add_axes(50);
  // The first text lies within the boxes of both pairs of axes, the second within the frame. Both
  // are siblings of the graphic, not children.
  for (int left : {200, 1200}) texts_.append_at_end(&add_region(page_, TEXT_REGN, {left, 300, left + 300, 400}));
  dissolve_page_frames(regions());
  ASSERT_EQ(graphic.children.size(), 1u);
  // Only the axes away from the edge stay, although a text lies within their box too.
  EXPECT_EQ(graphic.children.front()->box.left, 50);
}

TEST_F(RegionEditsTest, ANewGraphicTakesItsLabels) {
  const struct {
    const char* what;
    I2BOX text;
    // At the side a gap of 10 is accepted and one of 60 is not. Below, the gap is 20 each time,
    // and a height of 40 passes where 80 fails.
    bool is_label;
  } cases[] = {
      {"beside", {1010, 600, 1100, 625}, true},           {"too far beside", {1060, 600, 1150, 625}, false},
      {"caption", {500, 1020, 1000, 1060}, true},         {"high text below", {500, 1020, 1000, 1100}, false},
      {"wide text below", {50, 1020, 1400, 1060}, false}, {"on it", {600, 600, 700, 625}, true},
      {"at a corner", {1010, 1010, 1050, 1030}, false},
  };
  for (const auto& [what, box, is_label] : cases) {
    // Not part of the page, as a graphic that is just being made; the pass gets the page's
    // children separately.
    POLY_REGN graphic;
    graphic.set_box({500, 500, 1000, 1000});
    POLY_REGN& text = add_region(page_, TEXT_REGN, box);
    absorb_small_text_regions(page_.children, graphic, 300);
    EXPECT_EQ(text.region_type, is_label ? CONT_GR_REGN : TEXT_REGN) << what;
    // The graphic grows round a label it takes and keeps its box otherwise.
    EXPECT_EQ(graphic.box.contains(box), is_label) << what;
    // The region stays on the page, so it is retyped to keep it from counting as text in the next
    // rounds.
    text.region_type = CONT_REGN;
  }
}

TEST_F(RegionEditsTest, TextThatGoesOnIsNoLabel) {
  POLY_REGN& line = add_region(page_, TEXT_REGN, {600, 1020, 900, 1050});
  // Follows 30 pixels below the line, which therefore reads as the start of running text and not
  // as a caption.
  POLY_REGN& paragraph = add_region(page_, TEXT_REGN, {600, 1080, 900, 1500});
  POLY_REGN graphic;
  graphic.set_box({500, 500, 1000, 1000});
  absorb_small_text_regions(page_.children, graphic, 300);
  EXPECT_EQ(line.region_type, TEXT_REGN);

  paragraph.region_type = GRAPHIC_REGN;
  // 2300 of 2500 pixels is too wide for the line to be a label, even with no text after it; 2200
  // below is not.
  graphic.set_box({0, 500, 2300, 1000});  // nearly as wide as the page
  absorb_small_text_regions(page_.children, graphic, 300);
  EXPECT_EQ(line.region_type, TEXT_REGN);
  graphic.set_box({0, 500, 2200, 1000});
  absorb_small_text_regions(page_.children, graphic, 300);
  EXPECT_EQ(line.region_type, CONT_GR_REGN);
}

}  // namespace
}  // namespace tevk
