// Cuts text regions where the distance of their lines or the size of their letters changes.
#include "engine/regions/splits/spacing_split.h"

#include <optional>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/line_below.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/outlines/region_boxes.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Factor in leaves_room, which only decides whether a closer distance may become the region's
// spacing; it takes no part in cutting.
DOUBLE_THRESHOLD regntidy_min_spacing_ratio{1.25};  // heights of a line from its capitals' tops to its descenders

// Strictly more than 1.25 times the height counts: with a cap height of 20 and a descender of 6
// the limit is 32.5, so 33 leaves room and 32 doesn't.
bool leaves_room(double distance, const TEXT_SIZE& size) {
  return distance > regntidy_min_spacing_ratio * (size.cap_height + size.descender);
}

// Looks for the next place to cut one region. It holds references to the region's lines and
// figures, so a search after a cut reads them as they are then.
class SpacingSplitter {
 public:
  SpacingSplitter(POLY_REGN& region, double skew)
      : lines_(region.text_lines), figures_(blocking_of(region)), skew_(skew) {}

  /// Two lines on their own are no paragraph.
  std::optional<LineStretch> find_lone_pair() const {
    // Successive lines with equal boxes count as one: boxes A, A, B give a pair, while A, B, C or
    // A alone give nothing.
    const TEXT_LINE *first = lines_.front(), *second = nullptr;
    const TEXT_LINE* counted = first;
    for (const TEXT_LINE* line : lines_) {
      if (line->box == counted->box) continue;
      if (second) return std::nullopt;
      second = counted = line;
    }
    return second ? std::optional<LineStretch>({first, second}) : std::nullopt;
  }

  /// The first change of spacing or size. Closer lines that still have room make the region's spacing smaller.
  std::optional<LineStretch> find_change() {
    const TEXT_LINE* even = nullptr;  // the last line with the region's spacing below it
    for (const TEXT_LINE* line : lines_) {
      // A line beside `even` in the same box would only repeat the comparison that has just
      // succeeded.
      if (bk_line_of(*line)->mean_height < figures_.min_height || (even && line->box == even->box)) continue;
      const LineBelow next = find_next_line_below(lines_, *line, skew_);
      if (!next.line) continue;

      // A reference, so a smaller spacing found here also holds for the next call on this region.
      double& spacing = figures_.line_spacing;
      const TEXT_SIZE &size = line_size(*bk_line_of(*line)), &next_size = line_size(*bk_line_of(*next.line));
      const bool is_one_size =
          approximately_equal_double(size.x_height, next_size.x_height, blocking_xheight_tolerance);
      if (is_one_size && approximately_equal_double(next.distance, spacing, regntidy_spacing_ratio)) {
        even = line;
        continue;
      }
      // While the next line in the list has the same box, the decision is left to it; the last of
      // them may cut.
      const TEXT_LINE* twin = lines_.next_of(line);
      if (twin && twin->box == line->box) continue;
      if (!is_one_size) return LineStretch{line, next.line};
      if (next.distance < spacing) {
        if (leaves_room(next.distance, size) && leaves_room(next.distance, next_size)) {
          spacing = next.distance;
          // `even` was matched against the old spacing and proves nothing for the new one.
          even = nullptr;
        }
        // A closer distance between lines of one size never cuts, even if it is too tight to
        // become the spacing.
        continue;
      }
      // A wider gap followed by one nearer to the usual spacing is cut itself; otherwise the cut
      // falls one line lower. With spacing 30 and a gap of 50, a following 32 gives 18 > 2 and
      // cuts here, a following 48 gives 2 > 18 and cuts below the next line.
      const LineBelow after = find_next_line_below(lines_, *next.line, skew_);
      const bool goes_on_closer = !after.line || next.distance - after.distance > after.distance - spacing;
      return goes_on_closer ? LineStretch{line, next.line} : LineStretch{next.line, after.line};
    }
    return std::nullopt;
  }

 private:
  const DLIST<TEXT_LINE>& lines_;
  BK_REGN& figures_;
  const double skew_;
};

/// Whether the region has lines below each other that may be parted.
bool is_candidate(POLY_REGN& region, SplitRegions which) {
  const bool only_narrow = which == SplitRegions::narrow_columns;
  if (only_narrow && !region.test_flags(RegionFlag::narrow_column)) return false;
  if (region.text_hint() != Hint::undecided || region.test_flags(RegionFlag::caption) || !region.parent) return false;
  BK_REGN& figures = blocking_of(region);
  // Has to come before the figures are read below; SpacingSplitter starts from the same
  // line_spacing.
  measure_line_spacing(figures, region);
  if (figures.first_line == figures.last_line) return false;
  // The narrow pass has chosen its regions by flag, so the width test applies to the other pass
  // only.
  return only_narrow || regntidy_min_width_in_spacings * figures.line_spacing <= region.box.width();
}

}  // namespace

void split_regions_by_spacing(BlockingPage& page, SplitRegions which) {
  bool changed = false;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  for (POLY_REGN* region = at.begin(); region; region = at.next()) {
    if (!is_candidate(*region, which)) continue;
    SpacingSplitter splitter(*region, page.skew);
    std::optional<LineStretch> cut = splitter.find_lone_pair();
    if (!cut) cut = splitter.find_change();
    // The pair is looked for once, on the uncut region. After each cut the search starts again
    // from the region's first line, until it finds no change.
    for (; cut; cut = splitter.find_change()) {
      at.insert(split_region_at_widest_gap(*region, *cut, page.skew));
      changed = true;
    }
  }
  if (changed) boxup_text_regions(page);
}

}  // namespace tevk
