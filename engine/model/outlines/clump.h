#pragma once
// Straight things on a page that aren't text: rule lines, rows of dots or dashes, leaders and white gaps. Character
// groups, which the stages call clumps too, are something else (engine/model/groups/char_group.h).
#include <cstdint>
#include <string>

#include "engine/model/outlines/outline_node.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

/// From `underline` on in pairs: a horizontal kind, then its vertical twin.
enum class ClumpKind : int32_t {
  none = 0,
  underline = 3,
  crossed_line = 4,  // a vertical line with many pieces on it
  row = 5,           // horizontal rule line, or white gap between rows
  column = 6,        // vertical rule line, or white gap between columns
  cell_row = 7,      // side of a table cell
  cell_column = 8,
  grid_row = 9,  // line of a grid that gave no cells
  grid_column = 10,
  leader = 11,
  upright_leader = 12,
};

enum class ClumpStyle : int32_t { solid = 0, dashed = 1, dotted = 2 };

constexpr bool clump_is_first_of_pair(ClumpKind kind) {
  return kind >= ClumpKind::underline && static_cast<int>(kind) % 2 == 1;
}

/// All of a clump but its members.
struct CLUMP_MEASURES {
  I2BOX box;
  F4COORD end_a;  // the ends of its axis
  F4COORD end_b;
  float thickness = 0;
  float length = 0;  // from end to end
  ClumpKind kind = ClumpKind::none;

  ClumpStyle style = ClumpStyle::solid;
  int32_t unit_size = 0;  // length of a dash or dot
  int32_t unit_count = 0;

  // Of white gaps
  int8_t level = 0;  // 1 from the search over the region, 2 from a gap's end
  bool start_done = false;
  bool end_done = false;
  float density = 0;  // share of text in the cells beside it
  float text_size = 0;
  float size_step = 0;
  float sized_length = 0;
  int32_t ink = 0;  // text cells in it; -1 not measured
};

class CLUMP : public DLIST_PTR, public CLUMP_MEASURES {
 public:
  CLUMP() = default;
  explicit CLUMP(const CLUMP_MEASURES& measures) : CLUMP_MEASURES(measures) {}

  ISLIST<POLY_BASE> members;  // nodes of the outline tree; none once text lines are looked for

  /// Turns the clump with a page that measured `size` before the turn.
  void rotate(Turn turn, I2COORD size);
  void rotate_right(I2COORD size) { rotate(Turn::Right, size); }
  void rotate_left(I2COORD size) { rotate(Turn::Left, size); }
  void shift(float dx, float dy);
};

/// A copy without members.
inline CLUMP* clump_new(const CLUMP& source) { return new CLUMP(static_cast<const CLUMP_MEASURES&>(source)); }
/// Deletes the clumps, not their members.
void delete_clump_list(DLIST<CLUMP>& list);

/// A line for the debug log, on a page whose top left corner lies at `origin`.
std::string clump_debug_text(const CLUMP& clump, I2COORD origin);

/// Keeps a list ordered by end_a, by y, then x. The newest goes before its equals.
void clump_insert_by_key1(CLUMP* clump, DLIST<CLUMP>& list);

}  // namespace tevk
