/*
 * Replaces the uniform boxes of a ReadLine with real letter shapes from a font. Each letter is
 * drawn, traced into outlines and given the box of its ink, and the next one is placed after it.
 * The object keeps the outlines, to which the groups only point.
 */
#pragma once
// A line of type for tests of what its letters look like.
#include <string>

#include "engine/model/outlines/chain_outline.h"
#include "tests/engine/model/groups/drawn_letters.h"
#include "tests/engine/model/groups/read_line.h"
#include "tools/typeset/face.h"

namespace tevk {

/// Base line at row 100. Letters stand 2 pixels apart.
class SetLine : public ReadLine {
 public:
  SetLine(const Face& face, const std::u16string& text) : ReadLine(text) {
    constexpr int kBase = 100;
    // Ink tops are negative above the base line, so the sign is turned to get a height.
    const int x_height = -face.ink_box(U'x')->top;
    const int cap_height = -face.ink_box(U'H')->top;
    const int depth = face.ink_box(U'p')->bottom;
    int left = 10;
    for (int i = 0; i < static_cast<int>(text.size()); ++i) {
      CHAR_GROUP& letter = group(i);
      letter.rows = {.base = static_cast<int16_t>(kBase),
                     .second = static_cast<int16_t>(kBase + depth),
                     .mean = static_cast<int16_t>(kBase - x_height),
                     .top = static_cast<int16_t>(kBase - cap_height)};
      // A break only moves the pen by a quarter of the type size and gets no outlines.
      if (letter.space_kind != BreakKind::none) {
        left += face.pixels() / 4;
        continue;
      }
      // Every letter has an image of its own, so tracing can't pick up its neighbours.
      CImage image(left + 2 * face.pixels(), 2 * kBase, 1);
      // Subtracting the ink's left edge makes the ink itself start at left.
      face.draw(image, left - face.ink_box(text[i])->left, kBase, std::u32string(1, text[i]));
      // Cleared first, or the union below would still include the box that ReadLine assigned.
      letter.box = {};
      for (auto& outline : traced(image)) {
        letter.box |= outline->box;
        // The list takes the plain pointer before ownership moves to outlines_.
        letter.outlines.append_at_end(outline.get());
        outlines_.push_back(std::move(outline));
      }
      result(i).box = letter.box;
      left = letter.box.right + 2;
    }
  }

 private:
  Outlines outlines_;
};

inline Face liberation(const std::string& style, int pixels = 80) {
  return Face(kFontFolder + "liberation/Liberation" + style + ".ttf", pixels);
}

}  // namespace tevk
