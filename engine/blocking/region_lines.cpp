/*
 * Edits a region's list of text lines and answers questions about where boxes stand among them.
 * Lines are taken out through drop_line(), which also clears the region's record where it points
 * to them. spaced_figures() relies on that: it looks for the recorded end lines in the region and
 * measures the spacing again if one is gone. Members go through drop_member(), which brings the
 * line's infos and word runs up to date before it frees the group.
 */
#include "engine/blocking/region_lines.h"

#include <algorithm>

#include "engine/blocking/block_records.h"
#include "engine/blocking/line_ops.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

constexpr double kOnLine = 0.4;  // rows that a group has in common with a line, as a share of the line's

/// Takes an info out of the words' runs.
void forget_info(BK_LINE& line, COMPONENT_INFO* info) {
  // A run that consists of this info alone goes away; otherwise an end that rests on it moves
  // inwards, so that a run from a to c starts at b once a is dropped. The info must still be in
  // line.infos here, as its neighbours are looked up there.
  DLIST_ITERATOR<TEXT_SIZE> at(line.word_sizes);
  at.begin();
  while (TEXT_SIZE* size = *at) {
    if (size->first_member == info && size->last_member == info) {
      delete at.remove();
      // remove() has already moved the iterator on, so next() would skip a run.
      continue;
    }
    if (size->first_member == info) size->first_member = line.infos.next_of(info);
    if (size->last_member == info) size->last_member = line.infos.previous_of(info);
    at.next();
  }
}

bool has_line(const POLY_REGN& region, const BK_LINE* line) {
  for (const TEXT_LINE* text_line : region.text_lines) {
    if (bk_line_of(*text_line) == line) return true;
  }
  return false;
}

bool stands_on(const CHAR_GROUP& group, const BK_LINE& line) {
  // Rows grow downwards, and the value is negative when the two don't meet. For a line from 100 to
  // 120 the group needs 8 common rows: one from 110 to 130 has 10 and passes, one from 114 has 6
  // and doesn't.
  const double common = std::min<double>(group.box.bottom, line.bottom) - std::max<double>(group.box.top, line.top);
  return common >= kOnLine * (line.bottom - line.top);
}

}  // namespace

void drop_line(POLY_REGN& region, DLIST_ITERATOR<TEXT_LINE>& at) {
  TEXT_LINE* line = at.remove();
  if (BK_REGN* figures = bk_regn_of(region.blocking_record.get())) {
    // Cleared while the line still exists, or the record would keep a pointer to freed memory.
    if (figures->first_line == bk_line_of(*line)) figures->first_line = nullptr;
    if (figures->last_line == bk_line_of(*line)) figures->last_line = nullptr;
  }
  delete line;
}

void remove_line_range(POLY_REGN& region, TEXT_LINE* first, const TEXT_LINE* last) {
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines, first);
  // Looked up before the loop, since last is freed by the time the loop ends. It is null when last
  // ends the list. first must not stand behind last, or the loop never meets its end mark.
  const TEXT_LINE* const behind = region.text_lines.next_of(last);
  while (*at != behind) drop_line(region, at);
}

void drop_all_lines(POLY_REGN& region) {
  const DLIST<TEXT_LINE>& lines = region.text_lines;
  // An empty list has no first and last line to pass on.
  if (!lines.empty()) remove_line_range(region, lines.front(), lines.back());
}

void take_lines(POLY_REGN& region, DLIST<TEXT_LINE>& lines) {
  for (TEXT_LINE* line : lines) line->region = &region;
  region.text_lines.splice_back(lines);
}

void drop_member(BK_LINE& line, DLIST_ITERATOR<CHAR_GROUP>& at) {
  CHAR_GROUP* member = *at;
  if (&at.list() == &line.members) {
    // The iterator steps off the member before the member leaves the list that it walks.
    at.next();
    line_remove_component(line, member);
  } else {
    at.remove();
  }
  DLIST_ITERATOR<COMPONENT_INFO> info(line.infos);
  info.begin();
  while (*info) {
    // Several infos may belong to one group, so the search goes on to the end. The runs are mended
    // before the info is freed, and the group is freed last.
    if ((*info)->group == member) {
      forget_info(line, *info);
      delete info.remove();
    } else {
      info.next();
    }
  }
  group_free(member);
}

const BK_REGN& spaced_figures(const POLY_REGN& region) {
  // The region is const, but its record may be written to here.
  BK_REGN& figures = blocking_of(region);
  const bool is_valid = has_line(region, figures.first_line) && has_line(region, figures.last_line);
  if (!is_valid) measure_line_spacing(figures, region);
  return figures;
}

bool has_line_in(const POLY_REGN& region, const I2BOX& box) {
  if (!region.box.overlaps(box)) return false;
  for (const TEXT_LINE* line : region.text_lines) {
    if (line->box.overlaps(box)) return true;
  }
  return false;
}

TEXT_LINE* box_fits_line_band(const CHAR_GROUP& group, const DLIST<TEXT_LINE>& lines) {
  TEXT_LINE* line = lines.front();
  while (line && !(bk_line_of(*line)->bottom > group.box.top && stands_on(group, *bk_line_of(*line)))) {
    line = lines.next_of(line);
  }
  // The highest line counts, unless the group stands behind the end of one.
  TEXT_LINE* highest = nullptr;
  // In the first pass previous is the found line itself, later it is the line before. Only a
  // smaller top replaces the highest: with tops at 100, 97 and 130 the line at 97 is the answer.
  for (const TEXT_LINE* previous = line; line; previous = line, line = lines.next_of(line)) {
    const BK_LINE& above = *bk_line_of(*previous);
    // The group ends above this line, so the search stops with what it has.
    if (group.box.bottom <= above.top) break;
    if (stands_on(group, above) && group.box.left >= above.right) return nullptr;
    if (!highest || bk_line_of(*line)->top < bk_line_of(*highest)->top) highest = line;
  }
  return highest;
}

// The outer and aligned edges are those of the box. The caller owns the line until a region's list
// takes it; add_plain_line() also sets its region.
TEXT_LINE* make_plain_line(const I2BOX& box) {
  TEXT_LINE* line = new TEXT_LINE;
  line->box = box;
  line->outer_left = line->aligned_left = box.left;
  line->outer_right = line->aligned_right = box.right;
  return line;
}

void add_plain_line(POLY_REGN& region, const I2BOX& box) {
  TEXT_LINE* line = make_plain_line(box);
  line->region = &region;
  region.text_lines.append_at_end(line);
}

}  // namespace tevk
