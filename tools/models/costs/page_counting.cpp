/*
 * Has the engine read a printed page and counts, under the keys that the model is asked with, how
 * often each answer was right. count_page() prepares the page and its truth, StepCounter listens
 * to the engine's stages and starts counts during the reading, and a last count follows when the
 * reading is over. PageCounter does the counting by comparing the boxes of cells and words with
 * the letters printed there. The counts of these steps go into one CostCounts, which is dropped at
 * the end if too few readings were right.
 */
#include "tools/models/costs/page_counting.h"

#include <stdexcept>
#include <string_view>

#include "engine/face/engine_context.h"
#include "engine/face/exports.h"
#include "engine/recog/choices/agreement.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/choices/look_alikes.h"
#include "engine/recog/language_setup.h"
#include "engine/recog/recog_context.h"
#include "engine/recog/words/word_keys.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/run/stage.h"
#include "tools/models/costs/letter_shares.h"
#include "tools/models/costs/page_truth.h"

namespace tevk {
namespace {

// Refers to the truth and the counts without owning them, so both must outlive it. One object
// serves a page from the first step to the last, since the letter shares and the tally of readings
// carry on between steps.
class PageCounter {
 public:
  PageCounter(const PageTruth& truth, CostCounts& counts) : truth_(truth), shares_(truth), counts_(counts) {}

  void count_results(const ISLIST<POLY_REGN>& regions) {
    for (POLY_REGN* region : regions) {
      for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
        for (const CHAR_GROUP* group : GroupRun(node->first_group, node->end_group, region->groups)) {
          for (CHAR_RESULT* result : group->starting_results)
            if (result->choices.front()) count(*result, static_cast<int>(node->font), *region);
        }
      }
    }
  }

  // With open_ones_alone, words that are done are left out; otherwise they would count again at
  // each step.
  void count_words(const ISLIST<POLY_REGN>& regions, RatingMode mode, bool open_ones_alone) {
    for (const POLY_REGN* region : regions) {
      for (const WORD_GRAPH_NODE* node : region->graph_nodes)
        for (const WORD_ARC* word : node->outgoing)
          if (!open_ones_alone || !word->flags.has(ArcFlag::done)) count(*word, mode);
    }
  }

  // Multiplies instead of dividing, so a page without readings passes and nothing is divided by
  // zero. With fewest_right at 0.08, 79 right ones of 1000 are too few.
  bool is_readable(double fewest_right) const {
    return static_cast<double>(readings_.right) >= fewest_right * readings_.all;
  }

 private:
  void count(CHAR_RESULT& result, int font_id, const POLY_REGN& region) {
    const CoveredLetters covered = truth_.covered_by(result.box);
    const auto [own, before_next] = context_keys(result, kOwnContext, region);
    // Two questions are judged apart: the cell's own context is right if it doesn't hold several
    // letters, the one before the next cell if it holds at least one. A piece of a broken 'm'
    // covers no letter: the first is right, the second wrong. For 'r' and 'n' in one cell it is
    // the other way round.
    count_context(own, covered.count <= 1);
    count_context(before_next, covered.count >= 1);
    // Asked once for each cell, also for those without a single letter, because takes() moves the
    // shares on. Context and widths are counted whatever it answers.
    if (shares_.takes(covered.letter)) count_readings(result, covered.letter, font_id, region);
    if (covered.letter && !is_raised_figure(*covered.letter))
      counts_.add_width(class_index_of_text(covered.letter->text), relative_width(result, region));
  }

  void count_context(const CONTEXT_KEY& key, bool right) {
    counts_.add(TreeGroup::context, key.tree, key.class_id, key.key, right);
  }

  // Judges the readings of one cell. Without a letter, because the cell is a piece or holds
  // several, each of its readings counts as wrong.
  void count_readings(const CHAR_RESULT& result, const PlacedLetter* letter, int font_id, const POLY_REGN& region) {
    const WidthSurroundings surroundings = width_surroundings(result, font_id, region);
    for (const CHOICE* choice : result.choices) {
      // Ends at the first reading without a score, so this relies on the scored ones standing in
      // front.
      if (!choice->flags.has(ChoiceFlag::scored)) break;
      if (choice->flags.has(ChoiceFlag::duplicate) || choice->source == CHOICE_SOURCE::AMBI) continue;
      const bool right = letter && is_right_reading(choice_codes(*choice), letter->text);
      // Tallied before count() turns away cells of fixed pitch, so is_readable() takes these into
      // account as well.
      readings_.add({right, 1});
      count(*choice, result, right);
      count_context(width_key(result, *choice, font_id, surroundings, region), right);
    }
  }

  void count(const CHOICE& reading, const CHAR_RESULT& result, bool right) {
    // Letters in cells are judged as others, but have typefaces of their own: they would make up for what others tell.
    if (result.first_group->flags.has(GroupFlag::pitch_cell)) return;
    // The kind of agreement and of cell chooses the tree, and the key is made for that kind: both
    // must come from the same agreement.
    const AGREEMENT agreement = classifier_agreement(reading, result);
    const int class_id = class_index_of_choice(reading);
    const int kind = reading_kind_class(agreement, result_kind_class(result));
    counts_.add(TreeGroup::readings, kind, class_id, reading_key(agreement, result, kind), right);
  }

  // Counts the readings of a word against the letters whose middles lie in its box. If there are
  // none, each reading is wrong.
  void count(const WORD_ARC& word, RatingMode mode) {
    const SC_WORD readings = split_choices_by_source(word);
    const std::u16string text = truth_.text_in(word.box);
    const WORD_CHOICE* top = word.words.front();
    // A lone character is judged only after the word loop, when the top choice consists of one
    // cell and one code was printed there.
    if (mode == RatingMode::after_word_loop && top && top->entries.size() == 1 && text.size() == 1)
      count_lone_stroke(*top->entries.front().result, text);
    for (const WORD_CHOICE* reading : readings) {
      if (!reading) continue;
      const bool right = !text.empty() && is_right_reading(reading->text, text);
      // Tree and key depend on the whole set of readings, so the missing ones are skipped here but
      // still passed on.
      const int tree = word_tree_number(mode, readings);
      counts_.add(TreeGroup::words, tree, 0, word_model_key(*reading, readings), right);
    }
  }

  // Counts how often 'I' and '1' are right for a stroke that stands alone, as class 0 and class 1.
  // If an 'l' was printed, both are wrong.
  void count_lone_stroke(const CHAR_RESULT& result, std::u16string_view text) {
    const auto [tree, key] = single_i_key(result);
    for (const CHOICE* choice : result.choices) {
      if (!choice->flags.has(ChoiceFlag::scored)) break;
      const std::u16string_view reading = choice_codes(*choice);
      if (reading != u"I" && reading != u"1") continue;
      counts_.add(TreeGroup::lone_strokes, tree, reading == u"1", key, reading == text);
    }
  }

  static int class_index_of_text(std::u16string_view text) {
    return class_index_of_choice(choice_init_codes(CHOICE_SOURCE::SYSTEM, 0, text));
  }

  const PageTruth& truth_;
  LetterShares shares_;
  CostCounts& counts_;
  OutcomeCount readings_;  // of all characters
};

/// Counts while a page is read, whenever the model has been asked. What is cut or done later was doubted with the same
/// keys, so that counting at the end alone would make everything look good. Further looks at doubtful words or at text
/// on its side have pages of their own: then the stages tell nothing of this one.
class StepCounter {
 public:
  StepCounter(CPage& page, PageCounter& counter) : page_(page), counter_(counter) {
    // The hook is a plain function without an object, so it finds the counter here. Only one
    // StepCounter may therefore exist at a time.
    current = this;
    install_stage_hooks({.stage = on_stage});
  }
  ~StepCounter() {
    // The hook goes first, as on_stage() uses the pointer without a check.
    install_stage_hooks({});
    current = nullptr;
  }
  StepCounter(const StepCounter&) = delete;
  StepCounter& operator=(const StepCounter&) = delete;

 private:
  static uint32_t on_stage(int, const char* finished, const char* next, StageStop) {
    current->count(finished, next);
    return 0;
  }

  // Chooses by the names of the stages what is counted. Before the first classification and before
  // the full reading, cells and words are counted; after an iteration only words, since the cells
  // have been counted by then. The first reading and the end of the iterations take in words that
  // are done, the steps between them only open ones.
  void count(std::string_view finished, std::string_view next) {
    const bool is_first_reading = next.starts_with("Precore Classify");
    const bool is_full_reading = next.starts_with("Paws\n");
    const bool is_iteration = finished.starts_with("Iteration");
    if (is_read_ || (!is_first_reading && !is_full_reading && !is_iteration)) return;
    // Set when the iterations as a whole are over; this last call still counts, and later stages
    // return above.
    is_read_ = finished == "Iterations";
    const ISLIST<POLY_REGN>& regions = page_.GetEngineContext()->text_regions;
    if (is_iteration) {
      counter_.count_words(regions, RatingMode::in_word_loop, finished != "Iterations");
    } else {
      counter_.count_results(regions);
      counter_.count_words(regions, RatingMode::before_word_loop, is_full_reading);
    }
  }

  static inline StepCounter* current = nullptr;
  CPage& page_;
  PageCounter& counter_;
  bool is_read_ = false;
};

void check(RECERR error) {
  if (error != 0) throw std::runtime_error("can't read a printed page: " + last_error().message);
}

}  // namespace

// The order matters: the zones must be located before the reading, and the last count needs the
// context that the reading leaves in the page.
CostCounts count_page(const PrintedPage& printed, double fewest_right) {
  CPage page;
  page.load(printed.image);
  CLetterCont letters;
  check(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr));
  CostCounts counts;
  const PageTruth truth(printed.letters);
  PageCounter counter(truth, counts);
  {
    // Lives only as long as the reading, so that the hook is taken out before the page is prepared
    // again, and also when check() throws.
    const StepCounter steps(page, counter);
    check(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr));
  }
  // The keys of words tell whether a dictionary was asked.
  prepare_page_recognition(page.GetImage(kOcrImage)->x_resolution(), page);
  PPARSE_CONTEXT& context = *page.GetEngineContext();
  const PageInWork records(context.records);
  counter.count_results(context.text_regions);
  counter.count_words(context.text_regions, RatingMode::after_word_loop, false);
  // An unreadable page gives empty counts, which the caller can add like any others.
  return counter.is_readable(fewest_right) ? counts : CostCounts();
}

}  // namespace tevk
