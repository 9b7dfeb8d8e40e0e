#include "host/image/ink/soft_print.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <span>
#include <vector>

#include "host/image/gauss.h"

namespace tevk {
namespace {

constexpr int kRowStep = 7;
constexpr int kLeastRise = 20;  // levels; less is grain
/// How far around a pixel lies the mean that it is moved away from: a share of the edges' width, and in pixels.
constexpr double kSharpeningShare = 0.4, kLeastSharpening = 1.2;

/// Pixels side by side that get ever lighter, or ever darker.
struct Edge {
  int rise = 0;
  int steepest = 0;  // between two pixels

  double width() const { return static_cast<double>(rise) / steepest; }
};

std::vector<Edge> edges_of(const CImage& grey) {
  std::vector<Edge> edges;
  for (int y = 0; y < grey.y_size(); y += kRowStep) {
    const uint8_t* row = grey.row(y);
    int last = 0;  // step
    Edge edge;
    for (int x = 1; x < grey.x_size(); ++x) {
      // Paper is often even.
      while (last == 0 && x + 8 < grey.x_size() && std::memcmp(row + x - 1, row + x, 8) == 0) x += 8;
      const int step = row[x] - row[x - 1];
      if (step == 0 || (step < 0) != (last < 0)) {
        if (edge.rise >= kLeastRise) edges.push_back(edge);
        edge = {};
      }
      edge.rise += std::abs(step);
      edge.steepest = std::max(edge.steepest, std::abs(step));
      last = step;
    }
  }
  return edges;
}

/// The light of an image, row by row.
class Light {
 public:
  Light(int width, int height) : width_(width), height_(height), values_(static_cast<std::size_t>(width) * height) {}

  int width() const { return width_; }
  int height() const { return height_; }
  float* row(int y) { return values_.data() + static_cast<std::size_t>(y) * width_; }
  const float* row(int y) const { return values_.data() + static_cast<std::size_t>(y) * width_; }
  std::span<float> values() { return values_; }

 private:
  int width_;
  int height_;
  std::vector<float> values_;
};

/// Blurs by a normal distribution with a deviation of 1.2 pixels.
[[gnu::always_inline]] inline void blur(const Light& from, Light& to) {
  constexpr std::array kWeights = {0.3334F, 0.2356F, 0.0831F, 0.0146F};  // of a pixel, its neighbours and so on
  constexpr int kReach = kWeights.size() - 1;
  const auto blurred = [&](auto light) {
    return kWeights[0] * light(0) + kWeights[1] * (light(-1) + light(1)) + kWeights[2] * (light(-2) + light(2)) +
           kWeights[3] * (light(-3) + light(3));
  };
  const int width = from.width();
  std::vector<float> column_sums(width + 2 * kReach);
  float* const sums = column_sums.data() + kReach;
  for (int y = 0; y < from.height(); ++y) {
    std::array<const float*, 2 * kReach + 1> rows;
    for (int i = 0; i < std::ssize(rows); ++i) rows[i] = from.row(std::clamp(y + i - kReach, 0, from.height() - 1));
    for (int x = 0; x < width; ++x) sums[x] = blurred([&](int away) { return rows[kReach + away][x]; });
    std::fill(column_sums.begin(), column_sums.begin() + kReach, sums[0]);
    std::fill(column_sums.end() - kReach, column_sums.end(), sums[width - 1]);
    float* const row = to.row(y);
    for (int x = 0; x < width; ++x) row[x] = blurred([&](int away) { return sums[x + away]; });
  }
}

constexpr auto ink_of = [](uint8_t pixel) { return static_cast<float>(255 - std::min<uint8_t>(pixel, 254)); };

/// Brings ink nearer to the one that gives what was scanned when it is blurred (Richardson and Lucy's way).
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void refine(Light& ink, const CImage& scanned, Light& blurred, Light& misfit) {
  const std::span<const uint8_t> pixels = scanned.data();
  const std::span<float> reached = blurred.values(), factors = misfit.values(), sought = ink.values();
  blur(ink, blurred);
  for (std::size_t i = 0; i < pixels.size(); ++i) reached[i] = ink_of(pixels[i]) / reached[i];
  blur(blurred, misfit);
  for (std::size_t i = 0; i < pixels.size(); ++i) sought[i] *= factors[i];
}

}  // namespace

double edge_width(const CImage& grey) {
  std::vector<Edge> edges = edges_of(grey);
  if (edges.empty()) return 0;
  // Of full strokes: half as high as the edge that a quarter of them surpass.
  const auto high = edges.begin() + std::ssize(edges) * 3 / 4;
  std::ranges::nth_element(edges, high, {}, &Edge::rise);
  std::erase_if(edges, [least = high->rise / 2](const Edge& edge) { return edge.rise < least; });
  const auto middle = edges.begin() + std::ssize(edges) / 2;
  std::ranges::nth_element(edges, middle, {}, &Edge::width);
  return middle->width();
}

std::optional<CImage> in_focus(const CImage& grey) {
  constexpr double kBlurredEdge = 2.2;  // pixels
  constexpr int kRounds = 4;            // more bring out grain
  if (edge_width(grey) < kBlurredEdge) return {};
  Light ink(grey.x_size(), grey.y_size()), blurred = ink, misfit = ink;
  const std::span<float> sought = ink.values();
  for (std::size_t i = 0; i < sought.size(); ++i) sought[i] = ink_of(grey.data()[i]);
  for (int round = 0; round < kRounds; ++round) refine(ink, grey, blurred, misfit);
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
