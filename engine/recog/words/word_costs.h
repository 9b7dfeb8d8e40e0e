#pragma once
namespace tevk {

/// What the score of a reading loses that a rule speaks against.
constexpr int kOutOfTheRace = 300000;

class POLY_REGN;
class WORD_ARC;
class WORD_CHOICE;

/// Sets the cost of a reading's characters: their mean, where each counts for the groups that it takes.
void word_choice_cost(WORD_CHOICE& reading);
/// Sums the reading's two costs up and answers the sum.
int word_choice_total(WORD_CHOICE& reading);

/// Puts the results that start at each group of the word in the order of their best choices.
void sort_word_cell_results(const WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
