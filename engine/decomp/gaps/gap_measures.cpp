// What a gap is worth beside the text that it separates.
#include "engine/decomp/gaps/gap_measures.h"

#include "engine/decomp/gaps/gap_bands.h"
#include "engine/decomp/gaps/gap_search.h"
#include "engine/decomp/maps/cell_words.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kRowGapWidth = 1.75;     // text sizes
constexpr double kColumnGapWidth = 0.66;  // text sizes, for a gap that passes many lines
constexpr double kFewLines = 6.5;         // the fewer lines there are, the wider the gap must be
constexpr double kLeastLineCount = 0.1;
constexpr double kSizeStepWeight = 2.0;
constexpr double kSideShare = 0.1;  // of a gap's length: so many text cells tell the size of a side
constexpr double kSizeTolerance = 1.2;

/// The text on one side of a gap, as far away as the gap is wide.
struct Side {
  int cells = 0;  // with a size
  double size = kDefaultTextSize;
  int rows = 0;
};

Side measure_side(const GapField& field, GapBand rows, CellSpan columns) {
  Side side;
  side.rows = std::max(0, rows.height());
  int sum = 0;
  for (int x = columns.first; x < columns.end; x += kWordCells) {
    const int count = std::min(kWordCells, columns.end - x);
    const CellWords ink(field.ink, x, count), sizes(field.sizes, x, count);
    for (int y = rows.first; y <= rows.last; ++y) {
      const uint64_t text = ink.at(y);
      if (text == 0) continue;
      const uint64_t found = sizes.at(y) & text * 0xFF;
      sum += sum_of_cells(found);
      side.cells += sum_of_cells(cells_with(found, 0xFF));
    }
  }
  if (side.cells > 0) side.size = static_cast<double>(sum) / side.cells;
  return side;
}

void take_size(CLUMP& gap, double size, double step) {
  gap.text_size = static_cast<float>(size);
  gap.size_step = static_cast<float>(step);
}

void take_text_size(CLUMP& gap, const Side& above, const Side& below, double need) {
  if (above.cells >= need && below.cells >= need) {
    const auto [small, large] = std::minmax(above.size, below.size);
    if (!approximately_equal_double(gap.text_size, small, kSizeTolerance)) gap.sized_length = gap.length;
    take_size(gap, small, large - small);
  } else if (gap.text_size < 0) {
    const bool from_above = above.cells >= need || (below.cells < need && above.cells >= below.cells);
    take_size(gap, from_above ? above.size : below.size, 0);
    gap.sized_length = gap.length;
  }
}

/// By its thickness a gap that was measured before may reach into the text on one side. Between columns, where ragged
/// lines make that common, the white itself is taken then.
GapBand band_to_measure(const GapField& field, const I2BOX& box, const CLUMP& gap) {
  if (field.kind == ClumpKind::column && gap.ink >= 0) return white_band(field, gap);
  return {std::max<int>(static_cast<int>(gap_top(gap) + 0.5f), box.top),
          std::min(static_cast<int>(gap_bottom(gap) - 0.5f), box.bottom - 1)};
}

}  // namespace

double least_gap_width(ClumpKind kind, double text_size, double line_count) {
  const double cells = text_size / 2;
  if (kind == ClumpKind::row) return kRowGapWidth * cells;
  return (kFewLines + line_count) / line_count * (kColumnGapWidth * cells);
}

void measure_gap(const GapField& field, const I2BOX& box, CLUMP& gap) {
  const CellSpan columns{static_cast<int>(gap.end_a.x), static_cast<int>(gap.end_b.x)};
  GapBand band = band_to_measure(field, box, gap);
  gap.ink = field.ink_sums.count(band, columns);
  band = grow_band({field, box, gap.level}, band, columns, gap.ink);

  const int reach = static_cast<int>(gap.thickness), length = columns.end - columns.first;
  const Side above = measure_side(field, {std::max<int>(band.first - reach, box.top), band.first - 1}, columns);
  const Side below = measure_side(field, {band.last + 1, std::min(band.last + reach, box.bottom - 1)}, columns);
  take_text_size(gap, above, below, kSideShare * length);

  gap.density = 1;
  for (const Side& side : {above, below}) {
    if (gap.ink == 0 || side.cells == 0) continue;
    if (!approximately_equal_double(gap.text_size, side.size, kSizeTolerance)) continue;
    gap.density = static_cast<float>(side.cells) / static_cast<float>(length * side.rows);
    break;
  }
  const float centre = gap_centre(gap);
  gap.thickness = 2 * std::max(centre - band.first, band.last + 1 - centre);
}

int score_gap(const GapField& field, const I2BOX& box, const CLUMP& gap) {
  if (box.top >= gap_top(gap) || gap_bottom(gap) >= box.bottom) return 0;
  const double length = gap.length, width = gap.thickness, text_size = gap.text_size;
  if (gap.ink >= length * kInkShare * width * gap.level * gap.density) return 0;

  if (field.kind == ClumpKind::row) {
    const double room = (gap.size_step * kSizeStepWeight / 2 + width) * gap.level;
    return least_gap_width(field.kind, text_size, 0) > room ? 0 : static_cast<int>(room / (text_size / 2));
  }
  const double line_count = std::max(kLeastLineCount, (gap.sized_length / text_size - 1) * gap.level);
  const double need = least_gap_width(field.kind, text_size, line_count);
  if (static_cast<int>(need) > width) return 0;
  return std::max(1, static_cast<int>(std::max(1, static_cast<int>(length / text_size)) * width / need));
}

}  // namespace tevk
