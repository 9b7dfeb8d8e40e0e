#include "engine/recog/words/word_done.h"

#include <vector>

#include "engine/params/recog.h"
#include "engine/recog/corrections/one_or_i.h"
#include "engine/recog/words/word_actions.h"
#include "engine/recog/words/word_learning.h"

namespace tevk {
namespace {

/// Whether the word may be misread in a way that nobody has looked for.
bool needs_ambiguity_search(const WORD_ARC& word, int level) {
  if (word.words.empty()) return false;
  if (watch_ambig_precore && level == 0 && word.state.action == kNoAction) return true;
  if (word.flags.has(ArcFlag::ambiguities_searched)) return false;
  return (watch_use_ambigs == 1 && level == 0 && word.state.action == kImproveTop) ||
         (watch_use_ambigs == 2 && level < 2);
}

bool is_lone_stroke(const WORD_ARC& word) { return !word.words.empty() && word_is_lone_I_or_1(*word.words.front()); }

/// Decides a lone 'I' or '1' by the word that follows. Whether the word can be learnt from: when the next one isn't
/// finished, that will be done later.
bool decide_lone_stroke(WORD_ARC& word) {
  WORD_ARC* next = word.target ? word.target->outgoing.back() : nullptr;
  if (!next) return false;
  if (!next->flags.has(ArcFlag::done) || next->words.empty()) {
    next->flags.set(ArcFlag::after_lone_i);
    return false;
  }
  prefer_tall_letter_reading(word.words, following_word(*next->words.front()));
  return true;
}

/// Finishes the lone strokes that waited for this word.
void finish_waiting_words(WORD_ARC& word, POLY_REGN& region) {
  std::vector<WORD_ARC*> waiting;
  for (WORD_ARC* previous : word.start->incoming) {
    if (is_lone_stroke(*previous)) waiting.push_back(previous);
  }
  for (WORD_ARC* previous : waiting) {
    previous->flags.clear(ArcFlag::done);
    if (Declare_word_done(*previous, region, 2)) learn_from_done_word(*previous, region);
  }
}

}  // namespace

bool Declare_word_done(WORD_ARC& word, POLY_REGN& region, int level) {
  if (word.flags.has(ArcFlag::done)) return true;
  if (needs_ambiguity_search(word, level)) {
    const int count = rerank_with_ambiguities(word, region);
    if (count > level) {
      word.state.action = kRerank;
      return false;
    }
    if (word.words.empty()) return false;
  }
  word.flags.set(ArcFlag::done);
  word.state.action = kDeclareDone;
  return true;
}

void learn_from_done_word(WORD_ARC& word, POLY_REGN& region) {
  if (is_lone_stroke(word)) {
    if (!decide_lone_stroke(word)) return;
  } else if (word.flags.has(ArcFlag::after_lone_i)) {
    finish_waiting_words(word, region);
  }
  learn_from_word(word, region);
}

}  // namespace tevk
