/*
 * Splits text pieces by recursion: `cut_at_gutters` works from left to right and
 * `cut_between_rows` from top to bottom, each passing its parts to the other until no cut is found
 * and the pieces become a `COLUMN`. Both sort the span they get in place, so the order of the
 * pieces is a precondition of each step. `Uncut::goes_on` keeps a large block from becoming a
 * column before both directions were tried. A round through both either shrinks the span or moves
 * on to `Uncut::is_column`, which ends the recursion.
 */
#include "engine/regions/columns/column_cut.h"
#include "engine/regions/columns/hidden_gutter.h"

#include <algorithm>

#include "host/base/numbers.h"

namespace tevk {
namespace {

using Pieces = std::span<ColumnPiece>;

/// What the rows of some pieces have in common. Sums go over the first piece of each row.
struct RowFigures {
  int rows = 1;
  int line_heights = 0;
  int heights = 0;
  int gaps = 0;
  int largest_gap = 0;
};

/// The pieces are ordered by their tops.
RowFigures measure_rows(std::span<const ColumnPiece> pieces) {
  const ColumnPiece& first = pieces.front();
  RowFigures figures{.line_heights = first.line_height, .heights = first.box.height()};
  int middle = first.box.centre().y;
  int bottom = first.box.bottom;
  for (const auto& [box, line_height] : pieces) {
    if (box.top <= middle && box.bottom >= middle) bottom = std::max<int>(bottom, box.bottom);
  }
  for (const auto& [box, line_height] : pieces) {
    // A row lasts until a piece starts below the middle of the row's first piece. If that one
    // reaches from 100 to 140, a top of 118 still belongs to the row and a top of 125 begins the
    // next.
    if (box.top > middle) {
      const int gap = box.top - bottom;
      ++figures.rows;
      figures.line_heights += line_height;
      figures.heights += box.height();
      figures.gaps += gap;
      figures.largest_gap = std::max(figures.largest_gap, gap);
      middle = box.centre().y;
    }
    bottom = std::max<int>(bottom, box.bottom);
  }
  return figures;
}

/// The distance of rows that belong together.
int typical_gap(const RowFigures& figures) {
  constexpr int kLeastGap = 5;
  if (figures.rows < 2) return kLeastGap;
  // The largest gap is left out of the sum so that one white break doesn't raise the measure it is
  // judged by. Gaps of 10, 12 and 80 between four rows give 22 / 3 = 7, and the break of 80
  // exceeds ten times that.
  const int mean_gap = std::max((figures.gaps - figures.largest_gap) / (figures.rows - 1), kLeastGap);
  return std::min(mean_gap, figures.heights / figures.rows);
}

COLUMN column_of(std::span<const ColumnPiece> pieces, const RowFigures& figures) {
  COLUMN column;
  for (const ColumnPiece& piece : pieces) {
    column.box |= piece.box;
    column.ink_area += piece.area();
  }
  column.height_sum = column.box.height();
  column.line_count = figures.rows;
  column.line_height = figures.line_heights / figures.rows;
  // A single row has no gap to measure, so its height stands in.
  column.line_gap = figures.rows < 2 ? column.box.height() : figures.gaps / (figures.rows - 1);
  return column;
}

void sort_by_left(Pieces pieces) {
  std::ranges::stable_sort(pieces, {}, [](const ColumnPiece& piece) { return piece.box.left; });
}
void sort_by_top(Pieces pieces) {
  std::ranges::stable_sort(pieces, {}, [](const ColumnPiece& piece) { return piece.box.top; });
}

/// Whether pieces become a column when there is no gap to cut them at. Those of a whole page or block first go on to
/// the cut in the other direction.
enum class Uncut { is_column, goes_on };

class ColumnCutter {
 public:
  ColumnCutter(const ColumnCut& how, Columns& columns) : how_(how), columns_(columns) {}

  /// The pieces are ordered by their tops.
  void cut_at_gutters(Pieces pieces, Uncut uncut) {
    if (pieces.empty()) return;
    // Must come before the sort, as `measure_rows` needs the pieces by their tops.
    const RowFigures figures = measure_rows(pieces);
    sort_by_left(pieces);
    std::size_t start = 0;
    int reached = pieces.front().box.left;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      if (starts_column(pieces, start, i, pieces[i].box.left - reached, figures.rows)) {
        cut_hidden_gutter(pieces.subspan(start, i - start), uncut, figures.rows);
        start = i;
      }
      // The furthest right side so far, not that of the last piece, so that a short piece under a
      // long one opens no gap.
      reached = std::max<int>(reached, pieces[i].box.right);
    }
    if (start == 0 && uncut == Uncut::is_column) {
      columns_.push_back(column_of(pieces, figures));
    } else {
      cut_hidden_gutter(pieces.subspan(start), uncut, figures.rows);
    }
  }

 private:
  /// Whether piece i begins a new column, `gap` pixels right of the one that began with piece `start`.
  bool starts_column(Pieces pieces, std::size_t start, std::size_t i, int gap, int rows) const {
    constexpr int kWideGap = 30;      // pixels; narrower ones need text on both sides
    constexpr int kLeastWidth = 100;  // for one row
    const ColumnPiece& piece = pieces[i];
    int line_height = piece.line_height;
    if (i > start) line_height = std::max(line_height, pieces[i - 1].line_height);
    const int least_gap =
        std::max({5, 2 * piece.box.height() / rows, 2 * line_height / rows, how_.fixed_pitch ? line_height : 0});
    if (gap <= least_gap || piece.box.right - pieces[start].box.left <= kLeastWidth / rows) return false;
    return gap > kWideGap || (i - start >= 2 && pieces.size() - i >= 6);
  }

  void cut_hidden_gutter(Pieces pieces, Uncut uncut, int rows) {
    // Zero leaves all pieces to the second call below; the first returns at once for an empty
    // span.
    std::size_t left_count = 0;
    if (how_.finds_hidden_gutters && !how_.fixed_pitch) left_count = find_hidden_gutter(pieces, rows, how_.resolution);
    cut_between_rows(pieces.first(left_count), uncut);
    cut_between_rows(pieces.subspan(left_count), uncut);
  }

  /// The pieces are ordered by their left sides.
  void cut_between_rows(Pieces pieces, Uncut uncut) {
    if (pieces.empty()) return;
    // Read before the sort by tops, while the first piece is still the leftmost. `right` is that
    // of the piece that begins furthest right.
    const int left = pieces.front().box.left, right = pieces.back().box.right;
    sort_by_top(pieces);
    const RowFigures figures = measure_rows(pieces);
    const int gap = typical_gap(figures);
    if (cut_at_wide_gaps(pieces, 10 * gap)) return;

    const bool heeds_overlaps = uncut == Uncut::goes_on && figures.rows > 1;
    // Moves forward only: boxes come by their bottoms and pieces by their tops, so a box once
    // passed lies above all later pieces.
    auto overlap = how_.overlapped_text.begin();
    const auto pass_overlaps = [&](const ColumnPiece& piece) {
      while (overlap != how_.overlapped_text.end() && overlap->bottom < piece.box.top) ++overlap;
    };
    // Whether a box of overlapped text ended above this piece and has its left or right side near
    // that of the block: less than 900 pixels away at a resolution of 300.
    const auto ends_overlap = [&](const ColumnPiece& piece) {
      if (!heeds_overlaps || overlap == how_.overlapped_text.end() || overlap->bottom >= piece.box.top) return false;
      return std::min(std::abs(left - overlap->left), std::abs(right - overlap->right)) < 3 * how_.resolution;
    };
    pass_overlaps(pieces.front());

    std::size_t start = 0;
    int bottom = pieces.front().box.bottom;
    for (std::size_t i = 1; i < pieces.size(); ++i) {
      bottom = std::max<int>(bottom, pieces[i - 1].box.bottom);
      const ColumnPiece& piece = pieces[i];
      const bool same_size = approximately_equal_int(pieces[i - 1].line_height, piece.line_height, 3.0);
      if (piece.box.top <= bottom + 3 * gap && same_size && !ends_overlap(piece)) continue;
      // Has to follow the test above, which needs the box that has just ended. Without this step
      // the same box would cut again at the next piece.
      pass_overlaps(piece);
      cut_at_gutters(pieces.subspan(start, i - start), Uncut::is_column);
      start = i;
    }
    if (start == 0 && uncut == Uncut::is_column) {
      columns_.push_back(column_of(pieces, figures));
    } else {
      cut_at_gutters(pieces.subspan(start), Uncut::is_column);
    }
  }

  /// Cuts where the rows leave a gap wider than that; false when none do.
  bool cut_at_wide_gaps(Pieces pieces, int gap) {
    std::size_t start = 0;
    int bottom = pieces.front().box.bottom;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      const I2BOX box = pieces[i].box;
      if (box.top > bottom + gap) {
        cut_at_gutters(pieces.subspan(start, i - start), Uncut::goes_on);
        start = i;
      }
      bottom = std::max<int>(bottom, box.bottom);
    }
    if (start > 0) cut_at_gutters(pieces.subspan(start), Uncut::goes_on);
    // When false, nothing was sorted anew, and the caller goes on with the pieces still ordered by
    // their tops.
    return start > 0;
  }

  const ColumnCut& how_;
  Columns& columns_;
};

}  // namespace

void cut_column_pieces(Pieces pieces, const ColumnCut& how, Columns& columns) {
  sort_by_top(pieces);
  ColumnCutter(how, columns).cut_at_gutters(pieces, Uncut::goes_on);
}

}  // namespace tevk
