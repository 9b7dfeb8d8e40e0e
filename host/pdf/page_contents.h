#pragma once
// Inside of pdf_pages.h: what the reading library tells of a page. Places are pixels of the page as it is shown, y
// growing downwards.
#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/page/colour_word.h"
#include "host/page/letter.h"

namespace tevk {

struct PdfBox {
  float left = 0, top = 0, right = 0, bottom = 0;

  float width() const { return right - left; }
  float height() const { return bottom - top; }
  bool is_empty() const { return !(right > left && bottom > top); }
  F4COORD centre() const { return {(left + right) / 2, (top + bottom) / 2}; }
  bool contains(const PdfBox& b) const {
    return left <= b.left && top <= b.top && right >= b.right && bottom >= b.bottom;
  }
  bool overlaps(const PdfBox& b) const { return left < b.right && b.left < right && top < b.bottom && b.top < bottom; }
  PdfBox& operator|=(const PdfBox& b) {
    return *this = {std::min(left, b.left), std::min(top, b.top), std::max(right, b.right), std::max(bottom, b.bottom)};
  }
};

constexpr int kNoElement = -1;

/// What a stretch of the contents is marked as.
struct ContentMark {
  int element = kNoElement;  // of the document's structure
  int place = -1;            // of the stretch in the reading order of the structure
  bool is_artifact = false;  // running heads, page numbers, ornaments
};

struct DrawnLetter {
  char32_t code = 0;  // 0: the file doesn't tell
  PdfBox ink;         // empty for a space
  F4COORD origin;     // on the baseline
  F4COORD end;        // where the font puts the next letter
  float font_size = 0;
  int quarter_turns = 0;  // clockwise, from upright
  Flags<LetterStyle> style;
  Colour colour = kBlack;
  ContentMark mark;
  bool is_hidden = false;  // drawn without ink, or under a picture
  bool follows_space = false;
};

struct DrawnPicture {
  std::array<F4COORD, 4> corners;  // from the top left one of the picture clockwise
  PdfBox box() const;
};

enum class ShapeKind : uint8_t { rule, frame, drawing };

struct DrawnShape {
  ShapeKind kind = ShapeKind::drawing;
  PdfBox box;
  Colour colour = kBlack;
};

/// Elements of the structure by what becomes of their letters.
enum class ElementKind : uint8_t {
  group,         // holds paragraphs, and is none itself
  section,       // a group that begins something new
  part_of_line,  // its letters belong to the paragraph around it
  formula,       // a part of a line, or a figure when it stands by itself
  text,
  caption,
  figure,
  list,
  list_item,
  table,
  table_cell,
};

struct StructureElement {
  ElementKind kind = ElementKind::text;
  int parent = kNoElement;  // comes before its children
  PdfBox box{};             // empty when the document doesn't tell it
  bool is_underlined = false;
  int first_of_row = kNoElement;  // of parts of lines that follow each other: it stands for all of them
  int last_child = kNoElement;
};

struct PageContents {
  std::vector<DrawnLetter> letters;  // as drawn
  std::vector<DrawnPicture> pictures;
  std::vector<DrawnShape> shapes;
  std::array<float, 6> matrix = {};  // from places that the document tells to those on the page

  /// Where a box of the document lies on the page.
  PdfBox placed(const PdfBox& box) const;
};

}  // namespace tevk
