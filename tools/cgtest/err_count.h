#pragma once
#include <span>
#include <string>
#include <vector>

#include "host/image/debug_window.h"
#include "tools/cgtest/diff_span.h"

namespace tevk {

/// Counters that comparisons have in common. Totals are below 0, errors above.
enum CommonCounter {
  kCorrect,
  kReferenceTotal,
  kMatchErrors,
  kPlainCounters,
  // Of comparisons that look at how the pages are cut into spans
  kAdded = kPlainCounters,
  kDropped,
  kSplitIn,
  kSplitOut,
  kJoinIn,
  kJoinOut,
  kMisclusteredIn,
  kMisclusteredOut,
  kMisclusteredGroups,
  kSegmentationTotal,
  kErrorTotal,
  kSegmentationCounters
};

/// Compares the spans of two pages and counts errors by their kind.
class ERR_COUNT {
 public:
  virtual ~ERR_COUNT() = default;

  /// Takes a copy of the spans; they must be linked.
  virtual void compare(const PAGE_PAIR& pair);

  std::span<const char* const> names() const { return names_; }
  std::span<const int> values() const { return values_; }
  /// By counter: whether errors of that kind are shown.
  std::vector<bool>& enabled() { return enabled_; }
  // A tab before each.
  std::string names_text() const;
  std::string values_text() const;

  /// Marks the errors in the windows; there may be none for the reference.
  virtual void draw(MANWIN& result, MANWIN* reference) const;
  int count_shown_errors() const;
  /// Goes to one of them, from 0 on, and tells its kind.
  std::string show_error(int number, MANWIN& result, MANWIN* reference) const;

 protected:
  ERR_COUNT(std::span<const char* const> names, CommonCounter common_count);

  /// Links the pair's own spans where their boxes overlap.
  void link_by_overlap();
  /// Sorts the linked spans into matches, splits and joins, and counts them.
  void count_errors();

  // What a comparison decides for itself
  virtual bool accept_link(const DIFF_SPAN&, const DIFF_SPAN&) { return true; }
  /// Whether a pair is right. There is no reference span for a result span without links.
  virtual bool judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result);
  virtual bool excuse_added(DIFF_SPAN& /*result*/) { return false; }
  virtual bool excuse_dropped(DIFF_SPAN& /*reference*/) { return false; }
  virtual bool excuse_join(DIFF_SPAN& /*result*/) { return false; }
  virtual bool excuse_split(DIFF_SPAN& /*reference*/) { return false; }

  PAGE_PAIR pair_;
  std::vector<int> values_;
  std::vector<bool> enabled_;

 private:
  std::span<const char* const> names_;
  CommonCounter common_count_;
  std::vector<DIFF_SPAN*> reference_errors_;
  std::vector<DIFF_SPAN*> result_errors_;
};

}  // namespace tevk
