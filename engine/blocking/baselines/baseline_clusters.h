#pragma once
// The members of a line by the levels that they stand on: baseline, descenders, or the baseline of another line.
#include <array>
#include <vector>

#include "engine/blocking/block_records.h"

namespace tevk {

/// A run of members at one level.
struct BASELINE_CLUSTER {
  enum class Kind { undecided, on_baseline, descending };

  Kind kind = Kind::undecided;
  int score = 0;  // what speaks for a baseline
  COMPONENT_INFO* first = nullptr;
  COMPONENT_INFO* last = nullptr;

  // Clusters of one level make up a set, which the last one to be joined stands for.
  int root = 0;
  int first_id = 0;  // of the set
};

/// The members that a line's baseline is fitted to.
struct ChosenBaseline {
  int index = 0;                         // their baseline_index
  std::vector<COMPONENT_INFO*> members;  // never empty
  bool is_trusted = false;
};

class BASELINE_CLUSTERS {
 public:
  /// The offsets of the members must have been measured, and there must be some.
  BASELINE_CLUSTERS(const BK_LINE& line, const BK_REGN& region);

  /// The first member of what stands on a baseline of its own; null when the line holds only one.
  CHAR_GROUP* find_second_baseline();
  /// To be called when the line was split.
  void forget_lost_members();

  /// Joins the runs of one level, and marks every member by where it stands to the chosen one.
  ChosenBaseline choose_baseline();

 private:
  using Kind = BASELINE_CLUSTER::Kind;

  void classify(BASELINE_CLUSTER& cluster) const;
  int next_baseline_run(int from) const;
  double drop_between(const COMPONENT_INFO& from, const COMPONENT_INFO& to) const;
  int evidence_before(int run) const;
  int evidence_after(int run) const;
  int gap_factor(const COMPONENT_INFO& left, const COMPONENT_INFO& right) const;
  CHAR_GROUP* member_after_widest_gap(int left_run, int right_run) const;

  BASELINE_CLUSTER& set_of(int cluster) { return clusters_[clusters_[cluster].root]; }
  /// A run of one member gives it twice.
  using TwoMembers = std::array<const COMPONENT_INFO*, 2>;
  TwoMembers first_two(int cluster) const;
  TwoMembers last_two(int cluster) const;
  double drift_between(int left, int right) const;
  double distance_of_ends(int left, int right, double drift) const;
  void unite(int left, int right);
  void join_near_levels();
  void join_kind(Kind kind);
  ChosenBaseline choose_set();
  void drop_outliers(ChosenBaseline& chosen) const;

  const BK_LINE& line_;
  const BK_REGN& region_;
  double jump_;  // offsets further apart belong to different levels
  std::vector<BASELINE_CLUSTER> clusters_;
  std::vector<double> drift_before_;  // by cluster: how much the levels sink within those before it
};

}  // namespace tevk
