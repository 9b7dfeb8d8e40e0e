#include "engine/lines/letters/underlines.h"

#include <algorithm>
#include <optional>

#include "engine/lines/letters/letter_surroundings.h"
#include "engine/lines/letters/underline_records.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// The line's y in the middle of the letter.
int height_at(const UL_HLINE& line, const LETTER& letter) {
  const int length = line.x2 - line.x1;
  if (length == 0) return line.y1;
  return line.y1 + ((letter.left + letter.right()) / 2 - line.x1) * (line.y2 - line.y1) / length;
}

/// Whether the line covers most of the letter's width, and not the upper part of its height.
bool runs_below(const UL_HLINE& line, const LETTER& letter) {
  constexpr double kWidth = 0.6, kHeight = 0.4;
  return line.x1 < letter.left + kWidth * letter.width && line.x2 > letter.right() - kWidth * letter.width &&
         height_at(line, letter) > letter.baseline - kHeight * letter.height;
}

/// The zone of a heading may end at the feet of its letters. An underline from end to end lies in it all the same.
tagRECT with_room_for_underline(tagRECT area, const UL_HLINE& line, const LETTER& letter, double lowest) {
  constexpr double kLongest = 1.3;  // of the area's width
  const int margin = letter.height / 2;
  const bool has_its_width = line.x1 >= area.left - margin && line.x2 <= area.right + margin &&
                             line.x2 - line.x1 < kLongest * (area.right - area.left);
  if (has_its_width) area.bottom = std::max(area.bottom, static_cast<int>(lowest));
  return area;
}

class UnderlineFinder {
 public:
  UnderlineFinder(CPage& page, std::vector<UL_HLINE>& lines)
      : page_(page), letters_(page.GetLetters()), lines_(lines), textual_(page.isTextualPdf()) {}

  void run();

 private:
  LETTER& letter_at(int index) { return letters_.GetText()[index]; }
  bool is_line_end(int index) { return letter_at(index).is_space() && letter_at(index).is_line_end(); }

  void look_below(int& index);
  bool underline_space(int& index, const UL_HLINE& line);
  void insert_space(int index, int right);
  bool runs_through_letters(const UL_HLINE& line);
  void take_back(UL_HLINE& line);

  CPage& page_;
  CLetterCont& letters_;
  std::vector<UL_HLINE>& lines_;
  const bool textual_;
};

void UnderlineFinder::run() {
  for (int i = 0; i < letters_.size(); ++i) {
    // Rules of a table were taken for underlines when it was read.
    if (!textual_ && is_in_table_zone(page_, letter_at(i))) letter_at(i).style.clear(LetterStyle::Underlined);
    if (!is_line_end(i)) look_below(i);
  }
  for (UL_HLINE& line : lines_) {
    if (line.has_letters() && runs_through_letters(line)) take_back(line);
  }
}

/// `index` goes on with the letter when a space is put before it.
void UnderlineFinder::look_below(int& index) {
  constexpr double kFarthest = 0.6;  // below the baseline, in letter heights
  struct Reach {
    double lowest;
    tagRECT area;
  };
  std::optional<Reach> reach;
  for (UL_HLINE& line : lines_) {
    LETTER& letter = letter_at(index);
    if (line.marks.has(LineMark::Splitter) || !runs_below(line, letter)) continue;
    if (line.style == ClumpStyle::dotted && letter.code == u'!') continue;
    if (!reach) {
      const int height = mean_letter_size(letters_.GetText(), index).height;
      reach = {letter.baseline + kFarthest * height, area_of_letter(page_, letter)};
    }
    const bool known = textual_ && letter.style.has(LetterStyle::Underlined);
    if (height_at(line, letter) >= reach->lowest) continue;
    if (!known && !line_touches_rect(line, with_room_for_underline(reach->area, line, letter, reach->lowest))) continue;
    if (line.x1 >= letter.left && line.x2 <= letter.right()) {
      // A stroke of the letter itself.
      mark_line(lines_, line, LineMark::Underline, false);
      clear_underline(letter);
      continue;
    }
    const bool after_word = letter.is_space() && index > 0 && !letter_at(index - 1).is_line_end();
    if (after_word && !underline_space(index, line)) return;
    mark_line(lines_, line, LineMark::Underline, true);
    set_underline(letter_at(index), line.dashes);
    line.last_letter = index;
    if (line.first_letter == -1) line.first_letter = index;
  }
}

/// Parts a space where the line begins or ends in it; false when the line has nothing to do with it.
bool UnderlineFinder::underline_space(int& index, const UL_HLINE& line) {
  constexpr double kCovered = 0.4;
  LETTER& space = letter_at(index);
  const LETTER* next = index + 1 < letters_.size() ? &letter_at(index + 1) : nullptr;
  const bool goes_on = next && !is_line_end(index + 1) && line.x2 > next->left + kCovered * space.width;
  const int right = space.right();
  if (!letter_at(index - 1).style.has(LetterStyle::Underlined)) {
    if (!goes_on) return false;
    if (space.left < line.x1) {
      space.left = static_cast<uint16_t>(line.x1);
      space.width = static_cast<uint16_t>(right - line.x1);
      insert_space(index, line.x1);
      ++index;
    }
  } else if (!goes_on && line.x2 < right) {
    const int next_left = next ? next->left : right;
    space.width = static_cast<uint16_t>(line.x2 - space.left);
    insert_space(index + 1, next_left);
  }
  return true;
}

void UnderlineFinder::insert_space(int index, int right) {
  letters_.InsertSpace(index, right, 1, false);
  shift_underlined_letters(lines_, index);
}

/// A line that lies no lower than the baseline and ends with its letters crosses them out, or is a part of them.
bool UnderlineFinder::runs_through_letters(const UL_HLINE& line) {
  const std::span<const LETTER> letters = letters_.GetText();
  const LETTER &first = letters[line.first_letter], &last = letters[line.last_letter];
  if (std::max(line.y1, line.y2) > first.baseline) return false;
  const auto between = letters.subspan(line.first_letter, line.last_letter - line.first_letter);
  if (std::ranges::any_of(between, ends_word)) return false;

  const auto is_inner = [](const LETTER& letter) { return !letter.is_space() && !ends_word(letter); };
  const LETTER* before = line.first_letter > 0 ? &first - 1 : nullptr;
  const LETTER* after = line.last_letter + 1 < letters_.size() ? &last + 1 : nullptr;
  const bool starts_inside = line.x1 >= first.left || (before && is_inner(*before) &&
                                                       before->baseline == first.baseline && before->left <= line.x1);
  const bool ends_inside = line.x2 <= last.right() || (after && is_inner(*after) && after->right() >= line.x2);
  return starts_inside && ends_inside;
}

void UnderlineFinder::take_back(UL_HLINE& line) {
  mark_line(lines_, line, LineMark::Underline, false);
  for (int i = line.first_letter; i <= line.last_letter; ++i) clear_underline(letter_at(i));
  line.first_letter = line.last_letter = -1;
}

}  // namespace

void find_underlines(CPage& page, std::vector<UL_HLINE>& lines) { UnderlineFinder(page, lines).run(); }

}  // namespace tevk
