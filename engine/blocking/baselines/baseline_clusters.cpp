/*
 * Cuts a text line into clusters, runs of neighbours whose bottoms lie at about one level, and
 * finds the place where a second baseline starts. The constructor derives the allowed jump from
 * the line itself, builds the clusters with it and classifies them by the letters that were
 * recognised. The search then compares successive clusters that stand on a baseline and weighs the
 * evidence on both sides of a jump. Clusters point to the line's members, so after members are
 * taken off its end forget_lost_members has to bring them up to date.
 */
#include "engine/blocking/baselines/baseline_clusters.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/model/groups/char_result.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

using Kind = BASELINE_CLUSTER::Kind;

constexpr double kTolerance = 0.15;        // of the region's typical height
constexpr double kLeastTolerance = 2.1;    // pixels
constexpr double kStepsInTolerance = 4.0;  // mean steps between neighbours
constexpr double kToleranceByTwo = 1.5;    // for the member before the last one
constexpr double kLargeJump = 0.3;         // of the region's typical height
constexpr int kNeededScore = 10;           // of both sides of a jump
constexpr int kDominance = 10;             // members on the baseline for each descending one, or the other way round
INT_THRESHOLD skip_small_jumps{1};

/// How far neighbours on one baseline may stand apart: the more evenly the members stand, the less.
double jump_tolerance(const DLIST<COMPONENT_INFO>& infos, int typical_height) {
  // For a typical height of 40 this is 6. Even steps of 1 then give a tolerance of 4 * 1 + 1 = 5,
  // steps of 2 would give 9 and are held to 6. Steps above 3 are left out as likely jumps, and
  // without any step 2.1 remains.
  const double most = std::max<double>(kLeastTolerance, dblmuldbl(kTolerance, typical_height));
  double sum = 0;
  int count = 0;
  for (const COMPONENT_INFO* info : infos) {
    const COMPONENT_INFO* next = infos.next_of(info);
    const double step = next ? std::abs(next->bottom_offset - info->bottom_offset) : 0;
    if (step <= 0 || 2 * step > most) continue;
    sum += step;
    ++count;
  }
  const double mean = count > 0 ? sum / count : 0;
  return std::min(most, std::max(kLeastTolerance, kStepsInTolerance * mean + 1));
}

std::vector<BASELINE_CLUSTER> find_clusters(const DLIST<COMPONENT_INFO>& infos, double jump) {
  constexpr double kFar = std::numeric_limits<double>::max();
  std::vector<BASELINE_CLUSTER> clusters;
  int count = 0;  // members of the last cluster
  double last = kFar;
  double last_but_one = kFar;
  for (COMPONENT_INFO* info : infos) {
    const double step = std::abs(last - info->bottom_offset);
    const double step_by_two = std::abs(last_but_one - info->bottom_offset);
    // The member before the last one is asked too, so that a slow slide ends a cluster: with jump
    // 4, offsets 0, 4, 8 part before the 8, since 8 > 6. Behind a lone member it belongs to the
    // cluster before: with 0, 5, 2 the 2 is nearer to the 0 than to the 5 and starts a third
    // cluster.
    const bool belongs = step <= jump && (count == 1 ? step <= step_by_two : step_by_two <= kToleranceByTwo * jump);
    if (clusters.empty() || !belongs) {
      const int id = static_cast<int>(clusters.size());
      clusters.push_back({.first = info, .root = id, .first_id = id});
      count = 0;
    }
    ++count;
    clusters.back().last = info;
    info->baseline_index = clusters.back().root;
    last_but_one = last;
    last = info->bottom_offset;
  }
  return clusters;
}

/// Members of one bottom class that is known from their letters.
struct KnownMembers {
  int count = 0;
  int distance_sum = 0;  // of their first choices

  // Only for members with a sure bottom class: their first result and its first choice are read
  // unchecked.
  void add(const COMPONENT_INFO& info) {
    ++count;
    distance_sum += info.group->starting_results.front()->choices.front()->D;
  }
  bool prevail_over(const KnownMembers& others) const {
    // The first choices must have a mean distance below 1. One member prevails over none, but
    // against one of the other class it takes 11.
    return count > 0 && distance_sum < count && count > kDominance * others.count;
  }
};

// For a typical height of 20, a height of 10 scores 1, 20 scores 2 and 50 scores 3.
int score_by_height(int height, int typical_height) {
  if (height < dblmuldbl(0.7, typical_height)) return 1;
  return height > dblmuldbl(2.0, typical_height) ? 3 : 2;
}

}  // namespace

// find_clusters needs jump_, so the class must declare jump_ before clusters_.
BASELINE_CLUSTERS::BASELINE_CLUSTERS(const BK_LINE& line, const BK_REGN& region)
    : line_(line),
      region_(region),
      jump_(jump_tolerance(line.infos, region.size_hint)),
      clusters_(find_clusters(line.infos, jump_)) {
  for (BASELINE_CLUSTER& cluster : clusters_) classify(cluster);
}

void BASELINE_CLUSTERS::classify(BASELINE_CLUSTER& cluster) const {
  KnownMembers standing;
  KnownMembers descending;
  int score = 0;
  for (const COMPONENT_INFO* info = cluster.first;; info = line_.infos.next_of(info)) {
    if (info->sure_bottom_class == BottomClass::on_baseline) {
      standing.add(*info);
      score += score_by_height(info->box.height(), region_.size_hint);
    } else if (info->sure_bottom_class == BottomClass::descending) {
      descending.add(*info);
    } else if (info->sure_bottom_class == BottomClass::unknown && info->bottom_class == BottomClass::on_baseline) {
      // Members whose letters don't tell add a little to the score, but have no say in the kind.
      ++score;
    }
    if (info == cluster.last) break;
  }
  if (standing.prevail_over(descending)) {
    cluster.kind = Kind::on_baseline;
    cluster.score = score;
  } else if (descending.prevail_over(standing)) {
    cluster.kind = Kind::descending;
  }
}

/// The next cluster that surely stands on a baseline; the number of clusters when there is none.
int BASELINE_CLUSTERS::next_baseline_run(int from) const {
  const auto run = std::find_if(clusters_.begin() + from, clusters_.end(),
                                [](const BASELINE_CLUSTER& cluster) { return cluster.kind == Kind::on_baseline; });
  return static_cast<int>(run - clusters_.begin());
}

/// How far a member stands below another one, along the region's slope.
double BASELINE_CLUSTERS::drop_between(const COMPONENT_INFO& from, const COMPONENT_INFO& to) const {
  // With skew 0.02, a member 500 columns further right and 12 rows lower stands only 2 below.
  return to.box.bottom - from.box.bottom - (to.box.left - from.box.left) * region_.skew;
}

// Stops at kNeededScore, since more would change neither the test for enough evidence nor which
// side is the weaker one. A cluster that stands higher than the run by more than jump_ ends the
// sum, a lower one is passed over.
int BASELINE_CLUSTERS::evidence_before(int run) const {
  int sum = clusters_[run].score;
  for (int i = run - 1; i >= 0 && sum < kNeededScore; --i) {
    if (clusters_[i].kind != Kind::on_baseline) continue;
    const double drop = drop_between(*clusters_[i].last, *clusters_[run].first);
    if (drop > jump_) break;
    if (drop >= -jump_) sum += clusters_[i].score;
  }
  return sum;
}

int BASELINE_CLUSTERS::evidence_after(int run) const {
  int sum = clusters_[run].score;
  for (int i = run + 1; i < static_cast<int>(clusters_.size()) && sum < kNeededScore; ++i) {
    if (clusters_[i].kind != Kind::on_baseline) continue;
    const double drop = drop_between(*clusters_[run].last, *clusters_[i].first);
    if (drop < 0) break;
    if (drop <= jump_) sum += clusters_[i].score;
  }
  return sum;
}

/// Beside a wide gap less evidence is needed.
int BASELINE_CLUSTERS::gap_factor(const COMPONENT_INFO& left, const COMPONENT_INFO& right) const {
  const int gap = right.box.left - left.box.right;
  // With a mean height of 20, a gap of 45 makes a score of 3 on each side enough, a gap of 30
  // needs 5, and a narrow one 10.
  if (gap > 2 * line_.mean_height) return 4;
  return gap > line_.mean_height ? 2 : 1;
}

CHAR_GROUP* BASELINE_CLUSTERS::member_after_widest_gap(int left_run, int right_run) const {
  CHAR_GROUP* member = nullptr;
  // Gaps can be negative where groups overlap, so 0 wouldn't do as a start.
  int widest = std::numeric_limits<int>::min();
  for (int i = left_run + 1; i <= right_run; ++i) {
    const CHAR_GROUP* before = clusters_[i - 1].last->group;
    CHAR_GROUP* after = clusters_[i].first->group;
    const int gap = after->box.left - before->box.right;
    // One group can hold several members, and a line can't be cut inside it. When this holds for
    // each step, the result is null.
    if (after == before || gap <= widest) continue;
    widest = gap;
    member = after;
  }
  return member;
}

// Returns the group that starts the second baseline, or null. Each round moves on to the next run
// or takes a run out of the search, so it ends.
CHAR_GROUP* BASELINE_CLUSTERS::find_second_baseline() {
  const int end = static_cast<int>(clusters_.size());
  int left = next_baseline_run(0);
  while (left < end) {
    const int right = next_baseline_run(left + 1);
    if (right == end) break;
    const COMPONENT_INFO& before = *clusters_[left].last;
    const COMPONENT_INFO& after = *clusters_[right].first;
    const double drop = std::abs(drop_between(before, after));
    const bool is_large = drop > dblmuldbl(kLargeJump, region_.size_hint);
    if (drop <= jump_ || before.group == after.group || (!is_large && skip_small_jumps)) {
      left = right;
      continue;
    }
    const int factor = gap_factor(before, after);
    const int left_evidence = evidence_before(left);
    const int right_evidence = evidence_after(right);
    if (std::min(left_evidence, right_evidence) * factor >= kNeededScore) {
      if (is_large) return member_after_widest_gap(left, right);
      left = right;
    } else if (left_evidence >= right_evidence) {
      // The weaker side was no baseline after all. `left` stays and is compared with the run after
      // the dropped one.
      clusters_[right].kind = Kind::undecided;
    } else {
      clusters_[left].kind = Kind::undecided;
      // Without this run its neighbours on both sides meet, so the search starts over.
      left = next_baseline_run(0);
    }
  }
  return nullptr;
}

// Needs a line that isn't empty and indexes that still name clusters, so it must come before
// choose_baseline puts roots there. If the last member left has index 2, three clusters remain,
// and the third now ends at that member.
void BASELINE_CLUSTERS::forget_lost_members() {
  clusters_.resize(line_.infos.back()->baseline_index + 1);
  clusters_.back().last = line_.infos.back();
}

}  // namespace tevk
