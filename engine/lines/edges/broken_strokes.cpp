// Pairs of edges that are rows of letters rather than rules.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "engine/lines/edges/edge_pairing.h"

namespace tevk {
namespace {

constexpr int kManyTimes = 4;  // as many runs as the opposite edge has

// Pixels, and shares of the outlines.
constexpr float kThickStroke = 8;
constexpr float kMeanRun = 20;
constexpr float kMeanGap = 30;
constexpr std::size_t kManyOutlines = 5;
constexpr double kOutlinesToRuns = 0.8;
constexpr double kLetterShare = 0.9;

float thickness(const SEGMENT_LINE& line) {
  const SEGMENT_LINE& partner = *line.partner;
  return std::abs(line.start_f.y - partner.end_f.y + line.end_f.y - partner.start_f.y) / 2;
}

float mean_run(const SEGMENT_LINE& line) { return static_cast<float>(line.length) / line.segments.size(); }
float mean_gap(const SEGMENT_LINE& line) {
  return (std::abs(line.end_f.x - line.start_f.x) - line.length) / (line.segments.size() - 1);
}

bool is_row_of_letters(const SEGMENT_LINE& line, const POLY_STEP& root) {
  if (thickness(line) <= kThickStroke) return false;
  const SEGMENT_LINE& edge = line.segments.size() > line.partner->segments.size() ? line : *line.partner;
  const std::size_t runs = edge.segments.size();
  if (kManyTimes * edge.partner->segments.size() >= runs) return false;
  if (mean_run(edge) >= kMeanRun || mean_gap(edge) >= kMeanGap) return false;

  std::vector<const POLY_STEP*> outlines;
  for (const LINE_SEGMENT* segment : edge.segments) {
    if (segment->outline != &root) outlines.push_back(segment->outline);
  }
  std::ranges::sort(outlines);
  outlines.erase(std::unique(outlines.begin(), outlines.end()), outlines.end());
  const auto letters =
      std::ranges::count_if(outlines, [](const POLY_STEP* outline) { return outline->get_tag() == kMixedEdges; });
  return outlines.size() > kManyOutlines && outlines.size() > kOutlinesToRuns * runs &&
         letters > kLetterShare * outlines.size();
}

}  // namespace

void drop_fragmented_pairs(const POLY_STEP& root, DLIST<SEGMENT_LINE>& lines) {
  for (SEGMENT_LINE* line : lines) {
    if (line->candidate && line->partner && is_row_of_letters(*line, root)) {
      line->candidate = line->partner->candidate = false;
    }
  }
}

}  // namespace tevk
