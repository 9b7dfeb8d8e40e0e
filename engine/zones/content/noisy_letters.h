#pragma once
// Letters that are far from the size and the place that their character has in its font.
#include <span>

#include "host/page/letter.h"

namespace tevk {

/// Pixels by which a letter's height and its foot are off, together.
double letter_size_deviation(const LETTER& letter);

struct LetterRun {
  int first;
  int count;
};
void delete_letter_runs(CLetterCont& letters, std::span<const LetterRun> runs);

/// Marks letters that are off by more than half their font size, and deletes them if the settings say so.
void remove_noisy_letters(CLetterCont& letters);

}  // namespace tevk
