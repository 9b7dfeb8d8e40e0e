#pragma once
namespace tevk {

class WORD_CHOICE;

/// Sets the cost of a reading's characters.
void word_choice_cost(WORD_CHOICE& reading);
/// Sums the reading's two costs up and answers the sum.
int word_choice_total(WORD_CHOICE& reading);

}  // namespace tevk
