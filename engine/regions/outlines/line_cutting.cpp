/*
 * Cuts a region's lines at rows or at a column and shrinks the parts to the content found there.
 * The public functions take a snapshot of the line pointers, since cutting appends new lines to
 * the region's list and frees empty ones. After a cut the list is sorted again with compare_lines.
 * A column split first cuts at the rows, then halves the lines between them and decides for each
 * pair whether it stays apart.
 */
#include "engine/regions/outlines/line_cutting.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD polygon_thin_frac{0.065};  // of the region's longer side

using Lines = std::vector<TEXT_LINE*>;

bool is_empty(const TEXT_LINE& line) { return line.box.left >= line.box.right; }

/// Gives each line the columns that the region's content takes in its rows.
void fit_to_content(const POLY_REGN& region, const Lines& lines) {
  std::vector<RowBand> bands;
  for (const TEXT_LINE* line : lines) {
    bands.push_back({line->box.top, line->box.bottom, line->aligned_left, line->aligned_right});
  }
  // The result is matched to the lines by index. Only the boxes change; the aligned limits that
  // bounded the search stay.
  const std::vector<I2BOX> contents = content_in_bands(region, bands);
  for (std::size_t i = 0; i < lines.size(); ++i) {
    lines[i]->box.left = contents[i].left;
    lines[i]->box.right = contents[i].right;
  }
}

/// Adds a line with the same box and limits, behind all others.
TEXT_LINE* add_copy(POLY_REGN& region, const TEXT_LINE& line) {
  TEXT_LINE* copy = make_line_like(line);
  copy->box = line.box;
  region.text_lines.append_at_end(copy);
  return copy;
}

// Frees the line too, so pointers to it in a Lines list must not be used afterwards.
void drop(POLY_REGN& region, TEXT_LINE* line) {
  region.text_lines.remove(line);
  delete line;
}

/// Cuts lines at the rows that lie inside of them; the rows ascend. A region keeps its last line, even an empty one.
void cut_lines(POLY_REGN& region, const Lines& lines, const std::vector<int>& rows) {
  Lines parts;
  for (TEXT_LINE* line : lines) {
    // Rows on the line's own top or bottom cut nothing. For a line from 100 to 200 and rows 100,
    // 150 and 200, the search starts at 150 and gives the parts 100 to 150 and 150 to 200.
    auto row = std::ranges::upper_bound(rows, int{line->box.top});
    if (row == rows.end() || *row >= line->box.bottom) continue;
    parts.push_back(line);
    for (; row != rows.end() && *row < line->box.bottom; ++row) {
      // A row that occurs twice would otherwise cut off a part without height.
      if (*row == line->box.top) continue;
      TEXT_LINE* lower = add_copy(region, *line);
      line->box.bottom = lower->box.top = static_cast<int16_t>(*row);
      // The rows ascend, so the next cut falls into the lower part.
      parts.push_back(line = lower);
    }
  }
  // Lines that were not cut keep their width, even if their content is narrower.
  if (parts.empty()) return;
  fit_to_content(region, parts);
  for (TEXT_LINE* part : parts) {
    if (is_empty(*part) && region.text_lines.size() > 1) drop(region, part);
  }
  region.text_lines.sort(compare_lines);
}

Lines all_lines(const POLY_REGN& region) {
  Lines lines;
  for (TEXT_LINE* line : region.text_lines) lines.push_back(line);
  return lines;
}

void take_right_side(TEXT_LINE& line, const TEXT_LINE& from) {
  line.box.right = from.box.right;
  line.aligned_right = from.aligned_right;
  line.outer_right = from.outer_right;
}

/// Settles what becomes of the two halves of a line. Those that are both wide stay one line.
void settle_halves(POLY_REGN& region, TEXT_LINE& line, TEXT_LINE* right) {
  // The empty halves are dealt with first, so the cases after them can rely on content on both
  // sides. If both halves are thin, they stay two lines as they are.
  const double thin = thin_width(region);
  const bool is_left_wide = line.box.width() >= thin, is_right_wide = right->box.width() >= thin;
  if (is_empty(*right)) {
    drop(region, right);
  } else if (is_empty(line)) {
    line.box.left = right->box.left;
    line.aligned_left = right->aligned_left;
    line.outer_left = right->outer_left;
    take_right_side(line, *right);
    drop(region, right);
  } else if (is_left_wide && is_right_wide) {
    take_right_side(line, *right);
    drop(region, right);
  } else if (is_left_wide) {
    // The wide half gets the room up to the thin one. With text in columns 200 to 300 and thin
    // content from 340 on, its outer limit moves from 200 to 300.
    line.aligned_right = right->aligned_left;
    line.outer_right = right->outer_left;
  } else if (is_right_wide) {
    right->aligned_left = line.aligned_right;
    right->outer_left = line.outer_right;
  }
}

}  // namespace

double thin_width(const POLY_REGN& region) {
  return polygon_thin_frac * std::max(region.box.width(), region.box.height());
}

int compare_lines(const TEXT_LINE* a, const TEXT_LINE* b) {
  if (a->box.top != b->box.top) return a->box.top - b->box.top;
  if (a->box.left != b->box.left) return a->box.left - b->box.left;
  // Lines with the same corner are told apart only if both have a record; otherwise they count as
  // equal.
  const BK_LINE *first = bk_line_of(*a), *second = bk_line_of(*b);
  return first && second ? first->left - second->left : 0;
}

void cut_lines_at_box(POLY_REGN& region, const I2BOX& box) {
  cut_lines(region, all_lines(region), {box.top, box.bottom});
}

void cut_lines_at_text(POLY_REGN& region, const DLIST<TEXT_LINE>& text) {
  std::vector<int> rows;
  for (const TEXT_LINE* line : text) rows.insert(rows.end(), {line->box.top, line->box.bottom});
  // Text lines may overlap in rows: 10 to 30 and 20 to 40 arrive as 10, 30, 20, 40, but cut_lines
  // needs them ascending.
  std::ranges::sort(rows);
  cut_lines(region, all_lines(region), rows);
}

void split_lines_at_column(POLY_REGN& region, const I2BOX& text, ColumnRun rows) {
  if (rows.bottom <= rows.top) return;
  const int16_t x = text.centre().x;
  const auto lines_across = [&region, x] {
    Lines lines = all_lines(region);
    std::erase_if(lines, [x](const TEXT_LINE* line) { return x <= line->aligned_left || x >= line->aligned_right; });
    return lines;
  };
  // Lines are looked up again after this cut, because it may have added some and freed others.
  cut_lines(region, lines_across(), {rows.top, rows.bottom});

  Lines halves;
  for (TEXT_LINE* line : lines_across()) {
    if (line->box.top < rows.top || line->box.bottom > rows.bottom) continue;
    // The copy is made before the limits change, so it keeps the old right limit and the line the
    // old left one.
    TEXT_LINE* right = add_copy(region, *line);
    right->aligned_left = line->aligned_right = x;
    halves.insert(halves.end(), {line, right});
  }
  fit_to_content(region, halves);
  for (std::size_t i = 0; i < halves.size(); i += 2) {
    TEXT_LINE &line = *halves[i], &right = *halves[i + 1];
    // The outer limits reach to the text's sides, or further where content does. For text from 200
    // to 300, right content from 340 gives 300, and from 280 gives 280.
    right.outer_left = std::min(text.right, right.box.left);
    line.outer_right = std::max(text.left, line.box.right);
    settle_halves(region, line, &right);
  }
  region.text_lines.sort(compare_lines);
}

}  // namespace tevk
