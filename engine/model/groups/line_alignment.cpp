// The common edges of a region's text lines, and whether the text is set to the left, to the right or centred.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kSameSize = 1.4;       // x-heights of lines that belong together
constexpr double kTolerance = 0.5;      // in x-heights
constexpr double kMostSkipped = 1.8;    // lines passed over, for each line looked at
constexpr double kAlignedShare = 0.5;   // of the lines that could keep to an edge
constexpr double kCentredShare = 0.75;  // of all lines

/// From where to where a line's text runs, with the parts of the line that stand beside it.
struct Reach {
  explicit Reach(const TEXT_LINE& line)
      : start(line.first_group ? line.first_group->box.left : line.box.left),
        end(line.end_group ? line.end_group->box.left : line.box.right),
        tolerance(dblmuldbl(line.x_height, kTolerance)) {}

  void widen(const TEXT_LINE& part) {
    const Reach other(part);
    start = std::min(start, other.start);
    end = std::max(end, other.end);
  }
  int middle() const { return (start + end) / 2; }

  int start;
  int end;
  float tolerance;
  std::optional<int> next_word_width;  // of the first word in the line below; none for the last line
};

struct LinePairs {
  std::vector<Reach> reaches;  // two for each pair of lines that stand below each other
  int skipped = 0;
  int visited = 0;
};

bool stand_apart(const TEXT_LINE& a, const TEXT_LINE& b) { return a.box.h_overlap(b.box) < 0; }

int first_word_width(const TEXT_LINE& line) { return line.first_word ? line.first_word->box.width() : 0; }

using Lines = std::vector<const TEXT_LINE*>;

/// Lets the reach take in what stands in the line's row. Answers the first line below it.
template <class IsBelow>
std::size_t widen_over_row(const Lines& lines, std::size_t at, Reach& reach, IsBelow is_below) {
  std::size_t i = at + 1;
  for (; i < lines.size(); ++i) {
    if (stand_apart(*lines[at], *lines[i])) continue;
    if (is_below(*lines[i])) break;
    reach.widen(*lines[i]);
  }
  return i;
}

LinePairs pair_lines(const Lines& lines) {
  LinePairs pairs;
  std::size_t next = 0;
  for (std::size_t at = 0; at < lines.size(); at = next) {
    const TEXT_LINE& line = *lines[at];
    const int bottom = line.box.bottom;
    Reach upper(line);
    const std::size_t below = widen_over_row(
        lines, at, upper, [bottom](const TEXT_LINE& other) { return bottom < (other.box.top + bottom) / 2; });

    // A line of another column that was passed over starts a walk down that column.
    next = at + 1;
    while (next < below && !stand_apart(line, *lines[next])) ++next;
    ++pairs.visited;
    if (next < lines.size()) pairs.skipped += static_cast<int>(next - at - 1);
    if (below == lines.size() || !approximately_equal_double(line.x_height, lines[below]->x_height, kSameSize))
      continue;

    const int gap_middle = (lines[below]->box.top + bottom) / 2;
    Reach lower(*lines[below]);
    const std::size_t behind = widen_over_row(
        lines, below, lower, [gap_middle](const TEXT_LINE& other) { return other.box.top >= gap_middle; });
    upper.next_word_width = first_word_width(*lines[below]);
    if (behind < lines.size()) lower.next_word_width = first_word_width(*lines[behind]);
    pairs.reaches.push_back(upper);
    pairs.reaches.push_back(lower);
  }
  return pairs;
}

/// How many lines keep to an edge, of those that could: where the next word had room, the line ended on purpose.
struct EdgeVotes {
  int candidates = 0;
  int hits = 0;

  void add(int distance, const Reach& reach) {
    if (reach.next_word_width && distance >= *reach.next_word_width) return;
    ++candidates;
    if (static_cast<float>(std::abs(distance)) < reach.tolerance) ++hits;
  }
  bool aligned() const { return static_cast<float>(hits) > dblmuldbl(candidates, kAlignedShare); }
};

}  // namespace

void POLY_REGN::line_statistics() {
  Lines lines;
  for (const TEXT_LINE* line : text_lines) lines.push_back(line);
  const LinePairs pairs = pair_lines(lines);

  HISTOGRAM left_margins(0, box.width());
  HISTOGRAM right_margins(0, box.width());
  HISTOGRAM centres(0, 2 * box.width());
  for (const Reach& reach : pairs.reaches) {
    left_margins.add(reach.start - box.left);
    right_margins.add(box.right - reach.end);
    centres.add(reach.middle() - box.left);
  }
  left_edge = static_cast<int>(box.left + left_margins.fractile(0.25));
  right_edge = static_cast<int>(box.right - right_margins.fractile(0.25));
  const double centre = box.left + centres.median();

  EdgeVotes left, right;
  int centred = 0;
  for (const Reach& reach : pairs.reaches) {
    left.add(reach.start - left_edge, reach);
    right.add(right_edge - reach.end, reach);
    if (std::abs(reach.middle() - centre) < reach.tolerance) ++centred;
  }

  const int count = static_cast<int>(pairs.reaches.size());
  if (count <= 2) {
    alignment = Alignment::too_few_lines;
  } else if (static_cast<float>(pairs.skipped) > dblmuldbl(pairs.visited, kMostSkipped)) {
    alignment = Alignment::irregular;
  } else if (left.aligned()) {
    alignment = right.aligned() ? Alignment::both : Alignment::left;
  } else if (right.aligned()) {
    alignment = Alignment::right;
  } else {
    alignment = static_cast<float>(centred) > dblmuldbl(count, kCentredShare) ? Alignment::centred : Alignment::none;
  }
}

}  // namespace tevk
