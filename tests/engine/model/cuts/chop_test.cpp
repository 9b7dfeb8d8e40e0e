/*
 * Exercises the chops that mark places on an outline where it may be cut. A chop knows its outline
 * and the step at which it lies, is joined to a partner by a link with a cost, and can lead on to
 * a further chop through next. The tests build small outlines with hand-counted steps, then copy,
 * place, check or remove their chops and look at whether these links still agree.
 */
#include "engine/model/cuts/chop.h"

#include <gtest/gtest.h>

#include "host/base/log.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// A bar of 10 by 4 pixels with a chop in the middle of its lower and one of its upper side, joined to a cut.
struct CutBar {
  // The border has 28 steps: 4 down, 10 right, 4 up and 10 left. The point (5,4) is thus reached
  // after 4 + 5 = 9 steps and (5,0) after 4 + 10 + 4 + 5 = 23.
  std::unique_ptr<POLY_STEP> bar = make_rectangle({0, 0, 10, 4});
  CHOP* lower = make_chop({5, 4}, 1, false, *bar, 9);
  CHOP* upper = make_chop({5, 0}, -1, true, *bar, 23);

  CutBar() {
    bar->chop_list().append_at_end(lower);
    bar->chop_list().append_at_end(upper);
    chop_set_partner(*lower, upper, 4);
  }
};

std::string check(const POLY_STEP& outline) {
  std::string log;
  // The sink writes into a local string, so the former one has to be back in place before this
  // function returns.
  LogSink before = set_log_sink([&log](const LogEntry& entry) {
    if (entry.text.find("chop") != std::string_view::npos) log += entry.text;
  });
  check_chops(outline);
  set_log_sink(before);
  return log;
}

TEST(ChopTest, KeepsStepsInRange) {
  auto bar = make_rectangle({0, 0, 10, 4});
  // Steps wrap round the 28 of the border: -1 becomes the last step, 27, and 28 becomes 0.
  for (auto [step, kept] : {std::pair(-1, 27), {28, 0}, {5, 5}}) {
    std::unique_ptr<CHOP> chop(make_chop({0, 0}, 1, false, *bar, step));
    EXPECT_EQ(chop->step, kept);
  }
}

TEST(ChopTest, PartnersPreferTheCheaperLink) {
  CHOP a, b, c;
  chop_set_partner(a, &b, 10);
  // At equal cost the earlier link stays; it takes a lower one, 9 against 10, to win the chop
  // over.
  chop_set_partner(c, &b, 10);
  EXPECT_EQ(b.partner, &a);
  EXPECT_EQ(chop_partner_kind(a), 0);
  chop_set_partner(c, &b, 9);
  EXPECT_EQ(b.partner, &c);
}

TEST(ChopTest, CopiesAWholeChain) {
  CutBar cut;
  CHOP far_upper, far_lower;
  chop_set_partner(far_lower, &far_upper, 3);
  // The next pointers form a ring between upper and far_lower. The copy has to recognise chops it
  // has already met, or it would not come to an end.
  cut.upper->next = &far_lower;
  far_lower.next = cut.upper;
  DLIST<CHOP> copies;
  copy_chop_chain(*cut.lower, copies);
  ASSERT_EQ(copies.size(), 4u);
  for (const CHOP* copy : copies) {
    // A copy points to its original through copy. Partners must be joined among the copies in the
    // same way as among the originals.
    EXPECT_EQ(copy->partner->partner, copy);
    EXPECT_EQ(copy->partner->copy, copy->copy->partner);
    EXPECT_EQ(copy->copy->copy, nullptr);
    EXPECT_FALSE(copy->flags.has(ChopFlag::full));
  }
  EXPECT_EQ(copies.front()->partner->next->copy, &far_lower);
  clear_chop_list(copies);
}

TEST(ChopTest, ShowsItselfAndReportsBrokenLinks) {
  CutBar cut;
  EXPECT_EQ(chop_text(*cut.upper), "CHOP(5,0), p=(5,4), nc=(-1,-1), t=X, v=0, f=0x9");
  EXPECT_EQ(check(*cut.bar), "");
  CHOP stray;
  cut.upper->partner = nullptr;
  cut.lower->next = &stray;
  // The chop at (5,4) is reported twice, for a partner that does not point back and for a next
  // chop outside the cut. The one at (5,0) has lost its partner altogether.
  EXPECT_EQ(check(*cut.bar),
            "Non-mutual chop at (5,4) on outline at (0,0)->(10,4)\n"
            "Incorrect nextchop on chop at (5,4) on outline at (0,0)->(10,4)\n"
            "Non-mutual chop at (5,0) on outline at (0,0)->(10,4)\n");
}

TEST(ChopTest, OutlinesAreCopiedWithTheirChops) {
  CutBar cut;
  // A cut from the outer border to a hole, and on from the hole's other side.
  POLY_STEP* hole = make_chain({7, 1}, "EESSWWNN").release();
  cut.bar->add_child(hole);
  CHOP* outer = make_chop({8, 4}, 1, false, *cut.bar, 12);
  CHOP* inner = make_chop({8, 3}, -1, false, *hole, 5);
  cut.bar->chop_list().append_at_end(outer);
  hole->chop_list().append_at_end(inner);
  chop_set_partner(*outer, inner, 1);

  POLY_STEP copy;
  copy.copy_from(*cut.bar);
  // The links between the originals survive this, as the check on outer and inner below shows.
  cut.bar->clear_chop_links();
  EXPECT_EQ(path_of(copy), path_of(*cut.bar));
  const POLY_STEP* hole_copy = as_chain(copy.children.front());
  // The copied cut must join the copied border to the copied hole, with no pointer back into the
  // original.
  EXPECT_EQ(copy.chop_list().back()->partner, hole_copy->chop_list().front());
  EXPECT_EQ(hole_copy->chop_list().front()->partner->outline, &copy);
  EXPECT_EQ(outer->partner, inner);
  EXPECT_EQ(check(copy), "");
}

TEST(ChopTest, NewChopsFindTheirPlaceOnTheOutline) {
  // The chop given at step 11 belongs at 9, two steps away. A window of 3 reaches that place; a
  // window of 1 does not, so the chop keeps its step and is marked as rejected.
  for (auto [window, found] : {std::pair(3, true), {1, false}}) {
    auto bar = make_rectangle({0, 0, 10, 4});
    DLIST<CHOP> chops;
    CHOP* late = make_chop({5, 4}, 1, false, *bar, 11);  // two steps too late
    CHOP* exact = make_chop({5, 0}, -1, false, *bar, 23);
    late->value = 3;
    exact->value = 8;
    chops.append_at_end(exact);
    chops.append_at_end(late);
    bar->insert_chops(chops, window);
    // The list does not follow the steps, for 23 stands before 9 here.
    EXPECT_EQ(bar->chop_list().front(), exact);
    EXPECT_EQ(late->step, found ? 9 : 11);
    EXPECT_EQ(late->flags.has(ChopFlag::rejected), !found);
    EXPECT_FALSE(exact->flags.has(ChopFlag::rejected));
  }
}

TEST(ChopTest, ChopsOfBrokenCutsAreRemoved) {
  CutBar cut;
  // The second cut ends on a chop that is joined elsewhere.
  CHOP* third = make_chop({3, 4}, 1, false, *cut.bar, 7);
  CHOP* fourth = make_chop({3, 0}, -1, false, *cut.bar, 25);
  cut.bar->chop_list().append_at_end(third);
  cut.bar->chop_list().append_at_end(fourth);
  chop_set_partner(*third, fourth, 5);
  CHOP stray;
  third->next = &stray;
  // Marking sets flags and the next call removes what carries them, so the order matters. Both
  // ends of the second cut go, though the bad pointer is on one of them.
  cut.bar->mark_unpaired_chops(false);
  cut.bar->remove_flagged_chops();
  ASSERT_EQ(cut.bar->chop_list().size(), 2u);
  EXPECT_EQ(cut.bar->chop_list().front(), cut.lower);
}

}  // namespace
}  // namespace tevk
