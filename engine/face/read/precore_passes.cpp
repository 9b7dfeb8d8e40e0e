/*
 * Ranks the readings of the words on a page in passes that share one walk. For each region the
 * walk sets the language, follows the word graph from word to word, ranks each word that isn't
 * left out, and then has the best words chosen. The passes differ in which words they leave out
 * and in how they rank one. A rank function answers with the number of dictionary readings, or
 * with -1 for a word without any reading, which the walk then removes from the graph. Good words
 * are declared done on the way, and the region learns from them.
 */
#include "engine/face/read/precore_passes.h"

#include <algorithm>
#include <vector>

#include "engine/face/read/word_turns.h"
#include "engine/face/viewer/word_view.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/words/word.h"
#include "engine/params/pipeline.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/region_language.h"
#include "engine/recog/words/ambiguity_search.h"
#include "engine/recog/words/weak_cells.h"
#include "engine/recog/words/word_grades.h"
#include "engine/recog/words/word_loop.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/recog/words/word_walks.h"
#include "host/base/log.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

INT_THRESHOLD precore_done_score{-1824};

/// Where few classifiers know the script, a character that none can read costs little.
bool has_cheap_rejects(const WORD_CHOICE& reading) {
  // Applies only while a special language is enabled; otherwise rejects are left to weigh on the
  // score.
  return special_language_enabled() && std::ranges::any_of(reading.entries, [](const WORD_ENTRY& entry) {
           return entry.choice && choice_code_at(*entry.choice, 0) == kRejectCode;
         });
}

void declare_if_good(WORD_ARC& word, POLY_REGN& region, int dictionary_count) {
  // There must be a reading: the callers test for an empty list before they come here.
  const WORD_CHOICE& top = *word.words.front();
  const bool is_good = top.pri >= precore_done_score && !is_cut_doubtful(top) && !has_cheap_rejects(top);
  // The region learns from a word only if it was really accepted as done, so that a doubtful one
  // can't mislead the words after it.
  if (is_good && Declare_word_done(word, region, dictionary_count)) learn_from_done_word(word, region);
}

int find_readings(WORD_ARC& word, POLY_REGN& region) { return rerank_word(word, region, RatingMode::before_word_loop); }

/// Answers how many readings dictionaries accept; -1 when the word has none at all.
int judge_word(WORD_ARC& word, POLY_REGN& region) {
  if (word.words.empty()) return -1;
  const int dictionary_count = word.dictionary_count;
  declare_if_good(word, region, dictionary_count);
  debug_show_word(word, region);
  return dictionary_count;
}

int prerecognize_word(WORD_ARC& word, POLY_REGN& region) {
  find_readings(word, region);
  return judge_word(word, region);
}

bool is_guessed(const CHOICE& choice) {
  return choice.source == CHOICE_SOURCE::WILDCARD || choice.source == CHOICE_SOURCE::AMBI;
}

/// The same, once the guessed characters of the dictionaries' words have been joined by what they are often misread
/// for.
int preambig_word(WORD_ARC& word, POLY_REGN& region) {
  const int known = rerank_word(word, region, RatingMode::before_word_loop);
  if (word.words.empty()) return -1;
  if (known == 0) return 0;
  for (const WORD_CHOICE* reading : word.words) {
    // Kinds that come after the system dictionary in the enumeration are skipped.
    if (reading->kind > WordKind::system_dictionary) continue;
    global_log.logger("Disambig dict word:\n%s\n", utf8_from_utf16(reading->text).c_str());
    for (const auto& [result, choice] : reading->entries) {
      // Readings may share a choice. The flag set below makes sure that its originals are added
      // only once.
      if (!result || !is_guessed(*choice) || choice->flags.has(ChoiceFlag::verified)) continue;
      for (const std::u16string& printed : usual_originals(choice_codes(*choice))) add_unseen_choice(*result, printed);
      choice->flags.set(ChoiceFlag::verified);
    }
  }
  // The added choices have no effect until the word is ranked again, and the answer has to be the
  // count after that.
  const int dictionary_count = rerank_word(word, region, RatingMode::before_word_loop);
  if (word.words.empty()) return -1;
  global_log.logger("Preambig final best word:\n%s\n", utf8_from_utf16(word.words.front()->text).c_str());
  declare_if_good(word, region, dictionary_count);
  return dictionary_count;
}

/// Calls `rank` for each word whose turn it is, unless it carries one of the flags. One without a reading, for which it
/// answers -1, makes room for the next that begins at its node.
template <class Rank>
void rank_words(POLY_REGN& region, Flags<ArcFlag> left_out, NodeProgress& progress, Rank rank) {
  // The loop has no step of its own, since a node is visited again as long as words are taken away
  // from it.
  for (WORD_GRAPH_NODE* node = region.graph_nodes.front(); node;) {
    WORD_ARC* word = current_word(*node);
    if (word && !word->flags.has_any(left_out) && rank(*word, region) < 0) {
      wordgraph_remove_arc(word, region);
      // Stays at the node, where another word may now be the current one. Each round removes a
      // word, so this ends at the latest when none is left.
      continue;
    }
    // Goes to the node where the word ends and so passes over those inside it. A word that was
    // left out is stepped over in the same way.
    node = word ? word->target : region.graph_nodes.next_of(node);
    progress.leave_node();
  }
}

/// Takes the progress on by 5 percent.
template <class Rank>
void rank_page(const ISLIST<POLY_REGN>& regions, int start, Flags<ArcFlag> left_out, Rank rank) {
  NodeProgress progress(regions, start, 5);
  for (POLY_REGN* region : regions) {
    // Has to come before the ranking, which works with the language set here.
    use_region_language(*region);
    rank_words(*region, left_out, progress, rank);
    // Waits until the whole region is ranked, as the walk may have removed words that stood in the
    // graph before.
    choose_best_words(*region);
    progress.leave_region(*region);
  }
  global_log.trace_point();
}

void classify_cells(const WORD_ARC& word, POLY_REGN& region) {
  const int font_id = static_cast<int>(word.start->font);
  for (CHAR_GROUP* group : word_groups(word, region)) {
    for (CHAR_RESULT* cell : group->starting_results) {
      // Cells that were classified earlier keep their result, and those set by hand must not be
      // overwritten.
      if (cell->flags.has_any(Flags(ResultFlag::classified) | ResultFlag::set_by_hand)) continue;
      recognize_piece(*cell, font_id, region, &word);
    }
  }
}

}  // namespace

void postblk_pass(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    use_region_language(*region);
    // The words are collected first, and their readings are then found by index in turns. Judging
    // is left to the walk below, which may change the graph.
    std::vector<WordTurn> words;
    for_current_words(*region, [&](WORD_ARC& word) {
      if (!word.flags.has(ArcFlag::fixed)) words.push_back({&word, region});
    });
    run_word_turns(words, [&](int i) { find_readings(*words[i].word, *region); });
  }
  rank_page(regions, 30, ArcFlag::fixed, [](WORD_ARC& word, POLY_REGN& region) {
    // Words with readings from above are only judged. One without, such as a word that became
    // current after another was removed, is read here first.
    return word.words.empty() ? prerecognize_word(word, region) : judge_word(word, region);
  });
}

void precore_classify_pass(const ISLIST<POLY_REGN>& regions) {
  // Words that are done are left out too, so their cells aren't classified again.
  rank_page(regions, 35, Flags(ArcFlag::fixed) | ArcFlag::done, [](WORD_ARC& word, POLY_REGN& region) {
    classify_cells(word, region);
    // Comes between classifying and ranking, so that the readings are built from the repaired
    // cells.
    if (coretest_postcore_test) repair_weak_cells(word, region);
    return prerecognize_word(word, region);
  });
}

void precore_ambig_pass(const ISLIST<POLY_REGN>& regions) {
  rank_page(regions, 35, ArcFlag::fixed, [](WORD_ARC& word, POLY_REGN& region) {
    const int known = prerecognize_word(word, region);
    // An answer of -1 is passed on as it is, so that the walk removes the word.
    return known == 0 && !word.flags.has(ArcFlag::done) ? preambig_word(word, region) : known;
  });
}

}  // namespace tevk
