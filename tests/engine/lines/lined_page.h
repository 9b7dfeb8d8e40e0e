#pragma once
// A page of text lines with rule lines in an outline tree, as recognition leaves it.
#include <algorithm>
#include <string>
#include <string_view>

#include "host/page/page.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {

struct LinedPage {
  static constexpr int kLetterWidth = 20, kLetterHeight = 30;

  LinedPage() {
    page.load(CImage(2000, 2000, 1));
    root.set_box({0, 0, 2000, 2000});
    tree.append_at_end(&root);
  }
  ~LinedPage() { tree.remove(&root); }

  void add_zone(const tagRECT& rect) {
    CZone zone;
    zone.SetRect(rect);
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }

  /// Letters side by side. A space is as wide as a letter; a tab goes on at the next multiple of 400.
  void add_text(int left, int baseline, std::string_view text) {
    CLetterCont& letters = page.GetLetters();
    for (char c : text) {
      if (c == ' ' || c == '\t') {
        const int next = c == ' ' ? left + kLetterWidth : (left / 400 + 1) * 400;
        letters.GetText().back().ends.set(LetterEnd::Word);
        letters.AddSpace(next, 1, false);
        left = next;
      } else {
        LETTER letter;
        letter.left = static_cast<uint16_t>(left);
        letter.top = static_cast<uint16_t>(baseline - kLetterHeight);
        letter.width = kLetterWidth;
        letter.height = kLetterHeight;
        letter.baseline = static_cast<uint16_t>(baseline);
        letter.code = static_cast<char16_t>(c);
        letters.AddLetter(letter);
        left += kLetterWidth;
      }
    }
    letters.GetText().back().ends.set(LetterEnd::Word);
    letters.AddLineEnd();
  }

  CLUMP& add_line(F4COORD from, F4COORD to, float width = 2, ClumpKind kind = ClumpKind::row) {
    CLUMP* line = new CLUMP;
    line->end_a = from;
    line->end_b = to;
    line->thickness = width;
    line->length = std::max(to.x - from.x, to.y - from.y);
    line->kind = kind;
    line->box = I2BOX(static_cast<int>(from.x), static_cast<int>(from.y), static_cast<int>(to.x),
                      static_cast<int>(to.y + width));
    root.rule_lines.append_at_end(line);
    return *line;
  }

  /// The text, with '_' for what is underlined, '=' for leaders and '|' for line ends.
  std::string marks() {
    std::string text;
    for (const LETTER& letter : page.GetLetters().GetText()) {
      const bool underlined = letter.style.has(LetterStyle::Underlined);
      text += letter.is_leader() ? '=' : letter.is_line_end() ? '|' : underlined ? '_' : static_cast<char>(letter.code);
    }
    return text;
  }

  CPage page;
  POLY_REGN root;
  DLIST<POLY_BASE> tree;
};

}  // namespace tevk
