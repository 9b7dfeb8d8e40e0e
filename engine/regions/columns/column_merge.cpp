/*
 * Joins the pieces that a page's text was cut into until they make up columns, then decides which
 * are text columns, which are parts of tables and which to drop. The joining passes share one list
 * and run in a fixed order, as each reads the boxes and line figures that earlier ones left
 * behind. Minor columns that lie in wide ones are held back until most of the joining is done.
 * After that, columns are judged by width, height and density, with one last join of those that
 * continue each other in between.
 */
#include "engine/regions/columns/column_merge.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <iterator>

#include "host/base/numbers.h"

namespace tevk {
namespace {

// No page of text falls into more. Specks do, and form no columns.
constexpr std::size_t kMostPieces = 1500;

I2BOX joined_box(const COLUMN& a, const COLUMN& b) {
  I2BOX both = a.box;
  both |= b.box;
  return both;
}

int least_width(const COLUMN& a, const COLUMN& b) { return std::min(a.box.width(), b.box.width()); }

/// Whether they share at least so much of either one's height.
bool share_rows(const COLUMN& a, const COLUMN& b, double share) {
  // The taller box sets the measure. At a share of 0.6, boxes of 100 and 50 rows can't pass even
  // when one lies fully beside the other, as 60 common rows are needed.
  return a.box.v_overlap(b.box) >= share * std::max(a.box.height(), b.box.height());
}

/// Joins all but the figures of the lines.
void absorb(COLUMN& column, const COLUMN& other) {
  column.box |= other.box;
  column.height_sum += other.height_sum;
  column.ink_area += other.ink_area;
}

/// Joins a column whose lines stand between or below this one's.
void absorb_lines(COLUMN& column, const COLUMN& other) {
  const int gaps = other.line_gap * (other.line_count - 1) + column.line_gap * (column.line_count - 1) +
                   std::max(0, -column.box.v_overlap(other.box));
  absorb(column, other);
  column.line_count += other.line_count;
  column.line_gap = gaps / (column.line_count - 1);
}

// Works in place on the lists of the ColumnSets it is given, which must outlive it. The result is
// left in `others`, where the aligned columns are moved at the start.
class ColumnMerger {
 public:
  ColumnMerger(ColumnSets& sets, std::span<const I2BOX> separators, int resolution)
      : columns_(sets.others), minor_(sets.minor), separators_(separators), resolution_(resolution) {
    std::ranges::move(sets.aligned, std::back_inserter(columns_));
  }

  void run() {
    take_free_minor_columns();
    join_single_lines();
    join_aligned_columns();
    join_small_neighbours();
    join_rows();
    join_narrow_neighbours();
    join_stacked_columns();
    // Until here the waiting minor columns could neither bridge a gap nor stand in the way, since
    // the joins look at columns_ alone. From here on they are judged like the others.
    std::ranges::move(minor_, std::back_inserter(columns_));
    judge_widths();
    std::erase_if(columns_, [](const COLUMN& column) { return column.line_count < 4; });
    join_continued_columns();
    drop_sparse_columns();
    // Has to precede the check for columns side by side, which passes over those marked as parts
    // of tables.
    mark_lone_columns();
    if (!has_columns_side_by_side())
      std::erase_if(columns_, [](const COLUMN& column) { return !column.part_of_table; });
  }

 private:
  /// The others wait until the columns that they lie in are complete.
  void take_free_minor_columns() {
    // At a resolution of 300, only columns wider than 450 pixels hold a minor one back.
    const auto lies_in_column = [this](const COLUMN& minor) {
      return std::ranges::any_of(columns_, [&](const COLUMN& column) {
        return column.box.overlaps(minor.box) && column.box.width() > 1.5 * resolution_;
      });
    };
    Columns waiting;
    // The list grows as the loop runs, so a wide minor column taken here can hold back those after
    // it.
    for (const COLUMN& minor : minor_) (lies_in_column(minor) ? waiting : columns_).push_back(minor);
    minor_ = std::move(waiting);
  }

  /// Joins the second of two columns to the first wherever `fits(first, second)`, and begins anew after each. Columns
  /// that fitted none before are then only compared with the one that has grown, unless `concerns(grown, column)`: the
  /// grown one may help them to fit others.
  template <class Fits, class Join, class Concerns>
  void join_pairs(Fits fits, Join join, Concerns concerns) {
    // `grown` is the place of the column that was joined last. The columns before `compared`
    // fitted none of the others when they were last looked at, so only a change of the grown one
    // can matter to them.
    std::size_t grown = 0, compared = 0;
    for (std::size_t i = 0; i < columns_.size();) {
      COLUMN& column = columns_[i];
      const bool only_with_grown = i < compared && i != grown && !concerns(columns_[grown], column);
      const auto first = columns_.begin() + (only_with_grown ? grown : 0);
      const auto end = only_with_grown ? std::next(first) : columns_.end();
      const auto other = std::find_if(
          first, end, [&](const COLUMN& candidate) { return &candidate != &column && fits(column, candidate); });
      if (other == end) {
        ++i;
        continue;
      }
      // The join has to read the other column before it is erased. Erasing also shifts what stands
      // behind it, so `column` must not be used after that.
      join(column, *other);
      const std::size_t gone = other - columns_.begin();
      columns_.erase(other);
      // If the column that grew last has grown again or was taken in by this one, columns up to
      // `compared` need only be held against the result. Otherwise those from i on have not yet
      // met the earlier grown one, and just the first i count as compared.
      const bool grows_on = i == grown || gone == grown;
      compared = grows_on ? std::max(i, compared) : i;
      // Indexes behind the erased column move down by one. When the column at 5 takes in the one
      // at 2 in the first round, `compared` goes from 5 to 4 and the grown column is now at 4.
      if (gone < compared) --compared;
      grown = gone < i ? i - 1 : i;
      i = 0;
    }
  }
  static bool concerns_none(const COLUMN&, const COLUMN&) { return false; }

  // The two columns are left out by address, so a and b must refer to elements of columns_ and not
  // to copies, which would be found as their own third.
  template <class Test>
  bool any_third(const COLUMN& a, const COLUMN& b, Test test) const {
    return std::ranges::any_of(columns_,
                               [&](const COLUMN& column) { return &column != &a && &column != &b && test(column); });
  }

  /// Whether a third column, not far above or below the left one, spans the gap between them.
  bool is_bridged(const COLUMN& left, const COLUMN& right, int reach_down, int reach_right) const {
    return any_third(left, right, [&](const COLUMN& bridge) {
      return starts_bridge(bridge, left, reach_down) && right.box.left < bridge.box.right + reach_right;
    });
  }
  // Kept apart from the test of the right end because the joins also use it to ask whether a grown
  // column may now bridge a gap for a column that fitted none before.
  static bool starts_bridge(const COLUMN& bridge, const COLUMN& left, int reach_down) {
    return bridge.box.v_overlap(left.box) > -reach_down && bridge.box.left - 3 < left.box.right;
  }

  bool rule_separates_columns(const COLUMN& a, const COLUMN& b) const {
    const I2BOX both = joined_box(a, b);
    // Columns more than a line apart are separated by a rule of any width between them. Closer
    // ones need a rule over twice as wide as the narrower column: more than 400 pixels for widths
    // of 200 and 300.
    const bool are_apart = -a.box.v_overlap(b.box) > std::min(a.line_height, b.line_height);
    return std::ranges::any_of(separators_, [&](const I2BOX& rule) {
      return both.contains(rule) && !rule.overlaps(a.box) && !rule.overlaps(b.box) &&
             (are_apart || rule.width() > 2 * least_width(a, b));
    });
  }

  void join_single_lines() {
    const auto reach_down = [](const COLUMN& left) { return 3 * left.line_gap; };
    const auto fits = [&](const COLUMN& left, const COLUMN& right) {
      return left.line_count == 1 && right.line_count == 1 && left.box.left <= right.box.left &&
             left.box.h_overlap(right.box) > -2 * std::max(left.box.height(), right.box.height()) &&
             share_rows(left, right, 0.6) && is_bridged(left, right, reach_down(left), 3);
    };
    // The count stays at 1, so that the joined line can go on to take in further ones. Its
    // line_gap becomes its height, which sets how far away the next bridge may be.
    const auto join = [](COLUMN& column, const COLUMN& other) {
      absorb(column, other);
      column.line_gap = column.box.height();
    };
    join_pairs(fits, join, [&](const COLUMN& grown, const COLUMN& column) {
      return column.line_count == 1 && starts_bridge(grown, column, reach_down(column));
    });
  }

  /// One in the other, or one below the other.
  void join_aligned_columns() {
    const int tenth = resolution_ / 10;
    const auto fits = [&](const COLUMN& a, const COLUMN& b) {
      const int common_height = a.box.v_overlap(b.box);
      const bool are_nested = a.box.contains(b.box) || b.box.contains(a.box);
      const bool share_columns = common_height >= 0 && a.box.h_overlap(b.box) > 0.9 * least_width(a, b);
      // At a resolution of 300, columns less than 150 apart whose left and right edges each differ
      // by less than 30 count as aligned.
      const bool are_aligned = common_height > -(resolution_ / 2) && std::abs(a.box.left - b.box.left) < tenth &&
                               std::abs(a.box.right - b.box.right) < tenth;
      return (are_nested || share_columns || are_aligned) && !rule_separates_columns(a, b);
    };
    // The test looks at the two columns and the rules alone, so a grown column can't change how
    // others fit each other.
    join_pairs(fits, absorb_lines, concerns_none);
  }

  void join_small_neighbours() {
    const auto fits = [this](const COLUMN& a, const COLUMN& b) {
      // The height is measured against b only, so a short column fits beside a taller one but not
      // the other way round. join_pairs tries each column as the first, so the order in the list
      // doesn't matter.
      if (a.line_count >= 4 || b.line_count >= 4 || a.box.v_overlap(b.box) <= 0.9 * b.box.height()) return false;
      if (a.box.h_overlap(b.box) <= -0.5 * std::min(a.line_height, b.line_height) || rule_separates_columns(a, b))
        return false;
      const I2BOX both = joined_box(a, b);
      return !any_third(a, b, [&both](const COLUMN& column) { return column.box.overlaps(both); });
    };
    const auto join = [](COLUMN& column, const COLUMN& other) {
      absorb(column, other);
      // The lines stand beside each other, so 3 lines and 2 lines make 3 and not 5.
      column.line_count = std::max(column.line_count, other.line_count);
    };
    join_pairs(fits, join, concerns_none);  // what stood in the way of others still does
  }

  /// Few lines that go on beside the gap, where another column runs across it.
  void join_rows() {
    const auto fits = [this](const COLUMN& left, const COLUMN& right) {
      const int common_width = left.box.h_overlap(right.box);
      const int line_height = std::max(left.line_height, right.line_height);
      if (left.box.left > right.box.left || common_width <= -line_height) return false;
      const bool are_short = left.line_count + right.line_count < 8;
      // Longer columns may join too if one has fewer than 6 lines, but then the gap must be under
      // 0.7 of a line height and the widths must clearly differ, as two columns of equal width are
      // more likely separate.
      const bool is_short_beside = std::min(left.line_count, right.line_count) < 6 &&
                                   common_width > -0.7 * line_height &&
                                   !approximately_equal_int(left.box.width(), right.box.width(), 1.2);
      return (are_short || is_short_beside) && share_rows(left, right, 0.6) &&
             is_bridged(left, right, left.box.height(), 40);
    };
    // The left column keeps its line count, since the right one's lines continue its own.
    join_pairs(fits, absorb, [](const COLUMN& grown, const COLUMN& column) {
      return starts_bridge(grown, column, column.box.height());
    });
  }

  void join_narrow_neighbours() {
    // At a resolution of 300, strips are narrower than 150 and higher than 600. Two strips of 100
    // make a column that is too wide to be one, which ends the joining.
    const auto is_strip = [this](const COLUMN& column) {
      return column.box.width() < resolution_ / 2 && column.box.height() > 2 * resolution_;
    };
    const auto fits = [&](const COLUMN& left, const COLUMN& right) {
      return left.box.left <= right.box.left && is_strip(left) && is_strip(right) &&
             left.box.h_overlap(right.box) > -std::max(left.line_height, right.line_height);
    };
    join_pairs(fits, absorb, concerns_none);
  }

  /// Joins each column, those of few lines first, to the nearest one above or below it.
  void join_stacked_columns() {
    sort_by_line_count();
    for (std::size_t i = 0; i < columns_.size();) {
      COLUMN& column = columns_[i];
      auto partner = std::ranges::find_if(
          columns_, [&](const COLUMN& other) { return &other != &column && column.box.contains(other.box); });
      // A column that lies inside this one is just dropped, and its lines are not added.
      if (partner == columns_.end()) {
        partner = nearest_stacked(column);
        if (partner == columns_.end()) {
          ++i;
          continue;
        }
        absorb_lines(column, *partner);
      }
      columns_.erase(partner);
      // The joined column may now have more lines than those behind it. Sorting moves the
      // elements, so the search starts over; it ends because each round takes one column away.
      sort_by_line_count();
      i = 0;
    }
  }

  void sort_by_line_count() { std::ranges::stable_sort(columns_, {}, &COLUMN::line_count); }

  Columns::iterator nearest_stacked(const COLUMN& column) {
    auto nearest = columns_.end();
    int least_gap = INT_MAX;
    for (auto other = columns_.begin(); other != columns_.end(); ++other) {
      // Negative for columns that overlap, so the one with the most common height is nearest. On a
      // tie the first one stays, which has the fewest lines.
      const int gap = -column.box.v_overlap(other->box);
      if (&*other == &column || gap >= least_gap || !go_on_below(column, *other)) continue;
      nearest = other;
      least_gap = gap;
    }
    return nearest;
  }

  bool go_on_below(const COLUMN& a, const COLUMN& b) const {
    if (!approximately_equal_int(a.line_height, b.line_height, 1.6)) return false;
    const int line_height = std::max(a.line_height, b.line_height);
    const int common_height = a.box.v_overlap(b.box);
    // With line gaps of 12 and a line height of 30, the limit is the larger of 48 and 60, so
    // columns 60 or more apart don't join.
    if (common_height <= -std::max(4 * std::max(a.line_gap, b.line_gap), 2 * line_height)) return false;

    const bool has_common_edge =
        std::abs(a.box.left - b.box.left) < 2 * line_height || std::abs(a.box.right - b.box.right) < 3 * line_height;
    const bool is_close_below = common_height > -line_height && a.box.h_overlap(b.box) > 0.95 * least_width(a, b);
    if (!has_common_edge && !is_close_below) return false;
    // Rules are disregarded between narrow columns, but text between them still keeps them apart.
    const bool are_narrow = std::max(a.box.width(), b.box.width()) < narrow();
    return (are_narrow || !rule_separates_columns(a, b)) && !is_text_between(a, b);
  }

  bool is_text_between(const COLUMN& a, const COLUMN& b) const {
    const I2BOX both = joined_box(a, b);
    return any_third(a, b, [&](const COLUMN& column) {
      // A column of up to 3 lines that lies fully within the joined box doesn't count; one that
      // sticks out of it does.
      return column.box.width() > resolution_ / 5 && column.box.height() > resolution_ / 10 &&
             column.box.overlaps(both) && !column.box.overlaps(a.box) && !column.box.overlaps(b.box) &&
             (column.line_count > 3 || !both.contains(column.box));
    });
  }

  /// Narrow columns are parts of tables when they are high enough, and nothing otherwise.
  void judge_widths() {
    const int half = resolution_ / 2;
    for (COLUMN& column : columns_) {
      const int height = column.box.height();
      // Where the summed heights exceed the box, pieces stand beside each other and the width is
      // shared out among them. A box 300 wide and 600 high with a sum of 1200 gives 300 * 540 /
      // 1200 = 135, below the 198 that are narrow at a resolution of 300.
      const double part_width = column.box.width() * (0.9 * height / std::max(height, column.height_sum));
      column.part_of_table = part_width < narrow() && height > half;
    }
    std::erase_if(columns_, [&](const COLUMN& column) {
      return !column.part_of_table && (column.box.width() < narrow() || column.box.height() < half);
    });
  }

  /// Joins columns that go on directly below, without looking at the joined ones again.
  void join_continued_columns() {
    constexpr int kMostGap = 30, kLineHeightStep = 5;  // pixels
    const auto follows = [](const I2BOX& upper, const I2BOX& lower) {
      return upper.bottom < lower.top && lower.top < upper.bottom + kMostGap;
    };
    for (COLUMN& column : columns_) {
      for (COLUMN& other : columns_) {
        // This also passes over columns that were joined already, whose count is 0. They stay in
        // the list until the loops end, as erasing them here would invalidate the references.
        if (&other == &column || column.line_count <= 4 || other.line_count <= 4) continue;
        if (!follows(column.box, other.box) && !follows(other.box, column.box)) continue;
        const int widest = std::max(column.box.width(), other.box.width());
        // Measured from the narrower column: widths of 500 and 520 that join to 530 grow by 30,
        // within the limit of 75 at a resolution of 300.
        const int growth = joined_box(column, other).width() - least_width(column, other);
        if (column.box.h_overlap(other.box) <= 0.8 * widest || growth >= resolution_ / 4) continue;
        if (std::abs(column.line_height - other.line_height) >= kLineHeightStep) continue;
        absorb(column, other);
        column.line_count += other.line_count;
        other.line_count = 0;
      }
    }
    std::erase_if(columns_, [](const COLUMN& column) { return column.line_count == 0; });
  }

  void drop_sparse_columns() {
    std::erase_if(columns_, [](const COLUMN& column) {
      // Height and width are multiplied as doubles, so large boxes can't overflow an int. At a
      // density of 0.25 a column of 8 lines stays and one of 7 goes.
      const double density =
          static_cast<double>(column.ink_area) / (static_cast<double>(column.box.height()) * column.box.width());
      const bool is_dense = density >= 0.3 || (density >= 0.2 && column.line_count > 7);
      return !column.part_of_table && !is_dense;
    });
  }

  /// A column of moderate width without another one beside it is part of a table or list.
  void mark_lone_columns() {
    for (COLUMN& column : columns_) {
      const I2BOX& box = column.box;
      // Columns that are parts of tables count as neighbours too. The flags aren't read here, so
      // the order in which columns are marked makes no difference.
      const bool has_neighbour = std::ranges::any_of(columns_, [&](const COLUMN& other) {
        const int distance = std::min(std::abs(box.left - other.box.right), std::abs(box.right - other.box.left));
        return &other != &column && box.v_overlap(other.box) > 0 && distance < resolution_ / 3;
      });
      if (box.width() <= 2 * narrow() && !has_neighbour) column.part_of_table = true;
    }
  }

  bool has_columns_side_by_side() const {
    const auto stands_beside = [](const COLUMN& a, const COLUMN& b) {
      return &a != &b && !a.part_of_table && !b.part_of_table && a.box.v_overlap(b.box) > 0;
    };
    return std::ranges::any_of(columns_, [&](const COLUMN& a) {
      return std::ranges::any_of(columns_, [&](const COLUMN& b) { return stands_beside(a, b); });
    });
  }

  /// Text columns are wider, in pixels.
  double narrow() const { return 0.66 * resolution_; }

  Columns& columns_;
  Columns& minor_;
  std::span<const I2BOX> separators_;
  int resolution_;
};

}  // namespace

Columns merge_column_sets(ColumnSets sets, std::span<const I2BOX> separators, int resolution) {
  // Exactly 1500 pieces are still merged. The joins compare pairs, and some look for a third
  // column as well, so their cost rises steeply with the number.
  if (sets.aligned.size() + sets.minor.size() + sets.others.size() > kMostPieces) return {};
  ColumnMerger(sets, separators, resolution).run();
  // A member of a parameter isn't moved on return by itself, so without std::move the list would
  // be copied.
  return std::move(sets.others);
}

}  // namespace tevk
