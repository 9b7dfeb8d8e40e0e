/*
 * Breaks text at spaces into the longest lines that fit, and moves y_ down by one leading for each
 * line set. An empty paragraph sets nothing.
 */
#include "tools/typeset/text_column.h"

#include <algorithm>

namespace tevk {

void Column::paragraph(const Face& face, int leading, std::u32string_view text, Justification justification) {
  while (!text.empty()) {
    // The first word is taken without a test, so a word wider than the column still gets a line
    // and the loop moves on.
    std::size_t end = text.find(U' ');
    for (std::size_t next = end; next != text.npos && face.width(text.substr(0, next)) <= width_;) {
      end = next;
      next = text.find(U' ', end + 1);
    }
    // The loop above stops at spaces and never tries the last word.
    if (face.width(text) <= width_) end = text.npos;
    const bool is_last = end == text.npos;
    const Justification set = is_last && justification == Justification::kBoth ? Justification::kLeft : justification;
    line(face, leading, text.substr(0, end), set);
    text = is_last ? std::u32string_view() : text.substr(end + 1);
  }
}

void Column::line(const Face& face, int leading, std::u32string_view text, Justification justification) {
  const int baseline = y_ + leading * 3 / 4;
  const int spare = std::max(0, width_ - face.width(text));
  y_ += leading;
  if (justification != Justification::kBoth) {
    face.draw(page_, left_ + (justification == Justification::kCentred ? spare / 2 : 0), baseline, text);
    return;
  }
  const int gaps = static_cast<int>(std::ranges::count(text, U' '));
  int x = left_;
  for (int gap = 1; !text.empty(); ++gap) {
    const std::size_t space = text.find(U' ');
    x = face.draw(page_, x, baseline, text.substr(0, space));
    if (space == text.npos) break;
    // Differences of running shares use up the spare exactly: 10 pixels over 3 gaps give 3, 3 and
    // 4.
    x += face.width(U" ") + spare * gap / gaps - spare * (gap - 1) / gaps;
    text.remove_prefix(space + 1);
  }
}

}  // namespace tevk
