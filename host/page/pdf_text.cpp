#include "host/page/pdf_text.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "host/page/drawn_words.h"
#include "host/page/page.h"
#include "host/page/word_zones.h"

namespace tevk {
namespace {

/// Words from left to right; the first that was put there tells the height.
struct Line {
  std::vector<DrawnWord> words;
  int turns, top, bottom;

  explicit Line(const DrawnWord& word) : words{word}, turns(word.turns), top(word.top), bottom(word.bottom) {}

  /// Words of a line may push into each other, but don't lie on each other.
  bool has_room(const DrawnWord& word) const {
    return std::ranges::none_of(words, [&word](const DrawnWord& other) {
      const int common = std::min(word.right, other.right) - std::max(word.left, other.left);
      return 2 * common > std::min({word.right - word.left, other.right - other.left, word.capital});
    });
  }
  int baseline() const {
    const auto middle = std::ranges::max_element(words, {}, [](const DrawnWord& word) { return word.letters.size(); });
    return middle->bottom;
  }
};

/// Words whose heights overlap stand on one line. The largest come first, so that raised and lowered signs stay in
/// theirs.
std::vector<Line> lines_of(std::vector<DrawnWord> words) {
  std::vector<Line> lines;
  std::ranges::stable_sort(words, std::ranges::greater(), &DrawnWord::capital);
  for (const DrawnWord& word : words) {
    Line* nearest = nullptr;
    int most = (word.bottom - word.top) / 3;
    for (Line& line : lines) {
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
  std::ranges::stable_sort(lines, {}, [](const Line& line) { return std::pair(line.turns, line.baseline()); });
  for (Line& line : lines) std::ranges::stable_sort(line.words, {}, &DrawnWord::left);
  return lines;
}

/// Columns that stand side by side in one line are parted by as many spaces as would fit. None within a word that was
/// drawn in pieces.
int spaces_between(const DrawnWord& before, const DrawnWord& word) {
  constexpr int kMost = 32;
  const int gap = word.left - before.right, capital = std::max(word.capital, 1);
  const bool is_next = before.letters.data() + before.letters.size() == word.letters.data();
  if (is_next ? word.letters.front().space_count == 0 : 4 * gap < capital) return 0;
  return gap <= 2 * capital ? 1 : std::clamp(3 * gap / capital, 2, kMost);
}

class LetterWriter {
 public:
  explicit LetterWriter(const CLetterCont& told) : told_(told) {}

  void write(const Line& line, int zone) {
    for (std::size_t i = 0; i < line.words.size(); ++i) {
      const int spaces = i == 0 ? 0 : spaces_between(line.words[i - 1], line.words[i]);
      if (spaces > 0) {
        end_word();
        letters_.AddSpace(line.words[i].letters.front().left, spaces, false);
      }
      write(line.words[i], zone);
    }
    if (letters_.GetText().back().code != u'-') end_word();
    letters_.AddLineEnd();
  }
  CLetterCont take() { return std::move(letters_); }

 private:
  void end_word() { letters_.GetText().back().ends.set(LetterEnd::Word); }
  void write(const DrawnWord& word, int zone) {
    for (LETTER letter : word.letters) {
      const Colour colour = told_.FGColour(letter);
      letter.zone = static_cast<uint16_t>(zone);
      letter.space_count = 0;
      letter.ends = {};
      letters_.AddLetter(letter);
      letters_.AddFGColour(letters_.size() - 1, colour);
    }
  }

  const CLetterCont& told_;
  CLetterCont letters_;
};

}  // namespace

void take_pdf_letters(CPage& page) {
  const PdfPageInfo& pdf = *page.GetPdfInfo();
  const std::vector<DrawnWord> words = words_of(pdf);
  const std::vector<int> zones = place_words(page, words);
  std::vector<std::vector<DrawnWord>> words_of_zones(page.OCRZoneCount());
  for (std::size_t i = 0; i < words.size(); ++i) {
    if (zones[i] >= 0) words_of_zones[zones[i]].push_back(words[i]);
  }
  LetterWriter writer(pdf.letters);
  for (std::size_t zone = 0; zone < words_of_zones.size(); ++zone) {
    if (words_of_zones[zone].empty()) continue;
    // The labels of drawings are text as well: nobody is to make pictures of them.
    page.SetOCRZoneZflags(static_cast<int>(zone), ZoneFlag::KeepZone, true);
    for (const Line& line : lines_of(std::move(words_of_zones[zone]))) writer.write(line, static_cast<int>(zone));
  }
  page.GetLetters() = writer.take();
}

}  // namespace tevk
