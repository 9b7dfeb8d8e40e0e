// Lines between the lines: accents, dots and dirt that were taken for text of their own.
#include <algorithm>
#include <vector>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/member_letter.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

constexpr double kLargestDistance = 0.75;  // from the next baseline, in line spacings
constexpr double kLargestHeight = 0.5;     // of the other line's members

struct Neighbours {
  BK_LINE* above = nullptr;
  BK_LINE* below = nullptr;
};

/// The lines of a region from top to bottom.
class LinesByBaseline {
 public:
  explicit LinesByBaseline(const DLIST<TEXT_LINE>& lines) {
    for (const TEXT_LINE* line : lines) lines_.push_back(bk_line_of(*line));
    std::ranges::stable_sort(lines_, {}, &BK_LINE::baseline);
  }

  /// The nearest lines that stand over or under a part of this one.
  Neighbours beside(const BK_LINE& line, double reach) const {
    const auto share_columns = [&](const BK_LINE* other) {
      return other != &line && other->left <= line.right && line.left <= other->right;
    };
    const auto from = std::ranges::lower_bound(lines_, line.baseline - reach, {}, &BK_LINE::baseline);
    const auto middle = std::ranges::upper_bound(from, lines_.end(), line.baseline, {}, &BK_LINE::baseline);
    const auto end = std::ranges::upper_bound(middle, lines_.end(), line.baseline + reach, {}, &BK_LINE::baseline);
    const auto below = std::find_if(middle, end, share_columns);
    const auto above = std::find_if(std::reverse_iterator(middle), std::reverse_iterator(from), share_columns);
    return {.above = above.base() != from ? *above : nullptr, .below = below != end ? *below : nullptr};
  }
  void remove(const BK_LINE& line) {
    const auto from = std::ranges::lower_bound(lines_, line.baseline, {}, &BK_LINE::baseline);
    lines_.erase(std::ranges::find(from, lines_.end(), &line));
  }

 private:
  std::vector<BK_LINE*> lines_;
};

/// Whether no letter was found in the line. As long as nobody has read it, it may be small print unless it is too low
/// for any text of its region.
bool holds_only_marks(const BK_LINE& line, int min_height) {
  if (line.alnum_count > 0) return false;
  if (line.mean_height < min_height) return true;
  for (const CHAR_GROUP* member : line.members) {
    if (first_choice(*member)) return true;
  }
  return false;
}

bool is_low_beside(const BK_LINE& line, const BK_LINE* other) {
  return other && line.mean_height < kLargestHeight * other->mean_height;
}

void clean_region(POLY_REGN& region) {
  BK_REGN& bk_regn = blocking_of(region);
  measure_line_spacing_linear(bk_regn, region);
  LinesByBaseline lines(region.text_lines);
  for (TEXT_LINE* text_line = region.text_lines.front(); text_line;) {
    TEXT_LINE* next = region.text_lines.next_of(text_line);
    BK_LINE& line = *bk_line_of(*text_line);
    if (holds_only_marks(line, bk_regn.min_height)) {
      const Neighbours neighbours = lines.beside(line, kLargestDistance * bk_regn.line_spacing);
      if (is_low_beside(line, neighbours.below) || is_low_beside(line, neighbours.above)) {
        if (neighbours.below) line_take_from(*neighbours.below, line);
        const bool was_measured = &line == bk_regn.first_line || &line == bk_regn.last_line;
        lines.remove(line);
        dissolve_line(*text_line, region);
        if (was_measured) measure_line_spacing_linear(bk_regn, region);
      }
    }
    text_line = next;
  }
}

/// Whether a dash lies close below a line, where that has a gap.
bool is_underscore(const CHAR_GROUP& mark, const BK_LINE& line) {
  constexpr double kDeepest = 0.35;  // mean heights below the baseline
  const I2BOX& box = mark.box;
  if (box.left < line.left || box.right > line.right) return false;
  const double drop = box.top - baseline_at(line, box.left);
  if (drop < 0 || drop > kDeepest * line.mean_height) return false;
  for (const CHAR_GROUP* member : line.members) {
    if (10 * member->box.h_overlap(box) > box.width()) return false;
  }
  return true;
}

/// The line that a mark is an underscore of; null for none.
BK_LINE* line_of_underscore(const CHAR_GROUP& mark, const POLY_REGN& region) {
  // Without a baseline to compare with, it reads as a dash.
  if (first_code(mark) != u'-' && first_code(mark) != u'_') return nullptr;
  for (const TEXT_LINE* line : region.text_lines) {
    if (is_underscore(mark, *bk_line_of(*line))) return bk_line_of(*line);
  }
  return nullptr;
}

}  // namespace

void return_underscores(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    take_matching(
        region->loose_groups, [region](const CHAR_GROUP& mark) { return line_of_underscore(mark, *region) != nullptr; },
        [region](CHAR_GROUP* mark) { line_add_component(*line_of_underscore(*mark, *region), mark); });
  }
}

void dissolve_line(TEXT_LINE& text_line, POLY_REGN& region) {
  BK_LINE& line = *bk_line_of(text_line);
  for (DLIST<CHAR_GROUP>* groups : {&line.members, &line.set_aside, &line.held_out})
    region.loose_groups.splice_back(*groups);
  region.text_lines.remove(&text_line);
  delete &text_line;
}

void remove_interloper_lines(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) clean_region(*region);
}

}  // namespace tevk
