/*
 * Decides which members of a text line stand on its baseline, once the line is cut into clusters.
 * Each cluster starts as a set of its own; sets are joined first by level, then by kind, and the
 * set with the highest score wins. Its members are returned in line order, without those that jump
 * out of it. The result is also written into the members themselves, as baseline_index and
 * baseline_side. The line must have at least one member.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

#include "engine/blocking/baselines/baseline_clusters.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

using Kind = BASELINE_CLUSTER::Kind;

// One sure member weighs as much as three tall ones, or nine low ones.
constexpr int kSureScore = 9;  // of a member whose letter tells that it stands on the baseline
constexpr int kTallScore = 3;  // of other members that are high enough for text
constexpr int kTallForTrust = 4;
// 0 keeps all members of the chosen set.
INT_THRESHOLD drops_outliers{1};

double mean_offset(const std::array<const COMPONENT_INFO*, 2>& members) {
  return (members[0]->bottom_offset + members[1]->bottom_offset) / 2;
}

}  // namespace

// A cluster with one member gives it twice, so that callers needn't treat it apart.
BASELINE_CLUSTERS::TwoMembers BASELINE_CLUSTERS::first_two(int cluster) const {
  const BASELINE_CLUSTER& run = clusters_[cluster];
  return {run.first, run.first == run.last ? run.first : line_.infos.next_of(run.first)};
}
BASELINE_CLUSTERS::TwoMembers BASELINE_CLUSTERS::last_two(int cluster) const {
  const BASELINE_CLUSTER& run = clusters_[cluster];
  return {run.first == run.last ? run.last : line_.infos.previous_of(run.last), run.last};
}

/// How much the line sinks between two clusters, as far as those in between tell.
double BASELINE_CLUSTERS::drift_between(int left, int right) const {
  const int first = left + 1;
  const int last = right - 1;
  // Clusters of one set count from end to end, with the steps between them. Otherwise only the
  // drift inside each cluster is summed, as the steps between different sets say nothing about how
  // the line sinks.
  if (first < last && clusters_[first].root == clusters_[last].root) {
    return mean_offset(last_two(last)) - mean_offset(first_two(first));
  }
  return drift_before_[right] - drift_before_[first];
}

/// Between the levels of the last members of one cluster and the first ones of another, as far as the line doesn't
/// sink.
double BASELINE_CLUSTERS::distance_of_ends(int left, int right, double drift) const {
  double least = std::numeric_limits<double>::max();
  for (const COMPONENT_INFO* end : last_two(left)) {
    for (const COMPONENT_INFO* start : first_two(right)) {
      least = std::min(least, std::abs(end->bottom_offset + drift - start->bottom_offset));
    }
  }
  return least;
}

/// Joins the sets of two clusters; the right one's root stands for both.
void BASELINE_CLUSTERS::unite(int left, int right) {
  const int joined = clusters_[left].root;
  const int root = clusters_[right].root;
  const BASELINE_CLUSTER& from = clusters_[joined];
  BASELINE_CLUSTER& into = clusters_[root];
  // The root is the last cluster of its set, so first_id is kept there to tell where the set
  // begins.
  into.first_id = std::min(into.first_id, from.first_id);
  // A known kind outlasts an undecided one, whichever side it comes from.
  if (into.kind == Kind::undecided) into.kind = from.kind;
  for (BASELINE_CLUSTER& cluster : clusters_) {
    if (cluster.root == joined) cluster.root = root;
  }
}

/// Joins clusters with others between them that go on at the level where the earlier one stopped, unless the next
/// cluster does so better.
void BASELINE_CLUSTERS::join_near_levels() {
  const int count = static_cast<int>(clusters_.size());
  // Entry i is the drift inside all clusters before i, so there is one entry more than clusters.
  drift_before_.assign(1, 0);
  for (int i = 0; i < count; ++i) {
    drift_before_.push_back(drift_before_.back() + mean_offset(last_two(i)) - mean_offset(first_two(i)));
  }
  // The closest pairs come first. Direct neighbours are never tried, as a jump parts them; with
  // fewer than three clusters nothing is joined.
  for (int between = 1; between <= count - 2; ++between) {
    for (int left = 0; left + between + 1 < count; ++left) {
      const int right = left + between + 1;
      const BASELINE_CLUSTER& set = set_of(right);
      // Only the last cluster of one set and the first one of another are joined, which keeps each
      // set in line order.
      if (clusters_[left].root != left || set.first_id != right) continue;
      const Kind kind = clusters_[left].kind;
      if (kind != set.kind && kind != Kind::undecided && set.kind != Kind::undecided) continue;
      const double drift = drift_between(left, right);
      const double distance = distance_of_ends(left, right, drift);
      if (distance > jump_) continue;
      // With the left end at 2, the right start at 3 and no drift, the distance is 1. If the next
      // cluster starts at 2, its distance is 0, so this pair is left alone and the next one gets
      // its turn in a later round.
      const int next = right + 1;
      if (next == count ||
          distance_of_ends(left, next, drift + drift_before_[next] - drift_before_[right]) >= distance) {
        unite(left, right);
      }
    }
  }
}

void BASELINE_CLUSTERS::join_kind(Kind kind) {
  int previous = -1;
  for (int i = 0; i < static_cast<int>(clusters_.size()); ++i) {
    if (clusters_[i].root != i || clusters_[i].kind != kind) continue;
    if (previous >= 0) unite(previous, i);
    // The later root stands for the joined set, so the next set has to be joined to it.
    previous = i;
  }
}

/// The set that most speaks for, without its members.
ChosenBaseline BASELINE_CLUSTERS::choose_set() {
  struct Support {
    int score = 0;
    int tall = 0;
    bool is_sure = false;
  };
  // Indexed by root; clusters that aren't roots keep a score of 0.
  std::vector<Support> supports(clusters_.size());
  for (const COMPONENT_INFO* info : line_.infos) {
    const int root = clusters_[info->baseline_index].root;
    const Kind kind = clusters_[root].kind;
    if (kind == Kind::descending) continue;
    Support& support = supports[root];
    if (kind == Kind::on_baseline && info->sure_bottom_class == BottomClass::on_baseline) {
      support.score += kSureScore;
      support.is_sure = true;
    } else if (info->box.height() > region_.min_height) {
      support.score += kTallScore;
      ++support.tall;
    } else {
      ++support.score;
    }
  }
  // Among equal scores the set with the lowest root wins.
  const auto best = std::ranges::max_element(supports, {}, &Support::score);
  ChosenBaseline chosen;
  // Each member of a set that doesn't descend adds at least 1, so 0 means that all descend. They
  // are one set by now, and the first cluster's root stands for it.
  const bool all_descend = best->score == 0;
  chosen.index = all_descend ? clusters_.front().root : static_cast<int>(best - supports.begin());
  chosen.is_trusted = all_descend || best->is_sure || best->tall >= kTallForTrust;
  return chosen;
}

/// Takes out members that jump away from both neighbours.
void BASELINE_CLUSTERS::drop_outliers(ChosenBaseline& chosen) const {
  if (!drops_outliers || chosen.members.size() <= 2) return;
  const std::vector<COMPONENT_INFO*> members = std::move(chosen.members);
  chosen.members.clear();
  for (std::size_t i = 0; i < members.size(); ++i) {
    COMPONENT_INFO& info = *members[i];
    const auto step_from = [&](std::size_t from) {
      return members[from + 1]->bottom_offset - members[from]->bottom_offset;
    };
    const bool is_last = i + 1 == members.size();
    // An end member has one step only. Half of it, turned round, stands for the other, so that
    // both limits below ask the same: with jump_ 4 a step of 5 gives 5 > 4 and 2.5 > 2.
    const double before = i > 0 ? step_from(i - 1) : -0.5 * step_from(i);
    const double after = is_last ? -0.5 * before : step_from(i);
    const double larger = std::max(std::abs(before), std::abs(after));
    const double smaller = std::min(std::abs(before), std::abs(after));
    if (info.bottom_class == BottomClass::on_baseline || before * after >= 0 || larger <= jump_ ||
        smaller <= jump_ / 2) {
      chosen.members.push_back(&info);
      continue;
    }
    const bool is_below = info.bottom_offset > 0;
    // Only marks the member as off the baseline. The index needn't be that of a cluster: it is -1
    // for a member below when chosen.index is 0.
    info.baseline_index = chosen.index + (is_below ? -1 : 1);
    info.baseline_side = is_below ? BaselineSide::below : BaselineSide::above;
  }
  // All can go, since steps are taken between the old neighbours: offsets 0, 10, 0 with jump_ 4
  // lose all three, unless their class is on_baseline. The first 0 is then put back, so the
  // baseline keeps a member.
  if (!chosen.members.empty()) return;
  COMPONENT_INFO* nearest =
      *std::ranges::min_element(members, {}, [](const COMPONENT_INFO* info) { return std::abs(info->bottom_offset); });
  nearest->baseline_index = chosen.index;
  nearest->baseline_side = BaselineSide::on_it;
  chosen.members.push_back(nearest);
}

ChosenBaseline BASELINE_CLUSTERS::choose_baseline() {
  join_near_levels();
  join_kind(Kind::on_baseline);
  join_kind(Kind::descending);
  ChosenBaseline chosen = choose_set();
  for (COMPONENT_INFO* info : line_.infos) {
    // From here on the index names the set's root and no longer the member's own cluster.
    info->baseline_index = clusters_[info->baseline_index].root;
    if (info->baseline_index == chosen.index) {
      info->baseline_side = BaselineSide::on_it;
      chosen.members.push_back(info);
    } else {
      info->baseline_side = info->bottom_offset > 0 ? BaselineSide::below : BaselineSide::above;
    }
  }
  drop_outliers(chosen);
  return chosen;
}

}  // namespace tevk
