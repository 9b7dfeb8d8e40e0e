/*
 * Collects the ink of each row into runs, joins those that touch across neighbouring rows, and
 * sums them up into a box and a pixel count for each part. label_runs keeps the joins in RunLinks
 * by the runs' indices; measure_parts then relies on the order of the list and on its part
 * numbers.
 */
#include "host/image/ink_parts.h"

#include <algorithm>
#include <numeric>

#include "host/image/runs.h"

namespace tevk {
namespace {

struct PartRun {
  int y = 0;
  PixelRun run;
  int part = 0;
};

/// Runs of the same part lead to its first run.
class RunLinks {
 public:
  int add() {
    links_.push_back(static_cast<int>(links_.size()));
    return links_.back();
  }
  int first_of(int run) {
    while (links_[run] != run) run = links_[run] = links_[links_[run]];
    return run;
  }
  void join(int a, int b) {
    a = first_of(a);
    b = first_of(b);
    // The smaller index stays first, so no run leads to a later one. label_runs needs that: it
    // reads the part of the first run when numbering the others.
    links_[std::max(a, b)] = std::min(a, b);
  }

 private:
  std::vector<int> links_;
};

/// All runs, from top to bottom and left to right, each with its part; the parts are numbered by their first run.
std::vector<PartRun> label_runs(const CImage& ink) {
  std::vector<PartRun> runs;
  RunLinks links;
  std::size_t above = 0, above_end = 0;
  for (int y = 0; y < ink.y_size(); ++y) {
    const std::size_t row_start = runs.size();
    for (int x = 0; (x = find_pixel(ink.row(y), x, ink.x_size(), true)) < ink.x_size();) {
      const PixelRun run{x, find_pixel(ink.row(y), x, ink.x_size(), false)};
      const int number = links.add();
      while (above < above_end && runs[above].run.end < run.start) ++above;
      // Ends are exclusive, so equal values touch at a corner: a run from 3 to 5 above joins one
      // that starts at 5.
      for (std::size_t i = above; i < above_end && runs[i].run.start <= run.end; ++i) {
        links.join(static_cast<int>(i), number);
      }
      runs.push_back({y, run, 0});
      x = run.end;
    }
    above = row_start;
    above_end = runs.size();
  }
  int parts = 0;
  for (std::size_t i = 0; i < runs.size(); ++i) {
    const int first = links.first_of(static_cast<int>(i));
    runs[i].part = first == static_cast<int>(i) ? parts++ : runs[first].part;
  }
  return runs;
}

std::vector<InkPart> measure_parts(const std::vector<PartRun>& runs) {
  std::vector<InkPart> parts;
  for (const auto& [y, run, number] : runs) {
    // Numbers rise by one at each part's first run, so an unknown number is the next index.
    if (number == std::ssize(parts)) parts.push_back({{run.start, y, run.end, y + 1}, 0});
    InkPart& part = parts[number];
    part.box.left = std::min(part.box.left, run.start);
    part.box.right = std::max(part.box.right, run.end);
    part.box.bottom = y + 1;
    part.pixels += run.length();
  }
  return parts;
}

}  // namespace

std::vector<InkPart> find_ink_parts(const CImage& ink) { return measure_parts(label_runs(ink)); }

}  // namespace tevk
