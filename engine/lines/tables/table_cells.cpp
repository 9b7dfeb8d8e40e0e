/*
 * Joins horizontal and vertical rules into cells with a table region around them, or makes one
 * cell from a box-shaped outline. `build_table_cells` takes the rules out of the list in sorted
 * order, and `GridSearch` tries a row and a column as a top left corner and seeks the sides that
 * close it. Rules used as sides change their kind, and their count decides whether the grid is
 * kept. The search expects `end_a` at the left of rows and the top of columns. The rules go back
 * into the list at the end.
 */
#include "engine/lines/tables/table_cells.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <optional>
#include <vector>

#include "engine/model/outlines/clump.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constinit DOUBLE_THRESHOLD side_cover{0.75};   // of each side of a cell by its rule
constinit DOUBLE_THRESHOLD rules_in_use{0.7};  // share of the rules that must be sides of cells
constinit DOUBLE_THRESHOLD frame_cover{0.8};   // of each side of the table by its outermost rule
constexpr float kCrowdedCover = 0.92F;         // of the usual cover for vertical sides
constexpr int kSmallestBox = 25;               // pixels

// The rows and columns that a rule takes, whichever end it begins at.
float top_of(const CLUMP& rule) { return std::min(rule.end_a.y, rule.end_b.y); }
float bottom_of(const CLUMP& rule) { return std::max(rule.end_a.y, rule.end_b.y); }
float left_of(const CLUMP& rule) { return std::min(rule.end_a.x, rule.end_b.x); }
float right_of(const CLUMP& rule) { return std::max(rule.end_a.x, rule.end_b.x); }

/// Where the lines through two rules meet; nothing for parallel ones.
std::optional<F4COORD> line_intersection(const CLUMP& a, const CLUMP& b) {
  const F4COORD way_a = a.end_b - a.end_a;
  const F4COORD way_b = b.end_b - b.end_a;
  const float turn = F4COORD::cross(way_a, way_b);
  if (turn == 0) return {};
  return a.end_a + way_a * (F4COORD::cross(b.end_a - a.end_a, way_b) / turn);
}

// The order of the fields runs once around the shape, and the braces in `cell_corners` and
// `frame_corners` rely on it.
struct Corners {
  I2COORD top_left;
  I2COORD bottom_left;
  I2COORD bottom_right;
  I2COORD top_right;
};

void set_outline(POLY_REGN& region, const Corners& at) {
  // The steps are offsets from corner to corner; the last one leads back to the start and closes
  // the outline.
  const I2COORD steps[] = {at.bottom_left - at.top_left, at.bottom_right - at.bottom_left,
                           at.top_right - at.bottom_right, at.top_left - at.top_right};
  region.set_steps(at.top_left, steps);
}

/// How far rules have been looked at that couldn't close a cell.
struct Range {
  float low = SHRT_MAX;
  float high = -SHRT_MAX;

  void add(float from, float to) {
    low = std::min(low, from);
    high = std::max(high, to);
  }
  bool covers(float from, float to) const { return from >= low && high >= to; }
};

// The sides aren't constant because `make_cell` changes the kind of the rules it uses.
struct CellSides {
  CLUMP* top;
  CLUMP* left;
  CLUMP* bottom;
  CLUMP* right;
};

class GridSearch {
 public:
  GridSearch(const I2BOX& box, bool crowded, std::vector<CLUMP*> rows, std::vector<CLUMP*> columns)
      : box_(box), upright_factor_(crowded ? kCrowdedCover : 1), rows_(std::move(rows)), columns_(std::move(columns)) {}

  void find_cells(DLIST<POLY_BASE>& cells) const {
    // The last row can't be a top side nor the last column a left one. This also promises
    // `find_cell` at least one further row and column.
    for (std::size_t top = 0; top + 1 < rows_.size(); ++top) {
      for (std::size_t left = 0; left + 1 < columns_.size(); ++left) {
        // The column ends at or above the row, so it can't form the left side of a cell below it.
        if (bottom_of(*rows_[top]) > columns_[left]->end_b.y - columns_[left]->thickness) continue;
        if (POLY_REGN* cell = find_cell(top, left)) cells.append_at_end(cell);
      }
    }
  }

  // Relies on the kinds that `make_cell` sets, so it must follow `find_cells`. Of 12 rules at
  // least 9 must be in use, as 0.7 of 12 is 8.4; a rule shared by several cells counts once.
  bool uses_most_rules() const {
    const auto used = std::ranges::count(rows_, ClumpKind::cell_row, &CLUMP::kind) +
                      std::ranges::count(columns_, ClumpKind::cell_column, &CLUMP::kind);
    return dblmuldbl(static_cast<double>(rows_.size() + columns_.size()), rules_in_use) <= static_cast<float>(used);
  }

  // Resets the used rules too, since their cells are deleted along with the grid. The new kinds
  // keep the direction, which `is_horizontal_rule` still reads.
  void refuse_rules() const {
    for (CLUMP* row : rows_) row->kind = ClumpKind::grid_row;
    for (CLUMP* column : columns_) column->kind = ClumpKind::grid_column;
  }

  /// The region of the whole table, unless it is a single cell or its outermost rules are too short.
  POLY_REGN* make_table(std::size_t cells) const {
    // There must be at least one row and one column, which the caller checks by asking for two of
    // each.
    const CLUMP& top = *rows_.front();
    const CLUMP& bottom = *rows_.back();
    const CLUMP& left = *columns_.front();
    const CLUMP& right = *columns_.back();
    const bool all_have_members =
        !top.members.empty() && !bottom.members.empty() && !left.members.empty() && !right.members.empty();
    // A lone cell needs no table around it, unless one of the outermost rules has no members.
    if (cells < 2 && all_have_members) return nullptr;
    const auto at = frame_corners(top, bottom, left, right);
    if (!at) return nullptr;
    const float least_height = dblmuldbl(at->bottom_right.y - at->top_left.y, frame_cover);
    const float least_width = dblmuldbl(at->bottom_right.x - at->top_left.x, frame_cover);
    // The shorter rule of each pair decides: in a frame 1000 wide, both the top and the bottom
    // rule must be at least 800 long.
    if (std::min(left.length, right.length) < least_height || std::min(top.length, bottom.length) < least_width) {
      return nullptr;
    }
    auto* table = new POLY_REGN;
    table->region_type = CONT_TABLE_REGN;
    set_outline(*table, *at);
    return table;
  }

 private:
  /// The cell below and right of two rules that meet.
  POLY_REGN* find_cell(std::size_t top_index, std::size_t left_index) const {
    CLUMP& top = *rows_[top_index];
    CLUMP& left = *columns_[left_index];
    Range seen_columns;
    for (std::size_t b = top_index + 1; b < rows_.size(); ++b) {
      CLUMP& bottom = *rows_[b];
      // The row stops before it gets past the left column, so it can't be the bottom side.
      if (right_of(left) > bottom.end_b.x - bottom.thickness) continue;
      Range seen_rows;
      CLUMP* right = nullptr;
      for (std::size_t r = left_index + 1; r < columns_.size(); ++r) {
        right = columns_[r];
        if (bottom_of(top) > right->end_b.y - right->thickness) continue;
        // A column is out of reach when nearer columns already span its height, or when a higher
        // row that failed spans its width. The thickness is allowed for, so that a slight overhang
        // doesn't make it visible.
        const bool is_hidden =
            seen_rows.covers(right->end_a.y + right->thickness, right->end_b.y - right->thickness) ||
            seen_columns.covers(left_of(*right) - right->thickness, right_of(*right) + right->thickness);
        if (!is_hidden) {
          if (POLY_REGN* cell = make_cell({&top, &left, &bottom, right})) return cell;
        }
        seen_rows.add(right->end_a.y, right->end_b.y);
        // The columns tried now span the whole height between top and bottom, so those farther
        // right can't close a cell with this row.
        if (seen_rows.covers(std::max(bottom_of(top) + top.thickness, left.end_a.y + left.thickness),
                             std::min(top_of(bottom) - bottom.thickness, left.end_b.y - left.thickness))) {
          break;
        }
      }
      seen_columns.add(bottom.end_a.x, bottom.end_b.x);
      // Here `right` is the last column looked at, and it isn't null because there is a column
      // after the left one. The search ends when the failed rows span the width under the top
      // rule, or cross the left column on both sides, as lower rows are then cut off.
      if (seen_columns.covers(std::max(left.thickness + right_of(left), top.thickness + top.end_a.x),
                              std::min(left_of(*right) - right->thickness, top.end_b.x - top.thickness)) ||
          seen_columns.covers(left_of(left) - left.thickness, left.thickness + right_of(left))) {
        return nullptr;
      }
    }
    return nullptr;
  }

  std::optional<Corners> cell_corners(const CellSides& sides) const {
    const auto top_left = line_intersection(*sides.left, *sides.top);
    const auto top_right = line_intersection(*sides.right, *sides.top);
    const auto bottom_left = line_intersection(*sides.left, *sides.bottom);
    const auto bottom_right = line_intersection(*sides.right, *sides.bottom);
    if (!top_left || !top_right || !bottom_left || !bottom_right) return {};
    auto x = [](F4COORD p) { return trunc_plus_half(p.x); };
    auto y = [](F4COORD p) { return trunc_plus_half(p.y); };
    // The points are rounded and held within the box, because the extended rules may meet outside
    // it.
    return Corners{{std::max<int>(x(*top_left), box_.left), std::max<int>(y(*top_left), box_.top)},
                   {std::max<int>(x(*bottom_left), box_.left), std::min<int>(y(*bottom_left), box_.bottom)},
                   {std::min<int>(x(*bottom_right), box_.right), std::min<int>(y(*bottom_right), box_.bottom)},
                   {std::min<int>(x(*top_right), box_.right), std::max<int>(y(*top_right), box_.top)}};
  }

  bool covers_column(const CLUMP& rule, I2COORD from, I2COORD to) const {
    // The overlap of the rule with the side, negative when they don't meet. A side from 100 to 200
    // and a rule from 120 to 300 share 80, enough for the usual 75; in a crowded table 69 would
    // do.
    const float covered = std::min<float>(to.y, rule.end_b.y) - std::max<float>(rule.end_a.y, from.y);
    return covered >= dblmuldbl(to.y - from.y, side_cover) * upright_factor_;
  }
  static bool covers_row(const CLUMP& rule, I2COORD from, I2COORD to) {
    const float covered = std::min<float>(to.x, rule.end_b.x) - std::max<float>(rule.end_a.x, from.x);
    return covered >= dblmuldbl(to.x - from.x, side_cover);
  }

  /// Null when the rules leave too much of a side open.
  POLY_REGN* make_cell(const CellSides& sides) const {
    const auto at = cell_corners(sides);
    if (!at || !covers_column(*sides.left, at->top_left, at->bottom_left) ||
        !covers_column(*sides.right, at->top_right, at->bottom_right) ||
        !covers_row(*sides.top, at->top_left, at->top_right) ||
        !covers_row(*sides.bottom, at->bottom_left, at->bottom_right)) {
      return nullptr;
    }
    auto* cell = new POLY_REGN;
    cell->region_type = CELL_REGN;
    set_outline(*cell, *at);
    const float thickness =
        sides.top->thickness + sides.bottom->thickness + sides.left->thickness + sides.right->thickness;
    // Adding 2 before the division by 4 rounds the mean: thicknesses of 2, 3, 3 and 3 add up to 11
    // and give 13 / 4 = 3. The width is at least 1.
    cell->frame_width = static_cast<uint32_t>(std::max(static_cast<int>(thickness + 2) / 4, 1));
    // The top rule alone tells the frame's colour and whether the cell is inverse; without members
    // both stay as they were.
    if (const POLY_BASE* member = sides.top->members.front()) {
      cell->set_flags(RegionFlag::inverse, member->test_flag(NodeFlag::hole));
      cell->frame_colour = static_cast<uint16_t>(member->get_color());
    }
    // Set once the cell is sure, as `uses_most_rules` counts these kinds.
    sides.top->kind = sides.bottom->kind = ClumpKind::cell_row;
    sides.left->kind = sides.right->kind = ClumpKind::cell_column;
    return cell;
  }

  std::optional<Corners> frame_corners(const CLUMP& top, const CLUMP& bottom, const CLUMP& left,
                                       const CLUMP& right) const {
    const auto top_left = line_intersection(top, left);
    const auto top_right = line_intersection(top, right);
    const auto bottom_left = line_intersection(bottom, left);
    const auto bottom_right = line_intersection(bottom, right);
    if (!top_left || !top_right || !bottom_left || !bottom_right) return {};
    // Rounds outwards, unlike the corners of cells, so that the table doesn't cut into its
    // outermost cells: 10.6 becomes 10 at the upper left and 50.2 becomes 51 at the lower right,
    // within the box.
    auto from = [](float place, int limit) { return std::max(static_cast<int>(place), limit); };
    auto to = [](float place, int limit) { return std::min(static_cast<int>(std::ceil(place)), limit); };
    return Corners{{from(top_left->x, box_.left), from(top_left->y, box_.top)},
                   {from(bottom_left->x, box_.left), to(bottom_left->y, box_.bottom)},
                   {to(bottom_right->x, box_.right), to(bottom_right->y, box_.bottom)},
                   {to(top_right->x, box_.right), from(top_right->y, box_.top)}};
  }

  I2BOX box_;
  float upright_factor_;
  std::vector<CLUMP*> rows_;     // from top to bottom
  std::vector<CLUMP*> columns_;  // from left to right
};

/// Takes the rules of a kind out of the list, by their place across.
std::vector<CLUMP*> take_rules(ClumpKind kind, DLIST<CLUMP>& rules) {
  std::vector<CLUMP*> taken;
  // The sum of both ends stands for the middle of the rule, so a slanted rule is sorted by its
  // mean place.
  auto place = [kind](const CLUMP* rule) {
    return kind == ClumpKind::row ? rule->end_a.y + rule->end_b.y : rule->end_a.x + rule->end_b.x;
  };
  const auto is_wanted = [kind](const CLUMP& rule) { return rule.kind == kind; };
  // Inserting at the lower bound keeps the vector sorted, which `GridSearch` needs. The rules are
  // now in no list, and the caller has to put them back.
  take_matching(rules, is_wanted,
                [&](CLUMP* rule) { taken.insert(std::ranges::lower_bound(taken, place(rule), {}, place), rule); });
  return taken;
}

// The strip that a sloping rule takes up: a row that falls by 3 pixels and is 4 thick needs 7.
int extent_with_slope(const CLUMP& rule) {
  const F4COORD way = rule.end_b - rule.end_a;
  return static_cast<int>(std::ceil(std::abs(rule.kind == ClumpKind::row ? way.y : way.x)) + rule.thickness);
}

/// The colour inside a frame.
int largest_child_colour(const POLY_STEP& outline) {
  const POLY_BASE* largest = nullptr;
  auto offer = [&largest](const POLY_BASE* node) {
    if (!largest || std::abs(node->area) > std::abs(largest->area)) largest = node;
  };
  for (const POLY_BASE* child : outline.children) {
    // A colour hole isn't a candidate itself; its children are compared in its place. Without
    // candidates the result is 256.
    if (!child->test_flag(NodeFlag::colour_hole)) {
      offer(child);
      continue;
    }
    for (const POLY_BASE* inner : child->children) offer(inner);
  }
  return largest ? largest->get_color() : 256;
}

}  // namespace

POLY_REGN* build_table_cells(const I2BOX& box, DLIST<CLUMP>& rules, DLIST<POLY_BASE>& cells, bool crowded) {
  const std::vector<CLUMP*> rows = take_rules(ClumpKind::row, rules);
  const std::vector<CLUMP*> columns = take_rules(ClumpKind::column, rules);
  POLY_REGN* table = nullptr;
  if (rows.size() >= 2 && columns.size() >= 2) {
    const GridSearch search(box, crowded, rows, columns);
    search.find_cells(cells);
    // When too few rules are in use, the cells found are deleted as well. A null table with cells
    // left means that they stand alone.
    if (search.uses_most_rules()) {
      table = search.make_table(cells.size());
    } else {
      delete_poly_list(cells);
      search.refuse_rules();
    }
  }
  // The rules return to the list whatever the outcome, rows before columns and both behind rules
  // of other kinds, now with their new kinds.
  for (CLUMP* rule : rows) rules.append_at_end(rule);
  for (CLUMP* rule : columns) rules.append_at_end(rule);
  return table;
}

void build_box_cell(POLY_STEP& outline, DLIST<CLUMP>& rules, DLIST<POLY_BASE>& cells) {
  int rows = 0, columns = 0, margin = 1;
  float thickness = 0;
  for (const CLUMP* rule : rules) {
    thickness += rule->thickness;
    if (rule->kind != ClumpKind::row && rule->kind != ClumpKind::column) continue;
    ++(rule->kind == ClumpKind::row ? rows : columns);
    margin = std::max(margin, extent_with_slope(*rule));
  }
  // Two rows or two columns are enough. This also keeps the sum that the thickness is divided by
  // from being zero.
  if (rows < 2 && columns < 2) return;
  if (outline.box.width() <= kSmallestBox || outline.box.height() <= kSmallestBox) return;
  // The widest strip a rule takes up is the margin, so a slightly tilted frame still passes. Up to
  // here nothing has been changed.
  if (!outline.is_box_frame({margin, margin})) return;

  auto* cell = new POLY_REGN;
  chain_to_region_polygon(*cell, outline, 1, margin);
  // `line_removal` leaves nodes with this flag out of the image it redraws, so a cell must not
  // carry it.
  cell->set_flag(NodeFlag::line_part, false);
  cell->region_type = CELL_REGN;
  cell->frame_width = static_cast<uint32_t>(std::max(trunc_plus_half(thickness / (rows + columns)), 1));
  for (CLUMP* rule : rules) {
    if (rule->kind == ClumpKind::row) rule->kind = ClumpKind::cell_row;
    if (rule->kind == ClumpKind::column) rule->kind = ClumpKind::cell_column;
    const POLY_BASE* member = rule->members.front();
    if (member) cell->frame_colour = static_cast<uint16_t>(member->get_color());
    // Set anew for each rule, so the last one decides; the colour comes from the last rule that
    // has a member.
    cell->set_flags(RegionFlag::inverse, member && member->test_flag(NodeFlag::hole));
  }
  // The cell takes the colour of what fills the frame, while the colour of the frame is kept apart
  // in `frame_colour`.
  cell->set_color(largest_child_colour(outline));
  cells.append_at_end(cell);
}

}  // namespace tevk
