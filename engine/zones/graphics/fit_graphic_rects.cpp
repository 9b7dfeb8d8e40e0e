/*
 * Turns loose picture rectangles into zones, each a chain in which the next rectangle starts where
 * the last one ends. A cycle simplifies the rectangles and then fills small gaps between those
 * that lie above one another. Sideways gaps go through the same code with rows and columns
 * exchanged, and rectangles that touch side by side are split into stacked pieces. Only then are
 * low leftovers dropped, chains formed and their edges evened, because a chain needs exact contact
 * between bottom and top.
 */
#include "engine/zones/graphics/fit_graphic_rects.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>

namespace tevk {
namespace {

// Bounds the bridging and the splitting, which otherwise repeat until nothing changes.
constexpr int kMostRounds = 21;
constexpr int kLowestRect = 16;  // pixels
constexpr int kEdgeStep = 8;     // pixels: edges this close to each other are one

using Rects = std::vector<tagRECT>;

tagRECT transposed(const tagRECT& rect) { return {rect.top, rect.left, rect.bottom, rect.right}; }

bool is_opposite(const tagRECT& a, const tagRECT& b) { return a.left < b.right && b.left < a.right; }
// Zero or below when the two have no column in common.
int common_width(const tagRECT& a, const tagRECT& b) { return std::min(a.right, b.right) - std::max(a.left, b.left); }

/// Boxes of what stands in one column. Gaps of less than a tenth of an inch part none.
Rects column_bands(Rects rects, int resolution) {
  std::ranges::sort(rects, {}, &tagRECT::left);
  Rects bands;
  for (const tagRECT& rect : rects) {
    // The order by left side means that only the last band can still be reached, and that its own
    // left side never has to move. At 300 dots per inch a gap of 29 pixels joins, and one of 30
    // starts a new band.
    if (bands.empty() || rect.left - bands.back().right >= resolution / 10) {
      bands.push_back(rect);
      continue;
    }
    tagRECT& band = bands.back();
    band.right = std::max(band.right, rect.right);
    band.top = std::min(band.top, rect.top);
    band.bottom = std::max(band.bottom, rect.bottom);
  }
  return bands;
}

/// The rectangles of pictures while they are fitted, upright or with rows and columns exchanged.
class GraphicFitting {
 public:
  GraphicFitting(Rects rects, const GraphicGround& ground)
      : rects_(std::move(rects)),
        obstacles_(ground.obstacles.begin(), ground.obstacles.end()),
        x_resolution_(ground.x_resolution),
        y_resolution_(ground.y_resolution),
        is_textual_(ground.is_textual) {
    // Obstacles help to form the bands, so one that stands between two pictures can put them into
    // the same band.
    Rects all = rects_;
    all.insert(all.end(), obstacles_.begin(), obstacles_.end());
    bands_ = column_bands(std::move(all), x_resolution_);
  }

  std::vector<Rects> fit() {
    run_cycle();
    // Two turns bring everything upright again. The first bridges the sideways gaps of the page,
    // the second works in the page's own directions, as the grouping needs.
    for (int i = 0; i < 2; ++i) {
      transpose();
      split_side_by_side();
      run_cycle();
    }
    drop_low_rects();
    std::vector<Rects> zones = group_into_zones();
    std::erase_if(zones, [](const Rects& zone) { return zone.back().bottom - zone.front().top < kLowestRect; });
    for (Rects& zone : zones) snap_edges(zone);
    return zones;
  }

 private:
  void run_cycle() {
    rects_ = simplify_rects(std::move(rects_), {obstacles_, x_resolution_, y_resolution_, is_textual_});
    for (int i = 0; i < kMostRounds && bridge_vertical_gaps(); ++i) {
    }
  }

  void transpose() {
    // The lists and the resolutions must turn together, or distances would be measured in the
    // wrong direction. The bands are turned and not made anew, so they remain the columns of the
    // page.
    for (Rects* list : {&rects_, &obstacles_, &bands_}) std::ranges::transform(*list, list->begin(), transposed);
    std::swap(x_resolution_, y_resolution_);
  }

  // At equal height the one with the wider common part wins. The result points into rects_ and
  // holds only until that list changes.
  const tagRECT* nearest_below(const tagRECT& rect) const {
    const tagRECT* nearest = nullptr;
    for (const tagRECT& other : rects_) {
      if (&other == &rect || other.top < rect.bottom || !is_opposite(rect, other)) continue;
      if (!nearest || other.top < nearest->top ||
          (other.top == nearest->top && common_width(rect, other) > common_width(rect, *nearest))) {
        nearest = &other;
      }
    }
    return nearest;
  }

  // The first band that contains either of them decides. Where no band does, nothing keeps them
  // apart.
  bool are_in_one_column(const tagRECT& a, const tagRECT& b) const {
    for (const tagRECT& band : bands_) {
      const bool has_a = band.contains(a), has_b = band.contains(b);
      if (has_a || has_b) return has_a && has_b;
    }
    return true;
  }

  std::optional<tagRECT> filler_below(const tagRECT& rect) const {
    const tagRECT* below = nearest_below(rect);
    if (!below) return std::nullopt;
    const int gap = below->top - rect.bottom;
    // At 300 dots per inch, gaps of up to 75 pixels may be filled. From 51 on, the common part
    // must also be a fifth of the joint width: 100 pixels for two that together span 500.
    if (gap <= 0 || gap > y_resolution_ / 4) return std::nullopt;
    const int joint_width = std::max(rect.right, below->right) - std::min(rect.left, below->left);
    if (gap > y_resolution_ / 6 && common_width(rect, *below) < joint_width / 5) return std::nullopt;
    if (!are_in_one_column(rect, *below)) return std::nullopt;
    const tagRECT filler{std::max(rect.left, below->left), rect.bottom, std::min(rect.right, below->right), below->top};
    const auto is_hit = [&filler](const tagRECT& obstacle) { return filler.overlaps(obstacle); };
    return std::ranges::any_of(obstacles_, is_hit) ? std::nullopt : std::optional(filler);
  }

  // Fillers are collected first, since inserting into rects_ would invalidate the loop over it. A
  // filler begins at the bottom of its rectangle, so the next round finds a gap of 0 there and
  // doesn't fill it again.
  bool bridge_vertical_gaps() {
    Rects fillers;
    for (const tagRECT& rect : rects_) {
      if (const auto filler = filler_below(rect)) fillers.push_back(*filler);
    }
    rects_.insert(rects_.begin(), fillers.begin(), fillers.end());
    return !fillers.empty();
  }

  /// Makes of two that touch side by side a wide one where both are, with the rest of each above and below.
  static Rects split(const tagRECT& a, const tagRECT& b) {
    const tagRECT& higher = a.top < b.top ? a : b;
    const tagRECT& lower = a.bottom > b.bottom ? a : b;
    // With {0, 0, 50, 100} and {50, 40, 90, 140}, the pieces are {0, 0, 50, 40}, {0, 40, 90, 100}
    // and {50, 100, 90, 140}. Where the tops or bottoms agree, the piece there is empty and goes.
    // The two must have rows in common, so that the middle piece remains.
    const int top = std::max(a.top, b.top), bottom = std::min(a.bottom, b.bottom);
    Rects pieces{{higher.left, higher.top, higher.right, top},
                 {std::min(a.left, b.left), top, std::max(a.right, b.right), bottom},
                 {lower.left, bottom, lower.right, lower.bottom}};
    std::erase_if(pieces, &tagRECT::is_empty);
    return pieces;
  }

  void split_side_by_side() {
    bool any_changed = true;
    // A changed rectangle may now touch one that this round has already passed, so another round
    // follows each change.
    for (int round = 0; round < kMostRounds && any_changed; ++round) {
      any_changed = false;
      for (size_t i = 0; i < rects_.size(); ++i) {
        for (size_t j = i + 1; j < rects_.size(); ++j) {
          // Copies, because both places are overwritten below and push_back may move the whole
          // list.
          const tagRECT a = rects_[i], b = rects_[j];
          const bool are_beside = a.right == b.left || b.right == a.left;
          if (!are_beside || a.top >= b.bottom || b.top >= a.bottom) continue;
          const Rects pieces = split(a, b);
          rects_[i] = pieces[0];
          if (pieces.size() == 1) {
            // A single piece means that both had the same top and bottom. j steps back to meet the
            // rectangle that has moved into its place.
            rects_.erase(rects_.begin() + static_cast<std::ptrdiff_t>(j--));
          } else {
            rects_[j] = pieces[1];
            if (pieces.size() == 3) rects_.push_back(pieces[2]);
          }
          any_changed = true;
        }
      }
    }
  }

  /// Low ones stay only where they join two others.
  void drop_low_rects() {
    // Tests against a copy, since erase_if moves the elements while it runs. Fillers from the
    // bridging touch one rectangle above and one below, which is how thin ones survive.
    const Rects all = rects_;
    std::erase_if(rects_, [&all](const tagRECT& rect) {
      if (rect.height() >= kLowestRect) return false;
      const auto touches = [&](bool above) {
        return std::ranges::any_of(all, [&](const tagRECT& other) {
          return is_opposite(rect, other) && (above ? other.bottom == rect.top : other.top == rect.bottom);
        });
      };
      return !touches(true) || !touches(false);
    });
  }

  /// The next rectangle of a zone: right below its last one, and clear of the others.
  std::optional<size_t> next_in_chain(const Rects& chain) const {
    const tagRECT& last = chain.back();
    std::optional<size_t> next;
    for (size_t i = 0; i < rects_.size(); ++i) {
      const tagRECT& rect = rects_[i];
      if (rect.top != last.bottom || !is_opposite(rect, last)) continue;
      const auto collides = [&rect](const tagRECT& other) {
        return rect.left <= other.right && rect.right >= other.left && rect.top <= other.bottom &&
               rect.bottom >= other.top;
      };
      // The last one is left out, because the new rectangle has to touch it. With the earlier ones
      // mere contact is a collision, so a chain can't come back to them.
      if (std::any_of(chain.begin(), chain.end() - 1, collides)) continue;
      if (!next || rect.left < rects_[*next].left) next = i;
    }
    return next;
  }

  // Starts each chain with the highest rectangle left, the leftmost at equal height, and lets it
  // grow downwards until nothing fits. Erasing keeps the order for the next chain.
  std::vector<Rects> group_into_zones() {
    std::vector<Rects> zones;
    std::ranges::sort(rects_, {}, [](const tagRECT& rect) { return std::pair(rect.top, rect.left); });
    while (!rects_.empty()) {
      Rects& chain = zones.emplace_back(1, rects_.front());
      rects_.erase(rects_.begin());
      while (const auto next = next_in_chain(chain)) {
        chain.push_back(rects_[*next]);
        rects_.erase(rects_.begin() + static_cast<std::ptrdiff_t>(*next));
      }
    }
    return zones;
  }

  /// Lets edges that nearly meet do so: the outer one moves in.
  static void snap_edges(Rects& zone) {
    for (size_t i = 1; i < zone.size(); ++i) {
      tagRECT& a = zone[i - 1];
      tagRECT& b = zone[i];
      if (std::abs(a.left - b.left) < kEdgeStep) {
        tagRECT& outer = a.left < b.left ? a : b;
        // The limit at the other edge keeps the rectangle kEdgeStep wide, and the outer maximum
        // keeps it from growing. With left edges at 100 and 105 the first moves to 105, but only
        // to 102 if its right edge is at 110.
        outer.left = std::max(outer.left, std::min(std::max(a.left, b.left), outer.right - kEdgeStep));
      }
      if (std::abs(a.right - b.right) < kEdgeStep) {
        tagRECT& outer = a.right > b.right ? a : b;
        outer.right = std::min(outer.right, std::max(std::min(a.right, b.right), outer.left + kEdgeStep));
      }
    }
  }

  Rects rects_;
  Rects obstacles_;
  // Made once from pictures and obstacles; the bridging never joins two pictures across different
  // bands.
  Rects bands_;
  int x_resolution_;
  int y_resolution_;
  bool is_textual_;
};

}  // namespace

std::vector<std::vector<tagRECT>> fit_graphic_rects(std::vector<tagRECT> rects, const GraphicGround& ground) {
  return GraphicFitting(std::move(rects), ground).fit();
}

}  // namespace tevk
