/*
 * Shares out the lines of a narrow region among the regions on its right that they stand level
 * with. The candidates are gathered first, since joining appends pieces to the list being walked.
 * For each of them a column object looks up an entry for every line as it is built, judges from
 * those pairs whether the lines are labels, and then cuts the region where the entry changes.
 */
#include "engine/regions/joins/label_columns.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/region_pair_tests.h"
#include "engine/regions/obstacles.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// In x-heights:
constexpr double kWidestLabel = 5;
constexpr double kNearText = 4;  // most entries begin that close to their labels
constexpr double kFarText = 20;  // headings among them may be centred

bool stand_level(const TEXT_LINE& a, const TEXT_LINE& b) {
  // More than half of the lower height must be common: boxes 20 and 30 pixels high need over 10.
  return 2 * a.box.v_overlap(b.box) > std::min(a.box.height(), b.box.height());
}

/// A label and the text that it belongs to; null for none.
struct Label {
  const TEXT_LINE* line;
  POLY_REGN* entry;
};

class LabelColumn {
 public:
  LabelColumn(BlockingPage& page, POLY_REGN& column) : page_(page), column_(column) {
    for (const TEXT_LINE* line : column.text_lines) labels_.push_back({line, entry_beside(*line)});
  }

  /// Labels stand before some lines; line numbers, and the first column of a table, before nearly all.
  bool is_one() const {
    constexpr double kMostLabelled = 0.7;
    std::vector<const POLY_REGN*> entries;
    std::size_t near = 0;
    for (const Label& label : labels_) {
      if (!label.entry) continue;
      near += label.entry->box.left - column_.box.right <= kNearText * column_.x_height;
      if (std::ranges::find(entries, label.entry) == entries.end()) entries.push_back(label.entry);
    }
    std::size_t lines = 0;
    for (const POLY_REGN* entry : entries) lines += entry->text_lines.size();
    // Labels without an entry count here too. Of 10 labels 8 must be near, as 4 * 7 is less than
    // 30, and their entries must have at least 15 lines together, as 0.7 * 14 is only 9.8. Without
    // any entry there are no lines, and the answer is no.
    return 4 * near >= 3 * labels_.size() && labels_.size() < kMostLabelled * lines;
  }

  /// The list of regions gets the labels that stay alone.
  void join() {
    for (std::size_t i = 0; i < labels_.size(); ++i) {
      const bool is_last = i + 1 == labels_.size();
      // Labels in a row with the same entry, or with none, stay in one piece. For entries A, A, B
      // the cut comes after the second label: the piece goes to A, and what is left of the column
      // to B.
      if (!is_last && labels_[i + 1].entry == labels_[i].entry) continue;
      POLY_REGN* piece = &column_;
      if (!is_last) {
        piece = split_region_at_widest_gap(column_, {labels_[i].line, labels_[i + 1].line}, page_.skew);
        page_.text_regions.append_at_end(piece);
      }
      if (labels_[i].entry) merge_regions(page_, *labels_[i].entry, piece);
    }
  }

 private:
  POLY_REGN* entry_beside(const TEXT_LINE& label) const {
    POLY_REGN* nearest = nullptr;
    double least = kFarText * column_.x_height;
    for (POLY_REGN* region : page_.text_regions) {
      if (region == &column_ || region->text_hint() == Hint::yes || region->parent != column_.parent) continue;
      for (const TEXT_LINE* line : region->text_lines) {
        const int gap = line->box.left - label.box.right;
        if (gap < 0 || gap >= least || !stand_level(label, *line)) continue;
        least = gap;
        nearest = region;
      }
    }
    // Only the nearest region is put to these tests; when it fails, a farther one isn't tried.
    const bool fits = nearest && nearest->box.left >= column_.box.right && regions_may_join(column_, *nearest) &&
                      !rule_between_regions(column_, *nearest, Axis::horizontal);
    return fits ? nearest : nullptr;
  }

  BlockingPage& page_;
  POLY_REGN& column_;
  std::vector<Label> labels_;
};

bool may_be_labels(const POLY_REGN& region) {
  constexpr std::size_t kFewest = 3;
  return region.text_lines.size() >= kFewest && region.text_hint() != Hint::yes && region.parent &&
         region.box.width() <= kWidestLabel * region.x_height;
}

}  // namespace

void join_labels_to_entries(BlockingPage& page) {
  std::vector<POLY_REGN*> columns;
  for (POLY_REGN* region : page.text_regions) {
    if (may_be_labels(*region)) columns.push_back(region);
  }
  for (POLY_REGN* region : columns) {
    LabelColumn column(page, *region);
    if (column.is_one()) column.join();
  }
}

}  // namespace tevk
