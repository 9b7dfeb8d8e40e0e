#pragma once
#include <algorithm>
#include <cstdlib>
#include <optional>
#include <string>
#include <vector>

#include "host/page/page.h"
#include "host/page/slant.h"

namespace tevk {

struct TextWord {
  int left;
  int right;
  bool has_digit;
};

/// What stands in a line without a wide gap: an entry of a table, or words of a text. Places are those on a level page.
struct TextPiece {
  I2BOX box;
  int baseline = 0;
  int first = 0;  // of its letters, with the spaces behind them
  int end = 0;
  int height = 1;    // mean of its line
  int word_gap = 1;  // words of one text stand closer, in pixels
  int wide_gap = 1;  // no words of one text stand that far apart

  std::u16string text;  // without spaces
  std::vector<TextWord> words;
  int letters = 0;
  int digits = 0;
  int marks = 0;       // neither letters nor digits
  int rule_signs = 0;  // dashes and the like
  int equals_signs = 0;
  int leader_dots = 0;       // dots behind another one, read or found as a line: a decimal point leads to nothing
  std::optional<int> value;  // when it is a short whole number

  bool is_number() const { return letters > 0 && 2 * digits >= letters; }
  int middle() const { return box.centre().x; }
  /// How far its tallest letters reach up.
  int rise() const { return baseline - box.top; }
  /// Whether a level line goes on with its text, as a leader does: not below it, but behind it on its baseline.
  bool leads_into(int from, int y) const {
    const int gap = from - box.right;
    return 3 * std::abs(y - baseline) <= height && gap > -height && gap < 3 * height;
  }
};

std::vector<TextPiece> text_pieces(const CPage& page, const Slant& slant);

/// The middle one of the page, which all lengths in tables are told in; 0 without letters.
int usual_letter_height(const CPage& page);

/// Rules and sides this close are at one place, in pixels.
inline int same_place(int letter_height) { return std::max(6, letter_height / 2); }

}  // namespace tevk
