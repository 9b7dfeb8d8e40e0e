/*
 * Sums up how one character looks across a set of letters: its most frequent size and the mean of
 * its shape words. measure_character skips oversized samples and counts the rest, then averages
 * the shape words either as two bytes or as five packed fields.
 */
#include "engine/fcon/groups/telling_characters.h"

#include <algorithm>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kFieldBits = 3;  // of a shape word; the last field has one more

bool is_sign(char character) { return character == '.' || character == ',' || character == '\''; }
bool is_round(char character) { return character == 'O' || character == '0'; }

int size_of(const FCON_LETTER& letter, char character, int halvings) {
  // Height by width in rounded tenths: 30 by 20 gives 150, then 155 / 10 = 15.
  if (is_round(character)) return (div_round(100 * letter.height, std::max(letter.width, 1)) + 5) / 10;
  return is_sign(character) ? (character == '.' ? letter.width : letter.height) >> halvings : 0;
}

/// Those of S and 5 have two numbers, a byte each, of which the lower one may be negative.
uint16_t mean_of_bytes(int high, int low, int count) {
  // The mask keeps the sign of a negative mean out of the upper byte: sums of 30 and -7 from 2
  // letters give 15 and -3, hence 0x0FFD.
  return static_cast<uint16_t>(high / count << 8 | (low / count & 0xFF));
}

}  // namespace

void shape_word_add(uint16_t shape_word, ShapeSums& sums) {
  for (int i = 0; i < 5; ++i) sums[i] += shape_word >> kFieldBits * i & (i < 4 ? 7 : 15);
}

// `count` must be the number of words added and not 0; then no mean outgrows its field and runs
// into the next.
uint16_t shape_word_mean(const ShapeSums& sums, int count) {
  int mean = 0;
  for (int i = 0; i < 5; ++i) mean |= div_round(sums[i], count) << kFieldBits * i;
  return static_cast<uint16_t>(mean);
}

TELLING_CHARACTER measure_character(const GALLEY& galley, const LetterRing& letters, char character, int halvings) {
  std::array<int, 40> sizes{};
  const int end_of_sizes = is_round(character) ? 40 : 32;
  TELLING_CHARACTER found;
  ShapeSums fields{};
  int high = 0, low = 0;
  for (const int i : letters) {
    const FCON_LETTER& letter = galley.letters[i];
    if (letter.code != character) continue;
    const int size = size_of(letter, character, halvings);
    // Oversized letters don't enter the count or the means either, and the index stays within
    // `sizes`.
    if (size >= end_of_sizes) continue;
    ++found.count;
    ++sizes[size];
    shape_word_add(letter.shape_word, fields);
    high += letter.shape_word >> 8;
    low += static_cast<int8_t>(letter.shape_word);
  }
  constexpr int kLeastSigns = 3;
  if (found.count == 0 || (is_sign(character) && found.count < kLeastSigns)) return {};
  const auto most = static_cast<int>(std::ranges::max_element(sizes) - sizes.begin());
  // Undoes the halving except for the lost bits: a height of 37, halved once, is counted as 18 and
  // comes back as 36.
  found.size = is_sign(character) ? most << halvings : most;
  if (found.size >= 127) found.size = 0;
  const bool has_bytes = character == 'S' || character == '5';
  found.shape_word = has_bytes ? mean_of_bytes(high, low, found.count) : shape_word_mean(fields, found.count);
  return found;
}

}  // namespace tevk
