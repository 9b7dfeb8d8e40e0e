// Deals the text of regions that run across columns out to these.
#include "engine/regions/columns/column_region_split.h"

#include <algorithm>
#include <array>
#include <climits>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/region_parts.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/splits/number_text.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kColumnMargin = 5;  // pixels that text may stick out of its column

/// How far two neighbouring columns may grow into the gap between them. Numbers in it stay apart from both.
int free_gap(const I2BOX& left, const I2BOX& right, const BlockingPage& page) {
  for (const POLY_REGN* region : page.text_regions) {
    const I2BOX& box = region->box;
    const bool stands_between = left.right < box.left && box.right < right.left && box.v_overlap(left) > 0;
    if (stands_between && reads_as_numbers(*region)) return page.image.x_resolution() / 30;
  }
  return right.left - left.right;
}

/// A column, grown into the gap to the one beside it.
I2BOX widened_column(const POLY_BASE& column, const BlockingPage& page) {
  constexpr int kWidestGap = 99;  // pixels
  I2BOX box = column.box;
  const POLY_BASE* neighbour = nullptr;
  int common_width = INT_MIN;
  for (const POLY_BASE* other : page.margins) {
    if (other == &column || other->box.v_overlap(box) <= 0 || other->box.h_overlap(box) <= common_width) continue;
    neighbour = other;
    common_width = other->box.h_overlap(box);
  }
  if (!neighbour || common_width >= 0 || common_width < -kWidestGap) return box;
  const bool is_right = box.left >= neighbour->box.left;
  const int growth = is_right ? free_gap(neighbour->box, box, page) / 2 : free_gap(box, neighbour->box, page) / 2 - 1;
  box.outset(growth, 0);
  return box;
}

template <class Visit>
void for_groups(const POLY_REGN& region, Visit visit) {
  for (const CHAR_GROUP* group : region.groups) visit(*group);
  for (const TEXT_LINE* line : region.text_lines) {
    const BK_LINE& members = *bk_line_of(*line);
    for (const DLIST<CHAR_GROUP>* groups : {&members.members, &members.held_out, &members.set_aside}) {
      for (const CHAR_GROUP* group : *groups) visit(*group);
    }
  }
}

class ColumnSplitter {
 public:
  explicit ColumnSplitter(BlockingPage& page) : page_(page) {
    for (const POLY_BASE* column : page.margins) columns_.push_back(widened_column(*column, page));
    std::ranges::stable_sort(columns_, std::greater<>(), &I2BOX::height);
  }

  void run() {
    ISLIST_ITERATOR<POLY_REGN> at(page_.text_regions);
    at.begin();
    while (POLY_REGN* region = *at) {
      const std::optional<I2BOX> column = sticks_out_of_column(*region) ? splitting_column(*region) : std::nullopt;
      if (column && !runs_across(*region, *column)) {
        at.remove();
        split(region, *column);
      } else {
        at.next();
      }
    }
    if (pieces_.empty()) return;
    assign_lines(pieces_, page_.image.x_resolution(), page_.skew);
    boxup_text_regions(page_, pieces_);
    page_.text_regions.splice_back(pieces_);
  }

 private:
  bool sticks_out_of_column(const POLY_REGN& region) const {
    if (region.text_hint() == Hint::yes || region.test_flags(RegionFlag::caption)) return false;
    if (page_.pdf_parse && region.text_lines.size() > 1) return false;
    return std::ranges::any_of(
        columns_, [&](const I2BOX& column) { return column.overlaps(region.box) && !column.contains(region.box); });
  }

  /// Whether the column's sides part words of one line, as where a note stands below the columns of a table.
  static bool runs_across(const POLY_REGN& region, const I2BOX& column) {
    int crossed = 0, parted = 0;
    for (const TEXT_LINE* line : region.text_lines) {
      for (const int side : {column.left, column.right}) {
        if (line->box.left >= side || line->box.right <= side) continue;
        ++crossed;
        parted += gap_at(*bk_line_of(*line), side) > line->x_height;
      }
    }
    return crossed > 0 && parted == 0;
  }

  /// Between the members of a line on either side of x.
  static int gap_at(const BK_LINE& line, int x) {
    int left = SHRT_MIN, right = SHRT_MAX;
    for (const CHAR_GROUP* member : line.members) {
      if (member->box.centre().x < x) {
        left = std::max<int>(left, member->box.right);
      } else {
        right = std::min<int>(right, member->box.left);
      }
    }
    return right - left;
  }

  /// The column that the region's text is to be dealt out along; none when it is to stay as it is.
  std::optional<I2BOX> splitting_column(const POLY_REGN& region) const {
    I2BOX centres;
    for_groups(region, [&centres](const CHAR_GROUP& group) { centres |= group.box.centre(); });
    std::vector<I2BOX> candidates;
    int column_count = 0;
    for (const I2BOX& column : columns_) {
      if (column.contains(centres)) return std::nullopt;
      if (!column.overlaps(centres)) continue;
      ++column_count;
      if (!overlaps_another(column, centres)) candidates.push_back(column);
    }
    if (candidates.empty()) return std::nullopt;
    if (column_count < 2 && !belongs_beside(region, candidates.front(), centres)) return std::nullopt;

    const I2BOX column = candidates.front();
    std::ranges::stable_sort(candidates, {}, &I2BOX::left);
    const I2BOX &first = candidates.front(), &last = candidates.back();
    if (!has_text_size_of(region, first) || !has_text_size_of(region, last)) return std::nullopt;
    const bool is_pair = column_count == 2 && candidates.size() == 2;
    if (is_pair && is_centred_between(region, centres, first, last)) return std::nullopt;
    return has_text_size_of(region, column) ? std::optional(column) : std::nullopt;
  }

  /// Whether text goes on beside its only column, in something that stands between the columns. A single line may be a
  /// heading of both.
  bool belongs_beside(const POLY_REGN& region, const I2BOX& column, const I2BOX& text) const {
    const int reach = page_.image.x_resolution() / 3;
    return region.text_lines.size() != 1 && (column.left - text.left > reach || text.right - column.right > reach);
  }

  /// Whether the column and another one overlap where the text is.
  bool overlaps_another(const I2BOX& column, const I2BOX& text) const {
    constexpr int kLeastOverlap = 10;
    return std::ranges::any_of(columns_, [&](const I2BOX& other) {
      if (&other == &column || column.h_overlap(other) <= kLeastOverlap || column.v_overlap(other) <= kLeastOverlap) {
        return false;
      }
      const I2BOX common(std::max(column.left, other.left), std::max(column.top, other.top),
                         std::min(column.right, other.right), std::min(column.bottom, other.bottom));
      return common.overlaps(text);
    });
  }

  template <class Visit>
  void for_lines_in(I2BOX column, Visit visit) const {
    column.outset(kColumnMargin, kColumnMargin);
    for (const POLY_REGN* region : page_.text_regions) {
      if (!column.contains(region->box)) continue;
      for (const TEXT_LINE* line : region->text_lines) visit(*line);
    }
  }

  /// Whether the region's letters are of a size with those beside them in the column.
  bool has_text_size_of(const POLY_REGN& region, const I2BOX& column) const {
    constexpr double kLikeXHeight = 1.8;
    bool is_same = true;
    for_lines_in(column, [&](const TEXT_LINE& line) {
      if (line.box.v_overlap(region.box) <= 0) return;
      for (const TEXT_LINE* own : region.text_lines) {
        if (own->box.v_overlap(line.box) <= 0) continue;
        is_same = is_same && approximately_equal_double(line.x_height, own->x_height, kLikeXHeight);
      }
    });
    return is_same;
  }

  /// Whether the region is a heading or the like in the middle of two columns, whose lines leave it room.
  bool is_centred_between(const POLY_REGN& region, const I2BOX& text, const I2BOX& left, const I2BOX& right) const {
    constexpr double kAlike = 1.1;
    if (!approximately_equal_int(left.width(), right.width(), kAlike)) return false;
    if (!approximately_equal_int(text.left + text.right, left.left + right.right, kAlike)) return false;
    const I2BOX room = free_space(text, left, right);
    const float x_height = region.x_height;
    if (text.left - room.left <= x_height || room.right - text.right <= x_height) return false;
    if (text.top - room.top <= x_height || room.bottom - text.bottom <= x_height) return false;

    int margins = 0;
    for (const TEXT_LINE* line : region.text_lines) margins += room.width() - line->box.width();
    return margins > 4 * x_height * static_cast<float>(region.text_lines.size());
  }

  /// The space round the text up to the lines of the columns. A side without lines gets none.
  I2BOX free_space(const I2BOX& text, const I2BOX& left, const I2BOX& right) const {
    I2BOX room(0, 0, SHRT_MAX, SHRT_MAX);
    const auto end_room_above_or_below = [&](const I2BOX& line) {
      if (line.bottom <= text.top) room.top = std::max(room.top, line.bottom);
      if (line.top >= text.bottom) room.bottom = std::min(room.bottom, line.top);
    };
    const auto is_beside = [&text](const I2BOX& line) { return line.top < text.bottom && line.bottom > text.top; };
    for_lines_in(left, [&](const TEXT_LINE& line) {
      if (is_beside(line.box)) {
        room.left = std::max(room.left, line.box.right);
      } else if (line.box.right > text.left) {
        end_room_above_or_below(line.box);
      }
    });
    for_lines_in(right, [&](const TEXT_LINE& line) {
      if (is_beside(line.box)) {
        room.right = std::min(room.right, line.box.left);
      } else if (line.box.left < text.right) {
        end_room_above_or_below(line.box);
      }
    });
    if (room.left == 0) room.left = text.left;
    if (room.top == 0) room.top = text.top;
    if (room.right == SHRT_MAX) room.right = text.right;
    if (room.bottom == SHRT_MAX) room.bottom = text.bottom;
    return room;
  }

  /// Cuts the region along the column's sides, and the parts along other columns.
  void split(POLY_REGN* region, const I2BOX& column) {
    dissolve_lines(*region);
    std::array<std::unique_ptr<POLY_REGN>, 4> parts;  // above, below, right and left
    DLIST_ITERATOR<CHAR_GROUP> at(region->groups);
    at.begin();
    while (CHAR_GROUP* group = *at) {
      const std::optional<int> side = side_of(column, group->box.centre());
      if (!side) {
        at.next();
        continue;
      }
      std::unique_ptr<POLY_REGN>& part = parts[*side];
      if (!part) part = make_part(*region);
      part->groups.append_at_end(at.remove());
      group_adopt_outlines(*group, *region, *part);
    }

    std::vector<POLY_REGN*> regions;
    DLIST<POLY_BASE>& siblings = siblings_of(page_, *region);
    if (region->groups.empty()) {
      dissolve_region(page_, region);
    } else {
      regions.push_back(region);
    }
    for (std::unique_ptr<POLY_REGN>& part : parts) {
      if (!part) continue;
      siblings.append_at_end(part.get());
      regions.push_back(part.release());
    }
    for (POLY_REGN* part : regions) {
      fit_region_to_groups(*part);
      if (const std::optional<I2BOX> next = splitting_column(*part)) {
        split(part, *next);
      } else {
        pieces_.append_at_end(part);
      }
    }
  }

  static std::optional<int> side_of(const I2BOX& column, I2COORD point) {
    if (point.y < column.top) return 0;
    if (point.y > column.bottom) return 1;
    if (point.x > column.right) return 2;
    if (point.x < column.left) return 3;
    return std::nullopt;
  }

  BlockingPage& page_;
  std::vector<I2BOX> columns_;  // the tallest first
  ISLIST<POLY_REGN> pieces_;
};

}  // namespace

void split_regions_by_columns(BlockingPage& page) { ColumnSplitter(page).run(); }

}  // namespace tevk
