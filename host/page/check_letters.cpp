/*
 * Puts a sign and a space before the text that stands behind a check box found in the OCR image.
 * The boxes are written one after another, so the search for the next one sees the letters as the
 * last one left them. A box with no text behind it changes nothing.
 */
#include "host/page/check_letters.h"

#include <algorithm>
#include <optional>

#include "host/image/shapes/check_boxes.h"

namespace tevk {
namespace {

char16_t code_of(CheckMark mark) {
  switch (mark) {
    case CheckMark::tick:
      return u'\u2611';
    case CheckMark::cross:
      return u'\u2612';
    default:
      return u'\u2610';
  }
}

// The centre must be in the box, and neither side may exceed its width by more than a quarter: 25
// pixels for a box of 20. Larger letters that merely cross the box stay.
bool lies_in(const LETTER& letter, const tagRECT& box) {
  const int x = letter.left + letter.width / 2, y = letter.top + letter.height / 2, side = box.width();
  return !letter.is_space() && box.left <= x && x < box.right && box.top <= y && y < box.bottom &&
         letter.width <= side + side / 4 && letter.height <= side + side / 4;
}

/// The letter that the text behind a box begins with.
std::optional<int> text_behind(std::span<const LETTER> letters, const tagRECT& box) {
  // A box from 100 to 120 takes text that begins between 118 and 160.
  const int middle = (box.top + box.bottom) / 2, reach = box.right + 2 * box.width();
  std::optional<int> nearest;
  for (int i = 0; i < std::ssize(letters); ++i) {
    const LETTER& letter = letters[i];
    const int beside = letter.height / 2;
    if (letter.is_space() || lies_in(letter, box) || letter.left < box.right - 2 || letter.left > reach ||
        middle < letter.top - beside || middle > letter.bottom() + beside) {
      continue;
    }
    if (!nearest || letter.left < letters[*nearest].left) nearest = i;
  }
  return nearest;
}

void write(CPage& page, const CheckBox& found) {
  CLetterCont& letters = page.GetLetters();
  const std::optional<int> text = text_behind(letters.GetText(), found.box);
  if (!text) return;
  // Its sides may have been read as several letters, with spaces between them.
  int first = *text;
  // Walks back over spaces, but `first` moves only onto letters of the box, so spaces before the
  // box are kept.
  for (int i = first - 1; i >= 0 && !letters.GetText()[i].is_line_end(); --i) {
    if (lies_in(letters.GetText()[i], found.box)) {
      first = i;
    } else if (!letters.GetText()[i].is_space()) {
      break;
    }
  }
  // Copied before the deletion moves the letters; zone, cell and baseline thus come from the text.
  LETTER mark = letters.GetText()[*text];
  letters.DeleteLetters(first, *text - first);
  mark.set_box(found.box);
  mark.code = code_of(found.mark);
  mark.confidence_byte = 0;
  // The alternatives belong to the text letter, not to its copy.
  mark.alternatives = 0, mark.alternative_count = 0;
  mark.marks = {};
  mark.ends = (mark.ends & LetterEnd::InCell) | LetterEnd::Word;
  letters.InsertLetter(first, mark);
  // The text letter is now at first + 1, and its left side tells where the space ends.
  letters.InsertSpace(first + 1, letters.GetText()[first + 1].left, 1, false);
}

}  // namespace

bool is_check_box(char16_t code) { return code >= u'\u2610' && code <= u'\u2612'; }

void write_check_boxes(CPage& page) {
  const CImage* const ink = page.GetImage(kOcrImage);
  if (!ink || page.GetLetters().empty()) return;
  for (const CheckBox& box : find_check_boxes(*ink)) write(page, box);
}

}  // namespace tevk
