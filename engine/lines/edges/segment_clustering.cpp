/*
 * Turns the straight runs of one direction into lines. cluster_segments wraps each accepted run in
 * a SEGMENT_LINE, sorts the lines by offset, lets LineMerger join neighbours, averages the offsets
 * and then parts lines at wide gaps. It can be called again on its own result, and then it merges
 * the lines it is given and leaves the segments alone. Runs are popped from one list before they
 * are appended to another. trim_crooked_ends is a separate pass over finished lines.
 */
#include "engine/lines/edges/segment_clustering.h"

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <limits>

#include "engine/lines/line_views.h"
#include "engine/params/lines.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/log.h"
#include "host/base/parameter.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constinit INT_THRESHOLD dumps_lines{0};
constinit INT_THRESHOLD splits_at_gaps{1};

// Pixels. Runs below the first are dropped, as are those below the second that are steep.
constexpr int kMinExtent = 3;
constexpr int kSureExtent = 10;
constexpr double kSteep = 0.25;

// The minimum for later rounds: a part cut off at a gap has to be longer than this to stay.
constexpr int kMinSplitPart = 10;
constexpr int kSameOutlineGap = 5;  // steps
constexpr int kLocalReach = 4;      // distances at which lines that bend towards each other may still join

// Takes 8 by 2 pixels, since 2 is not above 0.25 * 8, but not 8 by 3. From a larger extent of 10
// on the slope no longer matters, so 12 by 11 passes too.
bool is_line_like(const LINE_SEGMENT& segment) {
  const I2COORD extent = segment.end - segment.start;
  const auto [smaller, larger] = std::minmax({std::abs(extent.x), std::abs(extent.y)});
  if (larger < kMinExtent) return false;
  return larger >= kSureExtent || smaller <= kSteep * larger;
}

void take_geometry(Direction d, SEGMENT_LINE& line, const LINE_SEGMENT& segment) {
  place_on_segment(line, segment);
  line.offset = segment.offset;
  line.length = std::abs(segment.extent(d));
}

SEGMENT_LINE* line_of_segment(Direction d, LINE_SEGMENT* segment) {
  auto* line = new SEGMENT_LINE;
  take_geometry(d, *line, *segment);
  line->segments.append_at_end(segment);
  segment->line = line;
  return line;
}

void make_lines(Direction d, DLIST<LINE_SEGMENT>& segments, DLIST<SEGMENT_LINE>& lines) {
  while (LINE_SEGMENT* segment = segments.pop_front()) {
    if (is_line_like(*segment)) {
      lines.append_at_end(line_of_segment(d, segment));
    } else {
      delete segment;
    }
  }
}

// Pointers serve as names for lines and runs. The file is opened anew on each call, so it holds
// the lines of the latest one.
void dump_lines(const DLIST<SEGMENT_LINE>& lines) {
  const std::string& folder = save_lines_dir.text();
  if (folder.empty()) return;
  const std::string path = folder + "/line_koord.txt";
  std::ofstream file(path);
  for (const SEGMENT_LINE* line : lines) {
    file << line << " (" << line->segments.front() << "): (" << line->start.x << ',' << line->start.y << ")-("
         << line->end.x << ',' << line->end.y << ")\n";
  }
  log_unless_written(file.flush().good(), path);
}

/// Whether the second line goes on where the first one ends, on the same outline.
bool lines_continue_on_outline(const SEGMENT_LINE& line, const SEGMENT_LINE& next) {
  const LINE_SEGMENT& last = *line.segments.back();
  const LINE_SEGMENT& first = *next.segments.front();
  return last.outline == first.outline && std::abs(last.end_index - first.start_index) < kSameOutlineGap;
}

/// How far a line lies from the run of another one that is nearest to it.
float local_offset_difference(const SEGMENT_LINE& line, const SEGMENT_LINE& other) {
  const F4COORD middle = (other.start_f + other.end_f) / 2;
  const LINE_SEGMENT* nearest = line.segments.front();
  float least = std::numeric_limits<float>::max();
  // Squared distances are enough to find the nearest run, so no root is taken.
  for (const LINE_SEGMENT* segment : line.segments) {
    const F4COORD way = (segment->start_f + segment->end_f) / 2 - middle;
    const float distance = F4COORD::dot(way, way);
    if (distance < least) {
      least = distance;
      nearest = segment;
    }
  }
  // Signed: positive when the other line has the greater offset. passes_locally relies on this.
  return other.offset - nearest->offset;
}

/// Joins lines that lie within a distance of each other. It walks away from the ink that they bound.
class LineMerger {
 public:
  LineMerger(Direction d, double distance, DLIST<SEGMENT_LINE>& lines)
      : direction_(d), forward_(d == EAST || d == NORTH), distance_(distance), lines_(lines) {}

  // The list must be sorted by offset. `line` stays in place while neighbours join it and moves on
  // once the next one is refused; before that, merge_distant looks past the refused one.
  void run() {
    SEGMENT_LINE* line = forward_ ? lines_.front() : lines_.back();
    while (line && !run_is_cancelled()) {
      SEGMENT_LINE* next = next_of(line);
      if (!next) return;
      if (belongs_to(*line, *next)) {
        merge(*line, next);
      } else {
        merge_distant(*line, next_of(next));
        line = next_of(line);
      }
    }
  }

 private:
  SEGMENT_LINE* next_of(const SEGMENT_LINE* line) const {
    return forward_ ? lines_.next_of(line) : lines_.previous_of(line);
  }

  // One-sided: a forward walk accepts a lesser local offset by however much, a backward walk a
  // greater one. The callers bound the overall distance.
  bool passes_locally(const SEGMENT_LINE& line, const SEGMENT_LINE& other) const {
    const float difference = local_offset_difference(line, other);
    return forward_ ? difference < distance_ : difference > -distance_;
  }

  // With a distance of 4, offsets 3 apart join at once, and 15 apart join if the nearest run
  // passes. At 4.5 apart, lines that fail there may still join when one follows the other on the
  // same outline. That test depends on the order of its arguments, hence the swap in backward
  // walks.
  bool belongs_to(const SEGMENT_LINE& line, const SEGMENT_LINE& next) const {
    const float apart = std::abs(next.offset - line.offset);
    if (apart < distance_) return true;
    if (apart < kLocalReach * distance_ && passes_locally(line, next)) return true;
    return apart < distance_ + 1 &&
           (forward_ ? lines_continue_on_outline(line, next) : lines_continue_on_outline(next, line));
  }

  // Starts behind the line that belongs_to refused. As the list is sorted, the first line out of
  // reach ends the search.
  void merge_distant(SEGMENT_LINE& line, SEGMENT_LINE* other) {
    while (other && !run_is_cancelled() && std::abs(other->offset - line.offset) < kLocalReach * distance_) {
      // Fetched before the merge, which deletes `other`.
      SEGMENT_LINE* next = next_of(other);
      if (passes_locally(line, *other)) merge(line, other);
      other = next;
    }
  }

  void merge(SEGMENT_LINE& line, SEGMENT_LINE* other) {
    absorb_segment_line(line, *other);
    lines_.remove(other);
    delete other;
  }

  Direction direction_;
  bool forward_;
  double distance_;
  DLIST<SEGMENT_LINE>& lines_;
};

/// The first run that lies more than `limit` behind all before it.
LINE_SEGMENT* segment_after_gap(Direction d, const SEGMENT_LINE& line, int limit) {
  // The farthest end so far, not that of the previous run, since a long run can reach past later
  // ones. With runs 0-100, 20-40 and 160-200 and a limit of 50, the third is returned, as 160 -
  // 100 = 60.
  int end = along(d, line.segments.front()->end);
  for (LINE_SEGMENT* segment : line.segments) {
    if (segment == line.segments.front()) continue;
    if (along(d, segment->start) - end > limit) return segment;
    end = std::max(end, along(d, segment->end));
  }
  return nullptr;
}

/// Parts a line before one of its runs, and returns what follows. Both parts are put together anew.
SEGMENT_LINE* split_line_at_segment(Direction d, SEGMENT_LINE& line, LINE_SEGMENT* at) {
  // `at` must lie behind the first run, as it does when it comes from segment_after_gap; otherwise
  // no second line is made and the result is null. The caller owns the returned line.
  DLIST<LINE_SEGMENT> segments = std::move(line.segments);
  LINE_SEGMENT* first = segments.pop_front();
  take_geometry(d, line, *first);
  line.segments.append_at_end(first);
  SEGMENT_LINE* rest = nullptr;
  while (LINE_SEGMENT* segment = segments.pop_front()) {
    // absorb_segment_line takes a whole line, so each run gets one of its own, which is deleted
    // after joining. The one made for `at` stays and collects the runs that follow.
    SEGMENT_LINE* part = line_of_segment(d, segment);
    if (segment == at) {
      rest = part;
      continue;
    }
    absorb_segment_line(rest ? *rest : line, *part);
    delete part;
  }
  return rest;
}

void show_split(const SEGMENT_LINE& line, const SEGMENT_LINE& rest) {
  const auto window = open_debug_image_window("split");
  if (!window) return;
  for (const SEGMENT_LINE* part : {&line, &rest}) show_segment_list("split", part->segments, window.get());
  window->update();
}

void split_gaps(Direction d, int gap_limit, int min_length, DLIST<SEGMENT_LINE>& lines) {
  DLIST_ITERATOR<SEGMENT_LINE> at(lines);
  at.begin();
  // The iterator is advanced when a line has no gap left, so a line with several gaps is parted
  // step by step.
  while (SEGMENT_LINE* line = *at) {
    if (run_is_cancelled()) return;
    LINE_SEGMENT* behind_gap = segment_after_gap(d, *line, gap_limit);
    if (!behind_gap) {
      at.next();
      continue;
    }
    SEGMENT_LINE* rest = split_line_at_segment(d, *line, behind_gap);
    if (is_edge_shown(*line)) show_split(*line, *rest);
    if (rest->length > min_length) {
      at.insert(rest);
    } else {
      delete rest;
    }
    if (line->length <= min_length) delete at.remove();
  }
}

constexpr int kMaxCrookedEnd = 20;  // pixels

/// A short run at a line's end that lies aside of its neighbour. `from` and `to`: where the first ends and the next
/// begins.
bool is_crooked_end(Direction d, const LINE_SEGMENT& end, const LINE_SEGMENT& neighbour, F4COORD from, F4COORD to) {
  const int extent = end.extent(d);
  if (extent >= kMaxCrookedEnd || extent >= neighbour.extent(d)) return false;
  // A gap of 3 with a jump of 5 is crooked, since 5 / 3 > 1, whereas a gap of 6 with the same jump
  // is not. The lower bound of 1 keeps touching or overlapping runs from giving a zero or negative
  // divisor.
  const float gap = std::max(along(d, to - from), 1.0F);
  const float jump = std::abs(across(d, to) - across(d, from));
  return jump > 1 && jump / gap > 1;
}

}  // namespace

void cluster_segments(Direction d, double distance, DLIST<LINE_SEGMENT>& segments, DLIST<SEGMENT_LINE>& lines,
                      int resolution) {
  // Noted before make_lines fills the list, because the splitting step needs it as well: a
  // building round keeps parts of any length above 0, later ones ask for more than kMinSplitPart.
  const bool builds = lines.empty();
  if (builds) make_lines(d, segments, lines);
  // LineMerger compares list neighbours, so the order by offset has to be in place first.
  lines.sort(compare_lines_by_offset);
  if (dumps_lines) dump_lines(lines);
  LineMerger(d, distance, lines).run();
  for (SEGMENT_LINE* line : lines) average_line_offset(d, *line);
  // A resolution of 300 gives a gap limit of 150 pixels; at 100 or below, even at 0, it is 50.
  if (splits_at_gaps) split_gaps(d, std::max(resolution, 100) / 2, builds ? 0 : kMinSplitPart, lines);
}

void trim_crooked_ends(Direction d, DLIST<SEGMENT_LINE>& lines) {
  for (SEGMENT_LINE* line : lines) {
    // With three runs or more, dropping the first still leaves the last one a predecessor to be
    // compared with.
    if (line->segments.size() < 3) continue;
    LINE_SEGMENT* first = line->segments.front();
    const LINE_SEGMENT* second = line->segments.next_of(first);
    if (is_crooked_end(d, *first, *second, first->end_f, second->start_f)) remove_end_segment(d, *line, first);
    LINE_SEGMENT* last = line->segments.back();
    const LINE_SEGMENT* before = line->segments.previous_of(last);
    if (is_crooked_end(d, *last, *before, before->end_f, last->start_f)) remove_end_segment(d, *line, last);
  }
}

}  // namespace tevk
