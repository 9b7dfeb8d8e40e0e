#pragma once
// Rule lines of a page.
#include <cstdint>

#include "host/base/flags.h"
#include "host/page/colour_word.h"

namespace tevk {

enum class PageLineStyle : uint32_t { None, Simple, Double, Dashed, Dotted, FrameEdge };
/// What files and programs call it; `plain` is their word for a single line.
constexpr const char* told_style(PageLineStyle style, const char* plain) {
  switch (style) {
    case PageLineStyle::Double:
      return "double";
    case PageLineStyle::Dashed:
      return "dashed";
    case PageLineStyle::Dotted:
      return "dotted";
    default:
      return plain;
  }
}

enum class PageLineKind : uint32_t { Undefined, Rule, Underline, Leader, Splitter, Frame, Junk };

enum class PageLineFlag : uint16_t {
  Horizontal = 0x1,
  Vertical = 0x2,
  FarSide = 0x4,    // with FrameSide: the right or bottom one
  FrameSide = 0x8,  // lies on a side of a frame
  Mark = 0x10,
  // Edges of a frame:
  Top = 0x20,
  Bottom = 0x40,
  Left = 0x80,
  Right = 0x100,
};

#pragma pack(push, 2)
/// Arrays of these records are handed to callers of the library, so the layout is fixed.
struct RLINE {
  int32_t x1 = 0;
  int32_t y1 = 0;
  int32_t x2 = 0;
  int32_t y2 = 0;
  uint16_t width = 0;
  PageLineStyle style = PageLineStyle::None;
  Colour colour = kUndefinedColour;
  PageLineKind kind = PageLineKind::Undefined;
  Flags<PageLineFlag> flags;
  uint32_t reserved = 0;

  bool is_horizontal() const { return flags.has(PageLineFlag::Horizontal); }
  bool is_vertical() const { return flags.has(PageLineFlag::Vertical); }
};
#pragma pack(pop)
static_assert(sizeof(RLINE) == 36);

}  // namespace tevk
