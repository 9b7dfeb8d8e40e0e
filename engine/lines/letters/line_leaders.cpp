/*
 * Turns rule lines beside text into leader letters and makes the spaces around them fit.
 * LeaderSearch makes three passes over the letters: behind the ends of text, before the starts of
 * words, and over gaps between underlined letters and solid leaders. The first two share
 * find_line, which tests a narrow strip beside the letter against the lines that no mark has
 * taken. The third looks for leaders that already stand among the letters, so it comes last.
 * Letters are put in and deleted during the walks, so indices must be kept in step.
 */
#include "engine/lines/letters/line_leaders.h"

#include <algorithm>
#include <optional>

#include "engine/lines/letters/leader_letters.h"

namespace tevk {
namespace {

constexpr int kNothingBeside = 9999999;

/// How far from the text a line must have begun.
int reach_into(int gap, LetterSize size) {
  constexpr int kNarrowGap = 6, kReach = 4;  // letter widths
  // For a letter width of 10, a gap of 50 gives 25, the middle of the gap; a gap of 60 or more, or
  // nothing beside, gives 40.
  return gap < kNarrowGap * size.width ? gap / 2 : kReach * size.width;
}

void span_space(LETTER& space, int left, int right) {
  space.left = static_cast<uint16_t>(left);
  space.width = static_cast<uint16_t>(std::max(1, right - left));
}

class LeaderSearch {
 public:
  LeaderSearch(CPage& page, std::vector<UL_HLINE>& lines)
      : page_(page), letters_(page.GetLetters()), lines_(lines), textual_(page.isTextualPdf()) {}

  void look_behind_text();
  void look_before_words();
  void fill_underlined_gaps();

 private:
  struct FoundLine {
    // Points into lines_, so that vector must not grow or shrink while the result is in use.
    UL_HLINE* line;
    tagRECT leader;
  };

  LETTER& letter_at(int index) { return letters_.GetText()[index]; }
  LetterSize size_at(int index) { return mean_letter_size(letters_.GetText(), index); }

  bool ends_text(int index);
  int gap_behind(int index);
  std::optional<FoundLine> find_line_behind(int index, LetterSize size);
  void fit_space_behind(int leader, int letter_width);

  bool starts_word(int index);
  int gap_before(int index);
  std::optional<FoundLine> find_line_before(int index, LetterSize size);
  void fit_space_after_leader(int leader, int line_end, int letter_width);
  void fit_space_before(int leader, int line_start, int letter_width);

  template <class LeaderOf>
  std::optional<FoundLine> find_line(const LETTER& letter, LetterSize size, int left, int right, LeaderOf leader_of);

  CPage& page_;
  CLetterCont& letters_;
  std::vector<UL_HLINE>& lines_;
  const bool textual_;
};

/// The first free line that passes beside the letter between two x, with the place of its leader.
template <class LeaderOf>
std::optional<LeaderSearch::FoundLine> LeaderSearch::find_line(const LETTER& letter, LetterSize size, int left,
                                                               int right, LeaderOf leader_of) {
  if (letter.zone >= page_.OCRZoneCount()) return std::nullopt;
  constexpr Flags<LineMark> kTaken = Flags(LineMark::Underline) | LineMark::Leader | LineMark::Splitter;
  constexpr int kLeaderHeight = 5;
  // The strip runs from one letter height above the baseline to half a height below, so a line
  // level with the text or a little under it counts.
  const tagRECT window = {left, letter.baseline - size.height, right, letter.baseline + size.height / 2};
  for (UL_HLINE& line : lines_) {
    if (line.marks.has_any(kTaken) || !line_touches_rect(line, window)) continue;
    const auto [from, to] = leader_of(line);
    const tagRECT leader = {from, std::min(line.y1, line.y2) - kLeaderHeight, to, std::max(line.y1, line.y2)};
    if (from < to && page_.OCRZone(letter.zone).RectInZone(leader)) return FoundLine{&line, leader};
  }
  return std::nullopt;
}

bool LeaderSearch::ends_text(int index) {
  const LETTER& letter = letter_at(index);
  // In a text PDF an underlined letter that ends no word counts only at a line end, and a leader
  // that ends a word does not count.
  if (textual_ && letter.style.has(LetterStyle::Underlined)) {
    return letter.ends.has(LetterEnd::Word) ? !letter.is_leader() : letter.is_line_end();
  }
  return !letter.is_space() && (index + 1 == letters_.size() || ends_word(letter));
}

/// To the next word of the text line.
int LeaderSearch::gap_behind(int index) {
  const int right = letter_at(index).right();
  // The walk stops at a line end, so a word on the next text line never gives the gap.
  for (int i = index; i + 1 < letters_.size() && !letter_at(i).is_line_end(); ++i) {
    if (!letter_at(i + 1).is_space()) return letter_at(i + 1).left - right;
  }
  return kNothingBeside;
}

std::optional<LeaderSearch::FoundLine> LeaderSearch::find_line_behind(int index, LetterSize size) {
  const LETTER& letter = letter_at(index);
  const int gap = gap_behind(index);
  if (gap < 1) return std::nullopt;
  const int reach = reach_into(gap, size);
  const int margin = area_of_letter(page_, letter).right;
  // With a reach of 40 the strip covers 36 to 40 pixels behind the letter, so a line that stops
  // earlier or begins later is not found.
  return find_line(letter, size, letter.right() + reach - reach / 10, letter.right() + reach,
                   [&](const UL_HLINE& line) {
                     // A line that begins left of the letter would give a leader over the text, so
                     // there it starts at the letter's right side.
                     return std::pair(line.x1 < letter.left ? letter.right() : line.x1, std::min(line.x2, margin));
                   });
}

void LeaderSearch::look_behind_text() {
  for (int i = 0; i < letters_.size(); ++i) {
    if (!ends_text(i)) continue;
    const LetterSize size = size_at(i);
    const std::optional<FoundLine> found = find_line_behind(i, size);
    if (!found) continue;
    insert_line_leader(page_, i + 1, i, found->leader, *found->line, size.width);
    if (letter_at(i).is_line_end()) {
      letter_at(i).ends.clear(LetterEnd::Line);
      letter_at(i + 1).ends.set(LetterEnd::Line);
    }
    fit_space_behind(i + 1, size.width);
    // Comes after fit_space_behind, since a space put in here moves the leader from i + 1 to i +
    // 2.
    if (found->line->x1 - letter_at(i).right() >= size.width) {
      letters_.InsertSpace(i + 1, found->leader.left, 1, false);
    }
  }
}

/// A space that hardly shows is left out.
void LeaderSearch::fit_space_behind(int leader, int letter_width) {
  const int right = letter_at(leader).right();
  if (leader + 1 >= letters_.size() || !letter_at(leader + 1).is_space()) return;
  LETTER& space = letter_at(leader + 1);
  // A line end is moved and never deleted, or the text line would lose its end.
  if (space.is_line_end()) {
    space.left = static_cast<uint16_t>(right);
    return;
  }
  const LETTER* next = leader + 2 < letters_.size() ? &letter_at(leader + 2) : nullptr;
  if (next && !next->style.has(LetterStyle::Underlined) && next->left - right >= letter_width) {
    span_space(space, right, next->left);
  } else {
    letters_.DeleteLetter(leader + 1);
  }
}

bool LeaderSearch::starts_word(int index) {
  if (letter_at(index).is_space()) return false;
  if (index == 0) return true;
  const LETTER& before = letter_at(index - 1);
  return before.is_space() ? !before.is_leader() : before.is_line_end();
}

int LeaderSearch::gap_before(int index) {
  // starts_word has let through only letters after a space or a line end, so past these tests
  // index - 1 is a space and the text is looked for at index - 2.
  if (index < 2 || letter_at(index - 1).is_line_end() || letter_at(index - 2).is_line_end()) return kNothingBeside;
  return letter_at(index).left - letter_at(index - 2).right();
}

std::optional<LeaderSearch::FoundLine> LeaderSearch::find_line_before(int index, LetterSize size) {
  const LETTER& letter = letter_at(index);
  const int gap = gap_before(index);
  if (gap < 1) return std::nullopt;
  const int reach = reach_into(gap, size);
  const int margin = area_of_letter(page_, letter).left;
  return find_line(letter, size, letter.left - reach, letter.left - reach + reach / 10,
                   [margin](const UL_HLINE& line) { return std::pair(std::max(margin, line.x1), line.x2); });
}

void LeaderSearch::look_before_words() {
  for (int i = 0; i < letters_.size(); ++i) {
    if (!starts_word(i)) continue;
    const LetterSize size = size_at(i);
    const std::optional<FoundLine> found = find_line_before(i, size);
    if (!found) continue;
    // Changes happen only in front of the word, so the count from it to the end stays the same.
    // With 20 letters and the word at 8, 12 are left; a leader and a space put in make 22, and i
    // becomes 10.
    const int letters_left = letters_.size() - i;
    insert_line_leader(page_, i, i, found->leader, *found->line, size.width);
    set_letter_cell(page_, i);
    fit_space_after_leader(i, found->line->x2, size.width);
    // Comes last, since deleting the space at i - 1 would move the leader away from i.
    fit_space_before(i, found->line->x1, size.width);
    i = letters_.size() - letters_left;
  }
}

/// Words in another cell are always parted from their leader.
void LeaderSearch::fit_space_after_leader(int leader, int line_end, int letter_width) {
  const LETTER& word = letter_at(leader + 1);
  if (letter_at(leader).cell != word.cell) {
    letters_.InsertSpace(leader + 1, 0, 1, false);
  } else if (word.left - line_end >= letter_width) {
    letters_.InsertSpace(leader + 1, word.left, 1, false);
  }
}

void LeaderSearch::fit_space_before(int leader, int line_start, int letter_width) {
  if (leader == 0) return;
  LETTER& space = letter_at(leader - 1);
  if (!space.is_space() || space.is_line_end()) return;
  const LETTER* text = leader >= 2 ? &letter_at(leader - 2) : nullptr;
  // Stretched from text to line when they are a letter width apart, otherwise deleted, so that no
  // sliver of a space stays before the leader.
  if (text && !text->is_line_end() && line_start - text->right() >= letter_width) {
    span_space(space, text->right(), line_start);
  } else {
    letters_.DeleteLetter(leader - 1);
  }
}

/// Between an underlined word and a line that goes on from it.
void LeaderSearch::fill_underlined_gaps() {
  constexpr double kWidestGap = 2.5;  // letter widths
  const auto is_underlined = [](const LETTER& letter) { return letter.style.has(LetterStyle::Underlined); };
  for (int i = 0; i + 1 < letters_.size(); ++i) {
    const LETTER letter = letter_at(i), leader = letter_at(i + 1);
    const bool is_line = leader.is_space() && leader.leader == LeaderKind::Solid;
    if (!is_underlined(letter) || !is_line || !is_underlined(leader)) continue;
    const int end = letter.right();
    // With a mean width of 10, gaps of 1 to 24 pixels are filled; from 25 on, or when the two
    // touch, nothing is put in.
    if (end + kWidestGap * size_at(i).width <= leader.left || leader.left <= end) continue;
    LETTER space;
    space.left = static_cast<uint16_t>(end);
    space.width = static_cast<uint16_t>(leader.left - end);
    space.top = letter.top;
    space.height = letter.height;
    space.baseline = letter.baseline;
    space.zone = letter.zone;
    space.code = kSpaceCode;
    // A tenth of the vertical resolution, rounded to the nearest: 300 gives 30.
    space.font_size = static_cast<uint16_t>((page_.GetImage(kOcrImage)->y_resolution() + 5) / 10);
    space.style = LetterStyle::Underlined;
    letters_.InsertLetter(i + 1, space);
    ++i;
  }
}

}  // namespace

void find_line_leaders(CPage& page, std::vector<UL_HLINE>& lines) {
  LeaderSearch search(page, lines);
  search.look_behind_text();
  search.look_before_words();
  search.fill_underlined_gaps();
}

}  // namespace tevk
