#include "engine/regions/outlines/line_edges.h"

#include <algorithm>
#include <climits>
#include <span>
#include <vector>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// An edge may move from where the line ends to its outer limit. Right edges count negative, so that one rule holds for
/// both sides.
struct Edge {
  TEXT_LINE* line;
  int end;
  int limit;
};

/// Neighbouring lines whose edges can move to one place: the outermost end.
struct Run {
  std::size_t first;
  std::size_t last;
  int end = INT_MAX;
  int limit = INT_MIN;

  bool fits(const Edge& edge) const { return edge.limit <= end && edge.end >= limit; }
  void add(const Edge& edge) {
    end = std::min(end, edge.end);
    limit = std::max(limit, edge.limit);
  }
};

Run start_run(std::span<const Edge> edges, std::size_t first) {
  Run run{first, first};
  run.add(edges[first]);
  while (run.last + 1 < edges.size() && run.fits(edges[run.last + 1])) run.add(edges[++run.last]);
  return run;
}

/// The new run takes over the lines before it that fit it as well.
void take_from(Run& previous, Run& run, std::span<const Edge> edges) {
  if (previous.limit >= run.limit) return;
  while (run.first - 1 > previous.first && run.fits(edges[run.first - 1])) run.add(edges[--run.first]);
  if (previous.last == run.first - 1) return;
  previous.last = run.first - 1;
  previous.end = INT_MAX;
  for (std::size_t i = previous.first; i <= previous.last; ++i) previous.end = std::min(previous.end, edges[i].end);
}

std::vector<Run> find_runs(std::span<const Edge> edges) {
  std::vector<Run> runs;
  for (std::size_t next = 0; next < edges.size(); next = runs.back().last + 1) {
    Run run = start_run(edges, next);
    if (!runs.empty()) take_from(runs.back(), run, edges);
    runs.push_back(run);
  }
  return runs;
}

}  // namespace

void align_line_edges(POLY_REGN& region) {
  std::vector<Edge> edges;
  for (TEXT_LINE* line : region.text_lines) edges.push_back({line, line->box.left, line->outer_left});
  for (const Run& run : find_runs(edges)) {
    for (std::size_t i = run.first; i <= run.last; ++i) {
      edges[i].line->aligned_left = static_cast<int16_t>(run.end);
      edges[i].line->left_group_end = edges[run.last].line;
    }
  }
  // The right side's runs are found from the bottom up.
  std::ranges::reverse(edges);
  for (Edge& edge : edges) edge = {edge.line, -edge.line->box.right, -edge.line->outer_right};
  for (const Run& run : find_runs(edges)) {
    for (std::size_t i = run.first; i <= run.last; ++i) {
      edges[i].line->aligned_right = static_cast<int16_t>(-run.end);
      edges[i].line->right_group_end = edges[run.last].line;
    }
  }
}

}  // namespace tevk
