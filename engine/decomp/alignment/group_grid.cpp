/*
 * Sorts character groups into square cells by their centres and answers what surrounds a place.
 * Filing rebuilds one array of slots ordered by cell, with an index of where each cell begins, so
 * neighbouring cells in a row are read as one run. The width map and the cell means are worked out
 * from the filed groups on request and don't follow later changes, so they have to be built before
 * a profile or a mean is read. Filed groups belong to the grid until they are taken out, which
 * empties their slot without moving the others.
 */
#include "engine/decomp/alignment/group_grid.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <numeric>

#include "engine/decomp/limits.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/page_options.h"
#include "host/base/lanes.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

// No mean can take this value, as build_cell_means() stops at -127.
constexpr int8_t kEmptyCell = -128;
constexpr int kMostWidth = 255;             // of all groups in one cell column together
constexpr int kSpreadShare = 4;             // of what a low group lacks to the spread base
constexpr float kLetterCompactness = 1.5f;  // anything plainer says nothing about the direction of text

/// Lengths are given for 300 dpi.
ClumpLimits limits_at(int dpi, bool small_region) {
  // Adding 150 rounds to the nearest pixel: 16 at 200 dpi gives 3350 / 300 = 11.
  const auto scaled = [dpi](int length) { return (length * dpi + 150) / 300; };
  return {.tall_height = scaled(16),
          .map_max_height = scaled(40),
          .max_band_span = scaled(50),
          .spread_base = scaled(16),
          .min_gap_rows = std::max(scaled(7), 1),
          .min_line_ink = scaled(small_region ? 5 : 16),
          .min_band_distance = scaled(45)};
}

bool looks_like_character(const CHAR_GROUP& clump, uint32_t options) {
  const POLY_STEP* outline = clump.outlines.front();
  if (!outline || outline->step_count < kLargeOutlineSteps) return false;
  return (options & page_option::rotated_text) == 0 || group_compactness(clump) > kLetterCompactness;
}

/// Four of sixteen bytes. A conversion of vectors would take them apart one by one.
template <int kFirst>
WideLanes widened(ByteLanes bytes) {
  constexpr int kZero = kByteLaneCount;
  // Three zero bytes behind each byte make it a 32-bit number of the same value on a little-endian
  // machine.
  return std::bit_cast<WideLanes>(
      __builtin_shufflevector(bytes, ByteLanes{}, kFirst, kZero, kZero, kZero, kFirst + 1, kZero, kZero, kZero,  //
                              kFirst + 2, kZero, kZero, kZero, kFirst + 3, kZero, kZero, kZero));
}

/// Whether the group's outline still stands for itself. It doesn't when it went into a rule line.
bool stands_as_clump(const CHAR_GROUP& clump) {
  const POLY_STEP* outline = clump.outlines.front();
  return outline && outline->test_flag(NodeFlag::clump);
}

}  // namespace

// The extra column and row keep both counts at 1 or more even for an empty box. first_slots_ has
// one entry more than there are cells, so the end of the last cell is read like that of any other.
CLUMP_BUCKETS::CLUMP_BUCKETS(const I2BOX& box, int dpi, bool small_region)
    : box_(box),
      last_x_(std::max(box.width() - 1, 0)),
      last_y_(std::max(box.height() - 1, 0)),
      dpi_(dpi),
      limits_(limits_at(dpi, small_region)),
      columns_(std::max(box.width(), 0) / kBucketSize + 1),
      rows_(std::max(box.height(), 0) / kBucketSize + 1),
      first_slots_(static_cast<std::size_t>(columns_) * rows_ + 1),
      cell_means_(static_cast<std::size_t>(columns_) * rows_, kEmptyCell) {}

CLUMP_BUCKETS::~CLUMP_BUCKETS() {
  for (CHAR_GROUP* clump : clumps()) group_free(clump);
}

// A counting sort: cells with 2, 0 and 3 groups get the starts 0, 2, 2 and the end 5. Groups
// already filed are put in first and so stay ahead within their cell, and emptied slots vanish.
// Slot numbers and references to slots from before the call no longer hold.
void CLUMP_BUCKETS::file(std::span<CHAR_GROUP* const> added) {
  std::vector<CHAR_GROUP*> all;
  all.reserve(slots_.size() + added.size());
  std::ranges::copy(clumps(), std::back_inserter(all));
  all.insert(all.end(), added.begin(), added.end());

  const auto cell_of = [this](const CHAR_GROUP& clump) {
    const I2COORD centre = clump.box.centre();
    return cell(column_of(centre.x), row_of(centre.y));
  };
  std::ranges::fill(first_slots_, 0);
  for (const CHAR_GROUP* clump : all) ++first_slots_[cell_of(*clump) + 1];
  std::partial_sum(first_slots_.begin(), first_slots_.end(), first_slots_.begin());
  // The starts must survive the filling, so it is a copy that moves on as each cell takes its
  // groups.
  std::vector<int> free_slots(first_slots_);
  slots_.resize(all.size());
  for (CHAR_GROUP* clump : all) slots_[free_slots[cell_of(*clump)]++] = {clump, clump->box};
}

void CLUMP_BUCKETS::fill(DLIST<CHAR_GROUP>& clumps, uint32_t options) {
  std::vector<CHAR_GROUP*> taken;
  const auto is_wanted = [options](const CHAR_GROUP& clump) { return looks_like_character(clump, options); };
  take_matching(clumps, is_wanted, [&taken](CHAR_GROUP* clump) {
    clump->band_mark = kBandUnknown;
    taken.push_back(clump);
  });
  file(taken);
}

void CLUMP_BUCKETS::refill(DLIST<CHAR_GROUP>& clumps) {
  std::vector<CHAR_GROUP*> taken;
  taken.reserve(clumps.size());
  while (CHAR_GROUP* clump = clumps.pop_front()) {
    clump->band_mark = kBandUnknown;
    // The mean comes from the table as last built, so the groups filed here don't sway each
    // other's score.
    clump->align_score = clump->nbr_score = static_cast<int16_t>(mean_around(clump->box.centre()));
    taken.push_back(clump);
  }
  file(taken);
}

bool CLUMP_BUCKETS::drain_vertical(DLIST<CHAR_GROUP>& to) {
  bool has_vertical = false;
  // Answering true for every group empties all slots, so the destructor won't free again what was
  // passed on or freed here.
  take_all([&](CHAR_GROUP& clump) {
    if (stands_as_clump(clump)) {
      has_vertical |= clump.flags.has(GroupFlag::vertical_text);
      to.append_at_end(&clump);
    } else {
      group_free(&clump);
    }
    return true;
  });
  return has_vertical;
}

void CLUMP_BUCKETS::drain(DLIST<CHAR_GROUP>& to) {
  // This has to come first: once drained, the slots no longer lead to the groups.
  for (CHAR_GROUP* clump : clumps()) clump->rows.top = clump->rows.second = kUnsetRow;
  drain_vertical(to);
}

// The width that counts is at most the height, so a long word doesn't look far along its line:
// with x_factor 2, a box 200 wide and 40 high reaches out 80 pixels, if kMinWindow is no more than
// 40. The cells go one such width and half a height further, since a group filed by its centre may
// jut in from outside. A window far off the grid gets its first cell behind its last, which
// visitors take as empty.
ClumpWindow CLUMP_BUCKETS::window(const I2BOX& box, double x_factor, double y_factor) const {
  const int height = std::max(box.height(), kMinWindow);
  const int width = std::clamp(box.width(), kMinWindow, height);
  const int left = static_cast<int>(box.left - width * x_factor);
  const int right = static_cast<int>(box.right + width * x_factor);
  const int top = static_cast<int>(box.top - height * y_factor);
  const int bottom = static_cast<int>(box.bottom + height * y_factor);
  return {.pixels = {clamp_coordinate(left), clamp_coordinate(top), clamp_coordinate(right), clamp_coordinate(bottom)},
          .cells = {.left = std::max((left - box_.left - width) / kBucketSize, 0),
                    .top = std::max((top - box_.top - height / 2) / kBucketSize, 0),
                    .right = std::min((right - box_.left + width) / kBucketSize, columns_ - 1),
                    .bottom = std::min((bottom - box_.top + height / 2) / kBucketSize, rows_ - 1)},
          .ref_size = height};
}

void CLUMP_BUCKETS::build_width_map() {
  const int height = rows_ * kBucketSize;
  widths_.assign(columns_ * width_stride(), 0);
  for (const auto& [clump, box] : filed_clumps()) {
    if (box.height() >= limits_.map_max_height) continue;
    // Low groups reach out and high ones draw in: at 300 dpi a height of 4 gives (16 - 4) / 4 = 3
    // more rows at both ends, while 36 gives -5 and leaves out five rows at each.
    int spread = (limits_.spread_base - box.height()) / kSpreadShare;
    if (spread > 0 && limits_.is_broad(box)) spread = 0;
    const int first_row = std::max(box.top - box_.top - spread, 0);
    const int end_row = std::min(box.bottom - box_.top + spread, height);
    const int first_column = std::max((box.left - box_.left) / kBucketSize, 0);
    const int last_column = std::min((box.right - box_.left) / kBucketSize, columns_ - 1);
    const auto width = static_cast<uint8_t>(std::min(box.width(), kMostWidth));
    // Limiting the old sum first keeps the byte from wrapping round: with 250 there and 20 to add,
    // min(250, 235) + 20 = 255.
    const ByteLanes least_full = ByteLanes{} + static_cast<uint8_t>(kMostWidth - width);
    // Each cell column that the box touches gets its full width, not just the part inside.
    for (int column = first_column; column <= last_column; ++column) {
      uint8_t* widths = &widths_[column * width_stride()];
      int row = first_row;
      for (; row + kByteLaneCount <= end_row; row += kByteLaneCount) {
        const ByteLanes sums = least_of(load_lanes(widths + row), least_full) + width;
        std::memcpy(widths + row, &sums, sizeof sums);
      }
      for (; row < end_row; ++row) widths[row] = std::min<uint8_t>(widths[row], kMostWidth - width) + width;
    }
  }
}

RowProfile CLUMP_BUCKETS::row_profile(const ClumpWindow& window) const {
  const CellBlock& cells = window.cells;
  const int first_row = cells.top * kBucketSize;
  const int end_row = std::min((cells.bottom + 1) * kBucketSize, box_.height());
  // The last row of cells may begin right at the end of the box: a height of 32 makes three rows,
  // and the third has no pixels.
  if (first_row >= end_row) return {};
  std::vector<int32_t> widths((cells.bottom + 1) * kBucketSize - first_row);
  static_assert(kBucketSize == kByteLaneCount);
  for (std::size_t row = 0; row < widths.size(); row += kBucketSize) {
    // A byte holds up to 255 for one column, so sums over several columns need wider numbers.
    std::array<WideLanes, 4> sums{};
    for (int column = cells.left; column <= cells.right; ++column) {
      const ByteLanes of_column = load_lanes(&widths_[column * width_stride() + first_row + row]);
      sums[0] += widened<0>(of_column);
      sums[1] += widened<4>(of_column);
      sums[2] += widened<8>(of_column);
      sums[3] += widened<12>(of_column);
    }
    std::memcpy(&widths[row], &sums, sizeof sums);
  }
  return {.top = box_.top + first_row, .row_count = end_row - first_row, .widths = std::move(widths)};
}

void CLUMP_BUCKETS::build_cell_means() {
  for (std::size_t i = 0; i < cell_means_.size(); ++i) {
    int sum = 0, count = 0;
    for (int slot = first_slots_[i]; slot < first_slots_[i + 1]; ++slot) {
      if (!slots_[slot].clump) continue;
      sum += slots_[slot].clump->align_score;
      ++count;
    }
    // The division drops the fraction towards zero: -3 over two groups gives -1.
    cell_means_[i] = count == 0 ? kEmptyCell : static_cast<int8_t>(std::clamp(sum / count, -127, 127));
  }
}

// Each occupied cell weighs the same, however many groups it holds: means of 6 and -1 with the
// other cells empty give 5 / 2 = 2.
int CLUMP_BUCKETS::mean_around(I2COORD point) const {
  const int column = column_of(point.x), row = row_of(point.y);
  int sum = 0, count = 0;
  for (int y = std::max(row - 1, 0); y <= std::min(row + 1, rows_ - 1); ++y) {
    for (int x = std::max(column - 1, 0); x <= std::min(column + 1, columns_ - 1); ++x) {
      if (cell_means_[cell(x, y)] == kEmptyCell) continue;
      sum += cell_means_[cell(x, y)];
      ++count;
    }
  }
  return count == 0 ? 0 : sum / count;
}

}  // namespace tevk
