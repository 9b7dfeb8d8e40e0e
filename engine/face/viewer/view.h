#pragma once
// What one redraw of the viewer shares, and the small drawings that all of it uses.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/debug/display_modes.h"
#include "engine/debug/display_options.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/image/debug_window.h"

namespace tevk {

class CHAR_GROUP;
class CHOP;
class CPage;
class POLY_BASE;
class POLY_REGN;
class POLY_STEP;
class TEXT_LINE;
class WORD_GRAPH_NODE;

struct LegendEntry {
  MW_COLOR colour;
  std::string meaning;
  // Of a mode that colours by values
  int number = 0;  // of the colour; 0 without values
  int least = 0;
  int most = 0;

  std::string text() const;
};

struct View {
  const DISPLAY_OPTIONS& options;
  MANWIN& window;
  MANWIN* description = nullptr;  // of what holds the selected outline; null for none
  const CPage* page = nullptr;    // of which there is a description
  int height = 2550;              // of the page image; labels stay within it
  int next_region = 1;
  int next_label = 0;
  std::vector<LegendEntry> legend = {};

  /// `what` is one of `Description`.
  bool describes(uint32_t what) const { return description && options.description == what; }
  /// Writes down where something lies in the page's file.
  void describe_place(const std::string& what, const I2BOX& box) const;
  /// Whether characters are large enough for labels of their own.
  bool is_close() const { return window.scale() >= 1; }
  /// Tells in the legend what a colour that is made use of means.
  void explain(MW_COLOR colour, std::string_view meaning);
  /// The same for one of the values that a mode colours by.
  void explain(int colour, std::string_view mode, int value);
  void line(float x0, float y0, float x1, float y1) {
    window.move(x0, y0);
    window.draw(x1, y1);
  }
  void box(const I2BOX& b) { window.rectangle(b.left, b.top, b.right, b.bottom); }
  void label(float x, float y, int colour, int size, std::string_view text) {
    window.text_color(colour);
    window.text_size(size);
    window.text(x, y, text);
  }
};

/// As windows can show it: other characters than ASCII by their codes.
std::string shown_text(std::u16string_view text);
/// Above the part of the page that is seen.
void draw_legend(View& view);

/// A run of characters, its middle at x. Sure ones and digits 0 to 9 have a colour of their own.
struct LetterText {
  std::u16string_view codes;
  bool sure = false;
};
void draw_letter_text(View& view, F4COORD at, LetterText text, int colour, int size);

/// A place where a character may be cut, with the cut and its value, as far as its kind is to be seen.
void draw_chop_point(View& view, const CHOP& chop);
/// The outlines step by step, coloured by how they turn.
void draw_chain_by_turns(View& view, const ISLIST<POLY_STEP>& outlines);
/// Of the space behind a group; null stands for none.
int space_colour(const CHAR_GROUP* group);
/// What that colour tells.
std::string_view space_meaning(int colour);

/// The innermost node of the outline tree that holds a point; null for none.
const POLY_BASE* find_node_at_point(I2COORD point, const DLIST<POLY_BASE>& nodes);

// Whether an outline belongs to something; none does to anything.
bool group_has_outline(const CHAR_GROUP& group, const POLY_BASE* outline);
bool region_has_outline(const POLY_REGN& region, const POLY_BASE* outline);
bool line_has_outline(const TEXT_LINE& line, const POLY_REGN& region, const POLY_BASE* outline);
bool word_has_outline(const WORD_GRAPH_NODE& node, const POLY_REGN& region, const POLY_BASE* outline);

}  // namespace tevk
