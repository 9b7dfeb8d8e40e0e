#include "host/image/ink/printed_dots.h"

#include <algorithm>
#include <array>
#include <cstdint>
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

/// So many layers of blocks around dots pass for dots because of their neighbours. Letters there are sharp, and stay so
/// where holes cover fewer thousandths of the ground.
constexpr int kLayersBeside = 2;
constexpr int kLeastHoles = 25;
/// Smoothed dots still wave by less than this share of what they did; letters among them keep more.
constexpr double kRipple = 0.3;

/// Print that was made of single dots by a program has more holes for each hundred of its edges.
constexpr int kDitheredHoles = 6;

static_assert(kBlock == kByteLaneCount);

/// 1 for each pixel that is clearly lighter than another.
ByteLanes is_above(ByteLanes pixels, ByteLanes others) { return (most_of(pixels, others) - others > kContrast) & 1; }

/// Pixels that are darker than all four around them at some distance, and those that are lighter.
struct Marks {
  int dots = 0, holes = 0;
};
Marks count_marks(const CImage& grey, int left, int top, int distance) {
  ByteLanes dots{}, holes{};
  for (int y = top; y < top + kBlock; y += kRowStep) {
    const uint8_t* row = grey.row(y) + left;
    const ByteLanes own = load_lanes(row), before = load_lanes(row - distance), behind = load_lanes(row + distance);
    const ByteLanes above = load_lanes(grey.row(y - distance) + left);
    const ByteLanes below = load_lanes(grey.row(y + distance) + left);
    dots += is_above(least_of(least_of(before, behind), least_of(above, below)), own);
    holes += is_above(own, most_of(most_of(before, behind), most_of(above, below)));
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
      for (int i = 0; i < std::ssize(strongest); ++i) {
        const int strength = share(marks_[screen], i);
        if (strength < screens[screen].least_share || strength <= strongest[i]) continue;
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
        if (screen && !inner.values[i] && !has_holes(marks_[screen - 1], i)) screen = 0;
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
  int share(const std::vector<Marks>& marks, int block) const {
    const int x = block % columns_, y = block / columns_;
    Marks sum;
    int blocks = 0;
    for (int j = std::max(y - 1, 0); j < std::min(y + 2, rows_); ++j) {
      for (int i = std::max(x - 1, 0); i < std::min(x + 2, columns_); ++i, ++blocks) {
        sum.dots += marks[j * columns_ + i].dots, sum.holes += marks[j * columns_ + i].holes;
      }
    }
    return 1000 * std::min(sum.dots, sum.holes) / (blocks * kPixelsLookedAt);
  }

  /// Dots that reach into a block from one side go on in the blocks above and below, or in those beside it.
  bool has_holes(const std::vector<Marks>& marks, int block) const {
    const auto holes = [&](int step) {
      const int first = std::max(block - step, 0), last = std::min<int>(block + step, std::ssize(marks) - 1);
      return marks[first].holes + marks[block].holes + marks[last].holes;
    };
    return 1000 * std::min(holes(1), holes(columns_)) >= kLeastHoles * 3 * kPixelsLookedAt;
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
    edges += is_above(most_of(load_lanes(row - kDistance), load_lanes(row + kDistance)), load_lanes(row));
  }
  return sum_of(edges);
}

/// The weights of two means, one after the other.
template <Means kMeans>
constexpr auto weights_of() {
  std::array<uint16_t, kMeans.first + kMeans.second - 1> weights{};
  for (int i = 0; i < kMeans.first; ++i) {
    for (int j = 0; j < kMeans.second; ++j) ++weights[i + j];
  }
  return weights;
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
    constexpr auto kWeights = weights_of<kMeans>();
    constexpr int kReach = kWeights.size() / 2;
    constexpr int kShare = kMeans.first * kMeans.second * kMeans.first * kMeans.second;
    using Sum = std::conditional_t<255 * kShare + kShare / 2 <= UINT16_MAX, uint16_t, uint32_t>;
    std::array<std::array<Sum, kBlock>, kBlock + 2 * kReach> across;
    for (int y = 0; y < std::ssize(across); ++y) {
      const auto pixels = pixels_around<kReach>(left, std::clamp(top + y - kReach, 0, source_.y_size() - 1));
      add_weighted<kWeights>(across[y], [&](int i) { return &pixels[i]; });
    }
    Range before, after;
    int sum = 0;
    for (int y = 0; y < kBlock; ++y) {
      std::array<Sum, kBlock> down;
      add_weighted<kWeights>(down, [&](int i) { return across[y + i].data(); });
      uint8_t* to = grey_.row(top + y) + left;
      for (int x = 0; x < kBlock; ++x) to[x] = static_cast<uint8_t>((down[x] + kShare / 2) / kShare);
      const ByteLanes smoothed = load_lanes(to);
      before.add(load_lanes(source_.row(top + y) + left));
      after.add(smoothed);
      sum += sum_of(smoothed);
    }
    if (after.width() < kRipple * before.width()) fill(left, top, static_cast<uint8_t>(sum / (kBlock * kBlock)));
  }

  /// Of a block and the pixels beside it; the image goes on at its sides as it ends.
  template <int kReach>
  std::array<uint8_t, kBlock + 2 * kReach> pixels_around(int left, int y) const {
    std::array<uint8_t, kBlock + 2 * kReach> pixels;
    const uint8_t* row = source_.row(y);
    const int first = left - kReach;
    if (first >= 0 && first + std::ssize(pixels) <= source_.x_size()) {
      std::copy_n(row + first, pixels.size(), pixels.begin());
    } else {
      for (int x = 0; x < std::ssize(pixels); ++x) pixels[x] = row[std::clamp(first + x, 0, source_.x_size() - 1)];
    }
    return pixels;
  }

  template <auto kWeights, class Sum, class Row>
  static void add_weighted(std::array<Sum, kBlock>& sums, Row row) {
    for (int x = 0; x < kBlock; ++x) {
      Sum sum = 0;
      for (int i = 0; i < std::ssize(kWeights); ++i) sum = static_cast<Sum>(sum + kWeights[i] * row(i)[x]);
      sums[x] = sum;
    }
  }

  void fill(int left, int top, uint8_t level) {
    for (int y = 0; y < kBlock; ++y) std::fill_n(grey_.row(top + y) + left, kBlock, level);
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
