#pragma once
// What the search for underlines and leaders knows of the page's horizontal rule lines.
#include <vector>

#include "engine/lines/letters/letter_surroundings.h"
#include "engine/lines/letters/line_touch.h"
#include "engine/model/outlines/clump.h"
#include "host/base/flags.h"
#include "host/page/letter.h"

namespace tevk {

class CPage;

enum class LineMark : uint32_t { Underline = 0x1, Leader = 0x2, Splitter = 0x8 };

struct UL_HLINE : Segment {
  Flags<LineMark> marks;
  ClumpStyle style = ClumpStyle::solid;
  bool doubled = false;  // one line of a double line
  Dashes dashes;
  int dash_count = 0;
  int partner = 0;  // index of the other line of a double one
  // Indices of the letters that it underlines; -1: none.
  int first_letter = -1;
  int last_letter = -1;

  bool has_letters() const { return first_letter != -1 || last_letter != -1; }
};

constexpr LeaderKind leader_kind(ClumpStyle style) {
  return style == ClumpStyle::dotted   ? LeaderKind::Dotted
         : style == ClumpStyle::dashed ? LeaderKind::Dashed
                                       : LeaderKind::Solid;
}

/// The horizontal lines of the tree, with double lines paired.
std::vector<UL_HLINE> make_underline_records(const DLIST<POLY_BASE>& tree);

/// Sets or clears marks of a line, and of the other one when it is double.
void mark_line(std::vector<UL_HLINE>& lines, UL_HLINE& line, LineMark mark, bool on);

/// To be called when a letter is put in at the index.
void shift_underlined_letters(std::vector<UL_HLINE>& lines, int index);

/// Marks the lines that part rows and columns of the page's tables, and ends others where a column ends.
void find_table_splitters(const CPage& page, std::vector<UL_HLINE>& lines);

}  // namespace tevk
