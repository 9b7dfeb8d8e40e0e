// The order of a region's lines: row by row, and from left to right where several stand in a row.
#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

INT_THRESHOLD compares_whole_rows{0};  // not only the last line of each

constexpr double kSameRow = 0.4;  // common height, of the lower line
constexpr double kSureRow = 0.7;  // of one of both

int width_of(const BK_LINE& line) { return line.right - line.left; }

int compare_lines_by_left(const TEXT_LINE* a, const TEXT_LINE* b) {
  const BK_LINE& first = *bk_line_of(*a);
  const BK_LINE& second = *bk_line_of(*b);
  if (first.left != second.left) return first.left < second.left ? -1 : 1;
  return first.top < second.top ? -1 : first.top > second.top;
}

/// The height that a line stands at, once the slope of the region is taken out.
struct Level {
  Level(const BK_LINE& line, double slope) : top(line.top_line), bottom(line.baseline) {
    const double rise = (line.slope - slope) * (line.left + line.right) / 2;
    top += rise;
    bottom += rise;
  }
  double middle() const { return (top + bottom) / 2; }
  double height() const { return bottom - top; }
  double common_height(const Level& other) const { return std::min(bottom, other.bottom) - std::max(top, other.top); }

  double top;
  double bottom;
};

/// Lines that stand beside each other; in the list they follow each other.
struct Row {
  TEXT_LINE* first;
  TEXT_LINE* last;
  Level last_level;
  Level level;  // of all
};

/// The height that a line has in common with another, less half of what the other hasn't.
double reduced_overlap(const Level& other, const Level& line) {
  const double common = line.common_height(other);
  return common - (other.height() - common) / 2;
}
double row_line_overlap(const Row& row, const Level& line) { return reduced_overlap(row.last_level, line); }
double row_band_overlap(const Row& row, const Level& line) { return reduced_overlap(row.level, line); }
/// How far a line's middle lies below that of the row's last line.
double row_middle_offset(const Row& row, const Level& line) { return line.middle() - row.last_level.middle(); }

double match(const Row& row, const Level& line) {
  return compares_whole_rows ? row_band_overlap(row, line) : row_line_overlap(row, line);
}

/// The rows from top to bottom, in blocks: regions of specks have thousands, and most blocks are passed over unseen.
class RowBlocks {
 public:
  struct Place {
    std::size_t block;
    std::size_t row;
  };

  Row& at(const Place& place) { return blocks_[place.block].rows[place.row]; }

  /// Calls `visit` with the rows that have something in common with a line, and maybe others.
  template <class Visit>
  void for_rows_beside(const Level& line, const Visit& visit) {
    for (std::size_t i = 0; i < blocks_.size(); ++i) {
      if (blocks_[i].bottom < line.top || line.bottom < blocks_[i].top) continue;
      for (std::size_t k = 0; k < blocks_[i].rows.size(); ++k) visit(Place{i, k});
    }
  }

  /// The row whose middle comes next below that of a line; none below the last one.
  std::optional<Place> next_below(const Level& line) {
    std::optional<Place> next;
    double nearest = INFINITY;
    for (std::size_t i = 0; i < blocks_.size(); ++i) {
      if (blocks_[i].bottom < line.middle() || nearest < blocks_[i].top) continue;
      for (std::size_t k = 0; k < blocks_[i].rows.size(); ++k) {
        const double middle = blocks_[i].rows[k].last_level.middle();
        if (row_middle_offset(blocks_[i].rows[k], line) > 0 || middle >= nearest) continue;
        next = {i, k};
        nearest = middle;
      }
    }
    return next;
  }

  void grow(const Place& place, const Level& line) {
    Row& row = at(place);
    row.level.top = std::min(row.level.top, line.top);
    row.level.bottom = std::max(row.level.bottom, line.bottom);
    blocks_[place.block].cover(row.level);
  }

  /// In front of another row, or behind all.
  void insert(std::optional<Place> next, const Row& row) {
    if (blocks_.empty()) blocks_.emplace_back();
    const Place place = next.value_or(Place{blocks_.size() - 1, blocks_.back().rows.size()});
    Block& block = blocks_[place.block];
    block.rows.insert(block.rows.begin() + static_cast<std::ptrdiff_t>(place.row), row);
    block.cover(row.level);
    if (block.rows.size() == kLargestBlock) split(place.block);
  }

 private:
  static constexpr std::size_t kLargestBlock = 128;

  struct Block {
    std::vector<Row> rows;
    double top = INFINITY;  // of all rows
    double bottom = -INFINITY;

    void cover(const Level& level) {
      top = std::min({top, level.top, level.bottom});
      bottom = std::max({bottom, level.top, level.bottom});
    }
  };

  void split(std::size_t index) {
    const std::vector<Row> rows = std::move(blocks_[index].rows);
    Block halves[2];
    for (std::size_t i = 0; i < rows.size(); ++i) {
      Block& half = halves[2 * i / rows.size()];
      half.rows.push_back(rows[i]);
      half.cover(rows[i].level);
    }
    blocks_[index] = std::move(halves[0]);
    blocks_.insert(blocks_.begin() + static_cast<std::ptrdiff_t>(index) + 1, std::move(halves[1]));
  }

  std::vector<Block> blocks_;
};

class RowSorter {
 public:
  RowSorter(DLIST<TEXT_LINE>& lines, double slope) : lines_(lines), slope_(slope) {}

  void add(TEXT_LINE* line) {
    const Level level = level_of(line);
    if (const std::optional<RowBlocks::Place> row = find_row(level)) {
      add_to_row(line, level, rows_.at(*row));
      rows_.grow(*row, level);
    } else {
      start_row(line, level);
    }
  }

 private:
  Level level_of(const TEXT_LINE* line) const { return Level(*bk_line_of(*line), slope_); }

  std::optional<RowBlocks::Place> find_row(const Level& line) {
    std::optional<RowBlocks::Place> widest, nearest;
    double widest_common = 0;
    double best_match = 0;
    rows_.for_rows_beside(line, [&](const RowBlocks::Place& place) {
      const Row& row = rows_.at(place);
      const double common = row.level.common_height(line);
      if (common <= 0) return;  // nor has the row's last line anything in common with it
      if (common > widest_common) {
        widest = place;
        widest_common = common;
      }
      const double row_match = match(row, line);
      if (row_match > best_match) {
        nearest = place;
        best_match = row_match;
      }
    });
    if (!widest) return {};
    const bool takes_nearest = nearest && best_match > match(rows_.at(*widest), line);
    const RowBlocks::Place place = takes_nearest ? *nearest : *widest;
    const double score = takes_nearest ? best_match : widest_common;
    const double lowest = std::min(line.height(), rows_.at(place).last_level.height());
    return score >= kSameRow * lowest ? std::optional(place) : std::nullopt;
  }

  void add_to_row(TEXT_LINE* line, const Level& level, Row& row) {
    TEXT_LINE* behind = lines_.next_of(row.last);
    TEXT_LINE* member = row.first;
    while (member != behind && !goes_before(line, member)) member = lines_.next_of(member);
    insert_before(member, line);
    if (member == row.first) row.first = line;
    if (member == behind) {
      row.last = line;
      row.last_level = level;
    }
  }

  /// Whether a line goes in front of a member of its row.
  bool goes_before(const TEXT_LINE* text_line, const TEXT_LINE* text_member) const {
    const BK_LINE& line = *bk_line_of(*text_line);
    const BK_LINE& member = *bk_line_of(*text_member);
    if (line.right <= member.left) return true;
    const int common = 2 * (std::min(line.right, member.right) - std::max(line.left, member.left));
    if (common < std::min(width_of(line), width_of(member))) return member.left > line.left;
    return level_of(text_member).bottom > level_of(text_line).bottom;
  }

  /// In front of the row that comes next below the line.
  void start_row(TEXT_LINE* line, const Level& level) {
    const std::optional<RowBlocks::Place> next = rows_.next_below(level);
    insert_before(next ? rows_.at(*next).first : nullptr, line);
    rows_.insert(next, {line, line, level, level});
  }

  void insert_before(TEXT_LINE* place, TEXT_LINE* text_line) {
    if (place) {
      DLIST_ITERATOR<TEXT_LINE>(lines_, place).insert_before(text_line);
    } else {
      lines_.append_at_end(text_line);
    }
  }

  DLIST<TEXT_LINE>& lines_;
  double slope_;
  RowBlocks rows_;
};

}  // namespace

int compare_lines_vertical(const TEXT_LINE* a, const TEXT_LINE* b) {
  const BK_LINE& first = *bk_line_of(*a);
  const BK_LINE& second = *bk_line_of(*b);
  const Level upper(first, first.slope), lower(second, second.slope);
  const double common = upper.common_height(lower);
  const auto [least, largest] = std::minmax({upper.height(), lower.height()});
  if (common > kSameRow * largest || common > kSureRow * least) return first.left - second.left;
  return upper.middle() < lower.middle() ? -1 : upper.middle() > lower.middle();
}

void sort_and_merge_lines(POLY_REGN& region) {
  DLIST<TEXT_LINE> unsorted(std::move(region.text_lines));
  unsorted.sort(compare_lines_by_left);
  const double skew = blocking_of(region).skew;
  RowSorter sorter(region.text_lines, skew != kUnsetFit ? skew : 0);
  while (TEXT_LINE* line = unsorted.pop_front()) sorter.add(line);
}

}  // namespace tevk
