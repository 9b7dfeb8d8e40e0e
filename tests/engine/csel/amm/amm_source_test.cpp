/*
 * Exercises a matcher that learns letter shapes from a page and recognises later letters by them.
 * Letters are drawn from small functions, taught with `learn` and asked about with `read`, which
 * returns the texts found, nearest first. What was learnt outlives the drawn letter and lasts
 * until a new page is opened, so the fixture opens one for each test. Further tests cover the pass
 * that drops misread samples, the search through a tree, the debug views and joined dots.
 */
#include "engine/csel/amm/amm_source.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <set>

#include "engine/csel/amm/amm_parameters.h"
#include "engine/csel/amm/amm_passes.h"
#include "engine/csel/amm/amm_tree.h"
#include "engine/csel/amm/amm_views.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/page_tracing.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

constexpr int kBase = 400;

/// A letter drawn where `is_ink(x, y)` says so. Each stands at a place of its own.
class DrawnLetter {
 public:
  DrawnLetter(int width, int height, const std::function<bool(int, int)>& is_ink) : image_(width, height, 1) {
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        if (is_ink(x, y)) image_.SetRect(tagRECT{x, y, x + 1, y + 1});
    const PIXELS pixels(&image_);
    // The letter stands on the base line at 400. One of 24 rows reaches the mean line at 376, one
    // of 34 rows the top line at 366.
    CHAR_GROUP* group = group_from_image(pixels, {next_left(), kBase - height}, nullptr);
    group->rows = {.base = kBase, .second = kBase + 10, .mean = kBase - 24, .top = kBase - 34};
    groups_.append_at_end(group);
    result_ = result_init_span(group, nullptr, group->box, 1, 100);
    // The group lists the result, and `result_` is a second pointer to it for the calls below.
    group->starting_results.append_at_end(result_);
  }
  ~DrawnLetter() {
    while (POLY_STEP* outline = groups_.front()->outlines.pop_front()) delete outline;
    group_list_clear(groups_);
  }

  void learn(const ClassifierPlugin& amm, std::u16string_view codes) {
    const PIXELS pixels(&image_);
    amm.learn({.result = *result_, .groups = groups_, .image = &pixels},
              choice_init_codes(CHOICE_SOURCE::RCOMB, 0, codes));
  }
  /// Adds the matcher's choices to those that the letter has; answers their texts.
  std::u16string read(const ClassifierPlugin& amm) {
    const PIXELS pixels(&image_);
    SLIST<CHOICE> found;
    // The letter's own choices go in as `others`, and the matcher notes in their `AMA` how well
    // they fit. Its own finds go to a separate list.
    amm.classify({.result = *result_, .groups = groups_, .image = &pixels, .others = &result_->choices}, found);
    std::u16string texts;
    for (const CHOICE* choice : found) texts += choice_text(*choice);
    // Distance and serial come from the front of the list, so they are read before it is cleared.
    // Without a find they are `kNoScore` and 0.
    nearest = found.empty() ? kNoScore : found.front()->D;
    serial = found.empty() ? 0 : found.front()->t;
    choice_list_clear(found);
    return texts;
  }
  CHOICE& add_choice(char16_t code) {
    CHOICE* choice = choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, code));
    choice_list_insert(choice, result_->choices);
    return *choice;
  }

  int nearest = kNoScore;
  int serial = 0;

 private:
  static int next_left() {
    static int left = 0;
    // Steps of 50 keep letters of up to 24 columns apart. The place matters, as a letter isn't
    // matched with the one sample learnt from itself.
    return left += 50;
  }

  CImage image_;
  DLIST<CHAR_GROUP> groups_;
  CHAR_RESULT* result_ = nullptr;
};

bool is_on_ring(int x, int y) {
  const double square = (x - 11.5) * (x - 11.5) + (y - 11.5) * (y - 11.5);
  // The ring lies between radius 8 and 12 around the middle of a 24 by 24 image.
  return square < 12 * 12 && square > 8 * 8;
}
bool is_on_cross(int x, int y) { return std::abs(x - y) < 3 || std::abs(x + y - 23) < 3; }
// A gap of 4 by 4 pixels at the top makes it differ from the full ring by 16 pixels, near enough
// to be matched.
bool is_on_notched_ring(int x, int y) { return is_on_ring(x, y) && !(y < 4 && x > 9 && x < 14); }

class AmmSource : public testing::Test {
 protected:
  // Opening a new page drops what an earlier test has taught.
  AmmSource() { amm.open({.new_page = true}); }
  ~AmmSource() override { amm.close(); }

  const ClassifierPlugin amm = amm_plugin();
  DrawnLetter ring_{24, 24, is_on_ring};
  DrawnLetter cross_{24, 24, is_on_cross};
};

TEST_F(AmmSource, ReadsWhatItHasLearntOnThePage) {
  CHOICE& as_o = ring_.add_choice(u'o');
  CHOICE& as_c = ring_.add_choice(u'c');
  EXPECT_EQ(ring_.read(amm), u"");

  ring_.learn(amm, u"o");
  EXPECT_EQ(ring_.read(amm), u"") << "it can't be its own witness";
  // A second ring at another place is the witness. It is gone after this line, but what was learnt
  // from it stays.
  DrawnLetter(24, 24, is_on_ring).learn(amm, u"o");
  EXPECT_EQ(ring_.read(amm), u"o");
  EXPECT_EQ(ring_.nearest, 0);
  EXPECT_EQ(as_o.AMA, 0);
  EXPECT_EQ(as_c.AMA, 125) << "nothing like it was learnt";
  EXPECT_EQ(cross_.read(amm), u"");
  DrawnLetter notched(24, 24, is_on_notched_ring);
  EXPECT_EQ(notched.read(amm), u"o");
  EXPECT_GT(notched.nearest, 0);

  amm.open({.new_page = true});
  EXPECT_EQ(ring_.read(amm), u"") << "another page";
}

TEST_F(AmmSource, LeavesOutTallLettersAndSpaces) {
  DrawnLetter tall(20, 65, [](int, int) { return true; });
  tall.learn(amm, u"l");
  EXPECT_EQ(tall.read(amm), u"");
  ring_.learn(amm, u" ");
  EXPECT_EQ(ring_.read(amm), u"");
}

TEST_F(AmmSource, LooksAtProposalsAndForSomethingNear) {
  DrawnLetter(24, 24, is_on_ring).learn(amm, u"o");
  DrawnLetter(24, 24, is_on_notched_ring).learn(amm, u"c");
  ring_.add_choice(u'x');
  // The proposal x has no sample, so the near ring is found by itself, while the notched one goes
  // unmentioned until c is proposed.
  EXPECT_EQ(ring_.read(amm), u"o");
  ring_.add_choice(u'c');
  ring_.add_choice(u'o');
  EXPECT_EQ(ring_.read(amm), u"oc");
}

TEST_F(AmmSource, ForgetsMisreadLetters) {
  ring_.add_choice(u'o');
  ring_.add_choice(u'x');
  for (int i = 0; i < 3; ++i) ring_.learn(amm, u"o");
  for (int i = 0; i < 3; ++i) cross_.learn(amm, u"x");
  // A ring taught as x is the misread one: it looks like the three o and unlike the three crosses.
  DrawnLetter(24, 24, is_on_notched_ring).learn(amm, u"x");
  EXPECT_EQ(ring_.read(amm), u"ox");
  EXPECT_EQ(amm_precore_pass(), 1);
  // The x must be gone for the ring, yet the true crosses still have to be found.
  EXPECT_EQ(ring_.read(amm), u"o");
  EXPECT_EQ(cross_.read(amm), u"x");
}

TEST_F(AmmSource, KeepsLettersThatLookLikeTheBeginningOfJoinedOnes) {
  for (int i = 0; i < 3; ++i) ring_.learn(amm, u"o");
  for (int i = 0; i < 3; ++i) cross_.learn(amm, u"ox");
  // The same drawing is kept this time, because an o is what "ox" begins with.
  DrawnLetter(24, 24, is_on_notched_ring).learn(amm, u"ox");
  EXPECT_EQ(amm_precore_pass(), 0);
}

TEST_F(AmmSource, DrawsWhatADeveloperAsksFor) {
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "amm views";
  std::filesystem::create_directories(folder);
  const SettingsOverride override{{"debug_folder", folder.string()}};
  const auto drawn = [&] {
    std::multiset<std::string> captions;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
      // The first five characters of a file name are cut off, so only the caption behind them is
      // compared.
      captions.insert(file.path().stem().string().substr(5));
      std::filesystem::remove(file);
    }
    return captions;
  };
  // Clears out what an earlier run may have left, since `drawn` deletes the files as it lists
  // them.
  drawn();
  ring_.learn(amm, u"o");
  EXPECT_TRUE(drawn().empty());

  constexpr int kLearning = 0x100, kComparisons = 0x10;  // what is drawn of the watched class
  amm_watched_class = u'o';
  amm.set_flags(kLearning);
  DrawnLetter(24, 24, is_on_notched_ring).learn(amm, u"o");
  cross_.learn(amm, u"x");
  // A set with repeats, so a view drawn twice would show. The cross adds none, as x isn't the
  // watched class.
  EXPECT_EQ(drawn(), (std::multiset<std::string>{"Prototype", "Sample"}));
  amm.set_flags(kComparisons);
  DrawnLetter(24, 24, is_on_ring).read(amm);
  EXPECT_EQ(drawn(), (std::multiset<std::string>{"Shift__0_0_", "Shift__0__1_", "Shift__1_0_", "Shift__1__1_"}));
  amm.set_flags(0);
  // Serial 2 belongs to the cross, as the x in the view's name below shows.
  amm_show_serial = 2;
  amm_build_tree();
  amm_show_tree_wait();
  EXPECT_EQ(drawn(), (std::multiset<std::string>{"AMMTree", "Proto_2_in_char_x"}));
}

TEST_F(AmmSource, FindsTheSameInATree) {
  amm_use_cog = 1;
  const auto learn = [&](bool (*is_ink)(int, int), const char16_t* code) {
    DrawnLetter(24, 24, is_ink).learn(amm, code);
  };
  learn(is_on_ring, u"o");
  learn(is_on_notched_ring, u"c");
  learn(is_on_cross, u"x");
  // The tree is built from what has been learnt so far, so this comes after the three samples.
  amm_build_tree();
  const AMM_NODE& root = *amm_state().tree;
  ASSERT_EQ(root.children.size(), 1) << "of the rings";
  EXPECT_EQ(root.children.front()->members.size(), 2);
  // The cross resembles neither ring and stays at the root.
  EXPECT_EQ(root.members.size(), 1);
  // Both rings are found without a proposal, as they share a node.
  EXPECT_EQ(ring_.read(amm), u"oc");
  EXPECT_EQ(cross_.read(amm), u"x");
  amm_use_cog = 0;
}

TEST_F(AmmSource, KnowsWhetherTheDotsOfAPageRunIntoTheirStrokes) {
  DrawnLetter joined(5, 34, [](int, int) { return true; });
  // Taught twice, since a single sample from the letter itself would give no answer.
  for (int i = 0; i < 2; ++i) joined.learn(amm, u"i");
  EXPECT_EQ(joined.read(amm), u"i");
  // `read` has just set the serial to that of the sample it found.
  EXPECT_TRUE(amm.is_joined_i(joined.serial));
  EXPECT_FALSE(amm.is_joined_i(0));
}

}  // namespace
}  // namespace tevk
