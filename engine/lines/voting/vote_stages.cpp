/*
 * Lets engine lines correct the page's lines, one axis at a time. Page lines without an engine
 * line to back them move to a group beside theirs, thick ones around words are split into two
 * edges, page lines grow over engine lines, and engine lines still uncovered become page lines.
 * All this relies on groups ordered across the axis, on records ordered by their start within a
 * group, and on no group being empty, since the first record is read without asking.
 */
#include "engine/lines/voting/vote_stages.h"

#include <cmath>
#include <cstdlib>
#include <optional>

#include "engine/params/lines.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

bool is_zone_edge(const LineGroup& group) { return group.front().source == LineSource::zone; }
bool is_of_page(const VoteRecord& record) { return record.source == LineSource::page; }

// Gaps between the records count as spanned; merely touching the group at an end doesn't.
bool spans(const LineGroup& group, Axis axis, const LineCourse& course) {
  return group.front().course(axis).from < course.to && course.from < group.back().course(axis).to;
}

double side_of(const VoteRecord& record, Axis axis, int along) {
  return side_at(record.line, record.equation, axis, along);
}

// Only the end point of the line changes. Whoever needs `equation` after a move has to renew it,
// as visit_engine_line does.
void move_start(VoteRecord& record, const VoteRecord& to) {
  record.line.x1 = to.line.x1;
  record.line.y1 = to.line.y1;
}
void move_end(VoteRecord& record, const VoteRecord& to) {
  record.line.x2 = to.line.x2;
  record.line.y2 = to.line.y2;
}

/// Whether an engine line beside the record in its group, or anywhere behind it, overlaps it.
bool is_confirmed(const LineGroup& group, std::size_t index, Axis axis) {
  const LineCourse course = group[index].course(axis);
  // The index is made signed before the subtraction, as an unsigned 0 - 1 would wrap round to a
  // huge number.
  return std::any_of(group.begin() + std::max<std::ptrdiff_t>(0, static_cast<std::ptrdiff_t>(index) - 1), group.end(),
                     [&](const VoteRecord& other) {
                       const LineCourse o = other.course(axis);
                       return other.source == LineSource::engine && o.to > course.from && o.from < course.to;
                     });
}

/// The record as the engine lines of another group tell where it lies; none when they don't run along it.
std::optional<VoteRecord> moved_onto(const LineGroup& group, const VoteRecord& record, Axis axis) {
  const LineCourse course = record.course(axis);
  std::optional<int> start_offset;
  int end_offset = 0, widths = 0, count = 0;
  for (const VoteRecord& other : group) {
    const LineCourse o = other.course(axis);
    if (o.from >= course.to) break;
    // A group that already has a page line along this stretch doesn't take another.
    if (is_of_page(other) && o.to > course.from) return std::nullopt;
    if (other.source != LineSource::engine) continue;
    // Engine lines must keep within the record's extent: for a record from 100 to 500, one from 90
    // to 300 rules the whole group out.
    if (o.from < course.from || o.to > course.to) return std::nullopt;
    const double at_start = side_of(record, axis, o.from), at_end = side_of(record, axis, o.to);
    const auto is_within = [&record](double place, int side) {
      return std::abs(std::max(0, trunc_plus_half(place)) - side) <= record.line.width / 2;
    };
    // One matching end is enough. At a record width of 5 a side may be off by 2 pixels.
    if (!is_within(at_start, o.side_from) && !is_within(at_end, o.side_to)) continue;
    // The first matching engine line sets the shift of the start, the last one that of the end.
    // Both are cut to whole pixels: 103 against 100.4 shifts by 2.
    if (!start_offset) start_offset = static_cast<int>(o.side_from - at_start);
    end_offset = static_cast<int>(o.side_to - at_end);
    widths += other.line.width;
    ++count;
  }
  if (count == 0) return std::nullopt;
  VoteRecord moved = record;
  set_course(moved.line, axis, {course.from, course.side_from + *start_offset, course.to, course.side_to + end_offset});
  moved.line.width = static_cast<uint16_t>(trunc_plus_half(static_cast<double>(widths) / count));
  return moved;
}

/// The nearest group on one side that overlaps the record; -1 for none.
int group_beside(const std::vector<LineGroup>& groups, int index, int step, const LineCourse& course, Axis axis) {
  for (int i = index + step; i >= 0 && i < static_cast<int>(groups.size()); i += step) {
    // The groups are ordered across the axis, so the first hit is the nearest. If it can't take
    // the record, no farther one is asked.
    if (!is_zone_edge(groups[i]) && spans(groups[i], axis, course)) return i;
  }
  return -1;
}

bool rehome(std::vector<LineGroup>& groups, int index, const VoteRecord& record, Axis axis) {
  const LineCourse course = record.course(axis);
  bool is_moved = false;
  // Both sides are tried, so one record may end up in two groups.
  for (int step : {-1, 1}) {
    const int beside = group_beside(groups, index, step, course, axis);
    const std::optional<VoteRecord> moved = beside < 0 ? std::nullopt : moved_onto(groups[beside], record, axis);
    if (!moved) continue;
    LineGroup& group = groups[beside];
    // The place in front of the first record that doesn't start earlier keeps the group ordered by
    // start.
    const auto place =
        std::ranges::find_if(group, [&](const VoteRecord& other) { return other.course(axis).from >= course.from; });
    if (place == group.end()) continue;
    group.insert(place, *moved);
    is_moved = true;
  }
  return is_moved;
}

/// How a band lies around its words: the free space at both edges.
struct TextBand {
  int before;
  int behind;
};

/// None when a word sticks out of the line, or none lies in it.
std::optional<TextBand> band_around_words(const VoteRecord& record, Axis axis, const VotePage& page) {
  const Axis across = cross_axis(axis);
  const LineCourse course = record.course(axis);
  const int half = record.line.width / 2;
  double before = page.image.y_size(), behind = before;
  int words = 0;
  for (const I2BOX& word : page.words.boxes) {
    if (high_side(word, axis) < course.from || low_side(word, axis) > course.to) continue;
    const double at_start = side_of(record, axis, low_side(word, axis));
    const double at_end = side_of(record, axis, high_side(word, axis));
    const int low = low_side(word, across), high = high_side(word, across);
    // Words that the middle of the line doesn't pass through have no say.
    if (low > std::max(at_start, at_end) || std::min(at_start, at_end) > high) continue;
    if (low < std::max(at_start, at_end) - half - 1 || high > std::min(at_start, at_end) + half + 1) {
      return std::nullopt;
    }
    // A level line at 100 with a width of 40 has its bounds at 79 and 121, so a word from 88 to
    // 112 leaves 9 pixels on each side.
    before = std::min(before, low - (at_start - half - 1));
    behind = std::min(behind, at_start + half + 1 - high);
    // Small boxes narrow the free space as well, but don't make a band on their own.
    words += word.width() > page.words.least_side && word.height() > page.words.least_side;
  }
  if (words == 0) return std::nullopt;
  return TextBand{static_cast<int>(before), static_cast<int>(behind)};
}

double mean_crossing_width(const VoteRecord& record) {
  int sum = 0, count = 0;
  for (const VoteCrossing& crossing : record.crossings) {
    if (crossing.source == LineSource::zone) continue;
    sum += crossing.width;
    ++count;
  }
  return count == 0 ? 0 : static_cast<double>(sum) / count;
}

/// Of the line at one edge of a band: as wide as the lines that cross it, but beside the words.
int edge_width(double crossing_width, int free_space) {
  int width = crossing_width == 0 ? free_space / 2 : static_cast<int>(crossing_width);
  if (free_space < width) width = free_space - 1;
  return std::max(1, width);
}

VoteRecord edge_line(const VoteRecord& band, Axis axis, int offset, int width) {
  VoteRecord edge = band;
  LineCourse course = band.course(axis);
  course.side_from += offset;
  course.side_to += offset;
  set_course(edge.line, axis, course);
  edge.line.width = static_cast<uint16_t>(width);
  edge.equation = equation_of(edge.line);
  return edge;
}

/// The start goes back over the engine lines in front of the record.
void extend_start(LineGroup& group, int index, Axis axis, double gap) {
  for (int i = index - 1; i >= 0 && !is_of_page(group[i]); --i) {
    const LineCourse other = group[i].course(axis);
    // The start is read anew after each move, so engine lines carry it on: with a gap of 11 pixels
    // a start at 200 goes to 150 over a line from 150 to 195, then to 100 over one from 100 to
    // 145.
    const int start = group[index].course(axis).from;
    if (start - other.to < gap && other.from < start) move_start(group[index], group[i]);
  }
}

/// The last line of the page that goes on where the record ends; -1 for none.
int find_continuation(const LineGroup& group, int index, Axis axis, double gap) {
  const int end = group[index].course(axis).to;
  int last = -1;
  for (int i = index + 1; i < static_cast<int>(group.size()); ++i) {
    if (!is_of_page(group[i])) continue;
    const LineCourse other = group[i].course(axis);
    // Candidates are measured from the end of the record itself, not from each other.
    // extend_page_lines goes on with the one found and leaves this record's end where it is.
    if (other.from - end > gap) break;
    if (axis == Axis::horizontal ? other.to >= end : other.to > end) last = i;
  }
  return last;
}

/// The end goes on over engine lines up to the next line of the page, and joins that when they lead to it. Answers the
/// index of the record that comes next.
int extend_end(LineGroup& group, int index, Axis axis, double gap) {
  const int count = static_cast<int>(group.size());
  int next = index + 1;
  while (next < count && !is_of_page(group[next])) ++next;
  const auto lies_before_next = [&](const LineCourse& c) {
    return next == count || c.to < group[next].course(axis).from;
  };
  // Engine lines that start in front of the record may still reach past its end. They count only
  // if they stop before the next page line begins.
  for (int i = index - 1; i >= 0; --i) {
    const LineCourse other = group[i].course(axis);
    const bool is_longer = other.to > group[index].course(axis).to;
    if (group[i].source == LineSource::engine && is_longer && lies_before_next(other)) move_end(group[index], group[i]);
  }

  bool is_extended = false;
  for (int i = index + 1; i < next; ++i) {
    const LineCourse other = group[i].course(axis);
    const int end = group[index].course(axis).to;
    if (other.from - end >= gap) break;
    if (other.to <= end) continue;
    move_end(group[index], group[i]);
    is_extended = true;
  }
  if (is_extended && next < count && group[next].course(axis).from - group[index].course(axis).to <= gap) {
    if (group[next].course(axis).to > group[index].course(axis).to) move_end(group[index], group[next]);
    group.erase(group.begin() + next);
  }
  return next;
}

int least_length(const RLINE& line, Axis axis, const VotePage& page) {
  const bool across = axis == Axis::horizontal;
  const FLOAT_THRESHOLD& inches =
      line.style == PageLineStyle::Dashed
          ? (across ? postprocess_Lines_MinLengths_Dashed_Horizontal : postprocess_Lines_MinLengths_Dashed_Vertical)
      : line.style == PageLineStyle::Dotted
          ? (across ? postprocess_Lines_MinLengths_Dotted_Horizontal : postprocess_Lines_MinLengths_Dotted_Vertical)
          : (across ? postprocess_Lines_MinLengths_Solid_Horizontal : postprocess_Lines_MinLengths_Solid_Vertical);
  // At 300 dpi a limit of 0.5 inches is 150 pixels. Styles other than dashed and dotted go by the
  // solid limits.
  return static_cast<int>(static_cast<float>(page.resolution_along(axis)) * inches);
}

// Walks through one group and turns chains of engine lines into page lines where none runs yet.
// Each step answers an index beyond its own, so the walk comes to an end.
class LineAcceptance {
 public:
  LineAcceptance(LineGroup& group, Axis axis, const VotePage& page) : group_(group), axis_(axis), page_(page) {}

  void run() {
    for (int i = 0; i < count();) i = is_of_page(group_[i]) ? behind_page_line(i) : visit_engine_line(i);
  }

 private:
  /// Engine lines that go on in each other, from the first to before `end`.
  struct Chain {
    int last = -1;  // the one that reaches farthest; -1: lines of the page are in the way
    int end = 0;
  };

  int count() const { return static_cast<int>(group_.size()); }
  LineCourse course(int index) const { return group_[index].course(axis_); }

  int behind_page_line(int index) const;
  int visit_engine_line(int index);
  bool is_covered(int index) const;
  Chain chain_from(int index) const;
  bool runs_into_page_line(int index) const;

  LineGroup& group_;
  const Axis axis_;
  const VotePage& page_;
};

int LineAcceptance::behind_page_line(int index) const {
  const int end = course(index).to;
  int next = index + 1;
  while (next < count() && (is_of_page(group_[next]) || course(next).from < end)) ++next;
  return next;
}

bool LineAcceptance::is_covered(int index) const {
  return std::any_of(group_.begin(), group_.begin() + index, [&](const VoteRecord& other) {
    return is_of_page(other) && other.course(axis_).to > course(index).from;
  });
}

bool LineAcceptance::runs_into_page_line(int index) const {
  return std::any_of(group_.begin() + index + 1, group_.end(), [&](const VoteRecord& other) {
    return is_of_page(other) && other.course(axis_).from < course(index).to;
  });
}

LineAcceptance::Chain LineAcceptance::chain_from(int index) const {
  Chain chain;
  for (chain.end = index; chain.end < count() && !is_of_page(group_[chain.end]); ++chain.end) {
    const bool is_open = chain.last == -1;
    // At 300 dpi the gap is 11.8 pixels: 0 to 100 and 108 to 200 make a chain, while 230 to 300 is
    // left for the next one.
    if (!is_open && course(chain.end).from - course(chain.last).to > page_.largest_gap()) break;
    const bool is_farther = is_open || course(chain.end).to > course(chain.last).to;
    // A piece that overlaps a later page line is passed over, but can't be where the chain ends.
    if (is_farther && !runs_into_page_line(chain.end)) chain.last = chain.end;
  }
  return chain;
}

/// Answers the index of the record that comes next.
int LineAcceptance::visit_engine_line(int index) {
  if (is_covered(index)) return index + 1;
  const Chain chain = chain_from(index);
  if (chain.last == -1) return count();
  VoteRecord line = group_[index];
  move_end(line, group_[chain.last]);
  line.line.width = group_[chain.last].line.width;
  const bool is_underline =
      page_.letters_tell_underlines && axis_ == Axis::horizontal && line.line.kind == PageLineKind::Underline;
  // Only this piece is given up; the next one may still start a chain of its own.
  if (is_underline || line.course(axis_).length() < least_length(line.line, axis_, page_)) return index + 1;
  // The source `page` is what brings the copy into the result. The engine lines that it was made
  // from stay in the group behind it.
  line.source = LineSource::page;
  line.equation = equation_of(line.line);
  line.crossings.clear();
  group_.insert(group_.begin() + index, std::move(line));
  // The insertion moved the records up by one, so this is the one that `end` stood for.
  return chain.end + 1;
}

}  // namespace

void rehome_page_lines(std::vector<LineGroup>& groups, Axis axis) {
  for (int i = 0; i < static_cast<int>(groups.size()); ++i) {
    if (is_zone_edge(groups[i])) continue;
    for (std::size_t k = 0; k < groups[i].size();) {
      const VoteRecord record = groups[i][k];
      // The order of the tests matters: rehome already puts copies into other groups, so it may
      // run only for a page line that isn't confirmed. A record moved to a later group is met
      // again there and stays, as the engine lines behind it confirm it.
      const bool stays = !is_of_page(record) || is_confirmed(groups[i], k, axis) || !rehome(groups, i, record, axis);
      if (stays) {
        ++k;
      } else {
        groups[i].erase(groups[i].begin() + static_cast<std::ptrdiff_t>(k));
      }
    }
    // An emptied group has no first record for later steps to read. The step back keeps the group
    // that moves up from being skipped.
    if (groups[i].empty()) groups.erase(groups.begin() + i--);
  }
}

void split_text_bands(std::vector<LineGroup>& groups, const std::vector<LineGroup>& crossing_groups, Axis axis,
                      const VotePage& page) {
  constexpr int kThick = 20;  // pixels
  std::vector<LineGroup> edges;
  for (LineGroup& group : groups) {
    std::erase_if(group, [&](const VoteRecord& record) {
      const bool is_thick = is_of_page(record) && record.line.width >= kThick;
      const std::optional<TextBand> band = is_thick ? band_around_words(record, axis, page) : std::nullopt;
      if (!band) return false;
      const int half = record.line.width / 2;
      const double crossing_width = mean_crossing_width(record);
      const int before = edge_width(crossing_width, band->before), behind = edge_width(crossing_width, band->behind);
      edges.push_back({edge_line(record, axis, before / 2 - half, before)});
      edges.push_back({edge_line(record, axis, half - behind / 2, behind)});
      return true;
    });
  }
  // Emptied groups have to go before the edges look for their places, because lies_before reads
  // the first record of each group.
  std::erase_if(groups, [](const LineGroup& group) { return group.empty(); });
  for (LineGroup& edge : edges) {
    for (const LineGroup& others : crossing_groups) add_crossings(edge.front(), axis, others, page.image);
    const auto place = std::ranges::find_if(groups, [&](const LineGroup& g) { return !lies_before(g, edge, axis); });
    groups.insert(place, std::move(edge));
  }
}

void extend_page_lines(std::vector<LineGroup>& groups, Axis axis, const VotePage& page) {
  const double gap = page.largest_gap();
  for (LineGroup& group : groups) {
    for (int i = 0; i < static_cast<int>(group.size());) {
      const int end = group[i].course(axis).to;
      const bool is_covered = std::any_of(group.begin(), group.begin() + i, [&](const VoteRecord& other) {
        return is_of_page(other) && other.course(axis).to > end;
      });
      // Page lines without a width, and those that an earlier page line outreaches, stay as they
      // are.
      if (!is_of_page(group[i]) || group[i].line.width == 0 || is_covered) {
        ++i;
        continue;
      }
      extend_start(group, i, axis, gap);
      const int continuation = find_continuation(group, i, axis, gap);
      i = continuation >= 0 ? continuation : extend_end(group, i, axis, gap);
    }
  }
}

void accept_engine_lines(std::vector<LineGroup>& groups, Axis axis, const VotePage& page) {
  for (LineGroup& group : groups) {
    if (!is_zone_edge(group)) LineAcceptance(group, axis, page).run();
  }
}

}  // namespace tevk
