#include "host/image/ink/soft_print.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <numeric>
#include <span>
#include <vector>

#include "host/image/gauss.h"

namespace tevk {
namespace {

constexpr int kRowStep = 7;
constexpr int kLeastRise = 20;  // levels; less is grain
/// How far around a pixel lies the mean that it is moved away from: a share of the edges' width, and in pixels.
constexpr double kSharpeningShare = 0.4, kLeastSharpening = 1.2;

/// Edges are pixels side by side that get ever lighter, or ever darker. Those that rise alike, with an equal steepest
/// step, are of one kind.
class EdgeKinds {
 public:
  static constexpr int kLevels = 256;

  explicit EdgeKinds(const CImage& grey) : counts_(kLevels * kLevels) {
    for (int y = 0; y < grey.y_size(); y += kRowStep) add_row(grey.row(y), grey.x_size());
    std::fill_n(counts_.begin(), kLeastRise * kLevels, 0);
  }

  /// How many rise by so many levels.
  int count(int rise) const {
    const auto first = counts_.begin() + rise * kLevels;
    return std::accumulate(first, first + kLevels, 0);
  }
  /// That of the middle one of those that rise so far.
  double width(int least_rise) const {
    struct Kind {
      double width;
      int count;
    };
    std::vector<Kind> kinds;
    int edges = 0;
    for (int i = least_rise * kLevels; i < std::ssize(counts_); ++i) {
      if (counts_[i] == 0) continue;
      kinds.emplace_back(static_cast<double>(i / kLevels) / (i % kLevels), counts_[i]);
      edges += counts_[i];
    }
    std::ranges::sort(kinds, {}, &Kind::width);
    auto kind = kinds.begin();
    for (int left = edges / 2 - kind->count; left >= 0; left -= kind->count) ++kind;
    return kind->width;
  }

 private:
  /// Without branches: where edges end in grain nothing foretells.
  void add_row(const uint8_t* row, int width) {
    constexpr int kAtOnce = 16;
    int* const counts = counts_.data();
    int last = 0, rise = 0, steepest = 0;
    for (int x = 1; x < width;) {
      const int end = std::min(x + kAtOnce, width);
      // Paper is often even.
      if (last == 0 && end < width && std::memcmp(row + x - 1, row + x, kAtOnce) == 0) x = end;
      for (; x < end; ++x) {
        const int step = row[x] - row[x - 1];
        const int goes_on = (step != 0) & ((step ^ last) >= 0);
        counts[rise * kLevels + steepest] += 1 - goes_on;
        rise = (rise & -goes_on) + std::abs(step);
        steepest = std::max(steepest & -goes_on, std::abs(step));
        last = step;
      }
    }
  }

  std::vector<int> counts_;  // by rise and steepest step
};

/// The light of some rows of an image.
class Light {
 public:
  Light(int width, int rows) : width_(width), values_(static_cast<std::size_t>(width) * rows) {}

  float* row(int y) { return values_.data() + static_cast<std::size_t>(y) * width_; }
  const float* row(int y) const { return values_.data() + static_cast<std::size_t>(y) * width_; }
  std::span<float> values() { return values_; }

 private:
  int width_;
  std::vector<float> values_;
};

constexpr auto ink_of = [](uint8_t pixel) { return static_cast<float>(255 - std::min<uint8_t>(pixel, 254)); };

/// Brings ink nearer to the one that gives what was scanned when it is blurred (Richardson and Lucy's way), row by row.
class Refiner {
 public:
  static constexpr int kReach = 3;               // of the blur, in pixels
  static constexpr int kRowsAhead = 2 * kReach;  // below the one that is changed, which are to be as they were

  Refiner(Light& ink, const CImage& scanned)
      : ink_(ink),
        scanned_(scanned),
        misfits_(scanned.x_size(), kTaps),
        factors_(scanned.x_size(), 1),
        column_sums_(scanned.x_size() + 2 * kReach) {}

  /// To be called for each row, and for `kReach` before the first one.
  [[gnu::always_inline]] void refine_row(int y) {
    const int width = scanned_.x_size(), next = y + kReach;
    if (next < scanned_.y_size()) {
      float* const misfit = misfit_row(next);
      blur_row(next, misfit, [&](int row) { return ink_.row(row); });
      const uint8_t* const pixels = scanned_.row(next);
      for (int x = 0; x < width; ++x) misfit[x] = ink_of(pixels[x]) / misfit[x];
    }
    if (y < 0) return;
    float *const factors = factors_.row(0), *const ink = ink_.row(y);
    blur_row(y, factors, [&](int row) { return misfit_row(row); });
    for (int x = 0; x < width; ++x) ink[x] *= factors[x];
  }

 private:
  static constexpr int kTaps = 2 * kReach + 1;

  /// Of the last rows only.
  float* misfit_row(int y) { return misfits_.row(y % kTaps); }

  /// Blurs by a normal distribution with a deviation of 1.2 pixels. Beyond its sides an image goes on as at them.
  template <class RowAt>
  [[gnu::always_inline]] void blur_row(int y, float* to, RowAt row_at) {
    constexpr std::array kWeights = {0.3334F, 0.2356F, 0.0831F, 0.0146F};  // of a pixel, its neighbours and so on
    const auto blurred = [&](auto light) {
      return kWeights[0] * light(0) + kWeights[1] * (light(-1) + light(1)) + kWeights[2] * (light(-2) + light(2)) +
             kWeights[3] * (light(-3) + light(3));
    };
    std::array<const float*, kTaps> rows;
    for (int i = 0; i < kTaps; ++i) rows[i] = row_at(std::clamp(y + i - kReach, 0, scanned_.y_size() - 1));
    const int width = scanned_.x_size();
    float* const sums = column_sums_.data() + kReach;
    for (int x = 0; x < width; ++x) sums[x] = blurred([&](int away) { return rows[kReach + away][x]; });
    std::fill_n(sums - kReach, kReach, sums[0]);
    std::fill_n(sums + width, kReach, sums[width - 1]);
    for (int x = 0; x < width; ++x) to[x] = blurred([&](int away) { return sums[x + away]; });
  }

  Light& ink_;
  const CImage& scanned_;
  Light misfits_, factors_;
  std::vector<float> column_sums_;
};

/// Each round follows closely behind the one before, while the rows are at hand.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void refine(Light& ink, const CImage& scanned, int rounds) {
  std::vector<Refiner> refiners(rounds, Refiner(ink, scanned));
  const int height = scanned.y_size();
  for (int first = -Refiner::kReach; first < height + (rounds - 1) * Refiner::kRowsAhead; ++first) {
    int y = first;
    for (Refiner& refiner : refiners) {
      if (y >= -Refiner::kReach && y < height) refiner.refine_row(y);
      y -= Refiner::kRowsAhead;
    }
  }
}

}  // namespace

double edge_width(const CImage& grey) {
  const EdgeKinds edges(grey);
  std::array<int, EdgeKinds::kLevels> counts;
  for (int rise = 0; rise < std::ssize(counts); ++rise) counts[rise] = edges.count(rise);
  const int all = std::accumulate(counts.begin(), counts.end(), 0);
  if (all == 0) return 0;
  // Of full strokes: half as high as the edge that a quarter of them surpass.
  int high = 0;
  for (int left = all * 3 / 4 - counts[0]; left >= 0; left -= counts[high]) ++high;
  return edges.width(high / 2);
}

std::optional<CImage> in_focus(const CImage& grey) {
  constexpr double kBlurredEdge = 2.2;  // pixels
  constexpr int kRounds = 4;            // more bring out grain
  if (edge_width(grey) < kBlurredEdge) return {};
  Light ink(grey.x_size(), grey.y_size());
  const std::span<float> sought = ink.values();
  for (std::size_t i = 0; i < sought.size(); ++i) sought[i] = ink_of(grey.data()[i]);
  refine(ink, grey, kRounds);
  CImage focused = grey;
  const std::span<uint8_t> to = focused.data();
  for (std::size_t i = 0; i < to.size(); ++i) to[i] = static_cast<uint8_t>(std::max(255.5F - sought[i], 0.5F));
  return focused;
}

CImage sharpened(const CImage& grey, double edge) {
  const double spread = std::max(kSharpeningShare * edge, kLeastSharpening);
  CImage sharp = Gauss(grey, 2 * static_cast<int>(3.4 * spread) + 1, spread);
  const std::span<const uint8_t> from = grey.data();
  const std::span<uint8_t> to = sharp.data();
  for (std::size_t i = 0; i < to.size(); ++i) to[i] = static_cast<uint8_t>(std::clamp(2 * from[i] - to[i], 0, 255));
  return sharp;
}

}  // namespace tevk
