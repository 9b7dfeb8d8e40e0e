#pragma once
// Readings of a word that no dictionary is asked for.
#include <memory>

#include "engine/model/words/word.h"
#include "engine/recog/search/trigram_model.h"
#include "engine/recog/search/word_lattice.h"

namespace tevk {

/// Capitals, with at most two punctuation marks before and behind; null when the span doesn't read so.
std::unique_ptr<WORD_CHOICE> run_word_path_search(const WordLattice& lattice);
/// The same with letters of any case.
std::unique_ptr<WORD_CHOICE> run_word_path_search_alpha(const WordLattice& lattice);

/// The best choice of each character, cut in the best way.
std::unique_ptr<WORD_CHOICE> build_greedy_word_choice(const WordLattice& lattice);

struct TrigramSearch {
  int language = kAnyLanguage;  // tells how words end
  double trigram_weight = 0;    // of letter classes; 0: shape classes count in their place
  double shape_weight = 0;
  double classifier_weight = 1;
  int count = 2;  // words wanted
  int beam_width = 5;
};
/// Appends the words that are likeliest by their letters; answers how many.
int trigram_word_search(const WordLattice& lattice, const TrigramSearch& search, SLIST<WORD_CHOICE>& words);

}  // namespace tevk
