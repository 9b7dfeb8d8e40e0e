#include "host/page/pdf_text.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "host/page/page.h"

namespace tevk {
namespace {

/// Letters that were drawn together, and where they stand in their line. A line that runs up, down or on its head is
/// looked at as if it were turned upright.
struct Word {
  std::span<const LETTER> letters;
  int turns;  // clockwise quarters
  int left = INT_MAX;
  int right = INT_MIN;
  int top = INT_MAX;  // of capitals
  int bottom = INT_MIN;
  int capital = -1;  // height of the largest one

  Word(std::span<const LETTER> of, int quarter_turns) : letters(of), turns(quarter_turns) {
    for (const LETTER& letter : letters) add(letter);
  }

 private:
  void add(const LETTER& letter) {
    switch (turns) {
      case 1:
        return widen(letter, letter.top, letter.bottom(), -letter.right(), -letter.left);
      case 2:
        return widen(letter, -letter.right(), -letter.left, -letter.bottom(), -letter.top);
      case 3:
        return widen(letter, -letter.bottom(), -letter.top, letter.left, letter.right());
      default:
        return widen(letter, letter.left, letter.right(), letter.baseline - letter.font_size,
                     letter.baseline + letter.font_size / 7);
    }
  }
  void widen(const LETTER& letter, int from, int to, int above, int below) {
    left = std::min(left, from);
    right = std::max(right, to);
    if (letter.font_size <= capital) return;  // the largest letter tells the line
    top = above;
    bottom = below;
    capital = letter.font_size;
  }
};

/// Words from left to right; the first that was put there tells the height.
struct Line {
  std::vector<Word> words;
  int turns, top, bottom;

  explicit Line(const Word& word) : words{word}, turns(word.turns), top(word.top), bottom(word.bottom) {}

  /// Words of a line may push into each other, but don't lie on each other.
  bool has_room(const Word& word) const {
    return std::ranges::none_of(words, [&word](const Word& other) {
      const int common = std::min(word.right, other.right) - std::max(word.left, other.left);
      return 2 * common > std::min({word.right - word.left, other.right - other.left, word.capital});
    });
  }
  int baseline() const {
    const auto middle = std::ranges::max_element(words, {}, [](const Word& word) { return word.letters.size(); });
    return middle->bottom;
  }
};

/// Words whose heights overlap stand on one line. The largest come first, so that raised and lowered signs stay in
/// theirs.
std::vector<Line> lines_of(std::vector<Word> words) {
  std::vector<Line> lines;
  std::ranges::stable_sort(words, std::ranges::greater(), &Word::capital);
  for (const Word& word : words) {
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
  for (Line& line : lines) std::ranges::stable_sort(line.words, {}, &Word::left);
  return lines;
}

/// Columns that stand side by side in one line are parted by as many spaces as would fit. None within a word that was
/// drawn in pieces.
int spaces_between(const Word& before, const Word& word) {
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
  void write(const Word& word, int zone) {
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

/// The smallest zone of text or tables that holds a letter.
std::optional<int> zone_at(const CPage& page, const LETTER& letter) {
  const I2COORD centre = letter.box().centre();
  std::optional<int> smallest;
  int64_t least = 0;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (zone.type == WT_GRAPHIC || !zone.PntInZone(centre.x, centre.y)) continue;
    const int64_t area = to_box(zone.bounding_rect()).area();
    if (smallest && area >= least) continue;
    smallest = i;
    least = area;
  }
  return smallest;
}

/// The zone that holds most letters of a word.
std::optional<int> zone_of(const CPage& page, std::span<const LETTER> word) {
  std::map<int, int> counts;
  for (const LETTER& letter : word) {
    if (const std::optional<int> zone = zone_at(page, letter)) ++counts[*zone];
  }
  if (counts.empty()) return {};
  return std::ranges::max_element(counts, {}, [](const auto& count) { return count.second; })->first;
}

std::vector<Word> words_of(const PdfPageInfo& pdf) {
  const std::span<const LETTER> letters = pdf.letters.GetText();
  const auto turns_of = [&pdf](std::size_t i) { return pdf.quarter_turns.empty() ? 0 : pdf.quarter_turns[i]; };
  std::vector<Word> words;
  for (std::size_t begin = 0, end = 0; begin < letters.size(); begin = end) {
    const auto goes_on = [&](std::size_t i) {
      return letters[i].space_count == 0 && letters[i].zone == letters[begin].zone && turns_of(i) == turns_of(begin);
    };
    for (end = begin + 1; end < letters.size() && goes_on(end);) ++end;
    words.emplace_back(letters.subspan(begin, end - begin), turns_of(begin));
  }
  return words;
}

/// Whether one word stands beside the other or below it, without more room between them than leader dots leave.
bool are_near(const Word& a, const Word& b) {
  const int capital = std::min(a.capital, b.capital);
  const int across = std::max(a.left, b.left) - std::min(a.right, b.right);
  const int down = std::max(a.top, b.top) - std::min(a.bottom, b.bottom);
  return a.turns == b.turns && ((across < 4 * capital && 2 * down < -capital) || (across < 0 && down < capital));
}

/// A word that stands in no zone goes with the one before or after it when that is near.
void place_by_neighbours(std::span<const Word> words, std::span<std::optional<int>> zones) {
  const auto take_from = [&](std::size_t i, std::size_t neighbour) {
    if (!zones[i] && zones[neighbour] && are_near(words[i], words[neighbour])) zones[i] = zones[neighbour];
  };
  for (std::size_t i = 1; i < words.size(); ++i) take_from(i, i - 1);
  for (std::size_t i = words.size(); i-- > 1;) take_from(i - 1, i);
}

/// Words with no more than a space between them stand in one zone: the one that has more. Labels in front of lines may
/// have been found apart, and zones may end within a line. Answers the zones that lost all their words.
std::vector<int> join_torn_lines(std::span<const Word> words, std::span<std::optional<int>> zones) {
  std::map<int, int> counts;
  for (const std::optional<int>& zone : zones) {
    if (zone) ++counts[*zone];
  }
  const auto are_in_line = [&words](std::size_t i) {
    const Word &a = words[i], &b = words[i + 1];
    const int capital = std::min(a.capital, b.capital), room = b.left - a.right;
    const int common = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
    return a.turns == b.turns && a.letters.front().zone == b.letters.front().zone && 2 * common > capital &&
           room > -capital && 3 * room < 4 * capital;
  };
  const auto take = [&](std::size_t i, std::size_t neighbour) {
    if (!zones[i] || !zones[neighbour] || counts[*zones[i]] >= counts[*zones[neighbour]]) return;
    --counts[*zones[i]];
    ++counts[*zones[neighbour]];
    zones[i] = zones[neighbour];
  };
  for (std::size_t i = 0; i + 1 < words.size(); ++i) {
    if (are_in_line(i)) take(i + 1, i);
  }
  for (std::size_t i = words.size() - 1; i-- > 0;) {
    if (are_in_line(i)) take(i, i + 1);
  }
  std::vector<int> emptied;
  for (const auto& [zone, count] : counts) {
    if (count == 0) emptied.push_back(zone);
  }
  return emptied;
}

void delete_zones(CPage& page, std::span<const int> indices, std::span<std::optional<int>> zones) {
  for (std::size_t i = indices.size(); i-- > 0;) {
    page.DeleteOCRZone(indices[i]);
    for (std::optional<int>& zone : zones) {
      if (zone && *zone > indices[i]) --*zone;
    }
  }
}

tagRECT ink_of(const Word& word) {
  I2BOX ink;
  for (const LETTER& letter : word.letters) ink |= letter.box();
  return to_rect(ink);
}

/// Whether a heading begins with the second word.
bool looks_different(const Word& before, const Word& word) {
  const LETTER &a = before.letters.back(), &b = word.letters.front();
  return a.style.has(LetterStyle::Bold) != b.style.has(LetterStyle::Bold) ||
         10 * std::abs(a.font_size - b.font_size) > b.font_size;
}

/// A new zone for some words, behind that of the word before them.
void insert_zone(CPage& page, int place, const I2BOX& area, std::span<std::optional<int>> zones) {
  CZone zone;
  zone.was_located = true;
  zone.SetRect(to_rect(area));
  page.InsertOCRZone(place, zone);
  for (std::optional<int>& other : zones) {
    if (other && *other >= place) ++*other;
  }
}

/// A zone may hold what doesn't belong together, as a caption over two columns and the beginning of the second one. The
/// file draws the first column in between: what comes after that becomes a zone of its own.
void part_by_drawing_order(CPage& page, std::span<const Word> words, std::span<std::optional<int>> zones) {
  constexpr std::size_t kColumn = 50;     // words
  std::map<int, std::size_t> last_words;  // of each zone, as they are drawn
  for (std::size_t i = 0; i < words.size(); ++i) {
    if (!zones[i] || page.OCRZone(*zones[i]).type == WT_TABLE) continue;
    const int zone = *zones[i];
    const auto [last, is_first] = last_words.try_emplace(zone, i);
    const std::size_t before = std::exchange(last->second, i);
    const bool is_parted = i - before > kColumn && zones[i - 1] && words[before].bottom < words[i].top &&
                           looks_different(words[before], words[i]);
    if (!is_parted) continue;
    std::vector<std::size_t> members;
    I2BOX area;
    for (std::size_t k = i; k < words.size(); ++k) {
      if (zones[k] != zone) continue;
      members.push_back(k);
      area |= to_box(ink_of(words[k]));
    }
    page.SubOCRZoneRect(zone, to_rect(area));
    const int place = *zones[i - 1] + 1;
    insert_zone(page, place, area, zones);
    for (const std::size_t member : members) zones[member] = place;
    last_words.clear();  // of the words before this one nothing is asked any more
  }
}

/// Words that still have none get zones of their own. What a tagged document leaves out of its order, as running heads
/// and page numbers, comes first or last.
void add_missing_zones(CPage& page, std::span<const Word> words, std::span<std::optional<int>> zones) {
  const bool has_tags = !page.GetPdfInfo()->tags.empty();
  const int middle = page.GetImage(kOcrImage)->y_size() / 2;
  int before = -1;
  for (std::size_t begin = 0, end = 0; begin < words.size(); begin = end) {
    end = begin + 1;
    if (zones[begin]) {
      before = *zones[begin];
      continue;
    }
    const bool is_in_order = !has_tags || words[begin].letters.front().zone > 0;
    if (!is_in_order) before = words[begin].top < middle ? -1 : page.OCRZoneCount() - 1;
    I2BOX area = to_box(ink_of(words[begin]));
    while (end < words.size() && !zones[end] && are_near(words[end - 1], words[end])) {
      area |= to_box(ink_of(words[end++]));
    }
    insert_zone(page, ++before, area, zones);
    std::fill(zones.begin() + begin, zones.begin() + end, before);
  }
}

/// What the letters of each tagged table cover.
std::vector<I2BOX> table_boxes(const PdfPageInfo& pdf) {
  constexpr int16_t kTable = 2;
  std::map<uint64_t, I2BOX> boxes;
  for (const LETTER& letter : pdf.letters.GetText()) {
    const PDF_TAG* const tag = letter.zone > 0 ? &pdf.tags[letter.zone - 1] : nullptr;
    if (tag && tag->kind == kTable) boxes[tag->id] |= letter.box();
  }
  std::vector<I2BOX> tables;
  for (const auto& [id, box] : boxes) tables.push_back(box);
  return tables;
}

/// The zones of a tagged table become one, in which cells are looked for.
void join_table_zones(CPage& page, const I2BOX& table) {
  int first = -1;
  for (int i = page.OCRZoneCount(); i-- > 0;) {
    const CZone& zone = page.OCRZone(i);
    const bool is_told = zone.Zflags.has_any(Flags(ZoneFlag::Protected) | ZoneFlag::Cell);  // text beside the cells
    if (zone.type == WT_GRAPHIC || is_told || !table.contains(to_box(zone.bounding_rect()).centre())) continue;
    page.DeleteOCRZone(i);
    first = i;
  }
  if (first < 0) return;
  CZone zone;
  zone.type = WT_TABLE;
  zone.was_located = true;
  zone.SetRect(to_rect(table));
  page.InsertOCRZone(first, zone);
}

}  // namespace

void take_pdf_letters(CPage& page) {
  const PdfPageInfo& pdf = *page.GetPdfInfo();
  if (page.GetPreprocFlags().has(PreprocFlag::Tagged)) {
    for (const I2BOX& table : table_boxes(pdf)) join_table_zones(page, table);
  }
  const std::vector<Word> words = words_of(pdf);
  std::vector<std::optional<int>> zones;
  for (const Word& word : words) zones.push_back(zone_of(page, word.letters));
  place_by_neighbours(words, zones);
  delete_zones(page, join_torn_lines(words, zones), zones);
  if (pdf.tags.empty()) part_by_drawing_order(page, words, zones);
  add_missing_zones(page, words, zones);

  std::vector<std::vector<Word>> words_of_zones(page.OCRZoneCount());
  for (std::size_t i = 0; i < words.size(); ++i) words_of_zones[*zones[i]].push_back(words[i]);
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
