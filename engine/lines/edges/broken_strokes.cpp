// Pairs of edges that are rows of dashes or letters rather than rules.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "engine/lines/edges/edge_pairing.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kManyTimes = 4;  // as many runs as the opposite edge has

constexpr double kDashFactor = 0.12;
constexpr double kDashAgreement = 1.1;
constexpr int kLongestDash = 50;  // pixels

// Rows of letters: pixels, and shares of their outlines.
constexpr float kThickStroke = 8;
constexpr float kMeanRun = 20;
constexpr float kMeanGap = 30;
constexpr std::size_t kManyOutlines = 5;
constexpr double kOutlinesToRuns = 0.8;
constexpr double kLetterShare = 0.9;

/// How far the lower edge lies below the upper one, of which `line` is one; negative when it is the upper one.
float signed_thickness(const SEGMENT_LINE& line) {
  // The opposite edge runs the other way, so the start of one faces the end of the other.
  const SEGMENT_LINE& partner = *line.partner;
  return (line.start_f.y - partner.end_f.y + line.end_f.y - partner.start_f.y) / 2;
}

float mean_run(const SEGMENT_LINE& line) { return static_cast<float>(line.length) / line.segments.size(); }
// Divides what the runs leave uncovered by the gaps between them: 5 runs covering 80 of 100 pixels
// give 20 / 4 = 5. Needs two runs or more.
float mean_gap(const SEGMENT_LINE& line) {
  return (std::abs(line.end_f.x - line.start_f.x) - line.length) / (line.segments.size() - 1);
}

bool is_dashed(const SEGMENT_LINE& line) {
  const float thickness = signed_thickness(line);
  // A negative thickness means that `line` is the upper edge, so the upper one is tested whichever
  // of the pair comes in.
  const SEGMENT_LINE& edge = thickness < 0 ? line : *line.partner;
  if (edge.segments.size() <= kManyTimes * edge.partner->segments.size()) return false;
  // Runs of 20 with gaps of 5 at a fill of 0.8 give 4 on the left; a thickness of 1.7 gives 4.08
  // on the right.
  if (!approximately_equal_double(mean_gap(edge) * edge.fill, mean_run(edge) * std::abs(thickness) * kDashFactor,
                                  kDashAgreement)) {
    return false;
  }
  // A single longer run is enough to keep the pair.
  for (const LINE_SEGMENT* segment : edge.segments) {
    if (std::abs(segment->end.x - segment->start.x) > kLongestDash) return false;
  }
  return true;
}

bool is_row_of_letters(const SEGMENT_LINE& line, const POLY_STEP& root) {
  if (std::abs(signed_thickness(line)) <= kThickStroke) return false;
  const SEGMENT_LINE& edge = line.segments.size() > line.partner->segments.size() ? line : *line.partner;
  const std::size_t runs = edge.segments.size();
  if (kManyTimes * edge.partner->segments.size() >= runs) return false;
  if (mean_run(edge) >= kMeanRun || mean_gap(edge) >= kMeanGap) return false;

  std::vector<const POLY_STEP*> outlines;
  for (const LINE_SEGMENT* segment : edge.segments) {
    if (segment->outline != &root) outlines.push_back(segment->outline);
  }
  // Sorting brings equal pointers together, so that an outline with several runs counts once.
  std::ranges::sort(outlines);
  outlines.erase(std::unique(outlines.begin(), outlines.end()), outlines.end());
  const auto letters =
      std::ranges::count_if(outlines, [](const POLY_STEP* outline) { return outline->get_tag() == kMixedEdges; });
  // With 20 runs, at least 17 different outlines are needed, and of 17 at least 16 must carry the
  // tag.
  return outlines.size() > kManyOutlines && outlines.size() > kOutlinesToRuns * runs &&
         letters > kLetterShare * outlines.size();
}

template <class Condition>
void drop_pairs(DLIST<SEGMENT_LINE>& lines, Condition condition) {
  // Both edges lose their mark together, so the partner is passed over when its turn comes. The
  // conditions read the partner unchecked, hence the test before them.
  for (SEGMENT_LINE* line : lines) {
    if (line->candidate && line->partner && condition(*line)) line->candidate = line->partner->candidate = false;
  }
}

}  // namespace

// Gaps are measured in x and thickness in y, so the lines must be horizontal.
void drop_dashed_pairs(DLIST<SEGMENT_LINE>& lines) { drop_pairs(lines, is_dashed); }

void drop_fragmented_pairs(const POLY_STEP& root, DLIST<SEGMENT_LINE>& lines) {
  drop_pairs(lines, [&](const SEGMENT_LINE& line) { return is_row_of_letters(line, root); });
}

}  // namespace tevk
