/*
 * Cuts obstacles out of a set of rectangles, and in a second step drops or narrows thin leftovers.
 * Sets that were changed pass through chain_rects, which writes kGoesOn as the top of a rectangle
 * that continues a chain with other sides. rects_rebuild turns that back into a coordinate before
 * it measures, so the order of a set has to be kept between the two steps.
 */
#include "engine/model/regions/rect_sets.h"

#include <algorithm>
#include <iterator>
#include <list>
#include <tuple>

#include "engine/model/regions/rect_area.h"

namespace tevk {
namespace {

bool same_columns(const tagRECT& a, const tagRECT& b) { return a.left == b.left && a.right == b.right; }
bool share_columns(const tagRECT& a, const tagRECT& b) { return a.left < b.right && b.left < a.right; }

/// Orders rectangles into chains: the highest first, then what follows it downwards, as far left as there is any.
std::vector<tagRECT> chain_rects(std::vector<tagRECT> rects) {
  auto place = [](const tagRECT& rect) { return std::tuple(rect.top, rect.left); };
  std::ranges::stable_sort(rects, {}, place);
  std::vector<bool> is_taken(rects.size());
  auto follower = [&](const tagRECT& last) {
    // Sorted by top and then left, so the first free match is the leftmost one standing exactly on
    // the last bottom.
    auto at = std::ranges::lower_bound(rects, last.bottom, {}, &tagRECT::top);
    for (; at != rects.end() && at->top == last.bottom; ++at) {
      if (!is_taken[at - rects.begin()] && share_columns(*at, last)) return at;
    }
    return rects.end();
  };
  std::vector<tagRECT> chains;
  for (auto first = rects.begin(); first != rects.end(); ++first) {
    if (is_taken[first - rects.begin()]) continue;
    is_taken[first - rects.begin()] = true;
    chains.push_back(*first);
    for (auto next = follower(*first); next != rects.end(); next = follower(*next)) {
      is_taken[next - rects.begin()] = true;
      // Equal sides just lengthen the piece: (0,0,100,50), (0,50,100,80) and (0,80,60,120) become
      // (0,0,100,80) and (0,kGoesOn,60,120).
      if (same_columns(*next, chains.back())) {
        chains.back().bottom = next->bottom;
      } else {
        chains.push_back({next->left, kGoesOn, next->right, next->bottom});
      }
    }
  }
  return chains;
}

/// Joins rectangles that stand on one another with equal sides.
bool join_stacked(std::list<tagRECT>& rects) {
  bool changed = false;
  for (tagRECT& rect : rects) {
    // No rectangle may be empty here: one whose top equals its bottom would find itself and be
    // erased while still in use. rects_rebuild keeps such ones out.
    auto goes_on = [&rect](const tagRECT& other) { return other.top == rect.bottom && same_columns(other, rect); };
    auto below = std::ranges::find_if(rects, goes_on);
    while (below != rects.end()) {
      rect.bottom = below->bottom;
      rects.erase(below);
      changed = true;
      below = std::ranges::find_if(rects, goes_on);
    }
  }
  return changed;
}

/// The parts of a rectangle that its neighbours above and below cover.
std::vector<tagRECT> covered_parts(const tagRECT& rect, const std::list<tagRECT>& rects) {
  std::vector<tagRECT> neighbours;
  std::ranges::copy_if(rects, std::back_inserter(neighbours), [&](const tagRECT& other) {
    return (other.bottom == rect.top || other.top == rect.bottom) && share_columns(other, rect);
  });
  std::ranges::stable_sort(neighbours, {}, &tagRECT::left);
  std::vector<tagRECT> parts;
  for (const tagRECT& neighbour : neighbours) {
    int right = std::min(neighbour.right, rect.right);
    // For columns 0 to 100, neighbours at 10 to 40, 30 to 60 and 80 to 120 give the parts 10 to 60
    // and 80 to 100. Neighbours that only touch stay separate parts.
    if (!parts.empty() && neighbour.left < parts.back().right) {
      parts.back().right = std::max(parts.back().right, right);
    } else {
      parts.push_back({std::max(neighbour.left, rect.left), rect.top, right, rect.bottom});
    }
  }
  return parts;
}

}  // namespace

CutRects rects_combine(std::span<const tagRECT> rects, std::span<const tagRECT> obstacles, int margin_x, int margin_y) {
  std::vector<tagRECT> left(rects.begin(), rects.end());
  bool is_cut = false;
  for (const tagRECT& obstacle : obstacles) {
    tagRECT grown{obstacle.left - margin_x, obstacle.top - margin_y, obstacle.right + margin_x,
                  obstacle.bottom + margin_y};
    // An obstacle that misses everything must not set is_cut, because an uncut set is returned in
    // its own order, without chaining.
    if (!rect_array_hit(grown, left)) continue;
    is_cut = true;
    std::vector<tagRECT> parts;
    for (const tagRECT& rect : left) std::ranges::copy(rect_subtract(rect, grown), std::back_inserter(parts));
    left = std::move(parts);
  }
  return {is_cut ? chain_rects(std::move(left)) : std::move(left), is_cut};
}

std::vector<tagRECT> rects_rebuild(std::span<const tagRECT> rects, const RebuildLimits& limits) {
  std::list<tagRECT> left;
  // A first rectangle with kGoesOn has nothing to follow; it gets its own bottom as top, and so is
  // dropped as empty.
  int above = rects.empty() ? 0 : rects.front().bottom;
  for (tagRECT rect : rects) {
    if (rect.top == kGoesOn) rect.top = above;
    above = rect.bottom;
    if (!rect.is_empty()) left.push_back(rect);
  }
  // Each change makes rectangles narrower or fewer, so this ends.
  for (bool changed = true; changed;) {
    // Joining comes before measuring, so that two strips of height 6 with equal sides count as one
    // of height 12.
    changed = join_stacked(left);
    for (auto at = left.begin(); at != left.end();) {
      int width = at->width(), height = at->height();
      // With a slimness of 10, a rectangle 4 wide and 50 high is narrow, as 4 is less than 50 /
      // 10.
      bool is_narrow = width < limits.width || (limits.slimness != 0 && width < height / limits.slimness);
      bool is_low = height < limits.height || (limits.slimness != 0 && height < width / limits.slimness);
      std::vector<tagRECT> parts;
      if (!is_narrow) parts = is_low ? covered_parts(*at, left) : std::vector{*at};
      // A narrow one has no parts and goes. A low one stays whole only if a single part spans its
      // full width, and goes if nothing lies above or below.
      if (parts.size() == 1 && same_columns(parts[0], *at)) {
        ++at;
        continue;
      }
      // The parts go in before the current place, so they are measured only in the next round.
      left.insert(at, parts.begin(), parts.end());
      at = left.erase(at);
      changed = true;
    }
  }
  return chain_rects({left.begin(), left.end()});
}

}  // namespace tevk
