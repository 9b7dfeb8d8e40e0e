// Cuts a band of rows along its length into the stretches that are free of text.
#include "engine/decomp/gaps/gap_bands.h"

#include <climits>
#include <cmath>
#include <cstdlib>

#include "engine/decomp/gaps/gap_measures.h"
#include "engine/decomp/gaps/gap_search.h"

namespace tevk {
namespace {

// Measured against the rows of the band times the columns of a block, white ones included, so
// white behind a block makes it lighter.
constexpr double kBlockWeight = 0.3;

/// Columns next to a free stretch, up to the next ones with ink.
struct Block {
  int64_t columns = 0;
  int64_t weight = 0;  // squares of their ink, summed
};

// The recursion narrows the span while ink_ stays a fixed table of sums. Counts are read from it
// for the band at hand, so a grown band needs no recount.
class BandCutter {
 public:
  BandCutter(const GapSearch& search, int min_length, DLIST<CLUMP>& gaps)
      : search_(search), ink_(search.field.ink_sums), min_length_(min_length), gaps_(gaps) {}

  void cut(GapBand band, CellSpan columns) {
    const int ink = ink_.count(band, columns), cells = (columns.end - columns.first) * band.height();
    if (ink < kInkShare * cells * search_.level) {
      add_gap(grow_band(search_, band, columns, ink), columns);
      return;
    }
    CellSpan free = longest_free_stretch(band, columns);
    if (free.first == free.end) return;
    // With a budget of 0 only rows without ink over these columns are added, so the stretch stays
    // free.
    band = grow_band(search_, band, free, 0);
    free = extend_over_light_text(band, free, columns);

    // Each rest is shorter than the span, because the free stretch holds at least one column, and
    // so the recursion ends.
    if (free.first - columns.first > min_length_) cut(band, {columns.first, free.first});
    if (columns.end - free.end > min_length_) cut(band, {free.end, columns.end});
    add_gap(band, free);
  }

 private:
  int64_t ink_of(GapBand band, int column) const { return ink_.count(band, {column, column + 1}); }

  CellSpan longest_free_stretch(GapBand band, CellSpan columns) const {
    CellSpan longest{columns.first, columns.first};
    for (int x = columns.first; x < columns.end; ++x) {
      const int first = x;
      while (x < columns.end && ink_of(band, x) == 0) ++x;
      if (x - first > longest.end - longest.first) longest = {first, x};
    }
    return longest;
  }

  /// The block that begins at a column and goes on towards `end`, to either side.
  Block block_from(GapBand band, int from, int end) const {
    const int step = from < end ? 1 : -1;
    Block block;
    int x = from;
    // Stops at the first free column; the loop below then crosses the white up to the next ink.
    // With `from` equal to `end` the block stays empty, which is how a side at the border of the
    // span shows.
    for (int64_t ink; x != end && (ink = ink_of(band, x)) != 0; x += step) block.weight += ink * ink;
    while (x != end && ink_of(band, x) == 0) x += step;
    block.columns = std::abs(x - from);
    return block;
  }

  CellSpan extend_over_light_text(GapBand band, CellSpan free, CellSpan columns) const {
    int64_t taken = 0;
    // Both tests have to hold: the block is sparse in itself, and the widened stretch can bear the
    // weight taken so far. An empty block fails the first, since 0 > 0 is false, so the loop ends
    // when both sides are used up.
    auto is_light = [&](const Block& block) {
      return band.height() * kBlockWeight * block.columns > block.weight &&
             kInkShare * (block.columns + free.end - free.first) > taken + block.weight;
    };
    while (true) {
      const Block left = block_from(band, free.first - 1, columns.first - 1);
      const Block right = block_from(band, free.end, columns.end);
      const int64_t left_share = left.weight * right.columns, right_share = right.weight * left.columns;
      // The side with less ink per column goes first; if it is too heavy, the denser one is not
      // tried.
      if (right_share >= left_share && is_light(left)) {
        taken += left.weight;
        free.first -= left.columns;
      } else if (right_share <= left_share && is_light(right)) {
        taken += right.weight;
        free.end += right.columns;
      } else {
        return free;
      }
    }
  }

  void add_gap(GapBand band, CellSpan columns) {
    if (columns.end - columns.first < min_length_) return;
    auto gap = std::make_unique<CLUMP>();
    // Rows 4 to 6 put the centre line at 5.5, the middle of the band.
    gap->end_a.y = gap->end_b.y = (band.first + band.last + 1) * 0.5f;
    set_gap_ends(*gap, columns.first, columns.end);
    gap->sized_length = gap->length;
    gap->thickness = band.height();
    gap->kind = search_.field.kind;
    gap->level = search_.level;
    gap->text_size = -1;
    gap->ink = -1;
    measure_gap(search_.field, search_.box, *gap);
    if (score_gap(search_.field, search_.box, *gap) != 0) gaps_.append_at_end(gap.release());
  }

  const GapSearch& search_;
  const InkSums& ink_;
  int min_length_;
  DLIST<CLUMP>& gaps_;
};

}  // namespace

// Fills a summed-area table with an extra row and column of zeros, so that the total of a
// rectangle follows from four corners without a test at the border. Cell rows 1 0 and 1 1 give 0 1
// 1 and 0 2 3 below the zero row. The sums are a snapshot: after a change to the ink map they have
// to be added up again.
void InkSums::add_up(const CellMap& ink, const I2BOX& box) {
  left_ = box.left;
  top_ = box.top;
  stride_ = box.width() + 1;
  sums_.assign(static_cast<std::size_t>(stride_) * (box.height() + 1), 0);
  for (int y = 0; y < box.height(); ++y) {
    const uint8_t* cells = ink.row(box.top + y) + box.left;
    const int* above = &sums_[static_cast<std::size_t>(y) * stride_];
    int* sums = &sums_[static_cast<std::size_t>(y + 1) * stride_];
    for (int x = 0, sum = 0; x < box.width(); ++x) sums[x + 1] = above[x + 1] + (sum += cells[x]);
  }
}

GapBand grow_band(const GapSearch& search, GapBand band, CellSpan columns, int budget) {
  const double row_limit = search.level * kInkShare * (columns.end - columns.first);
  auto ink_of = [&](int row) { return search.field.ink_sums.count({row, row}, columns); };
  for (bool grows = true; grows;) {
    const int above = band.first - 1 > search.box.top ? ink_of(band.first - 1) : INT_MAX;
    const int below = band.last + 2 < search.box.bottom ? ink_of(band.last + 1) : INT_MAX;
    // The cleaner neighbour goes first, and on a tie the lower one. With a budget of 5 and 3 in
    // either row, both under row_limit, the lower row is taken and the 2 left are too little for
    // the upper.
    auto take = [&](int ink, int other) {
      if (ink == INT_MAX || ink > other || ink > budget || ink >= row_limit) return false;
      budget -= ink;
      return true;
    };
    grows = false;
    if (take(below, above)) ++band.last, grows = true;
    if (take(above, below)) --band.first, grows = true;
  }
  return band;
}

GapBand white_band(const GapField& field, const CLUMP& gap) {
  const float centre = gap_centre(gap);
  // The rows that the centre line touches: 5.5 gives row 5 alone, while 6.0 runs between two rows
  // and gives 5 and 6.
  const GapBand middle{static_cast<int>(std::ceil(centre)) - 1, static_cast<int>(centre)};
  const CellSpan columns{static_cast<int>(gap.end_a.x), static_cast<int>(gap.end_b.x)};
  // The gap's own ink is the budget, so it has to be measured before: at -1 not even a white row
  // would be added.
  return grow_band({field, field.box, gap.level}, middle, columns, gap.ink);
}

void cut_band(const GapSearch& search, GapBand band, CellSpan columns, int min_length, DLIST<CLUMP>& gaps) {
  BandCutter(search, min_length, gaps).cut(band, columns);
}

}  // namespace tevk
