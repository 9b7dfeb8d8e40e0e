#pragma once
// Rule lines as the steps between regions see them.
#include "engine/model/outlines/clump.h"

namespace tevk {

/// Horizontal rules that aren't a side of a table cell.
constexpr bool is_row_rule(const CLUMP& rule) {
  return rule.kind == ClumpKind::row || rule.kind == ClumpKind::grid_row;
}
/// Vertical rules of any use.
constexpr bool is_column_rule(const CLUMP& rule) {
  return rule.kind == ClumpKind::column || rule.kind == ClumpKind::cell_column || rule.kind == ClumpKind::grid_column;
}

/// Whether a horizontal rule runs through a box from side to side.
constexpr bool runs_across(const CLUMP& rule, const I2BOX& box) {
  const auto lies_inside = [&box](float y) { return box.top < y && y < box.bottom; };
  return rule.end_a.x < box.left && rule.end_b.x > box.right && lies_inside(rule.end_a.y) && lies_inside(rule.end_b.y);
}

}  // namespace tevk
