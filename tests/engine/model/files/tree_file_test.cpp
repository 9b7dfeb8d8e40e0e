/*
 * Round-trips outline trees through a binary file and expects a second save to give the same bytes
 * as the first. The fixture holds the tree to save, the loaded tree and the path; RecognisedLine
 * fills the first with a text region whose groups, results, chops and words point at one another.
 * After the bytes, single expectations check that links lead to the right objects of the loaded
 * tree. The fonts are reached through page_fonts(), outside the fixture, whose destructor clears
 * them for the next test.
 */
#include "engine/model/files/tree_file.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <random>

#include "engine/model/files/tree_records.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "tests/engine/model/outlines/chains.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

class TreeFileTest : public testing::Test {
 protected:
  // An index that was read has room for classes.
  TreeFileTest() { classind_alloc(page_fonts().classes, 0); }
  ~TreeFileTest() override {
    delete_poly_list(tree_);
    delete_poly_list(loaded_);
    fonttab_clear(page_fonts());
    std::remove(path_.c_str());
  }

  std::string saved(const DLIST<POLY_BASE>& tree, Flags<ResultFlag> filter = {}) {
    EXPECT_TRUE(save_outline_tree(path_, tree, filter));
    std::ifstream file(path_, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  bool load(const std::string& bytes) {
    std::remove(path_.c_str());  // disks are slow at replacing files
    // The stream is a temporary, so the file is flushed and closed at the end of this statement,
    // before it is read.
    std::ofstream(path_, std::ios::binary) << bytes;
    delete_poly_list(loaded_);
    return load_outline_tree(path_, loaded_);
  }

  const std::string path_ = testing::TempDir() + "tree_file";
  DLIST<POLY_BASE> tree_;
  DLIST<POLY_BASE> loaded_;
};

// The group is made while the pointer still holds the outline; after release() has handed it to
// the region, get() would return null.
CHAR_GROUP* add_group(DLIST<CHAR_GROUP>& groups, POLY_REGN& region, std::unique_ptr<POLY_STEP> outline) {
  CHAR_GROUP* group = group_init_from_outline(outline.get());
  region.add_child(outline.release());
  groups.append_at_end(group);
  return group;
}

// The result reaches from first up to, but not including, end: "oi" is told as (o, space, 2). A
// null end means that no group follows. The box is that of the first group alone.
CHAR_RESULT* add_result(CHAR_GROUP* first, CHAR_GROUP* end, int groups, std::initializer_list<CHOICE> choices = {}) {
  CHAR_RESULT* result = result_init_span(first, end, first->box, groups, 77);
  for (const CHOICE& choice : choices) result->choices.append_at_end(choice_new(choice));
  first->starting_results.append_at_end(result);
  return result;
}

void link(CHOP* a, CHOP* b) {
  a->partner = b;
  b->partner = a;
}

/// A line "oi l" with a speck, in which every record has values that a new one hasn't.
class RecognisedLine {
 public:
  explicit RecognisedLine(DLIST<POLY_BASE>& tree) : region(make_region_outline({0, 0, 100, 40}, tree)) {
    region.region_type = TEXT_REGN;
    CHAR_GROUP* speck = add_group(region.noise_groups, region, make_rectangle({90, 2, 91, 4}));
    add_result(speck, nullptr, 1);
    // add_words() walks the groups that add_letters() appends, so the letters must come first.
    add_letters();
    add_words();
    add_line();
    add_font();
    fill_region();
  }

  POLY_REGN& region;

 private:
  void add_letters() {
    auto ring = make_rectangle({10, 10, 30, 30});
    ring->add_child(make_chain({15, 15}, "EEEEEEEEEESSSSSSSSSSWWWWWWWWWWNNNNNNNNNN").release());
    POLY_STEP& hole = *as_chain(ring->children.front());
    // The last argument counts steps along the chain. In the hole, 35 steps from (15,15) are 10
    // east, 10 south, 10 west and 5 north, which gives (15,20); 15 steps give (25,20).
    CHOP* outer = make_chop({10, 20}, 1, true, *ring, 10);
    CHOP* inner = make_chop({15, 20}, -1, false, hole, 35);
    CHOP* beyond = make_chop({25, 20}, 1, false, hole, 15);
    link(outer, inner);
    // The chops of the hole form a cycle of two, so in whatever order they are stored, one link
    // leads to a chop that hasn't been read yet.
    inner->next = beyond;
    beyond->next = inner;
    outer->value = -12;
    outer->type = 3;
    outer->feature = 0xFEDCBA98;
    outer->score = -1234;
    ring->chop_list().append_at_end(outer);
    hole.chop_list().append_at_end(inner);
    hole.chop_list().append_at_end(beyond);
    ring->set_color(7);

    CHAR_GROUP* o = add_group(region.groups, region, std::move(ring));
    CHAR_GROUP* i = add_group(region.groups, region, make_rectangle({40, 10, 44, 30}));
    CHAR_GROUP* space = group_init();
    region.groups.append_at_end(space);
    CHAR_GROUP* l = add_group(region.groups, region, make_rectangle({60, 5, 64, 30}));
    o->rows = {30, 36, 10, 4};
    o->underline_width = 2;
    o->underline_offset = -3;
    o->flags = Flags(GroupFlag::pitch_cell) | GroupFlag::row_repeat;
    group_set_space_kind(*space, BreakKind::thick);

    CHOICE worst = choice_init_single(CHOICE_SOURCE::CSEL, 60, u'c', -5);
    CHOICE best = choice_init_single(CHOICE_SOURCE::CSEL, 40, u'o');
    CHOICE other = choice_init_codes(CHOICE_SOURCE::PCC, 10, u"ffi");
    best.AMA = 30;
    other.AMA = 20;
    other.flags = Flags(ChoiceFlag::chosen) | ChoiceFlag::misfit;
    CHAR_RESULT* result = add_result(o, i, 1, {worst, best, other, best});
    result->flags = Flags(ResultFlag::chosen) | ResultFlag::separator_cut;
    result->least_context_cost = 4000;
    result->chop_tries = 2;
    add_result(o, space, 2);
    CHOICE combined = choice_init_from_score(u'i', CHOICE_SOURCE::RCOMB, -17000);
    combined.SLP = -300;
    add_result(i, space, 1, {combined});
    add_result(space, l, 1);
    add_result(l, nullptr, 1);
  }

  // The iterator goes from o over i to space, which ends the first word, then on to l, where the
  // second begins. The third node has no group and only serves as a target.
  void add_words() {
    auto group = region.groups.begin();
    for (int i = 0; i < 3; ++i) region.graph_nodes.append_at_end(new WORD_GRAPH_NODE);
    WORD_GRAPH_NODE* first = region.graph_nodes.front();
    WORD_GRAPH_NODE* second = region.graph_nodes.next_of(first);
    first->box = {10, 10, 44, 30};
    first->first_group = *group;
    first->end_group = *++ ++group;
    first->font = 1;
    first->stamp = 9;
    second->box = {60, 5, 64, 30};
    second->first_group = *++group;
    wordgraph_add_arc(*first, *first, *second, first->box, 1)->flags = ArcFlag::italic;
    wordgraph_add_arc(*first, *second, *region.graph_nodes.back(), region.box, 2)->colour = make_colour(1, 2, 3);
    wordgraph_add_arc(*second, *second, *region.graph_nodes.back(), second->box, 1)->font = 1;
  }

  void add_line() {
    TEXT_LINE* line = new TEXT_LINE;
    line->box = {10, 5, 64, 30};
    line->aligned_left = -2;
    baseline_curve_set_line(line->baseline, 100, 1, 30);
    region.text_lines.append_at_end(line);
  }

  void add_font() {
    CLASSIND classes;
    classind_alloc(classes, 300);
    for (char16_t letter : u"oil") classind_find_or_add_char(classes, letter);
    DLIST<FONT_RECORD> fonts;
    FONT_RECORD* font = new FONT_RECORD;
    font_alloc_class_stats(*font, 1, classes.count());
    // Classes are numbered from 0 in the order of "oil", so 1 is the i, whose width of 4 is looked
    // up after loading.
    stat_block_add(font_class_to_measure(*font, 1)->width, 4);
    stat_block_add(font->heights[kXHeight], 20);
    font->italic_balance = -3;
    font->digit_distance = {7, 0, 2};
    font->letter_gap = {3, 0.5, 12};
    fonts.append_at_end(font);
    fonttab_build(page_fonts(), fonts, classes);
  }

  void fill_region() {
    region.set_flags(RegionFlag::inverse, true);
    region.set_table_hint(Hint::no);
    region.alignment = Alignment::centred;
    region.pitch = 12;
    region.text_score = 1;
    region.x_height = 20.5;
    region.split_rate = 0.25;
    region.language = -1;
    region.noise_limit = 4;
    region.main_font = 1;
  }
};

TEST_F(TreeFileTest, TracedPagesComeBack) {
  CImage image = drawn_image({
      "###########...",
      "#.........#.##",
      "#..####...#.##",
      "#..#..#...#...",
      "#..####...#...",
      "#.........#..#",
      "###########...",
  });
  // The box has the size of the drawing, 14 by 7. The type matters, as a graphic region would lose
  // its chains on saving.
  make_page_outline(14, 7, tree_).region_type = TEXT_REGN;
  trace_block_contours(PIXELS(&image), tree_, false);
  const std::string bytes = saved(tree_);
  // The length is given because a plain conversion would stop at the first byte, which is zero.
  // High bytes come first: 0x13 is 16 + 3 and 0xC5 is 12 * 16 + 5.
  EXPECT_EQ(bytes.substr(0, 5), std::string("\0\x13\0\0\xC5", 5)) << "19 types and 197 descriptors";

  ASSERT_TRUE(load(bytes));
  EXPECT_TRUE(saved(loaded_) == bytes);
  const POLY_BASE* page = loaded_.front();
  EXPECT_EQ(as_region(page)->region_type, TEXT_REGN);
  // The four levels are the frame, its hole, the small ring in it and that ring's hole. The other
  // two children are the block and the dot at the right.
  EXPECT_EQ(page->depth, 4);
  ASSERT_EQ(page->children.size(), 3u);
  const POLY_BASE* frame = page->children.front();
  EXPECT_EQ(frame->parent, page);
  EXPECT_EQ(path_of(*as_chain(frame)), path_of(*as_chain(tree_.front()->children.front())));
  EXPECT_TRUE(frame->children.front()->test_flag(NodeFlag::hole));
}

TEST_F(TreeFileTest, RecognisedTextComesBack) {
  RecognisedLine line(tree_);
  const std::string bytes = saved(tree_);
  ASSERT_TRUE(load(bytes));
  EXPECT_TRUE(saved(loaded_) == bytes);

  const POLY_REGN& region = *as_region(loaded_.front());
  ASSERT_EQ(region.groups.size(), 4u);
  auto group = region.groups.begin();
  const CHAR_GROUP *o = *group, *i = *++group, *space = *++group, *l = *++group;
  const POLY_STEP* ring = o->outlines.front();
  EXPECT_EQ(ring->box, I2BOX(10, 10, 30, 30));
  EXPECT_EQ(ring->get_color(), 7);
  EXPECT_TRUE(space->outlines.empty());
  EXPECT_EQ(l->outlines.front()->box, I2BOX(60, 5, 64, 30));
  EXPECT_EQ(region.noise_groups.front()->outlines.front()->box, I2BOX(90, 2, 91, 4));

  const CHOP* outer = ring->chop_list().front();
  const CHOP* inner = as_chain(ring->children.front())->chop_list().front();
  EXPECT_EQ(outer->partner, inner);
  EXPECT_EQ(inner->partner, outer);
  EXPECT_EQ(inner->next->next, inner);
  EXPECT_EQ(inner->side, -1);
  EXPECT_EQ(inner->outline, ring->children.front());

  const CHAR_RESULT* single = o->starting_results.front();
  EXPECT_EQ(single->end_group, i);
  EXPECT_TRUE(i->ending_results.contains(single));
  EXPECT_EQ(o->starting_results.back()->end_group, space);
  EXPECT_EQ(l->starting_results.front()->end_group, nullptr);
  // RecognisedLine sets neither current_choice nor adaptive_choice. The list is worst, best,
  // other, best, and the current choice must be the first of the two equal ones.
  auto choice = single->choices.begin();
  EXPECT_EQ(single->current_choice, *++choice);
  EXPECT_EQ(single->adaptive_choice, *++choice);
  EXPECT_EQ(choice_text(**choice), u"ffi");

  const CHOICE* combined = i->starting_results.front()->choices.front();
  EXPECT_TRUE(combined->flags.has(ChoiceFlag::scored));
  EXPECT_EQ(combined->CLP, -1700);
  EXPECT_EQ(combined->SLP, -300);

  const WORD_GRAPH_NODE* first = region.graph_nodes.front();
  const WORD_GRAPH_NODE* second = region.graph_nodes.next_of(first);
  EXPECT_EQ(first->first_group, o);
  EXPECT_EQ(first->end_group, space);
  EXPECT_EQ(second->first_group, l);
  EXPECT_EQ(first->text_line, region.text_lines.front());
  EXPECT_EQ(first->outgoing.back()->last, second);
  EXPECT_EQ(first->outgoing.back()->target, region.graph_nodes.back());

  EXPECT_EQ(fonttab_class_width(page_fonts(), choice_init_single(CHOICE_SOURCE::FWX, 0, u'i'), 1).width, 4);
}

TEST_F(TreeFileTest, OnlyTextRegionsKeepChainsAndNoiseIsLeftOut) {
  make_region_outline({0, 0, 10, 10}, tree_).region_type = NOISE_REGN;
  for (REGION_TYPE type : {TEXT_REGN, GRAPHIC_REGN}) {
    POLY_REGN& region = make_region_outline({0, 0, 10, 10}, tree_);
    region.region_type = type;
    region.add_child(make_rectangle({2, 2, 4, 4}).release());
  }
  ASSERT_TRUE(load(saved(tree_)));
  ASSERT_EQ(loaded_.size(), 2u);
  EXPECT_EQ(loaded_.front()->children.size(), 1u);
  EXPECT_EQ(loaded_.back()->children.size(), 0u);
}

// The file has only the record types before the font table, and loads as an empty tree. The two
// entries that stay are the empty slot 0 and the font of RecognisedLine.
TEST_F(TreeFileTest, FilesWithoutFontsLeaveThePageItsOwn) {
  const RecognisedLine line(tree_);
  BIT_SERIAL file;
  ASSERT_TRUE(serial_file_create(file, path_, tree_record_types().first(kFontTable)));
  file.write_bits(0, 32);
  ASSERT_TRUE(file.close());
  EXPECT_TRUE(load_outline_tree(path_, loaded_));
  EXPECT_TRUE(loaded_.empty());
  EXPECT_EQ(page_fonts().count(), 2);
}

// Only the first result of o is flagged as chosen, so its second and those of i and l are dropped.
// The space's result isn't flagged either, but a group without outlines is no letter, so it stays.
TEST_F(TreeFileTest, AFilterLeavesOutResultsOfLetters) {
  RecognisedLine line(tree_);
  ASSERT_TRUE(load(saved(tree_, ResultFlag::chosen)));
  std::vector<std::size_t> results;
  for (const CHAR_GROUP* group : as_region(loaded_.front())->groups) results.push_back(group->starting_results.size());
  EXPECT_EQ(results, (std::vector<std::size_t>{1, 0, 1, 0}));
}

TEST_F(TreeFileTest, AFailedSaveIsToldAndLeavesTheTreeAlone) {
  RecognisedLine line(tree_);
  const std::string bytes = saved(tree_);
  // On Linux this device can be opened but fails each write as if the disk were full; the next
  // path can't even be opened.
  EXPECT_FALSE(save_outline_tree("/dev/full", tree_));
  EXPECT_FALSE(save_outline_tree("/no/such/folder/file", tree_));
  EXPECT_EQ(line.region.children.front()->box, I2BOX(90, 2, 91, 4));
  EXPECT_TRUE(saved(tree_) == bytes);

  CHOP* chop = line.region.groups.front()->outlines.front()->chop_list().front();
  // A partner outside the tree has no record that the file could refer to, so the save must fail
  // rather than write a broken link.
  CHOP foreign;
  chop->partner = &foreign;
  EXPECT_FALSE(save_outline_tree(path_, tree_));
}

TEST_F(TreeFileTest, DeepNestingIsNoMatter) {
  POLY_REGN& region = make_region_outline({0, 0, 30000, 30000}, tree_);
  region.region_type = TEXT_REGN;
  POLY_BASE* inner = nullptr;
  constexpr int kLevels = 20000;
  // Builds from the inside out, each outline taking the former one as its child. Code that called
  // itself for each level would need 20000 nested calls, which could exhaust the stack.
  for (int level = 0; level < kLevels; ++level) {
    POLY_BASE* outline = make_rectangle({100, 100, 101, 101}).release();
    if (inner) outline->add_child(inner);
    inner = outline;
  }
  region.add_child(inner);
  const std::string bytes = saved(tree_);
  ASSERT_TRUE(load(bytes));
  EXPECT_TRUE(saved(loaded_) == bytes);
}

TEST_F(TreeFileTest, DamagedFilesAreSurvived) {
  RecognisedLine line(tree_);
  const std::string bytes = saved(tree_);
  fonttab_clear(page_fonts());
  PageRecords records;
  const PageInWork page(records);
  // Each proper prefix, the empty file included, must be refused and leave neither nodes nor
  // fonts, however much was read before the cut.
  for (std::size_t size = 0; size < bytes.size(); ++size) {
    ASSERT_FALSE(load(bytes.substr(0, size))) << size;
    ASSERT_TRUE(loaded_.empty());
    ASSERT_EQ(page_fonts().count(), 0);
  }
  std::minstd_rand random(1);
  int refused = 0;
  constexpr int kDamages = 3000;
  for (int i = 0; i < kDamages; ++i) {
    std::string damaged = bytes;
    // Changes one to four bytes, as a number from 0 to 3 is counted down to and including 0. A
    // byte may be hit twice or get the value it had.
    for (int change = random() % 4; change >= 0; --change) damaged[random() % damaged.size()] = random() >> 8;
    if (!load(damaged)) {
      ++refused;
    } else {
      std::remove(path_.c_str());
      // Some damage only alters values and is accepted; such a tree must still be whole enough to
      // be saved, which saved() checks.
      saved(loaded_);
    }
  }
  EXPECT_GT(refused, kDamages / 4);
  // The fixture's destructor runs after records and page are gone, so the loaded nodes are freed
  // here, while both still exist.
  delete_poly_list(loaded_);
}

}  // namespace
}  // namespace tevk
