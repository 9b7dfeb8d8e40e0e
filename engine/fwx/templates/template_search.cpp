/*
 * Scores a cell's bitmap against groups of prototypes and leaves the classes near it in an
 * FWX_MATCHES. fwx_search_templates prepares the cell, and matches_of picks the groups by the
 * cell's height and the page's detail. One CellSearch goes through them, with a table that yields
 * the near prototypes or a tree that LeafSearch follows to its likeliest leaves, and its best
 * score so far keeps weak matches out. If the cleaned result scores below 700, a thinned cell
 * takes the same path and its matches join the first ones with adjusted scores.
 */
#include "engine/fwx/templates/template_search.h"

#include <algorithm>

#include "engine/fwx/files/model_sections.h"
#include "engine/fwx/fwx_engine.h"
#include "engine/fwx/networks/squashing.h"
#include "engine/fwx/shape_models.h"
#include "engine/fwx/templates/bold_erosion.h"
#include "engine/fwx/templates/match_cleanup.h"
#include "engine/fwx/templates/template_tests.h"

namespace tevk {
namespace {

constexpr int kSure = 700;       // cells below it may be bold
constexpr int kLowCell = 12;     // rows; lower ones have prototypes of their own
constexpr int kLeastHyphen = 5;  // columns

constexpr int kCoarsePage = 3;

/// How far and how long to look.
struct SearchEffort {
  int slack;         // distance beyond a prototype's threshold
  int most_leaves;   // of a tree
  int bound_factor;  // of 512: how much worse than the first leaf another may be
};
constexpr SearchEffort kUsualEffort{.slack = 12, .most_leaves = 5, .bound_factor = 51};
constexpr SearchEffort kCoarseEffort{.slack = 20, .most_leaves = 8, .bound_factor = 26};

/// Leads from a tree's root to leaves whose prototypes look like the cell, the likeliest first.
class LeafSearch {
 public:
  LeafSearch(const FWX_TREE_NODE& root, const FWX_TEMPLATE& cell) : open_{{&root, 100000}} {
    const FWX_TEMPLATE_PIXELS pixels = fwx_template_unpack(cell);
    for (int i = 0; i < kTemplatePixels; ++i) {
      // Pixel numbers are kept in bytes, so a template can't have more than 256 pixels.
      if (pixels[i] != 0) ink_.push_back(static_cast<uint8_t>(i));
    }
  }

  struct Node {
    const FWX_TREE_NODE* node;
    int score;
  };
  /// Its node is null when there are no more.
  Node next_leaf() {
    // A child's score is its parent's times a share of the whole, so nothing opened later beats a
    // node already taken out, and leaves come in falling order. search_tree relies on this when it
    // stops at the first leaf below its bound.
    while (!open_.empty()) {
      const Node best = open_.front();
      open_.erase(open_.begin());
      // Only the first child is tested, so a node that has one needs a second too: open_child may
      // queue it, and it is then followed unchecked.
      if (!best.node->children[0]) return best;
      const int first_share = share_of_first_child(*best.node);
      open_child(best, 0, first_share);
      open_child(best, 1, kWhole - first_share);
    }
    return {nullptr, 0};
  }

 private:
  static constexpr int kWhole = 1024;
  static constexpr int kLeastShare = 101;

  int share_of_first_child(const FWX_TREE_NODE& node) const {
    int sum = 0;
    for (const uint8_t pixel : ink_) sum += 127 - node.weights[pixel];
    if (node.by_probability && node.base != 0) {
      // With a base of 200 and a sum 100 below the centre, p is 100 * 500 / 200 + 500 = 750. The
      // first child then gets 1024 * 0.9 = 921 and the second 103, just enough to be opened.
      const int64_t p = std::clamp<int64_t>((int64_t{node.centre} - sum) * 500 / node.base + 500, 0, 1000);
      return static_cast<int>(kWhole * p * p / (p * p + (1000 - p) * (1000 - p)));
    }
    const int64_t x = 2 * (int64_t{node.base} + sum);
    if (x >= 512) return kWhole;
    return x <= -512 ? 0 : kWhole * (500 + fwx_squash(static_cast<int>(x))) / 1000;
  }

  void open_child(const Node& parent, int child, int share) {
    // The two shares add up to 1024, so at least one child gets 512 or more and the search can't
    // run dry at an inner node.
    if (share < kLeastShare) return;
    const int score = static_cast<int>(int64_t{parent.score} * share / kWhole);
    // Keeps the list sorted, which next_leaf needs to find the best at the front. Among equals the
    // newest goes first.
    const auto worse = std::ranges::find_if(open_, [score](const Node& node) { return node.score <= score; });
    open_.insert(worse, {parent.node->children[child].get(), score});
  }

  std::vector<Node> open_;  // the best first
  std::vector<uint8_t> ink_;
};

/// Compares one cell with prototypes.
class CellSearch {
 public:
  CellSearch(const FWX_CELL_TEMPLATE& cell, const FwxInkRows& ink, SearchEffort effort, std::vector<FWX_MATCH>& matches)
      : cell_(cell),
        size_class_(cell.size_class()),
        effort_(effort),
        hyphens_(ink.width() >= kLeastHyphen),
        is_low_(ink.height() < kLowCell),
        usable_(fwx_current_model().usable),
        matches_(matches) {}

  void search(const FWX_TEMPLATE_GROUP& group) { group.tree ? search_tree(group) : search_table(group); }

 private:
  void search_table(const FWX_TEMPLATE_GROUP& group) {
    thread_local std::vector<FWX_TEMPLATE_TABLE::Near> near;  // keeps its room from cell to cell
    near.clear();
    group.table.find_near(cell_, effort_.slack, near);
    if (near.empty()) return;
    // The nearest leaves many others without hope.
    const auto nearest = std::ranges::min_element(near, {}, &FWX_TEMPLATE_TABLE::Near::distance);
    const FWX_PROTOTYPE& likely = group.prototypes[nearest->index];
    // A narrow cell's hyphens are refused by add, so a hyphen must not raise the bar here, or it
    // could shut out the others without becoming a match itself.
    if (likely.character_class() != '-') raise_bar(likely, score(nearest->distance, likely.threshold));
    matches_.reserve(matches_.size() + near.size());
    for (const auto& [place, distance, threshold] : near) {
      if (!is_hopeless(distance, threshold)) add(group.prototypes[place], distance);
    }
  }

  void search_tree(const FWX_TEMPLATE_GROUP& group) {
    LeafSearch leaves(*group.tree, cell_.bits);
    std::vector<bool> compared(group.prototypes.size());
    int bound = 0;
    for (int visited = 0; visited < effort_.most_leaves; ++visited) {
      const auto [leaf, score] = leaves.next_leaf();
      if (leaf == nullptr || score < bound) return;
      // A first leaf with 60000 sets the usual bound to 60000 * 51 / 512 = 5976; leaves below that
      // end the search.
      if (visited == 0) bound = score * effort_.bound_factor / 512;
      for (const uint16_t prototype : leaf->prototypes) {
        // A prototype may stand in several leaves; a second comparison would add its match twice.
        if (!compared[prototype]) compare(group.prototypes[prototype]);
        compared[prototype] = true;
      }
    }
  }

  void compare(const FWX_PROTOTYPE& prototype) {
    const int character_class = prototype.character_class();
    // The class must be known to lie below kFwxCodes before it serves as an index into usable_.
    if (character_class >= kFwxCodes || !usable_[character_class] || !prototype.fits_size(cell_.size_class())) return;
    const int distance = fwx_template_distance(cell_.bits, prototype.bits);
    if (distance < prototype.threshold + effort_.slack && !is_hopeless(distance, prototype.threshold)) {
      add(prototype, distance);
    }
  }

  // Tests whether distance * kLossToThreshold / threshold, the loss that score would subtract,
  // reaches least_loss_, but multiplies instead of dividing.
  bool is_hopeless(int distance, int threshold) const { return distance * kLossToThreshold >= least_loss_ * threshold; }

  void add(const FWX_PROTOTYPE& prototype, int distance) {
    if (prototype.character_class() == '-' && !hyphens_) return;
    const int match_score = score(distance, prototype.threshold);
    // With a best of 900, a score of 449 is refused and 450 is taken. Matches added before the
    // best rose stay in the list.
    if (2 * match_score < best_) return;
    raise_bar(prototype, match_score);
    matches_.push_back({.character_class = prototype.character_class(),
                        .score = match_score,
                        .size_class = static_cast<uint8_t>(prototype.size_class()),
                        .size_tolerance = static_cast<uint8_t>(prototype.size_tolerance())});
  }

  void raise_bar(const FWX_PROTOTYPE& prototype, int match_score) {
    const int size_gap = std::abs(size_class_ - prototype.size_class());
    // For low cells best_ stays 0, so add drops none of their matches for a weak score.
    if (match_score <= best_ || size_gap > prototype.size_tolerance() || is_low_) return;
    best_ = match_score;
    // A loss this large leaves less than half the best, which add would refuse anyway. The best
    // must exceed 480 because the loss is linear only up to the threshold, where the score is 240:
    // at 481 the limit is exactly kLossToThreshold, so distances from the threshold on are
    // hopeless.
    if (match_score > 2 * kScoreAtThreshold) least_loss_ = kMaxFwxScore + 1 - (match_score + 1) / 2;
  }

  static constexpr int kScoreAtThreshold = 240;
  static constexpr int kLossToThreshold = kMaxFwxScore - kScoreAtThreshold;

  // Falls evenly from the full score at distance 0 to 240 at the threshold, then more slowly
  // beyond it. With the usual slack of 12, a distance 11 past the threshold still scores 240 - 11
  // * 120 / 13 = 139.
  int score(int distance, int threshold) const {
    if (distance < threshold) return kMaxFwxScore - distance * kLossToThreshold / threshold;
    return std::max(kScoreAtThreshold - (distance - threshold) * 120 / (effort_.slack + 1), 0);
  }

  const FWX_CELL_TEMPLATE& cell_;
  const int size_class_;
  const SearchEffort effort_;
  const bool hyphens_;
  const bool is_low_;
  const std::array<bool, kFwxCodes>& usable_;
  std::vector<FWX_MATCH>& matches_;
  // Of those that fit the size of a cell that isn't low. It stays, with its score, and what has less than half of that
  // will be dropped.
  int best_ = 0;
  // What has lost so much of the whole score gets no closer look, once the best is good enough.
  int least_loss_ = 1 << 20;
};

std::vector<FWX_MATCH> matches_of(const FWX_CELL_TEMPLATE& cell, const FwxInkRows& ink) {
  const bool coarse = fwx_reads_coarse_page();
  const FWX_TEMPLATE_GROUPS& groups = fwx_template_groups();
  std::vector<FWX_MATCH> matches;
  CellSearch search(cell, ink, coarse ? kCoarseEffort : kUsualEffort, matches);
  if (ink.height() < kLowCell) {
    search.search(groups[1]);
  } else {
    search.search(groups[0]);
    // The same CellSearch goes on, so the best of the first group also holds back weak matches of
    // this one.
    if (coarse) search.search(groups[2]);
  }
  return matches;
}

/// Where both a Y and a yen are near, the bars tell.
void settle_yen(const FWX_TEMPLATE& bits, std::vector<FWX_MATCH>& matches) {
  constexpr int kYen = 165;
  const auto is = [](int character_class) {
    return [character_class](const FWX_MATCH& match) { return match.character_class == character_class; };
  };
  if (std::ranges::none_of(matches, is('Y')) || std::ranges::none_of(matches, is(kYen))) return;
  std::erase_if(matches, is(fwx_has_yen_bars(bits) ? 'Y' : kYen));
}

/// A 1 that consists of several pieces must have a 1's top.
void drop_one_with_other_top(const FWX_CELL& cell, const FWX_TEMPLATE& bits, FWX_MATCHES& found) {
  std::vector<FWX_MATCH>& matches = found.matches;
  if (matches.empty() || matches.front().character_class != '1' || cell.component_count < 2) return;
  if (!fwx_has_top_of_one(bits)) matches.erase(matches.begin());
}

void search_bold(const FWX_CELL& cell, FWX_MATCHES& found) {
  const FwxInkRows thinner = fwx_erode_bold(cell.ink);
  const auto thin_cell = fwx_cell_template_prepare(thinner);
  if (!thin_cell) return;
  std::vector<FWX_MATCH> matches = matches_of(*thin_cell, thinner);
  const auto is_stroke = [](int character_class) {
    return character_class == 'l' || character_class == 'i' || character_class == '1' || character_class == 't';
  };
  const bool stroke = !found.matches.empty() && is_stroke(found.matches.front().character_class);
  for (FWX_MATCH& match : matches) {
    // Matches of the thinned cell count for less, but a weak one is set to 60: 700 becomes 640,
    // 121 becomes 61, and 30 becomes 60. If the unthinned cell looked most like a bare stroke, 640
    // drops further to 576.
    match.score = match.score > 120 ? match.score - 60 : 60;
    if (stroke) match.score = match.score * 9 / 10;
  }
  std::ranges::reverse(found.matches);
  found.matches.insert(found.matches.end(), matches.begin(), matches.end());
  fwx_clean_matches(found, thin_cell->size_class(), cell.ink.height());
}

}  // namespace

bool fwx_reads_coarse_page() { return fwx_get_run_parameter(kFwxDetail) == kCoarsePage; }

int fwx_search_templates(const FWX_CELL& cell, FWX_MATCHES& found) {
  found = {};
  if (const auto prepared = fwx_cell_template_prepare(cell.ink)) {
    found.matches = matches_of(*prepared, cell.ink);
    settle_yen(prepared->bits, found.matches);
    fwx_clean_matches(found, prepared->size_class(), cell.ink.height());
    // Looks only at the front match, so it must follow the cleaning. settle_yen searches the whole
    // list and needs no order.
    drop_one_with_other_top(cell, prepared->bits, found);
  }
  // Taken after a 1 may have been dropped, so losing it can bring the score below kSure and start
  // the bold search.
  const int score = found.best_score();
  if (score >= kSure) return score;
  search_bold(cell, found);
  return std::max(score, found.best_score());
}

}  // namespace tevk
