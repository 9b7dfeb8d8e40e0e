/*
 * Finds where touching characters are joined by a thin bridge of ink, and proposes a cut there.
 * Two border walks, over the ink and under it, give the columns their paper rows next to the ink.
 * Both searches then look for the two columns between which these borders come closest, one over a
 * whole range, the other by small steps from a starting column. A cut is returned if its squared
 * length is below the limit and exactly two pieces of ink remain without its pixels. Profiles and
 * verdicts are kept for later searches on the same object.
 */
#include "engine/chop/ink_bridge.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>
#include <vector>

#include "engine/model/cuts/cut_geometry.h"

namespace tevk {
namespace {

constexpr int kFewestColumns = 5;

/// Follows the border of the ink, which stays on its right-hand side.
class BorderWalk {
 public:
  enum Heading { kRight, kDown, kLeft, kUp };

  BorderWalk(const CutWindow& window, I2COORD start, Heading heading)
      : window_(window), x_(start.x), y_(start.y), heading_(heading) {}

  bool is_inside() const { return x_ >= 0 && x_ < window_.width(); }
  int x() const { return x_; }
  int y() const { return y_; }

  /// Calls `visit` with the column and row of each step in the direction of `watched`.
  template <class Visit>
  void run(Heading watched, Visit visit) {
    // The walk ends when it leaves the window sideways. On a border that closes on itself it would
    // go round for good, so the steps are limited to twice the four headings at each place, with a
    // margin of one pixel counted in.
    for (int steps = 8 * (window_.width() + 2) * (window_.height() + 2); is_inside() && steps > 0; --steps) {
      const auto [dx, dy] = kWays[heading_];
      // Ink ahead: turning left on the spot brings that ink to the right-hand side.
      if (window_.is_ink(x_ + dx, y_ + dy)) {
        heading_ = turned(3);
        continue;
      }
      if (heading_ == watched) visit(x_, y_);
      x_ += dx;
      y_ += dy;
      const auto [right_dx, right_dy] = kWays[turned(1)];
      // Paper on the right after the step means that the ink ended at a corner. Going in there and
      // turning right brings the same ink back to the right-hand side.
      if (!is_inside() || window_.is_ink(x_ + right_dx, y_ + right_dy)) continue;
      x_ += right_dx;
      y_ += right_dy;
      heading_ = turned(1);
    }
  }

 private:
  struct Way {
    int dx, dy;
  };
  static constexpr std::array<Way, 4> kWays = {{{1, 0}, {0, 1}, {-1, 0}, {0, -1}}};
  Heading turned(int quarters) const { return static_cast<Heading>((heading_ + quarters) % 4); }

  const CutWindow& window_;
  int x_;
  int y_;
  Heading heading_;
};

/// Walks from one side of the window to the other, over the ink or under it; false when the ink has a gap.
template <class Visit>
bool walk_across(const CutWindow& window, bool above, Visit visit) {
  // With the ink on the right, the way over it runs from left to right, and the way under it from
  // right to left.
  const int column = above ? 0 : window.width() - 1;
  const int way = above ? 1 : -1;
  for (int y = above ? 0 : window.height() - 1; y >= 0 && y < window.height(); y += way) {
    if (!window.is_ink(column, y)) continue;
    const BorderWalk::Heading heading = above ? BorderWalk::kRight : BorderWalk::kLeft;
    // Starts on the paper next to the ink, which may be the row above or below the window; is_ink
    // takes those as paper.
    BorderWalk walk(window, {column, y - way}, heading);
    walk.run(heading, visit);
    if (above ? walk.x() >= window.width() : walk.x() < 0) return true;
    // Still being inside means that the steps ran out.
    if (walk.is_inside()) return false;
    // This piece didn't reach the far side, and the walk came out where it had begun. The scan
    // goes on behind the rows that it passed.
    y = above ? std::max(y, walk.y()) : std::min(y, walk.y());
  }
  return false;
}

// Stores window row y as y + 1, so that 0 is the paper above the window and height + 1 the paper
// below. Where a border passes a column more than once, the lowest paper over the ink and the
// highest under it count. Ink in rows 3 to 5 gives top 3 and bottom 7, a distance of 4.
std::optional<PaperProfiles> measure_profiles(const CutWindow& window) {
  if (!window.has_margin()) return {};
  // Writes to the bitmap itself, though the window is const. The test before it makes sure that
  // there are pixels on each side to clear.
  window.clear_margin();
  const int columns = std::min(window.width(), kMostCutColumns);
  PaperProfiles profiles{std::vector<int>(columns, 0), std::vector<int>(columns, window.height() + 1)};
  const bool is_whole = walk_across(window, true,
                                    [&](int x, int y) {
                                      if (x < columns) profiles.top[x] = std::max(profiles.top[x], y + 1);
                                    }) &&
                        walk_across(window, false, [&](int x, int y) {
                          if (x < columns) profiles.bottom[x] = std::min(profiles.bottom[x], y + 1);
                        });
  if (!is_whole) return {};
  return profiles;
}

/// The thinnest bridge so far, from its bottom end at column `from` to its top end at `to`.
class BridgeSearch {
 public:
  BridgeSearch(const PaperProfiles& profiles, int from, int cost, int tie, int target)
      : from_(from), to_(from), profiles_(profiles), cost_(cost), tie_(tie), target_(target) {}

  int from() const { return from_; }
  int to() const { return to_; }
  int cost() const { return cost_; }

  // Takes a bridge if its squared length is smaller, or equal with the sum of its ends nearer to
  // the target, which is therefore twice a column. Ends 2 columns and 3 rows apart cost 4 + 9 =
  // 13, less than 16 for 4 rows upright.
  bool offer(int from, int to) {
    const int rows = profiles_.bottom[from] - profiles_.top[to];
    // Refusing borders that meet or overlap keeps the direction of an accepted bridge upward.
    if (rows <= 0) return false;
    const int cost = rows * rows + (to - from) * (to - from);
    const int tie = std::abs(from + to - target_);
    if (cost > cost_ || (cost == cost_ && tie >= tie_)) return false;
    from_ = from;
    to_ = to;
    cost_ = cost;
    tie_ = tie;
    return true;
  }

 private:
  int from_;
  int to_;
  const PaperProfiles& profiles_;
  int cost_;
  int tie_;
  int target_;
};

/// Pieces of ink, which are joined from row to row.
class InkParts {
 public:
  int count() const { return count_; }

  // Runs must come from left to right, with end_row after each row. A run starts as a piece of its
  // own, and joining two different pieces lowers the count by one.
  void add_run(int start, int end) {
    if (start >= end) return;
    const int own = static_cast<int>(joined_to_.size());
    joined_to_.push_back(own);
    ++count_;
    row_.push_back({start, end, own});
    while (above_ < last_row_.size() && last_row_[above_].end <= start) ++above_;
    // Ends are exclusive, so runs 0 to 3 and 3 to 5 in neighbouring rows meet at a corner and stay
    // apart. above_ isn't moved here, as a long run above may also touch the next one.
    for (std::size_t i = above_; i < last_row_.size() && last_row_[i].start < end; ++i) join(last_row_[i].part, own);
  }
  void end_row() {
    std::swap(last_row_, row_);
    row_.clear();
    above_ = 0;
  }

 private:
  struct Run {
    int start;
    int end;
    int part;
  };

  int root_of(int part) {
    while (joined_to_[part] != part) part = joined_to_[part] = joined_to_[joined_to_[part]];
    return part;
  }
  void join(int a, int b) {
    a = root_of(a);
    b = root_of(b);
    if (a == b) return;
    joined_to_[b] = a;
    --count_;
  }

  int count_ = 0;
  std::vector<int> joined_to_;
  std::vector<Run> last_row_;
  std::vector<Run> row_;
  std::size_t above_ = 0;  // the first run of the last row that may touch the next one of this row
};

/// Pieces of the ink without the pixels along the cut.
int count_parts(const CutWindow& window, const CutPath& cut) {
  const int width = window.width(), height = window.height();
  // Must be above 0, as the slope is divided by it; parts_ink sees to that.
  const int rows = -cut.direction.y;
  InkParts parts;
  for (int y = 0; y < height; ++y) {
    const int i = cut.start.y - 1 - y;  // the first row of the profiles lies above the window
    int gap = width;
    if (i >= 0 && i <= rows) {
      // Division truncates toward 0, so half the divisor is added with the sign of the slope to
      // round to the nearest column. For direction (-3, -4) and i = 2 this is (-12 - 4) / 8 = -2.
      const int x = cut.start.x + (2 * cut.direction.x * i + (cut.direction.x < 0 ? -rows : rows)) / (2 * rows);
      gap = std::clamp(x, 0, width - 1);
    }
    for (int x = window.find(true, 0, y); x < width;) {
      const int end = window.find(false, x, y);
      // Leaves out the pixel at the gap: a run from 2 to 8 with the gap at 5 becomes 2 to 5 and 6
      // to 8. In rows without a cut the gap is the width, and the second run is empty.
      parts.add_run(x, std::min(gap, end));
      parts.add_run(std::max(gap + 1, x), end);
      x = window.find(true, end, y);
    }
    parts.end_row();
  }
  return parts.count();
}

CutPath path_of(const BridgeSearch& search, const PaperProfiles& profiles) {
  const int bottom = profiles.bottom[search.from()];
  return {{search.from(), bottom}, {search.to() - search.from(), profiles.top[search.to()] - bottom}};
}

}  // namespace

const PaperProfiles* InkBridges::profiles() {
  if (!is_measured_ && window_.width() >= kFewestColumns) profiles_ = measure_profiles(window_);
  // Set after a failure too, so a window without profiles isn't measured again.
  is_measured_ = true;
  return profiles_ ? &*profiles_ : nullptr;
}

bool InkBridges::parts_ink(const CutPath& cut) {
  for (const JudgedCut& known : judged_) {
    if (known.cut.start == cut.start && known.cut.direction == cut.direction) return known.parts_ink;
  }
  // The direction is tested first because count_parts divides by the rows of the cut. A dot apart
  // from both halves makes a third piece and fails the cut.
  judged_.push_back({cut, cut.direction.y < 0 && count_parts(window_, cut) == 2});
  return judged_.back().parts_ink;
}

std::optional<CutPath> InkBridges::find_thinnest(int characters, int limit) {
  const int width = window_.width();
  const PaperProfiles* const paper = profiles();
  if (!paper) return {};
  // The range goes from half an expected width to one and a half: width 40 and 2 characters give
  // 20, and columns 10 to 29.
  const int expected = width / characters;
  const int low = expected < 4 ? 2 : expected / 2;
  const int high = std::min({expected / 2 + expected, width - 2, static_cast<int>(paper->top.size())});
  if (low >= high) return {};

  int best = -1;
  int length = window_.height() + 1;
  int tie = width;
  for (int column = low; column < high; ++column) {
    const int here = paper->bottom[column] - paper->top[column];
    // Twice the distance from the middle, which keeps it whole. It equals the tie of an upright
    // bridge in BridgeSearch with width - 1 as target.
    const int here_tie = std::abs(2 * column + 1 - width);
    if (here > length || (here == length && here_tie >= tie)) continue;
    best = column;
    length = here;
    tie = here_tie;
  }
  if (best < 0) return {};
  BridgeSearch search(*paper, best, length * length, tie, width - 1);
  for (int top = low; top < high; ++top) {
    // The columns alone cost distance * distance, so pairs further apart can't win. The bound
    // tightens as the cost falls.
    for (int distance = 1; distance * distance <= search.cost(); ++distance) {
      if (top - distance < low && top + distance >= high) break;
      if (top - distance >= low) search.offer(top - distance, top);
      if (top + distance < high) search.offer(top + distance, top);
    }
  }
  const bool is_upright = search.from() == search.to();
  // The shortest upright bridge at an end of the range may go on thinning beyond it, so it isn't
  // taken.
  if (is_upright && (search.from() == low || search.from() == high - 1)) return {};
  const CutPath cut = path_of(search, *paper);
  return dot(cut.direction, cut.direction) < limit && parts_ink(cut) ? std::optional(cut) : std::nullopt;
}

std::optional<CutPath> InkBridges::follow_thinner(int characters, int limit) {
  constexpr int kReach = 2;
  const int width = window_.width();
  const PaperProfiles* const paper = profiles();
  if (!paper) return {};
  const int columns = static_cast<int>(paper->top.size());
  // For width 40 and 3 characters the start is column 13 and the target 26, twice that column.
  const int target = (characters / 2 + 2 * width - 1) / characters;
  const int start = std::min((characters / 2 + width - 1) / characters, columns - 1);
  const int height = window_.height() + 1;
  BridgeSearch search(*paper, start, height * height, width, target);

  /// Moves one end around the column of the other.
  const auto move_end = [&](bool moves_top, int fixed, int around) {
    const auto offer = [&](int column) {
      if (column < 0 || column >= columns) return false;
      return moves_top ? search.offer(fixed, column) : search.offer(column, fixed);
    };
    bool changed = offer(fixed);
    // Offers go on after a success, as |= evaluates both sides, so the best column in reach stays.
    for (int distance = 1; distance <= kReach && distance * distance <= search.cost(); ++distance) {
      changed |= offer(around - distance);
      changed |= offer(around + distance);
    }
    return changed;
  };
  const auto is_inside = [width](int column) { return column >= 2 && column <= width - 3; };
  move_end(false, search.to(), search.to());
  // Top and bottom end move in turn until neither improves. This comes to an end because each
  // change lowers the cost, or the tie at equal cost.
  for (int unchanged = 0, step = 0; unchanged < 2; ++step) {
    // A bridge that drifts into the two outermost columns on either side is given up.
    if (!is_inside(search.from()) || !is_inside(search.to())) return {};
    const bool moves_top = step % 2 == 0;
    const bool changed =
        moves_top ? move_end(true, search.from(), search.to()) : move_end(false, search.to(), search.from());
    unchanged = changed ? 0 : unchanged + 1;
  }
  const CutPath cut = path_of(search, *paper);
  // The length is tested first, which saves counting pieces for cuts that are too long.
  return dot(cut.direction, cut.direction) < limit && parts_ink(cut) ? std::optional(cut) : std::nullopt;
}

}  // namespace tevk
