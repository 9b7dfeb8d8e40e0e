/*
 * Gives the characters of open words to the classifiers again, ranks the words anew and then tries
 * other cuts for those that still look misspelt. Regions are taken in runs of one language, since
 * the recognition language is set for all that follows. Each step relies on the one before: cells
 * get new choices, words are ranked from them, the best words of a region are chosen, and only
 * then are misspelt ones cut or joined differently. Words flagged as fixed keep their characters,
 * and the done flag spares a word only while its score holds.
 */
#include "engine/face/read/reclassify.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/face/read/word_turns.h"
#include "engine/model/words/word_letters.h"
#include "engine/params/pipeline.h"
#include "engine/recog/choices/adaptive_votes.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/language_setup.h"
#include "engine/recog/search/state_search.h"
#include "engine/recog/words/word_junk.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/recog/words/word_walks.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// A done word whose best reading has a pri of -358 stays done, one with -359 is opened again.
INT_THRESHOLD stays_done_score{-358};
// At 0, cells are asked about again even where the classifiers agree.
INT_THRESHOLD skip_agreed_cells{0};

/// The adaptive matcher and one of the others say what the cell reads as.
bool is_agreed(const CHAR_RESULT& cell) {
  const CHOICE* current = cell.current_choice;
  const auto is_said_by = [&](CHOICE_SOURCE source) {
    const CHOICE* choice = first_choice_of_source(cell.choices, source);
    return choice && choice->source == source && choice_equal(*choice, *current);
  };
  // The test for null has to come first, as the comparisons, also those in is_said_by, dereference
  // the current choice.
  return current && !cell.choices.empty() && choice_equal(*cell.choices.front(), *current) &&
         is_said_by(CHOICE_SOURCE::AMM) && (is_said_by(CHOICE_SOURCE::PCC) || is_said_by(CHOICE_SOURCE::FWX));
}

/// The cells that the word's readings are made of, in the order of their addresses.
std::vector<const CHAR_RESULT*> cells_in_readings(const WORD_ARC& word) {
  std::vector<const CHAR_RESULT*> cells;
  for (const WORD_CHOICE* reading : word.words) {
    for (const WORD_ENTRY& entry : reading->entries) cells.push_back(entry.result);
  }
  // The binary search in reclassify_word_cells needs this order. A cell that several readings
  // share is listed more than once, which does no harm there.
  std::ranges::sort(cells);
  return cells;
}

/// Cells that are in no reading were cut or joined in vain: they aren't asked about again.
void reclassify_word_cells(WORD_ARC& word, POLY_REGN& region) {
  const int font_id = static_cast<int>(word.start->font);
  const std::vector<const CHAR_RESULT*> in_readings = cells_in_readings(word);
  std::vector<CHAR_RESULT*> reclassified;
  for_word_results(word, region, [&](CHAR_RESULT& cell) {
    if (!std::ranges::binary_search(in_readings, &cell)) return;
    if (cell.flags.has(ResultFlag::set_by_hand) || (skip_agreed_cells && is_agreed(cell))) return;
    reclassify_adaptive_slots(cell, font_id, region);
    reclassified.push_back(&cell);
  });
  // Set only when a cell was really asked about again; a word whose cells were all skipped keeps
  // its flag as it was.
  if (!reclassified.empty()) word.flags.set(ArcFlag::rerank);
  recombine_choices(reclassified, font_id, region);
}

/// Opens a word again that was done but doesn't read well by now.
void review_done_word(WORD_ARC& word, const POLY_REGN& region) {
  rate_source_word_choices(split_choices_by_source(word), RatingMode::after_word_loop, word, region);
  // The new ratings can change the order, and the test below looks at the front reading only.
  sort_word_choices(word.words);
  const bool stays =
      !word.words.empty() && !word.flags.has(ArcFlag::junk) && word.words.front()->pri >= stays_done_score;
  // Clears the flag as well as setting it, so a word without readings or with the junk flag is
  // opened too.
  word.flags.set(ArcFlag::done, stays);
}

/// Whether no dictionary has the word, and a mark stands among its letters.
bool has_inner_speck(const WORD_ARC& word) {
  constexpr std::u16string_view kMarks = u".,_";
  const WORD_CHOICE* top = word.words.front();
  if (!top || top->kind <= WordKind::system_dictionary) return false;
  const std::u16string_view text = top->text;
  const std::size_t mark = text.find_first_of(kMarks);
  // Only the first mark counts. "wo.rd" passes with the mark at 2; ".word", "word." and "U.S"
  // don't. Without a mark, find_first_of gives npos, which fails the second comparison, also for
  // an empty text.
  return mark > 0 && mark < text.size() - 1 && ChrUIsAlpha(text[mark - 1]) && ChrUIsLower(text[mark + 1]);
}

/// Takes the word that is left without a speck of dirt or ink, if dictionaries have it.
void drop_speck(WORD_ARC& word, POLY_REGN& region) {
  constexpr PieceTransition kOneForNothing{.pieces = 1, .characters = 0};
  constexpr std::size_t kFewestLetters = 3;  // "p.m" is none
  // The transition lets one piece stand for no character, which is how readings with kEmptyCode
  // can come up.
  rerank_word(word, region, RatingMode::after_word_loop, {&kOneForNothing, 1});
  const int best = word.words.front()->pri;
  const auto is_without_speck = [](const WORD_CHOICE& reading) {
    return reading.kind == WordKind::system_dictionary && reading.text.size() >= kFewestLetters &&
           std::ranges::any_of(reading.entries,
                               [](const WORD_ENTRY& entry) { return entry.choice->codes[0] == kEmptyCode; });
  };
  for (WORD_CHOICE* reading : word.words) {
    if (!is_without_speck(*reading)) continue;
    // Puts the reading just ahead of the best one: with a best of -500, a reading at -900 gets
    // -499.
    reading->pri = std::max(reading->pri, best + 1);
    word_choice_total(*reading);
    sort_word_choices(word.words);
    // Must leave the loop here, as the list it walks over has just been sorted.
    return;
  }
}

/// Whether it looks like one word that dictionaries lack, and is read badly.
bool is_misspelt(const WORD_ARC& word) {
  constexpr int kBadScore = -3748;
  constexpr int kFewestLetters = 5;
  constexpr int kMostLetters = 18;
  constexpr int kMostMarks = 2;
  const WORD_CHOICE* top = word.words.front();
  if (!top || word.flags.has_any(Flags(ArcFlag::fixed) | ArcFlag::done)) return false;
  if (word.dictionary_count > 0 || top->pri >= kBadScore) return false;
  const auto letters = static_cast<int>(std::ranges::count_if(top->text, ChrUIsAlpha));
  // Whatever isn't a letter counts as a mark, digits too: five letters and two digits still pass,
  // five and three don't.
  const int marks = static_cast<int>(top->text.size()) - letters;
  return letters >= kFewestLetters && letters <= kMostLetters && marks <= kMostMarks;
}

/// Cuts of one word take characters away from those that overlap it.
bool has_lost_characters(const WORD_ARC& word) {
  const WORD_CHOICE* top = word.words.front();
  return top && std::ranges::any_of(top->entries,
                                    [](const WORD_ENTRY& entry) { return entry.result && entry.result->retired; });
}

/// Takes the dictionaries' word where characters can be cut or joined so that they read as it.
void recut_misspelt_words(std::span<POLY_REGN* const> regions) {
  std::vector<WordTurn> misspelt;
  for (POLY_REGN* region : regions) {
    for (const auto& [word, reading] : region->word_positions) {
      if (is_misspelt(*word)) misspelt.push_back({word, region});
    }
  }
  run_word_turns(misspelt, [&](int i) {
    const auto& [word, region] = misspelt[i];
    // Unlike the ranking in reclassify_open_words, this one is given transitions, so pieces may be
    // cut or joined in other ways.
    rerank_word(*word, *region, RatingMode::after_word_loop, usual_transitions());
  });
  const POLY_REGN* last = nullptr;
  for (const auto& [word, region] : misspelt) {
    // The words were collected region by region, so comparing with the last region handles each
    // one once. Regions without misspelt words aren't chosen again.
    if (region == std::exchange(last, region)) continue;
    for_all_words(*region, [&changed = *region](WORD_ARC& word) {
      // Goes through all words of the region, since a new cut can retire cells that neighbouring
      // readings still point to.
      if (has_lost_characters(word)) rerank_word(word, changed, RatingMode::after_word_loop);
    });
    choose_best_words(*region);
  }
}

void reclassify_open_words(std::span<POLY_REGN* const> regions, float noise) {
  std::vector<WordTurn> words;
  for (POLY_REGN* region : regions) {
    for (std::size_t i = 0; i < region->word_positions.size(); ++i) {
      // Comes before the turns, because review_done_word opens words that have the junk flag.
      rate_word_entry_junk(*region, static_cast<int>(i), noise);
    }
    for_current_words(*region, [&](WORD_ARC& word) {
      if (!word.flags.has(ArcFlag::fixed)) words.push_back({&word, region});
    });
  }
  run_word_turns(words, [&](int i) {
    const auto& [word, region] = words[i];
    if (word->flags.has(ArcFlag::done)) review_done_word(*word, *region);
    // Asks for the flag again, as the review may just have cleared it; such a word is reclassified
    // in the same turn.
    if (!word->flags.has(ArcFlag::done)) reclassify_word_cells(*word, *region);
  });

  const auto is_open = [](const WORD_ARC& word) { return !word.flags.has_any(Flags(ArcFlag::fixed) | ArcFlag::done); };
  words.clear();
  for (POLY_REGN* region : regions) {
    for_all_words(*region, [&](WORD_ARC& word) {
      // A word without readings is ranked even if it is fixed or done. This second list takes all
      // words, not just the current ones, and is ranked only after the cells have their new
      // choices.
      if (is_open(word) || word.words.empty()) words.push_back({&word, region});
    });
  }
  run_word_turns(words, [&](int i) {
    const auto& [word, region] = words[i];
    rerank_word(*word, *region, RatingMode::after_word_loop);
    // Fixed or done words can be in the list for want of readings, so they are kept from losing a
    // speck here.
    if (is_open(*word) && has_inner_speck(*word)) drop_speck(*word, *region);
  });
}

// Asks about done words as well, but only through the first arc that leaves each node. Ranking
// waits until the last node, so that it sees the new choices of all cells.
void reclassify_all_words(POLY_REGN& region, NodeProgress& progress) {
  const auto is_fixed = [](const WORD_ARC& word) { return word.flags.has(ArcFlag::fixed); };
  for (const WORD_GRAPH_NODE* node : region.graph_nodes) {
    WORD_ARC* first = node->outgoing.front();
    if (first && !is_fixed(*first)) reclassify_word_cells(*first, region);
    // Counted for skipped nodes too, or the progress would fall behind.
    progress.leave_node();
  }
  for_all_words(region, [&](WORD_ARC& word) {
    if (!is_fixed(word)) rerank_word(word, region, RatingMode::after_word_loop);
  });
}

}  // namespace

void reclassify_words(const ISLIST<POLY_REGN>& regions) {
  const float noise = page_noise(regions);
  NodeProgress progress(regions, 65, 20);
  std::vector<POLY_REGN*> all;
  for (POLY_REGN* region : regions) all.push_back(region);
  // Those of one language at once: the more words there are, the better they are shared out.
  for (auto first = all.begin(); first != all.end();) {
    const int language = (*first)->language;
    // Only neighbours are grouped: languages 1, 1, 2, 1 make three runs, and the order of the
    // regions is kept.
    const auto end =
        std::find_if(first, all.end(), [&](const POLY_REGN* region) { return region->language != language; });
    const std::span<POLY_REGN* const> same(first, end);
    set_recognition_language(language);
    if (paws_reclassify) {
      for (POLY_REGN* region : same) reclassify_all_words(*region, progress);
    } else {
      reclassify_open_words(same, noise);
    }
    // Comes before the recutting, which itself chooses again in regions that had misspelt words.
    for (POLY_REGN* region : same) choose_best_words(*region);
    recut_misspelt_words(same);
    for (const POLY_REGN* region : same) progress.leave_region(*region);
    first = end;
  }
}

}  // namespace tevk
