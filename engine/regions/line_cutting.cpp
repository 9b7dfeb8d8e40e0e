/*
 * Takes a region's lines apart where a box or a text needs room, and shrinks the parts to the
 * content left in them. Rows are cut first: a line that sticks out of the given rows is trimmed to
 * them, and its upper and lower rests join the list as lines of their own. Only then is the
 * remaining line split in columns, at the middle of the text. The list owns its lines, and new
 * parts are placed in it by compare_lines.
 */
#include "engine/regions/line_cutting.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/model/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD polygon_thin_frac{0.065};  // of the region's longer side

// A copy of the pointers, since cutting inserts lines into the list and deletes some while the
// callers loop. Parts made on the way aren't visited.
std::vector<TEXT_LINE*> lines_of(const POLY_REGN& region) {
  std::vector<TEXT_LINE*> lines;
  for (TEXT_LINE* line : region.text_lines) lines.push_back(line);
  return lines;
}

bool is_empty(const TEXT_LINE& line) { return line.box.left >= line.box.right; }

/// Gives the line the columns that the region's content takes in its rows.
void fit_to_content(const POLY_REGN& region, TEXT_LINE& line) {
  // The aligned sides bound the search, not the box, so a line that was once fitted narrow can
  // grow again within them.
  const I2BOX content = content_in_band(region, {line.box.top, line.box.bottom, line.aligned_left, line.aligned_right});
  line.box.left = content.left;
  line.box.right = content.right;
}

/// Puts a line into its place, which is looked for from a neighbour on.
void insert_in_order(DLIST<TEXT_LINE>& lines, TEXT_LINE* near, TEXT_LINE* line) {
  DLIST_ITERATOR<TEXT_LINE> at(lines);
  // The neighbour only shortens the walk: the place is looked for forwards, then backwards, and
  // comes after lines that compare equal.
  if (near) at.set_at(near);
  while (*at && compare_lines(*at, line) <= 0) at.next();
  while (at[-1] && compare_lines(at[-1], line) > 0) at.previous();
  at.insert(line);
}

std::unique_ptr<TEXT_LINE> copy_plain_line(const TEXT_LINE& line) {
  auto copy = std::make_unique<TEXT_LINE>();
  copy->box = line.box;
  copy->region = line.region;
  copy->outer_left = line.outer_left;
  copy->aligned_left = line.aligned_left;
  copy->outer_right = line.outer_right;
  copy->aligned_right = line.aligned_right;
  return copy;
}

void take_right_side(TEXT_LINE& line, const TEXT_LINE& from) {
  line.box.right = from.box.right;
  line.aligned_right = from.aligned_right;
  line.outer_right = from.outer_right;
}

/// Splits a line where text stands in a gap of the content. Halves that are both wide stay one line.
void split_line_at_text(POLY_REGN& region, TEXT_LINE& line, const I2BOX& text, double thin) {
  std::unique_ptr<TEXT_LINE> right = copy_plain_line(line);
  // The text's centre becomes the border of both halves, and each is fitted on its own side of it.
  // Text from 40 to 60 ends the left half at 50 and starts the right one there.
  right->aligned_left = line.aligned_right = text.centre().x;
  fit_to_content(region, *right);
  fit_to_content(region, line);
  right->outer_left = std::min(text.right, right->box.left);
  line.outer_right = std::max(text.left, line.box.right);
  if (is_empty(*right)) return;

  // The right half moves into the line that is already in the list, so no second line is added and
  // the copy is freed.
  if (is_empty(line)) {
    line.box.left = right->box.left;
    line.aligned_left = right->aligned_left;
    line.outer_left = right->outer_left;
    take_right_side(line, *right);
    return;
  }
  const bool is_left_thin = line.box.width() < thin, is_right_thin = right->box.width() < thin;
  if (!is_left_thin && !is_right_thin) {
    take_right_side(line, *right);
    return;
  }
  // A wide half beside a thin one gets an outer side that reaches over the text to where the thin
  // half's begins. Two thin halves keep theirs at the text.
  if (!is_left_thin) {
    line.aligned_right = right->aligned_left;
    line.outer_right = right->outer_left;
  } else if (!is_right_thin) {
    right->aligned_left = line.aligned_right;
    right->outer_left = line.outer_right;
  }
  DLIST_ITERATOR<TEXT_LINE>(region.text_lines, &line).append_after(right.release());
}

}  // namespace

int compare_lines(const TEXT_LINE* a, const TEXT_LINE* b) {
  if (a->box.top != b->box.top) return a->box.top - b->box.top;
  if (a->box.left != b->box.left) return a->box.left - b->box.left;
  const BK_LINE *first = bk_line_of(*a), *second = bk_line_of(*b);
  // Lines with equal corners are told apart only when both have a blocking line; otherwise they
  // tie.
  return first && second ? first->left - second->left : 0;
}

TEXT_LINE* cut_line_at_box(POLY_REGN& region, TEXT_LINE* line, const I2BOX& box) {
  const int top = std::max(line->box.top, box.top), bottom = std::min(line->box.bottom, box.bottom);
  if (top >= bottom || (top == line->box.top && bottom == line->box.bottom)) return line;

  DLIST<TEXT_LINE>& lines = region.text_lines;
  const auto add_part = [&](int from, int to) {
    if (from >= to) return;
    std::unique_ptr<TEXT_LINE> part = copy_plain_line(*line);
    part->box.top = static_cast<int16_t>(from);
    part->box.bottom = static_cast<int16_t>(to);
    fit_to_content(region, *part);
    if (!is_empty(*part)) insert_in_order(lines, line, part.release());
  };
  // Both rests are copied from the line while it has its full height, so this comes before it is
  // trimmed. Rows 100 to 160 cut by 120 to 140 leave rests of 100 to 120 and 140 to 160.
  add_part(line->box.top, top);
  add_part(bottom, line->box.bottom);

  line->box.top = static_cast<int16_t>(top);
  line->box.bottom = static_cast<int16_t>(bottom);
  fit_to_content(region, *line);
  // Found before the line leaves the list, as the search for its new place starts here. The line
  // is taken out and put back because its top may have moved.
  TEXT_LINE* near = lines.next_of(line);
  // A region keeps its last line, if only to tell that there was one.
  if (is_empty(*line) && lines.size() > 1) {
    lines.remove(line);
    delete line;
    // The caller's pointer is dead from here on, so callers go on with the answer instead.
    return nullptr;
  }
  lines.remove(line);
  insert_in_order(lines, near, line);
  return is_empty(*line) ? nullptr : line;
}

void cut_lines_at_box(POLY_REGN& region, const I2BOX& box) {
  for (TEXT_LINE* line : lines_of(region)) cut_line_at_box(region, line, box);
}

void split_lines_at_text(POLY_REGN& region, const I2BOX& text, ColumnRun rows) {
  if (rows.bottom <= rows.top) return;
  const int x = text.centre().x;
  // A region 1000 wide and 400 high makes halves narrower than 65 thin.
  const double thin = polygon_thin_frac * std::max(region.box.width(), region.box.height());
  const auto lies_inside = [](int y, const I2BOX& box) { return box.top < y && y < box.bottom; };
  for (TEXT_LINE* line : lines_of(region)) {
    if (x <= line->aligned_left || x >= line->aligned_right) continue;
    if (lies_inside(rows.top, line->box) || lies_inside(rows.bottom, line->box)) {
      line = cut_line_at_box(region, line, I2BOX(line->box.left, rows.top, line->box.right, rows.bottom));
    }
    // Lines that miss the rows altogether come through uncut and are dropped here.
    if (!line || line->box.top < rows.top || line->box.bottom > rows.bottom) continue;
    split_line_at_text(region, *line, text, thin);
  }
  // Splitting moves left edges and appends right halves without comparing them, so the order is
  // restored at the end.
  region.text_lines.sort(compare_lines);
}

}  // namespace tevk
