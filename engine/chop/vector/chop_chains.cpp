/*
 * Builds cuts out of several pairs of chops and links them when they are cheaper than what their
 * chops already belong to. Candidates are tried as a `Chain` on the stack, and `BestChain` keeps
 * the cheapest of a group, so nothing on the outline changes before `link`. That one first undoes
 * older chains that it takes chops from, then sets partners, `next` links and flags. Chains
 * through holes come first, then those across two strokes, and at last the ends of the linked
 * chains are scored anew.
 */
#include "engine/chop/vector/chop_chains.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>
#include <span>
#include <vector>

#include "engine/chop/vector/cut_overlap.h"
#include "engine/chop/vector/inner_outlines.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Columns to a row that a chain may lean
DOUBLE_THRESHOLD vecchop_chain_slope_left{0.35};
DOUBLE_THRESHOLD vecchop_chain_slope_right{0.35};

// Bounds both the array in `Chain` and the recursion of `extend_chain`, which goes deeper only
// while a chain has fewer pairs than this.
constexpr int kMostPairs = 4;

bool is_kept(const CHOP& chop) { return chop.flags.has(ChopFlag::kept); }

/// Pairs that follow each other upwards.
class Chain {
 public:
  // There is no check for room here: callers have to stay within `kMostPairs`.
  void add_pair(CHOP& lower, CHOP& upper) {
    chops_[count_++] = &lower;
    chops_[count_++] = &upper;
  }
  void drop_pair() { count_ -= 2; }
  std::span<CHOP* const> chops() const { return {chops_.data(), count_}; }
  CHOP& last() const { return *chops_[count_ - 1]; }
  std::size_t pair_count() const { return count_ / 2; }

 private:
  std::array<CHOP*, 2 * kMostPairs> chops_{};
  std::size_t count_ = 0;
};

struct BestChain {
  Chain chain;
  // INT_MAX stands for no chain found yet, and `link` asks for it.
  ChainCost cost{INT_MAX};

  void offer(const Chain& other, const ChainCost& other_cost) {
    if (!(other_cost < cost)) return;
    chain = other;
    cost = other_cost;
  }
};

/// Whether the way leads straight enough up.
bool leads_up(I2COORD way) {
  // Up is towards smaller y, and one column of play is allowed on both sides. With slopes of 0.35,
  // a way of 10 rows up may lean 4 columns to either side, as 4 - 1 <= 3.5, but not 5.
  return way.y * vecchop_chain_slope_left <= way.x + 1 && way.x - 1 <= -way.y * vecchop_chain_slope_right;
}

/// Undoes the chain that a chop belongs to.
void dismantle(CHOP& member) {
  // The chops are gathered before any is changed, because the walk needs the `next` links that are
  // cleared afterwards. A chop met for the second time ends it, so links in a ring can't hold it
  // up.
  std::vector<CHOP*> chain;
  for (CHOP* chop = chop_chain_end(member); chop; chop = chop->partner->next) {
    if (!chop->partner || std::ranges::find(chain, chop) != chain.end()) break;
    chain.insert(chain.end(), {chop, chop->partner});
  }
  for (CHOP* chop : chain) {
    chop->next = nullptr;
    chop->flags.clear(ChopFlag::kept);
  }
}

/// Whether a cut through a single stroke at one end of the chain is cheaper.
bool has_cheaper_cut(const CHOP& end, int cost) {
  // An end that is already in a chain is judged by what `chop_chain_end` finds from it. A cut of
  // equal cost doesn't count as cheaper.
  const CHOP* chop = is_kept(end) ? chop_chain_end(end) : &end;
  return chop && chop_is_mutual(*chop) && chop->partner->outline == chop->outline && chop->partner_cost < cost;
}

/// Whether a cut through a single stroke meets the outline on both sides of it, in a notch.
bool may_cross_twice(const CHOP& chop) {
  const CHOP* partner = chop.partner;
  if (is_rejected(chop) || !partner || partner->outline != chop.outline || is_rejected(*partner)) return false;
  // The ends must overlap by more than 3 columns beyond their distance. At a distance of 4,
  // overlaps of 3 and 5 pass, since 7 < 8, but 3 and 4 don't.
  if (std::abs(chop.point.x - partner->point.x) + 3 >= chop.overlap + partner->overlap) return false;
  // The outline has to go more than one row into the notch and more than one back out. With side
  // 1, ways of 3 and -2 rows give 2 and pass, while 3 and -1 give 1 and fail.
  return std::min(chop.side * chop.in_vector.y, -chop.side * chop.out_vector.y) > 1;
}

class ChainLinker {
 public:
  // Making `arcs_` numbers the chops of the outline, so its list must not be sorted or lose chops
  // while the linker is in use.
  ChainLinker(POLY_STEP& outline, const CutFrame& frame) : outline_(outline), frame_(frame), arcs_(outline) {}

  void hole_chains() {
    for_inner_outlines(outline_, [this](POLY_STEP& hole) { link_through(hole); });
    // This waits until the holes are all linked: a later one may dismantle a chain of an earlier
    // one, and which chops remain unkept is known only then.
    for_inner_outlines(outline_, [](POLY_STEP& hole) {
      for (CHOP* chop : hole.chop_list()) {
        if (!is_kept(*chop)) chop->flags.set(ChopFlag::rejected);
      }
    });
  }

  void double_crossing_chains() {
    std::vector<CHOP*> starts, ends;
    for (CHOP* chop : outline_.chop_list()) {
      if (may_cross_twice(*chop)) (chop->side < 0 ? starts : ends).push_back(chop);
    }
    // `continue_upwards` finds its first candidate by binary search, so the ends need this order.
    // The starts stay in list order, where neighbours of one cluster follow each other.
    std::ranges::sort(ends, {}, column_of);
    for (auto start = starts.begin(); start != starts.end();) {
      BestChain best;
      // Neighbouring starts of one cluster compete, and at most one chain comes of them.
      for (const int cluster = (*start)->cluster; start != starts.end() && (*start)->cluster == cluster; ++start) {
        continue_upwards(**start, ends, best);
      }
      link(best);
    }
  }

  void rescore_chain_starts() {
    for (CHOP* chop : outline_.chop_list()) {
      // Passes only for a chop at the outside of a chain of two or more pairs: it has no `next`
      // itself, but its partner has.
      if (chop->next || !chop_is_mutual(*chop) || !chop->partner->next) continue;
      CHOP* end = chop_chain_end(*chop);
      if (!end || !end->partner) continue;
      // Replaces the overlaps of the single cuts, which `may_cross_twice` and `pair_cost` read.
      // That is why this step comes after the linking.
      chop->overlap = chain_overlap(*chop, *end, arcs_);
      end->overlap = chain_overlap(*end, *chop, arcs_);
      score_chop(*chop, frame_);
    }
  }

 private:
  static int column_of(const CHOP* chop) { return chop->point.x; }

  void offer(const Chain& chain, BestChain& best) const {
    // The best cost so far goes along as a limit, so that a dearer chain is given up before its
    // overlap is measured.
    best.offer(chain, chain_array_cost(chain.chops(), best.cost.cost, frame_, arcs_));
  }

  /// Chains that lead into the hole from below; one of each cluster of chops.
  void link_through(const POLY_STEP& hole) {
    const DLIST<CHOP>& chops = hole.chop_list();
    const auto may_start = [](const CHOP& chop) { return chop.side > 0 && !is_rejected(chop) && chop.partner; };
    for (CHOP* chop = chops.front(); chop;) {
      if (!may_start(*chop)) {
        chop = chops.next_of(chop);
        continue;
      }
      const int cluster = chop->cluster;
      const int partner_cluster = chop->partner->cluster;
      BestChain best;
      // Chops compete for one chain while both their own cluster and that of their partners stay
      // the same. The first one meets these conditions itself, so the outer loop moves on each
      // time.
      for (; chop && may_start(*chop) && chop->cluster == cluster && chop->partner->cluster == partner_cluster;
           chop = chops.next_of(chop)) {
        if (chop->partner->outline != &outline_) continue;
        Chain chain;
        // The partner lies on the outer outline and comes first, as a chain is listed from below.
        chain.add_pair(*chop->partner, *chop);
        extend_chain(hole, chain, best);
      }
      link(best);
    }
  }

  /// Goes on with each chop above the end of a chain, until it comes out of the holes again.
  void extend_chain(const POLY_STEP& hole, Chain& chain, BestChain& best) const {
    // This refers to the chop, not to its slot in the chain, so it stays the same while pairs are
    // added and dropped.
    const CHOP& last = chain.last();
    for (CHOP* chop : hole.chop_list()) {
      if (chop->side > 0 || !chop->partner || chop->partner == &last) continue;
      const I2COORD way = chop->point - last.point;
      if (way.y > 0 || !leads_up(way) || !leads_up(chop->partner->point - last.point)) continue;
      chain.add_pair(*chop, *chop->partner);
      // A partner on the outer outline completes the chain. On a hole, the search goes on from
      // there, and the limit of pairs ends it even when it comes back to a hole it has been in.
      if (chop->partner->outline == &outline_) {
        offer(chain, best);
      } else if (chain.pair_count() < kMostPairs) {
        extend_chain(*chop->partner->outline, chain, best);
      }
      chain.drop_pair();
    }
  }

  /// Offers the chains of two crossings that begin at a chop. The ends are ordered by x.
  void continue_upwards(CHOP& start, std::span<CHOP* const> ends, BestChain& best) const {
    CHOP& across = *start.partner;
    const double slope = std::max<double>(vecchop_chain_slope_left, vecchop_chain_slope_right);
    // Nothing further away could pass `leads_up` within the height of the box. With a height of 30
    // and a slope of 0.35 it is 10 + 1 = 11 columns.
    const int reach = static_cast<int>(slope * outline_.box.height()) + 1;
    const auto first = std::ranges::lower_bound(ends, across.point.x - reach, {}, column_of);
    for (auto at = first; at != ends.end() && (*at)->point.x <= across.point.x + reach; ++at) {
      CHOP& end = **at;
      CHOP& next = *end.partner;
      // The two crossings must not share a chop, or `link` would give it two partners in turn.
      if (&end == &across || &next == &start || &next == &across) continue;
      const I2COORD way = next.point - across.point;
      if (way.y > 0 || !leads_up(way) || !leads_up(end.point - across.point)) continue;
      Chain chain;
      chain.add_pair(start, across);
      // The second pair is turned round: the partner is its lower chop, and the chain comes out at
      // `end`.
      chain.add_pair(next, end);
      offer(chain, best);
    }
  }

  /// Whether the chain is worth more than the cuts that its chops belong to.
  bool beats_others(const BestChain& best) const {
    const auto chops = best.chain.chops();
    if (has_cheaper_cut(*chops.front(), best.cost.cost) || has_cheaper_cut(*chops.back(), best.cost.cost)) return false;
    return std::ranges::all_of(chops, [&](const CHOP* chop) {
      // Chops outside of older chains raise no objection. An older chain of the same cost stays,
      // since the new one must be strictly cheaper.
      const CHOP* end = is_kept(*chop) ? chop_chain_end(*chop) : nullptr;
      return !end || !end->partner || best.cost < chain_cost(*end, frame_, arcs_);
    });
  }

  void link(const BestChain& best) const {
    if (best.cost.cost == INT_MAX || !beats_others(best)) return;
    const auto chops = best.chain.chops();
    // Older chains are undone before the first new link is set, since `dismantle` would clear new
    // links along with the old. It also clears `kept`, so a second chop of the same chain is
    // passed over.
    for (CHOP* chop : chops) {
      if (is_kept(*chop)) dismantle(*chop);
    }
    for (std::size_t i = 0; i < chops.size(); i += 2) {
      CHOP& lower = *chops[i];
      CHOP& upper = *chops[i + 1];
      if (i > 0) {
        // The gap is linked in both directions, so the chain can be walked from either end. With
        // chops 0 to 3, chops 1 and 2 point to each other.
        lower.next = chops[i - 1];
        lower.next->next = &lower;
      }
      chop_set_partner(lower, &upper, pair_cost(lower, upper, frame_));
      // Both directions get the cost of the lower chop, so the pair is mutual and has one price.
      chop_set_partner(upper, &lower, lower.partner_cost);
    }
    for (CHOP* chop : chops) {
      chop->flags.set(ChopFlag::kept);
      chop->flags.clear(ChopFlag::rejected);
    }
  }

  POLY_STEP& outline_;
  const CutFrame& frame_;
  ChopArcs arcs_;
};

}  // namespace

void link_chop_chains(POLY_STEP& outline, const CutFrame& frame) {
  ChainLinker linker(outline, frame);
  linker.hole_chains();
  linker.double_crossing_chains();
  linker.rescore_chain_starts();
}

}  // namespace tevk
