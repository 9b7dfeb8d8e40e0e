// Cuts a band of rows along its length into the stretches that are free of text.
#include <climits>
#include <numeric>
#include <vector>

#include "engine/decomp/gap_search.h"

namespace tevk {
namespace {

// A block is light only while its weight stays under this share of its area: with 4 rows and 10
// columns the limit is 12, so three columns of ink 2, which weigh 12, are already too heavy.
constexpr double kBlockWeight = 0.3;

/// Columns next to a free stretch, up to the next ones with ink.
struct Block {
  int64_t columns = 0;
  // Squaring makes piled-up ink count more than spread ink: two columns of 1 weigh 2, one column
  // of 2 weighs 4.
  int64_t weight = 0;  // squares of their ink, summed
};

// Works by recursion over ever shorter spans. All levels share the one buffer ink_, so a level has
// to be done with its counts before it calls cut again.
class BandCutter {
 public:
  BandCutter(const GapSearch& search, int min_length, DLIST<CLUMP>& gaps)
      : search_(search), min_length_(min_length), gaps_(gaps), ink_(search.box.width()) {}

  void cut(GapBand band, CellSpan columns) {
    const int ink = count_ink(search_.field, band, columns);
    const int cells = (columns.end - columns.first) * band.height();
    // A nearly empty span becomes one gap as a whole, and the ink already in it is the budget for
    // further rows. A span of no columns fails the test, as 0 < 0 is false, and ends at the check
    // for a free stretch.
    if (ink < kInkShare * cells * search_.level) {
      add_gap(grow_band(search_, band, columns, ink), columns);
      return;
    }
    count_columns(band, columns);
    CellSpan free = longest_free_stretch(columns);
    if (free.first == free.end) return;
    band = grow_band(search_, band, free, 0);
    // The band may have grown, so the counts are taken anew before extend_over_light_text reads
    // them.
    count_columns(band, columns);
    free = extend_over_light_text(band, free, columns);

    // The rests go first, so their gaps are appended before this one and the list is not in order
    // from left to right.
    if (free.first - columns.first > min_length_) cut(band, {columns.first, free.first});
    if (columns.end - free.end > min_length_) cut(band, {free.end, columns.end});
    add_gap(band, free);
  }

 private:
  int& ink_of(int column) { return ink_[column - search_.box.left]; }

  void count_columns(GapBand band, CellSpan columns) {
    for (int x = columns.first; x < columns.end; ++x) ink_of(x) = 0;
    for (int y = band.first; y <= band.last; ++y) {
      const uint8_t* ink = search_.field.ink.row(y);
      for (int x = columns.first; x < columns.end; ++x) ink_of(x) += ink[x];
    }
  }

  CellSpan longest_free_stretch(CellSpan columns) {
    CellSpan longest{columns.first, columns.first};
    for (int x = columns.first; x < columns.end; ++x) {
      const int first = x;
      while (x < columns.end && ink_of(x) == 0) ++x;
      // The strict comparison keeps the leftmost of equal stretches.
      if (x - first > longest.end - longest.first) longest = {first, x};
    }
    return longest;
  }

  /// The block between `from` and `end`, whichever of them is the greater; `from` belongs to it.
  Block block_from(int from, int end) {
    const int step = from < end ? 1 : -1;
    Block block;
    int x = from;
    for (; x != end && ink_of(x) != 0; x += step) block.weight += int64_t{ink_of(x)} * ink_of(x);
    while (x != end && ink_of(x) == 0) x += step;
    // White columns behind the ink count too: inks of 2, 1, 0, 0, 3 give 4 columns and a weight of
    // 5.
    block.columns = std::abs(x - from);
    return block;
  }

  CellSpan extend_over_light_text(GapBand band, CellSpan free, CellSpan columns) {
    int64_t taken = 0;
    auto is_light = [&](const Block& block) {
      return band.height() * kBlockWeight * block.columns > block.weight &&
             kInkShare * (block.columns + free.end - free.first) > taken + block.weight;
    };
    while (true) {
      const Block left = free.first > columns.first ? block_from(free.first - 1, columns.first - 1) : Block{};
      const Block right = free.end < columns.end ? block_from(free.end, columns.end) : Block{};
      // Compares ink per column without dividing: 4 over 10 columns on the left and 6 over 5 on
      // the right give 20 and 60, so the left goes first. A side that is used up makes both
      // products 0, which lets the other be tried.
      const int64_t left_share = left.weight * right.columns, right_share = right.weight * left.columns;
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
    gap->end_a.y = gap->end_b.y = (band.first + band.last + 1) * 0.5f;
    set_gap_ends(*gap, columns.first, columns.end);
    gap->sized_length = gap->length;
    gap->thickness = band.height();
    gap->kind = search_.field.kind;
    gap->level = search_.level;
    gap->text_size = -1;
    gap->ink = -1;
    measure_gap(search_.field, search_.box, *gap);
    // A rejected gap is freed by its unique_ptr; release hands over only what the list takes.
    if (score_gap(search_.field, search_.box, *gap) != 0) gaps_.append_at_end(gap.release());
  }

  const GapSearch& search_;
  int min_length_;
  DLIST<CLUMP>& gaps_;
  std::vector<int> ink_;  // of each column of the box
};

}  // namespace

int count_ink(const GapField& field, GapBand band, CellSpan columns) {
  int count = 0;
  for (int y = band.first; y <= band.last; ++y) {
    const uint8_t* ink = field.ink.row(y);
    count = std::accumulate(ink + columns.first, ink + columns.end, count);
  }
  return count;
}

GapBand grow_band(const GapSearch& search, GapBand band, CellSpan columns, int budget) {
  const double row_limit = search.level * kInkShare * (columns.end - columns.first);
  auto ink_of = [&](int row) { return count_ink(search.field, {row, row}, columns); };
  for (bool grows = true; grows;) {
    // Growth leaves out the outermost rows of the box: with rows 0 to 9 it stops at 1 and 8.
    // INT_MAX stands for a row that may not be taken.
    const int above = band.first - 1 > search.box.top ? ink_of(band.first - 1) : INT_MAX;
    const int below = band.last + 2 < search.box.bottom ? ink_of(band.last + 1) : INT_MAX;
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

// The columns have to lie within search.box, whose width sizes the ink buffer.
void cut_band(const GapSearch& search, GapBand band, CellSpan columns, int min_length, DLIST<CLUMP>& gaps) {
  BandCutter(search, min_length, gaps).cut(band, columns);
}

}  // namespace tevk
