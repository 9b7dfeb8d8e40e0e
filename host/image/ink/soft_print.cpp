#include "host/image/ink/soft_print.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <numeric>
#include <span>
#include <vector>

#include "host/image/bands.h"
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

/// The light of the last rows of an image, from top to bottom.
class LastRows {
 public:
  LastRows(int width, int rows) : width_(width), rows_(rows), values_(static_cast<std::size_t>(width) * rows) {}

  float* row(int y) { return &values_[static_cast<std::size_t>(y % rows_) * width_]; }

 private:
  int width_, rows_;
  std::vector<float> values_;
};

struct RowRange {
  int first, end;
};

constexpr auto ink_of = [](uint8_t pixel) { return static_cast<float>(255 - std::min<uint8_t>(pixel, 254)); };

/// Brings ink nearer to the one that gives what was scanned when it is blurred (Richardson and Lucy's way), row by row.
class Refiner {
 public:
  static constexpr int kReach = 3;               // of the blur, in pixels
  static constexpr int kRowsAhead = 2 * kReach;  // below the one that is changed, which are to be as they were

  Refiner(LastRows& ink, const CImage& scanned, RowRange rows)
      : ink_(ink),
        scanned_(scanned),
        rows_(rows),
        misfits_(scanned.x_size(), kTaps),
        factors_(scanned.x_size()),
        column_sums_(scanned.x_size() + 2 * kReach) {}

  /// To be called for one row after the other, from `kReach` before the first one on. Others are left as they are.
  [[gnu::always_inline]] void refine_row(int y) {
    const int width = scanned_.x_size(), next = y + kReach;
    if (next >= rows_.first && next < rows_.end) {
      float* const misfit = misfits_.row(next);
      blur_row(next, ink_, misfit);
      const uint8_t* const pixels = scanned_.row(next);
      for (int x = 0; x < width; ++x) misfit[x] = ink_of(pixels[x]) / misfit[x];
    }
    if (y < rows_.first || y >= rows_.end) return;
    float *const factors = factors_.data(), *const ink = ink_.row(y);
    blur_row(y, misfits_, factors);
    for (int x = 0; x < width; ++x) ink[x] *= factors[x];
  }

 private:
  static constexpr int kTaps = 2 * kReach + 1;

  /// Blurs by a normal distribution with a deviation of 1.2 pixels. Beyond its sides an image goes on as at them.
  [[gnu::always_inline]] void blur_row(int y, LastRows& from, float* to) {
    constexpr std::array kWeights = {0.3334F, 0.2356F, 0.0831F, 0.0146F};  // of a pixel, its neighbours and so on
    const auto blurred = [&](auto light) {
      return kWeights[0] * light(0) + kWeights[1] * (light(-1) + light(1)) + kWeights[2] * (light(-2) + light(2)) +
             kWeights[3] * (light(-3) + light(3));
    };
    std::array<const float*, kTaps> rows;
    for (int i = 0; i < kTaps; ++i) rows[i] = from.row(std::clamp(y + i - kReach, rows_.first, rows_.end - 1));
    const int width = scanned_.x_size();
    float* const sums = column_sums_.data() + kReach;
    for (int x = 0; x < width; ++x) sums[x] = blurred([&](int away) { return rows[kReach + away][x]; });
    std::fill_n(sums - kReach, kReach, sums[0]);
    std::fill_n(sums + width, kReach, sums[width - 1]);
    for (int x = 0; x < width; ++x) to[x] = blurred([&](int away) { return sums[x + away]; });
  }

  LastRows& ink_;
  const CImage& scanned_;
  RowRange rows_;
  LastRows misfits_;
  std::vector<float> factors_, column_sums_;
};

/// Each round follows closely behind the one before, while the rows are at hand.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void refine(const CImage& scanned, RowRange wanted, CImage& focused) {
  constexpr int kRounds = 4;  // more bring out grain
  constexpr int kBehind = kRounds * Refiner::kRowsAhead;
  const int width = scanned.x_size();
  // What lies so far above and below has a part in them.
  const RowRange rows{std::max(wanted.first - kBehind, 0), std::min(wanted.end + kBehind, scanned.y_size())};
  LastRows ink(width, kBehind + 1);
  std::vector<Refiner> rounds(kRounds, Refiner(ink, scanned, rows));
  for (int next = rows.first; next < wanted.end + kBehind; ++next) {
    if (next < rows.end) std::transform(scanned.row(next), scanned.row(next) + width, ink.row(next), ink_of);
    int y = next;
    for (Refiner& round : rounds) round.refine_row(y -= Refiner::kRowsAhead);
    if (y < wanted.first) continue;
    std::transform(ink.row(y), ink.row(y) + width, focused.row(y),
                   [](float sought) { return static_cast<uint8_t>(std::max(255.5F - sought, 0.5F)); });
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

std::optional<CImage> in_focus(const CImage& grey, double edge) {
  constexpr double kBlurredEdge = 2.2;  // pixels
  if (edge < kBlurredEdge) return {};
  CImage focused = CImage::unwritten(grey.x_size(), grey.y_size(), 8, grey.x_resolution(), grey.y_resolution());
  for_bands(grey.y_size(), [&](int first, int end) { refine(grey, {first, end}, focused); });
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
