/*
 * Splits letters into words, rates how well words read, and pairs the words of two readings by
 * where they stand. The index ranges are half-open and fit only the letters or words they were
 * made from. No state is kept between calls, so both readings can go through words_of, then
 * match_words, and be compared by rating.
 */
#include "engine/face/read/reading_match.h"

#include <algorithm>
#include <iterator>

#include "host/text/characters.h"

namespace tevk {
namespace {

I2BOX united(const I2BOX& a, const I2BOX& b) {
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

/// By half the height and a quarter of the width of the smaller one.
bool cover_one_place(const I2BOX& a, const I2BOX& b) {
  // Negative where the boxes lie apart. For heights of 20 and 30 and widths of 40 and 100, an
  // overlap of 10 by 10 is just enough.
  const int height = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
  const int width = std::min(a.right, b.right) - std::max(a.left, b.left);
  return width > 0 && 2 * height >= std::min(a.height(), b.height()) && 4 * width >= std::min(a.width(), b.width());
}

}  // namespace

std::vector<ReadWord> words_of(std::span<const LETTER> letters) {
  std::vector<ReadWord> words;
  int line = 0;
  bool is_inside = false;
  for (int i = 0; i < std::ssize(letters); ++i) {
    const LETTER& letter = letters[i];
    const bool is_text = !letter.is_space() && letter.code != kImageCode;
    if (is_text) {
      if (!is_inside) words.push_back({i, i, line, letter.box()});
      words.back().end = i + 1;
      words.back().box = united(words.back().box, letter.box());
    }
    // A line end closes the word even when no space follows.
    is_inside = is_text && !letter.is_line_end();
    line += letter.is_line_end();
  }
  return words;
}

double rating(std::span<const LETTER> letters, std::span<const ReadWord> words, NumberWords numbers) {
  constexpr double kDoubtShare = 0.015;  // of a point of confidence
  double sum = 0;
  int count = 0;
  for (const ReadWord& word : words) {
    const auto text = letters.subspan(word.first, word.end - word.first);
    const bool may_be_known = numbers == NumberWords::known || std::ranges::none_of(text, ChrUIsDigit, &LETTER::code);
    for (const LETTER& letter : text) {
      // With a confidence of 10, a known letter adds 1 - 0.15 = 0.85 and an unknown one -0.15.
      sum += (may_be_known && letter.in_dictionary()) - letter.confidence() * kDoubtShare;
      ++count;
    }
  }
  // Without letters the rating is 0.
  return sum / std::max(count, 1);
}

std::vector<WordMatch> match_words(std::span<const ReadWord> words, std::span<const ReadWord> others) {
  std::vector<bool> joined(words.size());  // with the next one
  std::vector<std::vector<ReadWord>> starting(words.size());
  for (const ReadWord& other : others) {
    int first = -1;
    for (int i = 0; i < std::ssize(words); ++i) {
      if (!cover_one_place(words[i].box, other.box)) continue;
      if (first < 0) {
        first = i;
        // Goes to the first word it covers only, so that it can't turn up in two matches. One that
        // covers no word is dropped.
        starting[i].push_back(other);
      } else if (words[i].line == words[first].line) {
        // Covering words 0 and 2 joins 0, 1 and 2, even if word 1 isn't covered itself.
        for (int k = first; k < i; ++k) joined[k] = true;
      }
    }
  }
  std::vector<WordMatch> matches;
  for (int i = 0; i < std::ssize(words); ++i) {
    if (i == 0 || !joined[i - 1]) matches.push_back({i, i, {}});
    matches.back().end = i + 1;
    std::ranges::copy(starting[i], std::back_inserter(matches.back().others));
  }
  for (WordMatch& match : matches) {
    std::ranges::sort(match.others, {}, [](const ReadWord& word) { return word.box.left; });
  }
  return matches;
}

}  // namespace tevk
