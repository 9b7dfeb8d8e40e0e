/*
 * Widens a ruled area to the text that belongs to its table but stands outside of the rules. A
 * grid goes through GridSurroundings, whose constructor does the whole search and leaves the
 * result in whole(). An area with level rules alone goes through with_open_ends and gets a larger
 * box, unless it is marked as having its rows complete. Where rules part the rows of a grid, names
 * are added before sums and heads, because these search as far left as the widened box. The frame
 * as drawn stays in frame_, which decides what rules are lengthened.
 */
#include "engine/tables/outer_entries.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <optional>

#include "engine/tables/text_rows.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

constexpr int kLastPlace = std::numeric_limits<int16_t>::max();

// Index of the stretch that holds a place; a side itself counts to the stretch after it. With
// sides 10, 50, 90, place 50 gives 1, 5 gives -1 and 90 gives 2, one past the last stretch, so
// callers check both ends.
int interval_of(const std::vector<int>& sides, int place) {
  return static_cast<int>(std::ranges::upper_bound(sides, place) - sides.begin()) - 1;
}

/// Looks round a grid.
class GridSurroundings {
 public:
  GridSurroundings(const RuledArea& grid, const std::vector<TextPiece>& pieces, int letter_height)
      : pieces_(pieces),
        h_(letter_height),
        near_(same_place(letter_height)),
        frame_(grid.box),
        whole_(grid),
        xs_(places_of(grid.rules.uprights, near_)),
        ys_(places_of(grid.rules.levels, near_)),
        rows_(text_rows(pieces, grid.box)) {
    // With four times as many rows as bands, as 12 rows in 3 bands, the rows of text are the
    // measure instead of the bands, and no sums are sought. There is at least one row then, which
    // the maximum in add_heads_of_rows needs.
    if (has_rows_between_rules()) {
      add_names_of_rows();
      add_heads_of_rows();
      return;
    }
    add_names();
    add_sums();
    add_heads();
  }
  const RuledArea& whole() const { return whole_; }

 private:
  /// Frames round groups of rows and columns tell neither.
  bool has_rows_between_rules() const {
    constexpr std::ptrdiff_t kMany = 4;
    return !rows_.empty() && std::ssize(rows_) >= kMany * bands();
  }
  int bands() const { return static_cast<int>(ys_.size()) - 1; }
  int columns() const { return static_cast<int>(xs_.size()) - 1; }
  bool are_aligned(const std::vector<int>& places) const;
  bool is_sum(const TextRow& row) const;
  void add_names();
  void add_sums();
  void add_heads();
  void add_names_of_rows();
  void add_heads_of_rows();
  void widen_to(int left);
  void raise_to(int top);

  const std::vector<TextPiece>& pieces_;
  int h_, near_;
  I2BOX frame_;
  RuledArea whole_;
  std::vector<int> xs_, ys_;
  std::vector<TextRow> rows_;  // inside
};

// Four fifths must lie within a letter height of the usual place, as 8 of 10. Callers first make
// sure that the list is not empty.
bool GridSurroundings::are_aligned(const std::vector<int>& places) const {
  const int usual = ranked_value(places);
  return 5 * std::ranges::count_if(places, [&](int x) { return std::abs(x - usual) <= h_; }) >= 4 * std::ssize(places);
}

/// One short entry beside most rows of the grid, all with the same left or right side.
void GridSurroundings::add_names() {
  constexpr int kFewestRows = 3, kLongest = 30;  // letters
  if (bands() < kFewestRows) return;
  std::vector<int> lefts, rights, names(bands());
  int alone = 0;  // other rows belong to something else
  for (const TextRow& row : text_rows(pieces_, I2BOX(0, frame_.top, frame_.left, frame_.bottom))) {
    const int band = interval_of(ys_, row.baseline);
    if (band < 0 || band >= bands()) continue;
    // The piece next to the grid is the name; rows with more text further left do not add to
    // `alone`.
    const TextPiece& name = *row.pieces.back();
    if (++names[band] > 1 || name.letters > kLongest) return;
    alone += row.spans.size() == 1;
    lefts.push_back(name.box.left);
    rights.push_back(name.box.right);
  }
  const int count = static_cast<int>(lefts.size());
  // Of 10 bands 7 need a name, and of 7 names 5 must stand alone. An empty list ends here before
  // are_aligned sees it.
  if (10 * count < 7 * bands() || 3 * alone < 2 * count || !(are_aligned(lefts) || are_aligned(rights))) return;
  widen_to(std::ranges::min(lefts));
}

void GridSurroundings::widen_to(int left) {
  whole_.box.left = clamp_coordinate(left);
  // Level rules that began at the frame's left side now begin at the new one. Those that begin
  // further right still part the same columns.
  for (RuleLine& level : whole_.rules.levels) {
    if (level.from <= frame_.left + near_) level.from = whole_.box.left;
  }
}

void GridSurroundings::raise_to(int top) {
  whole_.box.top = clamp_coordinate(top);
  for (RuleLine& upright : whole_.rules.uprights) {
    if (upright.from <= frame_.top + near_) upright.from = whole_.box.top;
  }
}

/// The same where several rows stand between two rules: each has its name at its height. Heads of groups have no
/// entries beside them.
void GridSurroundings::add_names_of_rows() {
  constexpr int kLongest = 30;  // letters
  std::vector<int> lefts;
  int entries = 0, named = 0;
  for (const TextRow& row : text_rows(pieces_, I2BOX(0, frame_.top, frame_.right, frame_.bottom))) {
    // Parts the row at the first piece whose middle lies behind the frame's left side. A row with
    // nothing behind it still counts for the alignment of names, but neither as an entry nor as
    // named.
    const auto inside =
        std::ranges::find_if(row.pieces, [&](const TextPiece* piece) { return piece->middle() > frame_.left; });
    entries += inside != row.pieces.end();
    if (inside == row.pieces.begin()) continue;
    const TextPiece& name = **(inside - 1);
    if (inside - row.pieces.begin() > 1 || name.letters > kLongest) return;
    lefts.push_back(name.box.left);
    named += inside != row.pieces.end();
  }
  if (named == 0 || 10 * named < 7 * entries || !are_aligned(lefts)) return;
  widen_to(std::ranges::min(lefts));
}

/// One for most columns, as the fullest row has them.
void GridSurroundings::add_heads_of_rows() {
  constexpr int kFewestColumns = 3, kFurthest = 3;  // letter heights
  const I2BOX above = to_box({frame_.left, frame_.top - kFurthest * h_, frame_.right, frame_.top + near_});
  const std::vector<TextRow> heads = text_rows(pieces_, above);
  if (heads.empty()) return;
  const TextRow& fullest = std::ranges::max(rows_, {}, [](const TextRow& row) { return row.pieces.size(); });
  const auto is_head = [&](const TextPiece* head) {
    return std::ranges::count_if(fullest.pieces,
                                 [&](const TextPiece* entry) { return entry->box.h_overlap(head->box) > 0; }) == 1;
  };
  const auto count = std::ranges::count_if(heads.back().pieces, is_head);
  // All pieces of the nearest row above must each stand over exactly one entry, and there must be
  // three fifths as many as in the fullest row: 4 heads for 6 entries.
  if (count < kFewestColumns || count < std::ssize(heads.back().pieces) || 5 * count < 3 * std::ssize(fullest.pieces)) {
    return;
  }
  raise_to(heads.back().top - h_ / 4);
}

/// Something in the last column that is a number, and something before it.
bool GridSurroundings::is_sum(const TextRow& row) const {
  const auto is_in_column = [&](const TextSpan& span) {
    return std::ranges::none_of(xs_, [&](int x) { return span.left < x - near_ && span.right > x + near_; });
  };
  return row.pieces.size() >= 2 && row.pieces.back()->is_number() &&
         row.pieces.back()->box.left > xs_[columns() - 1] - near_ && std::ranges::all_of(row.spans, is_in_column);
}

/// What follows framed heads are rows, no sums.
void GridSurroundings::add_sums() {
  constexpr int kMost = 5;
  constexpr int kFurthest = 4, kReach = 40;  // letter heights
  if (bands() < 2 || columns() < 2) return;
  int last = frame_.bottom, distance = 0, count = 0;
  const I2BOX below = to_box({whole_.box.left, last, frame_.right + h_, last + kReach * h_});
  for (const TextRow& row : text_rows(pieces_, below)) {
    const int down = row.baseline - last;
    // The first sum may stand 4 letter heights below the frame. Its distance, but no less than 2
    // letter heights, limits the others: after a first distance of 30, the next baseline must
    // follow within 45.
    const int furthest = count > 0 ? 3 * distance / 2 : kFurthest * h_;
    if (count == kMost || !is_sum(row) || down > furthest) break;
    if (count++ > 0) {
      // The bottom rule of the frame parts the first sum from the grid. Further ones get a rule
      // halfway between the baseline above and their own top.
      whole_.rules.levels.push_back({(last + row.top) / 2, whole_.box.left, frame_.right});
    } else {
      distance = std::max(2 * h_, down);
    }
    last = row.baseline;
    whole_.box.bottom = clamp_coordinate(row.bottom + h_ / 4);
  }
  for (RuleLine& upright : whole_.rules.uprights) {
    if (upright.to >= frame_.bottom - near_) upright.to = std::max<int>(upright.to, whole_.box.bottom);
  }
}

/// A row close above the grid with a short entry for most columns.
void GridSurroundings::add_heads() {
  constexpr int kFewestColumns = 3, kFurthest = 3;  // letter heights
  if (columns() < kFewestColumns) return;
  const I2BOX above = to_box({whole_.box.left, frame_.top - kFurthest * h_, frame_.right, frame_.top + near_});
  const std::vector<TextRow> rows = text_rows(pieces_, above);
  if (rows.empty()) return;
  std::vector<int> heads(columns());
  for (const TextSpan& span : rows.back().spans) {
    // A head must fit between two uprights, give or take near_. Spans outside of the uprights, as
    // over the names, are passed over, while a second head in one column rejects the row. 5
    // columns need 3 heads.
    const int first = interval_of(xs_, span.left + near_), last = interval_of(xs_, span.right - near_);
    if (first != last) return;
    if (first >= 0 && first < columns() && ++heads[first] > 1) return;
  }
  if (5 * std::ranges::count(heads, 1) < 3 * columns()) return;
  raise_to(rows.back().top - h_ / 4);
}

/// Rows may go on above the first level rule and below the last one.
I2BOX with_open_ends(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height) {
  constexpr int kFewestRows = 3;
  I2BOX whole = area.box;
  whole.outset(letter_height, 0);
  const std::vector<TextRow> all = text_rows(pieces, I2BOX(whole.left, 0, whole.right, kLastPlace));
  const auto is_inside = [&](const TextRow& row) {
    return row.baseline > whole.top && row.baseline <= whole.bottom + letter_height / 2;
  };
  const auto first = std::ranges::find_if(all, is_inside);
  const auto last = std::find_if_not(first, all.end(), is_inside);
  // Too few rows to measure their distance: the box is just a letter height wider on both sides.
  if (last - first < kFewestRows) return whole;

  const int distance = usual_row_distance({first, last});
  // Receipts type their rules: each takes the room of a row.
  const auto are_close = [&](const TextRow& row, const TextRow& next) {
    const bool are_parted = std::ranges::any_of(area.rules.levels, [&](const RuleLine& rule) {
      return rule.is_dashed && rule.place > row.baseline && rule.place < next.baseline;
    });
    // With rows 20 apart the next may follow within 30, or within 50 across a dashed rule.
    return next.baseline - row.baseline <= (are_parted ? 5 : 3) * distance / 2;
  };
  // An entry may have a second line.
  const auto is_second_line = [&](const TextRow& row) {
    return row.spans.size() == 1 && 2 * row.spans.front().width() < whole.width();
  };
  // A short line alone does not move the bottom; it comes in when a close row with two spans
  // follows. `row - 1` exists, since at least three rows lie inside.
  for (auto row = last; row != all.end() && are_close(*(row - 1), *row); ++row) {
    if (row->spans.size() >= 2) {
      whole.bottom = clamp_coordinate(row->bottom + letter_height / 4);
    } else if (!is_second_line(*row) || row->is_title_beside(*(row - 1))) {
      break;
    }
  }
  for (auto row = first; row != all.begin() && are_close(*(row - 1), *row); --row) {
    const TextRow& above = *(row - 1);
    // Upwards a row must also have more than half the spans of the first row inside: 3 where that
    // one has 4.
    if (above.spans.size() >= 2 && 2 * above.spans.size() > first->spans.size()) {
      whole.top = clamp_coordinate(above.top - letter_height / 4);
    } else if (!is_second_line(above) || above.is_title_beside(*row)) {
      break;
    }
  }
  return whole;
}

}  // namespace

RuledArea with_outer_entries(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height) {
  if (area.is_grid()) return GridSurroundings(area, pieces, letter_height).whole();
  RuledArea whole = area;
  // Parts cut at repeated heads have `has_all_rows` set, as their box would otherwise grow into
  // the neighbouring part.
  if (area.has_levels_alone() && !area.has_all_rows) whole.box = with_open_ends(area, pieces, letter_height);
  return whole;
}

}  // namespace tevk
