#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/image/debug_window.h"
#include "tools/cgtest/links/diff_span.h"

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
  ERR_COUNT(const ERR_COUNT&) = delete;
  ERR_COUNT& operator=(const ERR_COUNT&) = delete;
  virtual ~ERR_COUNT() = default;

  /// Takes a copy of the spans; they must be linked.
  virtual void compare(const PAGE_PAIR& pair);

  std::span<const std::string> names() const { return names_; }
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
  /// All names begin with the prefix. Those of the common counters come first.
  ERR_COUNT(char prefix, CommonCounter common_count, std::span<const std::string_view> own_names);

  using MakeSpans = SpanList (*)(const std::vector<POLY_REGN*>& regions);
  using SpanTest = bool (*)(const DIFF_SPAN&, const DIFF_SPAN&);
  /// Compares what both pages' regions hold; spans that overlap match when `accepts` says so.
  void compare_regions(TEST_PAGE& reference, TEST_PAGE& result, MakeSpans make_spans, SpanTest accepts);
  /// Sorts the pair's own spans into matches, splits and joins, and counts them.
  void count_errors();
  void forget_errors();

  // What a comparison decides for itself
  /// Whether a pair is right. There is no reference span for a result span without links.
  virtual bool judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) = 0;
  virtual bool excuse_added(DIFF_SPAN& /*result*/) { return false; }
  virtual bool excuse_dropped(DIFF_SPAN& /*reference*/) { return false; }
  virtual bool excuse_join(DIFF_SPAN& /*result*/) { return false; }
  virtual bool excuse_split(DIFF_SPAN& /*reference*/) { return false; }

  PAGE_PAIR pair_;
  std::vector<int> values_;
  std::vector<bool> enabled_;
  std::vector<DIFF_SPAN*> reference_errors_;
  std::vector<DIFF_SPAN*> result_errors_;

 private:
  bool counts_segmentation() const { return common_count_ == kSegmentationCounters; }
  bool is_listed(const DIFF_SPAN& span) const;
  struct ShownError {
    const DIFF_SPAN* span;
    bool is_of_reference;
  };
  std::vector<ShownError> shown_errors() const;
  void count_result(DIFF_SPAN& result);
  void count_reference(DIFF_SPAN& reference);

  std::vector<std::string> names_;
  CommonCounter common_count_;
};

/// Gives the verdict on a pair to all spans that belong to it.
void mark_pair(DIFF_SPAN& reference, DIFF_SPAN& result, MatchState state, int category);

}  // namespace tevk
