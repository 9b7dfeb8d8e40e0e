#include "host/image/ink/printed_dots.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <type_traits>
#include <vector>

#include "host/base/lanes.h"
#include "host/image/cell_values.h"

namespace tevk {
namespace {

constexpr int kBlock = kDotBlock;
constexpr int kRowStep = 2;
constexpr int kPixelsLookedAt = kBlock * kBlock / kRowStep;
/// A dot or a hole differs by more levels from what lies around it.
constexpr int kContrast = 40;

/// Dots at some distance of each other, in pixels. They cover at least so many thousandths of the ground, and are
/// smoothed away by means of two lengths; these add up to even numbers, or the image would shift.
struct Screen {
  int distance;
  int least_share;
  int size;
};
constexpr std::array screens = {Screen{2, 40, 1}, Screen{3, 30, 1}, Screen{4, 35, 2}, Screen{6, 80, 3}};
struct Means {
  int first, second;
};
constexpr std::array<Means, 4> means_of_size = {Means{2, 2}, Means{3, 3}, Means{4, 4}, Means{10, 2}};
constexpr int kDithered = 0;  // as a size

/// Bold figures close to each other have as many dots and holes as the faintest ground. Where there are true dots, some
/// of the blocks around have so many times the least share.
constexpr int kClear = 2;
constexpr int kClearReach = 8;  // blocks

/// Dots also stand out over a multiple of the distance that does: a longer one has to show so many times as many.
constexpr double kClearlyMore = 1.5;

/// So many layers of blocks around dots pass for dots because of their neighbours. Letters there are sharp, and stay so
/// where holes cover fewer thousandths of the ground. So do those between the dotted rows of a table.
constexpr int kLayersBeside = 2;
constexpr int kLeastHoles = 25, kLeastHolesBetween = 6;
/// Smoothed dots still wave by less than this share of what they did; letters among them keep more.
constexpr double kRipple = 0.3;

/// Print that was made of single dots by a program has more holes for each hundred of its edges.
constexpr int kDitheredHoles = 6;

static_assert(kBlock == kByteLaneCount);

/// The mask of pixels that are clearly lighter than others.
ByteLanes is_above(ByteLanes pixels, ByteLanes others) {
  constexpr uint8_t kLightest = 255 - kContrast;
  return static_cast<ByteLanes>(pixels > least_of(others, ByteLanes{} + kLightest) + kContrast);
}

/// Pixels that are darker than all four around them at some distance, and those that are lighter.
struct Marks {
  int dots = 0, holes = 0;
};
Marks count_marks(const CImage& grey, int left, int top, int distance) {
  const std::ptrdiff_t line = grey.bytes_per_line();
  const uint8_t* row = grey.row(top) + left;
  ByteLanes dots{}, holes{};
#pragma GCC unroll 1  // else the vectors of all rows are kept, and don't fit into registers
  for (int y = 0; y < kBlock; y += kRowStep, row += kRowStep * line) {
    const ByteLanes own = load_lanes(row), before = load_lanes(row - distance), behind = load_lanes(row + distance);
    const ByteLanes above = load_lanes(row - distance * line), below = load_lanes(row + distance * line);
    dots -= is_above(least_of(least_of(before, behind), least_of(above, below)), own);
    holes -= is_above(own, most_of(most_of(before, behind), most_of(above, below)));
  }
  return {sum_of(dots), sum_of(holes)};
}

class DotMap {
 public:
  explicit DotMap(const CImage& grey)
      : grey_(grey),
        columns_(grey.x_size() / kBlock),
        rows_(grey.y_size() / kBlock),
        printed_(printed_blocks()),
        screens_(columns_, rows_) {
    std::vector<int> strongest(screens_.values.size());
    CellValues clear(columns_, rows_);
    for (std::size_t screen = 0; screen < screens.size(); ++screen) {
      marks_[screen] = count(screens[screen].distance);
      const std::vector<int> strengths = shares(marks_[screen]);
      for (int i = 0; i < std::ssize(strongest); ++i) {
        const int strength = strengths[i];
        if (strength < screens[screen].least_share || strength <= kClearlyMore * strongest[i]) continue;
        strongest[i] = strength;
        screens_.values[i] = static_cast<uint8_t>(screen + 1);
        clear.values[i] = strength >= kClear * screens[screen].least_share;
      }
    }
    clear = greatest_around(clear, kClearReach);
    for (std::size_t i = 0; i < clear.values.size(); ++i) {
      if (!clear.values[i]) screens_.values[i] = 0;
    }
  }

  /// The size of the dots by block, 0 for none; the letters on them included, those beside them not.
  CellValues sizes() const {
    CellValues result = with_letters_on_dots(screens_);
    for (int layer = 0; layer < kLayersBeside; ++layer) {
      const CellValues inner = least_around(result, 1);
      for (int i = 0; i < std::ssize(result.values); ++i) {
        uint8_t& screen = result.values[i];
        const int least = inner.values[i] ? kLeastHolesBetween : kLeastHoles;
        if (screen && !has_holes(marks_[screen - 1], i, least)) screen = 0;
      }
    }
    for (uint8_t& value : result.values) value = value ? static_cast<uint8_t>(screens[value - 1].size) : 0;
    return result;
  }
  /// With a distance of 2 pixels.
  int holes(int block) const { return marks_[0][block].holes; }

 private:
  /// Blocks at the sides of the image have nothing around them and count as plain.
  std::vector<Marks> count(int distance) const {
    std::vector<Marks> marks(screens_.values.size());
    for (const int block : printed_) {
      marks[block] = count_marks(grey_, block % columns_ * kBlock, block / columns_ * kBlock, distance);
    }
    return marks;
  }

  /// Blocks inside the image that have any contrast in them or around them.
  std::vector<int> printed_blocks() const {
    CellValues darkest(columns_, rows_), lightest(columns_, rows_);
    for (int i = 0; i < std::ssize(darkest.values); ++i) {
      ByteLanes least = load_lanes(grey_.row(i / columns_ * kBlock) + i % columns_ * kBlock), most = least;
      for (int y = 1; y < kBlock; ++y) {
        const ByteLanes pixels = load_lanes(grey_.row(i / columns_ * kBlock + y) + i % columns_ * kBlock);
        least = least_of(least, pixels);
        most = most_of(most, pixels);
      }
      darkest.values[i] = least_lane(least);
      lightest.values[i] = static_cast<uint8_t>(~least_lane(~most));
    }
    darkest = least_around(darkest, 1);
    lightest = greatest_around(lightest, 1);
    std::vector<int> blocks;
    for (int row = 1; row + 1 < rows_; ++row) {
      for (int i = row * columns_ + 1; i < (row + 1) * columns_ - 1; ++i) {
        if (lightest.values[i] - darkest.values[i] > kContrast) blocks.push_back(i);
      }
    }
    return blocks;
  }

  /// Strokes are neither dots nor holes, and print has dots but hardly holes: so the rarer of both tells, averaged over
  /// the blocks around. In thousandths of the pixels looked at.
  std::vector<int> shares(const std::vector<Marks>& marks) const {
    std::vector<int> result;
    result.reserve(marks.size());
    std::vector<Marks> sums(columns_ + 2);  // of three rows, with nothing on either side
    for (int y = 0; y < rows_; ++y) {
      const int first = std::max(y - 1, 0), end = std::min(y + 2, rows_);
      std::ranges::fill(sums, Marks{});
      for (int row = first; row < end; ++row) {
        const Marks* const here = &marks[row * columns_];
        for (int x = 0; x < columns_; ++x) sums[x + 1].dots += here[x].dots, sums[x + 1].holes += here[x].holes;
      }
      for (int x = 0; x < columns_; ++x) {
        const int dots = sums[x].dots + sums[x + 1].dots + sums[x + 2].dots;
        const int holes = sums[x].holes + sums[x + 1].holes + sums[x + 2].holes;
        const int blocks = (std::min(x + 2, columns_) - std::max(x - 1, 0)) * (end - first);
        result.push_back(1000 * std::min(dots, holes) / (blocks * kPixelsLookedAt));
      }
    }
    return result;
  }

  /// Dots that reach into a block from one side go on in the blocks above and below, or in those beside it.
  bool has_holes(const std::vector<Marks>& marks, int block, int least) const {
    const auto holes = [&](int step) {
      const int first = std::max(block - step, 0), last = std::min<int>(block + step, std::ssize(marks) - 1);
      return marks[first].holes + marks[block].holes + marks[last].holes;
    };
    return 1000 * std::min(holes(1), holes(columns_)) >= least * 3 * kPixelsLookedAt;
  }

  const CImage& grey_;
  int columns_, rows_;
  std::vector<int> printed_;
  CellValues screens_;  // a place in `screens`, from 1; 0 for none
  std::array<std::vector<Marks>, screens.size()> marks_;
};

/// How many pixels of a block are darker than the lighter one to their left and right.
int count_edges(const CImage& grey, int left, int top) {
  constexpr int kDistance = 2;
  ByteLanes edges{};
  for (int y = top; y < top + kBlock; y += kRowStep) {
    const uint8_t* row = grey.row(y) + left;
    edges -= is_above(most_of(load_lanes(row - kDistance), load_lanes(row + kDistance)), load_lanes(row));
  }
  return sum_of(edges);
}

/// The sums of so many neighbours each.
template <int kNeighbours, class Number, std::size_t kCount>
auto sums_of(const std::array<Number, kCount>& numbers) {
  std::array<Number, kCount - kNeighbours + 1> sums;
  for (std::size_t i = 0; i < sums.size(); ++i) {
    sums[i] = numbers[i];
    for (int next = 1; next < kNeighbours; ++next) sums[i] += numbers[i + next];
  }
  return sums;
}

template <Means kMeans, class Numbers>
auto twice_summed(const Numbers& numbers) {
  return sums_of<kMeans.second>(sums_of<kMeans.first>(numbers));
}

class BlockSmoother {
 public:
  explicit BlockSmoother(CImage& grey) : grey_(grey), source_(grey) {}

  void smooth(int left, int top, int size) {
    static_assert(means_of_size.size() == 4);
    switch (size) {
      case 0:
        return smooth<means_of_size[0]>(left, top);
      case 1:
        return smooth<means_of_size[1]>(left, top);
      case 2:
        return smooth<means_of_size[2]>(left, top);
      default:
        return smooth<means_of_size[3]>(left, top);
    }
  }

 private:
  /// How far apart the darkest and the lightest of some pixels are.
  class Range {
   public:
    void add(ByteLanes levels) { darkest_ = least_of(darkest_, levels), lightest_ = most_of(lightest_, levels); }
    int width() const { return 255 - least_lane(~lightest_) - least_lane(darkest_); }

   private:
    ByteLanes darkest_ = ~ByteLanes{}, lightest_{};
  };

  template <Means kMeans>
  void smooth(int left, int top) {
    constexpr int kReach = (kMeans.first + kMeans.second) / 2 - 1;
    constexpr int kShare = kMeans.first * kMeans.second * kMeans.first * kMeans.second;
    using Sums = std::conditional_t<255 * kShare + kShare / 2 <= UINT16_MAX, HalfRow, WideHalfRow>;
    std::array<Sums, kBlock + 2 * kReach> even, odd;  // pixels of each row
    for (int y = 0; y < std::ssize(even); ++y) {
      std::array<uint8_t, kBlock + 2 * kReach + 1> room;
      const auto sums = row_sums<kMeans>(pixels_around(left - kReach, top - kReach + y, room));
      even[y] = __builtin_convertvector(sums[0], Sums), odd[y] = __builtin_convertvector(sums[1], Sums);
    }
    const auto even_sums = twice_summed<kMeans>(even), odd_sums = twice_summed<kMeans>(odd);
    Range before, after;
    Lanes levels{};  // sums of smoothed pixels
    for (int y = 0; y < kBlock; ++y) {
      const HalfRow low = __builtin_convertvector((even_sums[y] + kShare / 2) / kShare, HalfRow);
      const HalfRow high = __builtin_convertvector((odd_sums[y] + kShare / 2) / kShare, HalfRow);
      const auto smoothed = std::bit_cast<ByteLanes>(low | high << 8);
      std::memcpy(grey_.row(top + y) + left, &smoothed, sizeof smoothed);
      before.add(load_lanes(source_.row(top + y) + left));
      after.add(smoothed);
      levels += pair_sums(smoothed);
    }
    if (after.width() >= kRipple * before.width()) return;
    const auto mean = static_cast<uint8_t>(small_sum_of(levels) / (kBlock * kBlock));
    for (int y = 0; y < kBlock; ++y) std::fill_n(grey_.row(top + y) + left, kBlock, mean);
  }

  /// Every second pixel of a block's row.
  using HalfRow = uint16_t __attribute__((vector_size(kBlock)));
  using WideHalfRow = uint32_t __attribute__((vector_size(2 * kBlock)));

  /// The sums of the even pixels and of the odd ones. One pixel more is read than they need.
  template <Means kMeans>
  static std::array<HalfRow, 2> row_sums(const uint8_t* pixels) {
    std::array<HalfRow, kMeans.first + kMeans.second> halves;  // from each pixel on
    for (int i = 0; i < std::ssize(halves); ++i) halves[i] = std::bit_cast<HalfRow>(load_lanes(pixels + i)) & 255;
    return twice_summed<kMeans>(halves);
  }

  /// From a place on; the image goes on at its sides as it ends, for which there is `room`.
  template <std::size_t kCount>
  const uint8_t* pixels_around(int left, int y, std::array<uint8_t, kCount>& room) const {
    const uint8_t* const row = source_.row(std::clamp(y, 0, source_.y_size() - 1));
    if (left >= 0 && left + static_cast<int>(kCount) <= source_.x_size()) return row + left;
    for (int x = 0; x < static_cast<int>(kCount); ++x) room[x] = row[std::clamp(left + x, 0, source_.x_size() - 1)];
    return room.data();
  }

  CImage& grey_;
  const CImage source_;
};

}  // namespace

CellValues with_letters_on_dots(const CellValues& sizes) {
  constexpr int kLetterReach = 3, kLetterReachBack = 2;  // blocks
  return with_gaps_closed(sizes, kLetterReach, kLetterReachBack);
}

void smooth_dotted_blocks(CImage& grey, const CellValues& sizes) {
  BlockSmoother smoother(grey);
  for (int i = 0; i < std::ssize(sizes.values); ++i) {
    const int left = i % sizes.columns * kBlock, top = i / sizes.columns * kBlock;
    if (sizes.values[i]) smoother.smooth(left, top, sizes.values[i] - 1);
  }
}

void smooth_printed_dots(CImage& grey) {
  if (std::min(grey.x_size(), grey.y_size()) < 3 * kBlock) return;
  const DotMap dots(grey);
  CellValues sizes = dots.sizes();
  // What is left may be dithered.
  std::vector<int> edges(sizes.values.size());
  int all_edges = 0, all_holes = 0;
  for (int i = 0; i < std::ssize(edges); ++i) {
    const int x = i % sizes.columns, y = i / sizes.columns;
    if (sizes.values[i] || x == 0 || y == 0 || x + 1 == sizes.columns || y + 1 == sizes.rows) continue;
    edges[i] = count_edges(grey, x * kBlock, y * kBlock);
    all_edges += edges[i];
    all_holes += dots.holes(i);
  }
  const bool is_dithered = 100 * all_holes > kDitheredHoles * all_edges;
  if (!is_dithered && std::ranges::max(sizes.values) == 0) return;
  BlockSmoother smoother(grey);
  for (int i = 0; i < std::ssize(edges); ++i) {
    const int left = i % sizes.columns * kBlock, top = i / sizes.columns * kBlock;
    if (sizes.values[i]) {
      smoother.smooth(left, top, sizes.values[i]);
    } else if (is_dithered && edges[i]) {
      smoother.smooth(left, top, kDithered);
    }
  }
}

}  // namespace tevk
