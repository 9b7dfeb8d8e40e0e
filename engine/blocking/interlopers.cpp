// Lines between the lines: accents, dots and dirt that were taken for text of their own.
#include <cmath>

#include "engine/blocking/assignment_steps.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/member_letter.h"
#include "engine/model/region.h"

namespace tevk {
namespace {

constexpr double kLargestDistance = 0.75;  // from the next baseline, in line spacings
constexpr double kLargestHeight = 0.5;     // of the other line's members

struct Neighbours {
  BK_LINE* above = nullptr;
  BK_LINE* below = nullptr;
};

/// The nearest lines that stand over or under a part of this one.
Neighbours find_neighbours(const BK_LINE& line, const DLIST<TEXT_LINE>& lines) {
  Neighbours nearest;
  for (const TEXT_LINE* at : lines) {
    BK_LINE* other = bk_line_of(*at);
    if (other == &line || other->left > line.right || line.left > other->right) continue;
    const bool is_below = other->baseline > line.baseline;
    BK_LINE*& neighbour = is_below ? nearest.below : nearest.above;
    if (!neighbour || (other->baseline < neighbour->baseline) == is_below) neighbour = other;
  }
  return nearest;
}

/// Whether the line was read, and no letter found in it.
bool holds_only_marks(const BK_LINE& line) {
  if (line.alnum_count > 0) return false;
  for (const CHAR_GROUP* member : line.members) {
    if (first_choice(*member)) return true;
  }
  return false;
}

bool is_interloper(const BK_LINE& line, const Neighbours& neighbours, double line_spacing) {
  for (const BK_LINE* other : {neighbours.below, neighbours.above}) {
    if (other && std::abs(other->baseline - line.baseline) <= kLargestDistance * line_spacing &&
        line.mean_height < kLargestHeight * other->mean_height) {
      return true;
    }
  }
  return false;
}

void clean_region(POLY_REGN& region) {
  BK_REGN& bk_regn = blocking_of(region);
  measure_line_spacing_linear(bk_regn, region);
  for (TEXT_LINE* text_line = region.text_lines.front(); text_line;) {
    TEXT_LINE* next = region.text_lines.next_of(text_line);
    BK_LINE& line = *bk_line_of(*text_line);
    const Neighbours neighbours = holds_only_marks(line) ? find_neighbours(line, region.text_lines) : Neighbours();
    if (is_interloper(line, neighbours, bk_regn.line_spacing)) {
      if (neighbours.below) line_take_from(*neighbours.below, line);
      const bool was_measured = &line == bk_regn.first_line || &line == bk_regn.last_line;
      dissolve_line(*text_line, region);
      if (was_measured) measure_line_spacing_linear(bk_regn, region);
    }
    text_line = next;
  }
}

}  // namespace

void dissolve_line(TEXT_LINE& text_line, POLY_REGN& region) {
  BK_LINE& line = *bk_line_of(text_line);
  for (DLIST<CHAR_GROUP>* groups : {&line.members, &line.set_aside, &line.held_out})
    region.groups_b.splice_back(*groups);
  region.text_lines.remove(&text_line);
  delete &text_line;
}

void remove_interloper_lines(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) clean_region(*region);
}

}  // namespace tevk
