/*
 * Compares two pages cell by cell. Each region's groups are turned into spans of chosen cells,
 * which are matched by common ink or, where a cell has no outlines, by common area. Matched cells
 * are compared first by the text they read as and then by the flags and rows of their first
 * groups, while spaces found on one page only have their own handling. Counting and drawing both
 * rest on the links between spans, since the linked cells supply the other page's text.
 */
#include "tools/cgtest/diff_grp.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// The order must be that of kNames, whose first entry belongs to kSegmentationCounters.
enum CellCounter {
  kAddedSpace = kSegmentationCounters,
  kDroppedSpace,
  kCase,
  kMisread,
  kPitch,
  kInverse,
  kBold,
  kUnderline,
  kItalic,
  kSerif,
  kAscender,
  kMean,
  kBase,
  kDescender,
};

CHAR_RESULT* chosen_cell(const CHAR_GROUP& group) {
  for (CHAR_RESULT* cell : group.starting_results) {
    if (cell->flags.has(ResultFlag::chosen)) return cell;
  }
  return nullptr;
}

/// Where no cell was chosen, the longest one is from now on.
SpanList make_cell_spans(const std::vector<POLY_REGN*>& regions) {
  SpanList spans;
  for (const POLY_REGN* region : regions) {
    const CHAR_GROUP* group = region->groups.front();
    while (group) {
      CHAR_RESULT* cell = chosen_cell(*group);
      // A chosen cell may cover several groups; going on at its end group keeps the groups inside
      // it from starting spans of their own.
      const CHAR_GROUP* next = cell && cell->end_group ? cell->end_group : region->groups.next_of(group);
      if (!cell) cell = group->starting_results.back();
      // A group in which no cell starts gives no span.
      if (cell) {
        cell->flags.set(ResultFlag::chosen);
        spans.push_back({.box = cell->box, .cell = cell, .region = region});
      }
      group = next;
    }
  }
  return spans;
}

// Both cells are rendered into the frame that encloses both boxes, so equal byte positions mean
// equal places on the page. With boxes from 10 to 20 and from 14 to 26 across, the frame runs from
// 10 to 26: the first gets margins of 0 and 6, the second of 4 and 0, and both images are 16 wide.
bool have_common_ink(const DIFF_SPAN& a, const DIFF_SPAN& b) {
  I2BOX both = a.box;
  both |= b.box;
  const auto render = [&both](const DIFF_SPAN& span) {
    return result_render(*span.cell, span.region->groups,
                         {span.box.left - both.left, span.box.top - both.top, both.right - span.box.right,
                          both.bottom - span.box.bottom});
  };
  const PIXELS first = render(a);
  const PIXELS second = render(b);
  const int bytes = first.bytes_per_line();
  for (int y = 0; y < first.y_size(); ++y) {
    const uint8_t* row = first.image_data(0, y);
    const uint8_t* other = second.image_data(0, y);
    for (int i = 0; i < bytes; ++i) {
      if (row[i] & other[i]) return true;
    }
  }
  return false;
}

/// Whether two boxes share at least 0.35 of the area of one of them.
bool have_common_area(const I2BOX& a, const I2BOX& b) {
  // Without this test, two negative overlaps would multiply to a positive area.
  if (a.h_overlap(b) <= 0 || a.v_overlap(b) <= 0) return false;
  const int common = a.h_overlap(b) * a.v_overlap(b);
  // Boxes of 10 by 20 and 10 by 30 need 0.35 * 200 = 70 in common, so an overlap of 10 by 7 is
  // just enough. Measuring by the smaller box lets a small cell match a large one around it.
  return common >= 0.35 * std::min(a.width() * a.height(), b.width() * b.height());
}

// Ink decides only when both cells have outlines. Otherwise a space can match only a space, and
// the boxes must overlap enough.
bool are_same_place(const DIFF_SPAN& a, const DIFF_SPAN& b) {
  const CHAR_GROUP& first = *a.cell->first_group;
  const CHAR_GROUP& second = *b.cell->first_group;
  if (!first.outlines.empty() && !second.outlines.empty()) return have_common_ink(a, b);
  if ((first.space_kind == BreakKind::none) != (second.space_kind == BreakKind::none)) return false;
  return have_common_area(a.box, b.box);
}

// The view points into the cell's first choice and is valid only as long as that choice; a cell
// without choices reads as empty text.
std::u16string_view top_codes(const DIFF_SPAN& span) {
  const CHOICE* top = span.cell->choices.front();
  return top ? choice_codes(*top) : std::u16string_view();
}

/// What the cells that a span is linked to read as, together.
std::u16string linked_text(const DIFF_SPAN& span) {
  std::u16string text;
  for (const DIFF_LINK& link : span.links) text += top_codes(*link.other);
  return text;
}

// Equal letters pass too, so callers must already know that the texts differ.
bool differ_only_in_case(std::u16string_view a, std::u16string_view b) {
  return a.size() == 1 && b.size() == 1 && ChrUConv2Lower(a[0]) == ChrUConv2Lower(b[0]);
}

// Tells a cell's error by colour. A span that isn't one to one is missed or extra, depending on
// its page. For the others the texts are compared crosswise through the links, and equal texts
// mean that only the look differs.
int pen_of(const DIFF_SPAN& span, bool is_of_reference) {
  constexpr int kMissed = pen::cyan;
  constexpr int kExtra = pen::red;
  constexpr int kWrongText = pen::magenta;
  constexpr int kOtherCase = pen::wine;
  constexpr int kOtherLook = pen::blue;
  if (span.state != MatchState::one_to_one) return is_of_reference ? kMissed : kExtra;
  if (span.links.empty()) return kWrongText;
  const DIFF_SPAN& partner = *span.links.front().other;
  if (linked_text(span) == linked_text(partner)) return kOtherLook;
  const bool is_single = span.links.size() == 1 && partner.links.size() == 1;
  return is_single && differ_only_in_case(top_codes(span), top_codes(partner)) ? kOtherCase : kWrongText;
}

constexpr std::string_view kNames[] = {"add_sp", "drop_sp", "case",  "misrec", "pitch", "inv",  "bold",
                                       "under",  "ital",    "serif", "asc",    "mean",  "base", "desc"};

}  // namespace

DIFF_GRP::DIFF_GRP() : ERR_COUNT('g', kSegmentationCounters, kNames) {}

void DIFF_GRP::diff_cells(TEST_PAGE& reference, TEST_PAGE& result) {
  compare_regions(reference, result, make_cell_spans, are_same_place);
}

// With kCase off, a difference in case counts as a misreading. If kMisread is off as well, nothing
// is counted and kCorrect lets the reading pass.
int DIFF_GRP::count_misreading(const DIFF_SPAN& reference, const DIFF_SPAN& result) {
  const bool is_case = enabled_[kCase] && differ_only_in_case(top_codes(reference), top_codes(result));
  if (!is_case && !enabled_[kMisread]) return kCorrect;
  const int counter = is_case ? kCase : kMisread;
  ++values_[counter];
  --values_[kMatchErrors];
  return counter;
}

int DIFF_GRP::count_group_differences(const CHAR_GROUP& reference, const CHAR_GROUP& result) {
  const auto flag_differs = [&](GroupFlag flag) { return reference.flags.has(flag) != result.flags.has(flag); };
  // Rows may be one pixel apart: 40 against 41 is equal, 40 against 42 differs.
  const auto row_differs = [&](int16_t LineRows::*row) { return std::abs(reference.rows.*row - result.rows.*row) > 1; };
  int last = kCorrect;
  const auto count = [&](CellCounter counter, bool differs) {
    if (!differs || !enabled_[counter]) return;
    ++values_[counter];
    // One pair can raise several counters, but it has a single category, which is that of the last
    // difference found.
    last = counter;
  };
  count(kPitch, flag_differs(GroupFlag::pitch_cell));
  count(kInverse, flag_differs(GroupFlag::hole));
  count(kUnderline, (reference.underline_width > 0) != (result.underline_width > 0));
  count(kAscender, row_differs(&LineRows::top));
  count(kMean, row_differs(&LineRows::mean));
  count(kBase, row_differs(&LineRows::base));
  count(kDescender, row_differs(&LineRows::second));
  return last;
}

bool DIFF_GRP::judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) {
  if (!reference) return false;
  int category = kCorrect;
  // Each side's links give the other side's text, so a cell reading "fi" still agrees with two
  // linked cells reading "f" and "i". Unlike texts are judged here only for one-to-one pairs.
  if (linked_text(*reference) != linked_text(result)) {
    if (reference->state != MatchState::one_to_one) return false;
    category = count_misreading(*reference, result);
  }
  const int difference = count_group_differences(*reference->cell->first_group, *result.cell->first_group);
  // A difference in look replaces the category of a misreading, though both stay counted.
  if (difference != kCorrect) category = difference;
  mark_pair(*reference, result, category == kCorrect ? MatchState::correct : MatchState::one_to_one, category);
  return category == kCorrect;
}

// True means that the span is settled here: a thin space is excused without counting, while a
// thick or real one moves a count from kMatchErrors to the space counters. A cell that is no space
// is left to the caller.
bool DIFF_GRP::excuse_space(DIFF_SPAN& span, bool is_added) {
  switch (span.cell->first_group->space_kind) {
    case BreakKind::none:
      return false;
    case BreakKind::thin:
      span.state = MatchState::excused;
      return true;
    case BreakKind::thick:
    case BreakKind::real:
      ++values_[is_added ? kAddedSpace : kDroppedSpace];
      --values_[kMatchErrors];
      return true;
  }
  return false;
}

void DIFF_GRP::draw(MANWIN& window, MANWIN*) const {
  // Without a brush the rectangles stay hollow and the text under them can be seen.
  window.brush_color(pen::none);
  for (const auto* errors : {&reference_errors_, &result_errors_}) {
    for (const DIFF_SPAN* span : *errors) {
      if (!enabled_[span->category]) continue;
      window.pen_color(pen_of(*span, errors == &reference_errors_));
      window.rectangle(span->box.left, span->box.top, span->box.right, span->box.bottom);
    }
  }
  window.update();
}

}  // namespace tevk
