/*
 * Estimates the least and largest cell width of a region and stores them in its blocking figures.
 * It begins with a range set by the x-height and measures the members: the mean width of surely
 * read, ordinary letters replaces that range if enough are known. Otherwise a few known letters
 * may widen it, and wide gaps between the ink may narrow it. The line profiles must be built
 * first, because the gaps are read from them. The median step between repeated pieces is stored on
 * the way.
 */
#include "engine/blocking/pitch/cell_widths.h"

#include <algorithm>
#include <string_view>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/member_letter.h"
#include "engine/model/groups/choice.h"
#include "engine/model/regions/region.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// In x-heights.
constexpr double kLeastWidth = 0.6;
constexpr double kLargestWidth = 2.0;

constexpr double kLargestToMean = 1.67;
constexpr double kNeededShare = 0.2;  // of the members, whose letter must be known
constexpr int kEnoughGaps = 8;

struct CellWidths {
  double least;
  double largest;

  bool are_too_far_apart() const { return kLeastWidth * largest > kLargestWidth * least; }
};

/// Letters and signs much narrower or wider than others.
bool has_usual_width(const CHAR_GROUP& member) {
  constexpr std::u16string_view kUnusual = u"IJLfijlrtmMwW13!()?'[]{}<>/\\,-.:;~|+^\u00a1=*#$&@%`\"";
  constexpr int kSureDistance = 2;
  const CHOICE* choice = first_choice(member);
  // A member without a choice, or whose first one is farther off than 2, counts as unknown.
  return choice && choice->D <= kSureDistance && kUnusual.find(first_code(member)) == kUnusual.npos;
}

struct MemberWidths {
  int members = 0;
  HISTOGRAM known;  // widths of members whose letter is known
  HISTOGRAM steps;  // from piece to piece
};

MemberWidths measure_members(const POLY_REGN& region, int largest) {
  MemberWidths widths;
  widths.known.set_min_max(0, 2 * largest + 1);
  widths.steps.set_min_max(0, 10 * largest + 1);
  for (const TEXT_LINE* line : region.text_lines) {
    const DLIST<CHAR_GROUP>& members = bk_line_of(*line)->members;
    for (const CHAR_GROUP* member : members) {
      const CHAR_GROUP* next = members.next_of(member);
      // Only steps between two flagged neighbours are taken; the last piece of a row counts as a
      // member below.
      if (next && member->flags.has(GroupFlag::row_repeat) && next->flags.has(GroupFlag::row_repeat)) {
        widths.steps.add(next->box.left - member->box.left);
        continue;
      }
      ++widths.members;
      if (has_usual_width(*member)) widths.known.add(member->box.width());
    }
  }
  return widths;
}

/// Lets few known letters widen the range.
void widen_for(double mean, CellWidths& cells) {
  if (cells.least > (1 - kCellWidthMargin) * mean) {
    cells.least = (1 - kCellWidthMargin) * mean;
    if (cells.are_too_far_apart()) cells.largest = kLargestWidth * cells.least / kLeastWidth;
  }
  // From 12 and 40, a mean of 30 gives a largest width of 50.1; as 0.6 * 50.1 > 2.0 * 12, the
  // least rises to 15.03.
  if (kLargestToMean * mean > cells.largest) {
    cells.largest = kLargestToMean * mean;
    if (cells.are_too_far_apart()) cells.least = kLeastWidth * cells.largest / kLargestWidth;
  }
}

/// The gaps that are as wide as a cell.
HISTOGRAM cell_gaps(const POLY_REGN& region, const CellWidths& cells) {
  HISTOGRAM gaps(static_cast<int>((1 - kCellWidthMargin) * cells.least),
                 static_cast<int>((1 + kCellGapMargin) * cells.largest + 1));
  for (const TEXT_LINE* line : region.text_lines) {
    int length = 0;
    for (const int16_t edge : bk_line_of(*line)->edge_profile) {
      // Negative edges mark the columns of a gap. A gap that reaches the end of the profile is
      // never added.
      if (edge < 0) {
        ++length;
      } else if (length > 0) {
        gaps.add(length);
        length = 0;
      }
    }
  }
  return gaps;
}

void narrow_by_gaps(const HISTOGRAM& gaps, int x_height, CellWidths& cells) {
  const int count = gaps.total_count();
  if (count == 0) return;
  const double upper = gaps.fractile(0.75);
  // Few gaps count only if their upper quartile is clearly above the least width.
  if (kCellGapMargin * cells.largest + cells.least > upper && count < kEnoughGaps) return;
  const double most = (1 + kCellWidthMargin) * upper;
  // Keeps the largest width a margin above the least, however narrow the gaps are.
  if (cells.largest > most) cells.largest = std::max(most, (1 + 2 * kCellGapMargin) * cells.least);

  if (count < kEnoughGaps) return;
  const double lower = gaps.fractile(0.25);
  // The least width is raised only if the gaps agree, their middle half lying close together.
  if (upper - lower > kCellGapMargin * x_height) return;
  const double least = (1 - kCellWidthMargin) * lower;
  if (least > cells.least) cells.least = std::min(least, (1 - 2 * kCellGapMargin) * cells.largest);
}

CellWidths find_cell_widths(const POLY_REGN& region, const MemberWidths& widths, CellWidths cells) {
  constexpr int kLeastKnown = 2;
  const int known = widths.known.total_count();
  const float needed = dblmuldbl(kNeededShare, widths.members);
  const double mean = widths.known.mean();
  // Of 50 members 11 must be known to set the range alone; 6 are enough to let them widen it.
  if (known >= kLeastKnown && known > needed) return {(1 - kCellWidthMargin) * mean, kLargestToMean * mean};
  if (known > 0 && 2 * known > needed) widen_for(mean, cells);
  narrow_by_gaps(cell_gaps(region, cells), blocking_of(region).size_hint, cells);
  return cells;
}

}  // namespace

void estimate_cell_widths(POLY_REGN& region, int resolution) {
  BK_REGN& figures = blocking_of(region);
  for (const TEXT_LINE* line : region.text_lines) line_build_profiles(*bk_line_of(*line), resolution);
  const CellWidths usual{dblmuldbl(kLeastWidth, figures.size_hint), dblmuldbl(kLargestWidth, figures.size_hint)};
  const MemberWidths widths = measure_members(region, static_cast<int>(usual.largest));
  figures.piece_step_count = widths.steps.total_count();
  // With no steps the earlier value stays, and only the count shows that nothing was measured.
  if (figures.piece_step_count > 0) figures.piece_step = widths.steps.median();
  const CellWidths cells = find_cell_widths(region, widths, usual);
  figures.least_cell_width = cells.least;
  figures.largest_cell_width = cells.largest;
}

}  // namespace tevk
