/*
 * Draws the state of the line search into a debug window: boxes of groups coloured by size, the
 * marks of the cells, and traced or finished lines. It only reads the finder and the bands, so it
 * can be called between steps of the search.
 */
#include "engine/blocking/block_records.h"
#include "engine/blocking/text_lines/row_bands.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

void draw_line(int pen, double x0, double y0, double x1, double y1, MANWIN& window) {
  window.pen_color(pen);
  window.move(static_cast<float>(x0), static_cast<float>(y0));
  window.draw(static_cast<float>(x1), static_cast<float>(y1));
}

void draw_boxes(int pen, const DLIST<CHAR_GROUP>& groups, MANWIN& window) {
  window.pen_color(pen);
  for (const CHAR_GROUP* group : groups) window.rectangle(to_rect(group->box));
}

void draw_marks(const FINDER_CELL& cell, I2COORD corner, MANWIN& window) {
  const auto upright = [&](int pen, int x) {
    if (x == kNoEdge) return;
    // Where text goes on there is no x to show, so the mark is drawn at the left side of the cell.
    const int at = x == kTextGoesOn ? corner.x : x;
    draw_line(pen, at, corner.y, at, corner.y + kFinderCell, window);
  };
  if (cell.run_y >= 0) draw_line(pen::magenta, corner.x, cell.run_y, corner.x + kFinderCell, cell.run_y, window);
  upright(pen::magenta, cell.left_edge);
  upright(pen::wine, cell.right_edge);
  upright(pen::orange, cell.gap_centre);
}

}  // namespace

void draw_line_finder_cells(LINE_FINDER& finder, SKEW_LINE_SET* lines, MANWIN& window) {
  // Without a brush the boxes stay outlines and don't cover what lies beneath.
  window.brush_color(pen::none);
  for (const FINDER_CELL& cell : finder.cells) {
    draw_boxes(pen::red, cell.groups->big, window);
    draw_boxes(pen::blue, cell.groups->normal, window);
    draw_boxes(finder.joined_mode ? pen::teal : pen::gold, cell.groups->small, window);
    draw_boxes(pen::cyan, cell.groups->tiny, window);
  }
  // A second pass, so that marks lie over the boxes of all cells.
  for (int row = 0; row < finder.rows; ++row) {
    for (int column = 0; column < finder.columns; ++column) {
      const I2COORD corner(finder.box.left + column * kFinderCell, finder.box.top + row * kFinderCell);
      draw_marks(finder.cell(column, row), corner, window);
    }
  }
  if (!lines) return;
  // Indexed by the value of the line's kind, so the order must match the enumeration.
  constexpr int kPens[] = {pen::black, pen::red, pen::gold, pen::orange, pen::black};
  for (const SkewLineKind kind : {SkewLineKind::row, SkewLineKind::left_edge, SkewLineKind::right_edge,
                                  SkewLineKind::gap, SkewLineKind::vertical_rule}) {
    for (const auto& line : (*lines)[kind]) {
      // With a slope of 0.1 and an intercept of 50, a start of 100 gives 60. For a row that is the
      // point (100, 60), for the upright kinds (60, 100).
      const double from = line->slope * line->start + line->intercept, to = line->slope * line->end + line->intercept;
      const int colour = kPens[static_cast<int>(kind)];
      if (kind == SkewLineKind::row) {
        draw_line(colour, line->start, from, line->end, to, window);
      } else {
        draw_line(colour, from, line->start, to, line->end, window);
      }
    }
  }
}

void RowBands::draw_line_finder(MANWIN& window) {
  int number = 0;
  window.brush_color(pen::none);
  for (const std::unique_ptr<SKEW_ROW>& band : bands_) {
    // Slots of the list may be empty.
    if (!band) continue;
    for (const TEXT_LINE* text_line : band->lines) {
      const BK_LINE& line = *bk_line_of(*text_line);
      const auto height_at = [&line](int x) { return line.slope * x + line.baseline; };
      // Pens 3 to 8 for the baselines and 7 down to 2 for the members change with each line, which
      // tells neighbours apart.
      draw_line(number % 6 + 3, line.left, height_at(line.left), line.right, height_at(line.right), window);
      draw_boxes(7 - number % 6, line.members, window);
      ++number;
    }
  }
  draw_line_finder_cells(finder_, nullptr, window);
}

}  // namespace tevk
