/*
 * Gathers drawn words into lines and writes these as letters with spaces and line ends. Words only
 * point to their letters, so the container that holds those must stay unchanged until the lines
 * are written. lines_of chooses a line by height first and sorts by place last; LineWriter needs
 * that order to measure the gaps.
 */
#include "host/page/drawn_lines.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace tevk {
namespace {

/// Columns that stand side by side in one line are parted by as many spaces as would fit. None within a word that was
/// drawn in pieces.
int spaces_between(const DrawnWord& before, const DrawnWord& word) {
  constexpr int kMost = 32;
  const int gap = word.left - before.right, capital = std::max(word.capital, 1);
  const bool is_next = before.letters.data() + before.letters.size() == word.letters.data();
  // When the word's letters follow directly in memory, their own space count decides whether there
  // is a space. Otherwise the gap must be at least a quarter of a capital.
  if (is_next ? word.letters.front().space_count == 0 : 4 * gap < capital) return 0;
  // With capitals of 20 pixels, a gap of 40 gives one space and a gap of 60 gives nine.
  return gap <= 2 * capital ? 1 : std::clamp(3 * gap / capital, 2, kMost);
}

}  // namespace

bool DrawnLine::has_room(const DrawnWord& word) const {
  return std::ranges::none_of(words, [&word](const DrawnWord& other) {
    const int common = std::min(word.right, other.right) - std::max(word.left, other.left);
    // Two words 60 and 100 wide may overlap by 10 pixels if the capital is 20: half of the
    // smallest of the three.
    return 2 * common > std::min({word.right - word.left, other.right - other.left, word.capital});
  });
}

int DrawnLine::baseline() const {
  // The word with the most letters decides, so a short raised sign doesn't move the line.
  const auto middle = std::ranges::max_element(words, {}, [](const DrawnWord& word) { return word.letters.size(); });
  return middle->bottom;
}

std::vector<DrawnLine> lines_of(std::vector<DrawnWord> words) {
  std::vector<DrawnLine> lines;
  std::ranges::stable_sort(words, std::ranges::greater(), &DrawnWord::capital);
  for (const DrawnWord& word : words) {
    DrawnLine* nearest = nullptr;
    // A word 30 high must share more than 10 rows with a line; among several lines the largest
    // overlap wins.
    int most = (word.bottom - word.top) / 3;
    for (DrawnLine& line : lines) {
      const int overlap = std::min(word.bottom, line.bottom) - std::max(word.top, line.top);
      if (overlap <= most || line.turns != word.turns || !line.has_room(word)) continue;
      nearest = &line;
      most = overlap;
    }
    if (nearest) {
      nearest->words.push_back(word);
    } else {
      lines.emplace_back(word);
    }
  }
  std::ranges::stable_sort(lines, {}, [](const DrawnLine& line) { return std::pair(line.turns, line.baseline()); });
  for (DrawnLine& line : lines) std::ranges::stable_sort(line.words, {}, &DrawnWord::left);
  return lines;
}

void LineWriter::write(const DrawnLine& line, int zone) {
  for (std::size_t i = 0; i < line.words.size(); ++i) {
    const int spaces = i == 0 ? 0 : spaces_between(line.words[i - 1], line.words[i]);
    if (spaces > 0) {
      end_word();
      letters_.AddSpace(line.words[i].letters.front().left, spaces, false);
    }
    write(line.words[i], zone);
  }
  // After a hyphen the word goes on in the next line, so it is not ended here.
  if (letters_.GetText().back().code != u'-') end_word();
  letters_.AddLineEnd();
}

void LineWriter::end_word() { letters_.GetText().back().ends.set(LetterEnd::Word); }

void LineWriter::write(const DrawnWord& word, int zone) {
  for (LETTER letter : word.letters) {
    // Colour numbers hold only within their own container, so the colour itself is looked up and
    // numbered anew.
    const Colour colour = told_.FGColour(letter);
    letter.zone = static_cast<uint16_t>(zone);
    // Spaces stand as letters of their own from here on; a count left here would tell them twice.
    letter.space_count = 0;
    letter.ends = {};
    letters_.AddLetter(letter);
    letters_.AddFGColour(letters_.size() - 1, colour);
  }
}

}  // namespace tevk
