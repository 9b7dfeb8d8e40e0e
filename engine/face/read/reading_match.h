#pragma once
// The words that a host gets, as letters, and what another reading has in their place.
#include <span>
#include <vector>

#include "host/page/letter.h"

namespace tevk {

struct ReadWord {
  int first = 0, end = 0;  // its letters
  int line = 0;            // counted from the first letter on
  I2BOX box;
};

std::vector<ReadWord> words_of(std::span<const LETTER> letters);

/// Whether numbers are as good as words that a dictionary has. Misread ones are numbers, too.
enum class NumberWords { known, unknown };

/// How good a reading of words side by side looks: the share of their letters that a dictionary has, less what the
/// classifiers doubt. From 1 for words that are known and sure to below -1.
double rating(std::span<const LETTER> letters, std::span<const ReadWord> words,
              NumberWords numbers = NumberWords::known);

/// Words side by side, and those of another reading that cover the same place.
struct WordMatch {
  int first = 0, end = 0;  // words
  std::vector<ReadWord> others;
};

/// Puts every word into one match, in their order. Where one word of the other reading covers several of a line, these
/// come together.
std::vector<WordMatch> match_words(std::span<const ReadWord> words, std::span<const ReadWord> others);

}  // namespace tevk
