#include "engine/chop/ink_bridge.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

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
    for (int steps = 8 * (window_.width() + 2) * (window_.height() + 2); is_inside() && steps > 0; --steps) {
      const auto [dx, dy] = kWays[heading_];
      if (window_.is_ink(x_ + dx, y_ + dy)) {
        heading_ = turned(3);
        continue;
      }
      if (heading_ == watched) visit(x_, y_);
      x_ += dx;
      y_ += dy;
      const auto [right_dx, right_dy] = kWays[turned(1)];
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
  const int column = above ? 0 : window.width() - 1;
  const int way = above ? 1 : -1;
  for (int y = above ? 0 : window.height() - 1; y >= 0 && y < window.height(); y += way) {
    if (!window.is_ink(column, y)) continue;
    const BorderWalk::Heading heading = above ? BorderWalk::kRight : BorderWalk::kLeft;
    BorderWalk walk(window, {column, y - way}, heading);
    walk.run(heading, visit);
    if (above ? walk.x() >= window.width() : walk.x() < 0) return true;
    if (walk.is_inside()) return false;
    y = above ? std::max(y, walk.y()) : std::min(y, walk.y());
  }
  return false;
}

std::optional<PaperProfiles> measure_profiles(const CutWindow& window) {
  if (!window.has_margin()) return {};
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

  bool offer(int from, int to) {
    const int rows = profiles_.bottom[from] - profiles_.top[to];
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

/// Pieces of the ink without the pixels along the cut; more than two count as three.
int count_parts(const CutWindow& window, const CutPath& cut) {
  const int width = window.width(), height = window.height();
  std::vector<uint8_t> ink(static_cast<std::size_t>(width) * height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) ink[y * width + x] = window.is_ink(x, y);
  }
  const int rows = -cut.direction.y;
  for (int i = 0; i <= rows; ++i) {
    const int y = cut.start.y - i - 1;  // the first row of the profiles lies above the window
    const int x = cut.start.x + (2 * cut.direction.x * i + (cut.direction.x < 0 ? -rows : rows)) / (2 * rows);
    if (y >= 0 && y < height) ink[y * width + std::clamp(x, 0, width - 1)] = 0;
  }
  int parts = 0;
  std::vector<int> open;
  for (int start = 0; start < width * height && parts < 3; ++start) {
    if (!ink[start]) continue;
    ++parts;
    const auto enter = [&](int at) {
      if (!ink[at]) return;
      ink[at] = 0;
      open.push_back(at);
    };
    enter(start);
    while (!open.empty()) {
      const int at = open.back();
      open.pop_back();
      if (at % width > 0) enter(at - 1);
      if (at % width < width - 1) enter(at + 1);
      if (at >= width) enter(at - width);
      if (at < width * (height - 1)) enter(at + width);
    }
  }
  return parts;
}

CutPath path_of(const BridgeSearch& search, const PaperProfiles& profiles) {
  const int bottom = profiles.bottom[search.from()];
  return {{search.from(), bottom}, {search.to() - search.from(), profiles.top[search.to()] - bottom}};
}

}  // namespace

const PaperProfiles* InkBridges::profiles() {
  if (!is_measured_ && window_.width() >= kFewestColumns) profiles_ = measure_profiles(window_);
  is_measured_ = true;
  return profiles_ ? &*profiles_ : nullptr;
}

bool InkBridges::parts_ink(const CutPath& cut) {
  for (const JudgedCut& known : judged_) {
    if (known.cut.start == cut.start && known.cut.direction == cut.direction) return known.parts_ink;
  }
  judged_.push_back({cut, cut.direction.y < 0 && count_parts(window_, cut) == 2});
  return judged_.back().parts_ink;
}

std::optional<CutPath> InkBridges::find_thinnest(int characters) {
  const int width = window_.width();
  const PaperProfiles* const paper = profiles();
  if (!paper) return {};
  const int expected = width / characters;
  const int low = expected < 4 ? 2 : expected / 2;
  const int high = std::min({expected / 2 + expected, width - 2, static_cast<int>(paper->top.size())});
  if (low >= high) return {};

  int best = -1;
  int length = window_.height() + 1;
  int tie = width;
  for (int column = low; column < high; ++column) {
    const int here = paper->bottom[column] - paper->top[column];
    const int here_tie = std::abs(2 * column + 1 - width);
    if (here > length || (here == length && here_tie >= tie)) continue;
    best = column;
    length = here;
    tie = here_tie;
  }
  if (best < 0) return {};
  BridgeSearch search(*paper, best, length * length, tie, width - 1);
  for (int top = low; top < high; ++top) {
    for (int distance = 1; distance * distance <= search.cost(); ++distance) {
      if (top - distance < low && top + distance >= high) break;
      if (top - distance >= low) search.offer(top - distance, top);
      if (top + distance < high) search.offer(top + distance, top);
    }
  }
  const bool is_upright = search.from() == search.to();
  if (is_upright && (search.from() == low || search.from() == high - 1)) return {};
  const CutPath cut = path_of(search, *paper);
  return parts_ink(cut) ? std::optional(cut) : std::nullopt;
}

std::optional<CutPath> InkBridges::follow_thinner(int characters) {
  constexpr int kReach = 2;
  const int width = window_.width();
  const PaperProfiles* const paper = profiles();
  if (!paper) return {};
  const int columns = static_cast<int>(paper->top.size());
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
    for (int distance = 1; distance <= kReach && distance * distance <= search.cost(); ++distance) {
      changed |= offer(around - distance);
      changed |= offer(around + distance);
    }
    return changed;
  };
  const auto is_inside = [width](int column) { return column >= 2 && column <= width - 3; };
  move_end(false, search.to(), search.to());
  for (int unchanged = 0, step = 0; unchanged < 2; ++step) {
    if (!is_inside(search.from()) || !is_inside(search.to())) return {};
    const bool moves_top = step % 2 == 0;
    const bool changed =
        moves_top ? move_end(true, search.from(), search.to()) : move_end(false, search.to(), search.from());
    unchanged = changed ? 0 : unchanged + 1;
  }
  const CutPath cut = path_of(search, *paper);
  return parts_ink(cut) ? std::optional(cut) : std::nullopt;
}

}  // namespace tevk
