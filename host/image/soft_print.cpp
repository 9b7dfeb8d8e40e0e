#include "host/image/soft_print.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <vector>

#include "host/image/gauss.h"

namespace tevk {
namespace {

constexpr int kRowStep = 7;
constexpr int kLeastRise = 20;  // levels; less is grain
constexpr int kSharpeningSize = 9;
constexpr double kSharpeningSpread = 1.2;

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

CImage sharpened(const CImage& grey) {
  CImage sharp = Gauss(grey, kSharpeningSize, kSharpeningSpread);
  const std::span<const uint8_t> from = grey.data();
  const std::span<uint8_t> to = sharp.data();
  for (std::size_t i = 0; i < to.size(); ++i) to[i] = static_cast<uint8_t>(std::clamp(2 * from[i] - to[i], 0, 255));
  return sharp;
}

}  // namespace tevk
