/*
 * Checks which classifiers are consulted for a character, in which order, and what is learnt from
 * finished words. Fake plugins stand in for four classifiers: they answer from a shared map and
 * write their names or the learnt letters into shared strings, which the tests compare. The
 * fixture installs the fakes before it registers the set, and resets the answers and the learnt
 * text, because these globals outlive a test. Whole blobs, pieces, watched results and words then
 * go through their own entry points with the same fakes.
 */
#include "engine/recog/classification.h"

#include <gtest/gtest.h>

#include <map>

#include "engine/model/groups/group_editing.h"
#include "engine/params/recog.h"
#include "engine/recog/choices/adaptive_votes.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/words/word_learning.h"
#include "host/page/letter.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

// What the classifiers under test read, and what was asked of them.
std::map<CHOICE_SOURCE, char16_t> answers;
// Names are appended in the order of the calls, so a comparison also catches a classifier asked
// twice or too early.
std::string asked;
std::u16string learnt;

// The source is a template parameter, so the lambdas know it without capturing anything.
template <CHOICE_SOURCE kSource>
ClassifierPlugin fake() {
  return {.open = [](const ClassifierSetup&) { return kSource; },
          .learn = [](const ClassifierInput&, const CHOICE& choice) { learnt += choice_text(choice) + u' '; },
          .classify =
              [](const ClassifierInput&, SLIST<CHOICE>& choices) {
                asked += choice_source_name(choice_init_single(kSource, 0, u'a')) + std::string(" ");
                // Looking first keeps operator[] from inserting a zero character for a source
                // without an answer; such a classifier is recorded as asked but adds no choice.
                if (answers.contains(kSource)) {
                  choices.append_at_end(choice_new(choice_init_single(kSource, 0, answers[kSource])));
                }
              }};
}

class Classification : public testing::Test {
 protected:
  Classification() : line_(u"h") {
    CLASSIFIER_SET& set = class_mgr();
    set.plugin(CSEL) = fake<CSEL>();
    set.plugin(PCC) = fake<PCC>();
    set.plugin(FWX) = fake<FWX>();
    set.plugin(AMM) = fake<AMM>();
    classifier_set_register_all({});
    answers = {{CSEL, u'h'}, {PCC, u'h'}, {FWX, u'h'}, {AMM, u'h'}};
    learnt.clear();
    result_clear_choices(result());
  }
  ~Classification() override {
    // The code list and the classifier set are global, so both are reset before the next test
    // builds its own.
    classifier_set_set_code_list({});
    classifier_set_shutdown();
  }

  CHAR_RESULT& result() { return line_.result(0); }
  std::string asked_for_blob(bool force = false) {
    result_clear_choices(result());
    asked.clear();
    classify_blob_with_set(result(), line_, BlobPass::all, force);
    return asked;
  }
  // Unlike asked_for_blob, this keeps the earlier choices, so that a second call shows what is
  // still asked about a piece already read.
  std::string asked_for_piece() {
    asked.clear();
    classify_piece_with_set(result(), 0, line_);
    return asked;
  }

  ReadLine line_;
};

TEST_F(Classification, AsksForASecondOpinionWhereItHelps) {
  EXPECT_EQ(asked_for_blob(), "CSEL PCC ");
  answers[CSEL] = kRejectCode;
  EXPECT_EQ(asked_for_blob(), "CSEL ") << "nothing to read here";
  answers[PCC] = kRejectCode;
  // Two rejects alone would end after CSEL, as the call before shows; force carries the question
  // on to FWX.
  EXPECT_EQ(asked_for_blob(true), "CSEL PCC FWX ");

  // The switch takes effect at registration. It can be set back at once, and the slot of PCC still
  // stays empty, so FWX gives the second opinion.
  vorna_uses_pcc = 0;
  classifier_set_register_all({});
  vorna_uses_pcc = 1;
  answers[CSEL] = u'h';
  EXPECT_EQ(classifier_set_slot(static_cast<int>(PCC)), nullptr);
  EXPECT_EQ(asked_for_blob(), "CSEL FWX ");
}

TEST_F(Classification, ReadsAPieceOnce) {
  EXPECT_EQ(asked_for_piece(), "CSEL PCC FWX AMM ");
  EXPECT_EQ(choice_text(*result().current_choice), u"h");
  EXPECT_EQ(result().adaptive_choice->source, AMM);
  EXPECT_EQ(asked_for_piece(), "AMM ");
  // A reading that was only guessed is looked at again.
  result().choices.insert_at_front(choice_new(choice_init_single(AMBI, 0, u'm')));
  EXPECT_EQ(asked_for_piece(), "CSEL PCC AMM ");
}

TEST_F(Classification, AsksFurtherAboutLettersInPiecesButNotAboutLettersSideBySide) {
  ReadLine line(u"abc");
  answers[CSEL] = kRejectCode;
  const auto asked_for = [&](CHAR_RESULT& first, int groups) {
    CHAR_GROUP* end = first.first_group;
    // The end is the group behind the span: two steps from the first letter lead to the third, so
    // the span covers a and b.
    for (int i = 0; i < groups; ++i) end = line.groups.next_of(end);
    asked.clear();
    classify_piece_with_set(*result_make_span(first.first_group, end, line.groups, false), 0, line);
    return asked;
  };
  EXPECT_EQ(asked_for(line.result(0), 2), "CSEL PCC ");
  // Narrowing the second letter makes the pair look like pieces of one character, and now FWX and
  // AMM are asked too.
  line.result(1).first_group->box.right = 13;
  EXPECT_EQ(asked_for(line.result(0), 2), "CSEL PCC FWX AMM ");
  EXPECT_EQ(asked_for(line.result(2), 1), "CSEL PCC FWX AMM ");
  CHAR_GROUP& touching = *line.result(2).first_group;
  // At twice its height in width, a single group is treated like letters that touch, and the
  // further questions stop.
  touching.box.right = touching.box.left + 2 * touching.box.height();
  EXPECT_EQ(asked_for(line.result(2), 1), "CSEL PCC ");
}

TEST_F(Classification, LetsAKnownLetterVoteForFwx) {
  const I2BOX& box = result().box;
  LETTER quarter;
  quarter.set_box(to_rect(box));
  quarter.code = u'¼';
  std::vector<LETTER> letters = {quarter};
  classifier_set_set_code_list(letters);
  EXPECT_EQ(asked_for_piece(), "CSEL PCC AMM ");
  int votes = 0;
  // The comparison adds 0 or 1. The vote carries the source FWX although the fake was not asked,
  // and ¼ arrives spelled out as 1/4.
  for (const CHOICE* choice : result().choices) votes += choice->source == FWX && choice_text(*choice) == u"1/4";
  EXPECT_EQ(votes, 1);

  letters = {quarter, quarter};  // two letters in one place are none
  classifier_set_set_code_list(letters);
  result_clear_choices(result());
  // Clearing the choices is not enough: the flag also has to go for the piece to count as unread.
  result().flags.clear(ResultFlag::asked);
  EXPECT_EQ(asked_for_piece(), "CSEL PCC FWX AMM ");
}

TEST_F(Classification, KeepsAtLeastAReject) {
  result().choices.append_at_end(choice_new(choice_init_single(AMM, 0, u'h')));
  amm_debug_control = CDM_DISABLE;
  reclassify_adaptive_slots(result(), 0, line_);
  // Set back before the assertions, because a failing ASSERT_EQ leaves the test at once and would
  // keep the matcher disabled for later ones.
  amm_debug_control = CDM_ENABLED;
  ASSERT_EQ(result().choices.size(), 1u);
  EXPECT_EQ(result().choices.front()->codes[0], kRejectCode);
}

TEST_F(Classification, ReadsAnewWhatADeveloperLooksAt) {
  asked_for_piece();
  asked.clear();
  debug_focus_box = {0, 0, 500, 500};
  reclassify_result_unwatched(result(), line_);
  EXPECT_EQ(asked, "CSEL PCC FWX AMM ");
  EXPECT_EQ(debug_focus_box, I2BOX(0, 0, 500, 500));
  debug_focus_box = {};

  csel_debug_flags = 5;
  asked.clear();
  classify_result_watched(result(), line_);
  csel_debug_flags = 0;
  EXPECT_EQ(asked, "AMM CSEL PCC FWX ") << "whatever was asked before";
  // The plugin keeps the flags it was given while watched, even though the global is 0 again; they
  // go with the next classifier_set_set_debug_flags.
  EXPECT_EQ(class_mgr()[CSEL].flags, kWatchFlag | 5);
  classifier_set_set_debug_flags();
  EXPECT_EQ(class_mgr()[CSEL].flags, 0u);
}

TEST_F(Classification, LearnsWordsThatAreSure) {
  ReadLine line(u"fish");
  WORD_ARC& word = line.word(0);
  auto* reading = new WORD_CHOICE;
  word_set_entries(*reading, entries_of(line, 0, 4));
  // The list holds this very object, so changing its kind further down changes what
  // learn_from_word sees.
  word_list_insert(reading, word.words);
  learn_from_word(word, line);
  EXPECT_EQ(learnt, u"f s h ") << "a lone 'i' may be another stroke";

  learnt.clear();
  reading->kind = WordKind::system_dictionary;
  reading->dictionary_class = DictionaryClass::system;
  learn_from_word(word, line);
  EXPECT_EQ(learnt, u"f i s h ");

  // Another dictionary word disagrees about the second letter.
  auto* other = new WORD_CHOICE;
  std::vector<WORD_ENTRY> entries = entries_of(line, 0, 4);
  entries[1].choice = choice_new(choice_init_single(CSEL, 3, u'l'));
  word_set_entries(*other, entries);
  other->kind = WordKind::system_dictionary;
  other->dictionary_class = DictionaryClass::system;
  word.words.append_at_end(other);
  learnt.clear();
  learn_from_word(word, line);
  EXPECT_EQ(learnt, u"f s h ");
}

}  // namespace
}  // namespace tevk
