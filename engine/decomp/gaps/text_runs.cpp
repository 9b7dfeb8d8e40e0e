#include "engine/decomp/gaps/text_runs.h"

#include <algorithm>
#include <deque>
#include <utility>
#include <vector>

#include "engine/model/outlines/clump.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

constexpr double kLongBranch = 3.0;   // text sizes
constexpr double kShortBranch = 8.0;  // text sizes
constexpr int kUnknownSize = 15;      // rows, for a long branch of text without sizes
constexpr double kBlockedShare = 0.25;
constexpr int kCutReach = 5;  // rows from a fork within which a branch is cut off

/// Neighbouring text cells of a row. Runs that touch from row to row hang together as a tree.
struct TextRun : DLIST_PTR {
  int x0;
  int x1;
  int row;
  // Of the cells that have a text size. A root adds up all runs that were attached below it.
  int size_sum = 0;
  int size_count = 0;
  TextRun* parent = nullptr;
  DLIST<TextRun> children;  // in the next row, from left to right

  // Text may run down all of the page: its root is remembered until the tree falls apart.
  TextRun* known_root = nullptr;
  int known_splits = 0;  // of the root when it was found
  int splits = 0;        // of this root's tree

  TextRun(int first, int end, int y) : x0(first), x1(end), row(y) {}
  bool knows_root() const { return known_root && known_splits == known_root->splits; }
};

TextRun& root_of(TextRun& run) {
  TextRun* top = &run;
  while (top->parent && !top->knows_root()) top = top->parent;
  TextRun* root = top->parent ? top->known_root : top;
  for (TextRun* below = &run; below != top; below = below->parent) {
    below->known_root = root;
    below->known_splits = root->splits;
  }
  return *root;
}

void attach_child(TextRun& parent, TextRun& child) {
  DLIST_ITERATOR<TextRun> place(parent.children);
  if (const TextRun* last = parent.children.back(); last && last->x0 >= child.x0) {
    for (place.begin(); *place && (*place)->x0 < child.x0;) place.next();
  }
  place.insert(&child);
  child.parent = &parent;
  TextRun& root = root_of(parent);
  root.size_sum += child.size_sum;
  root.size_count += child.size_count;
}

/// Makes a run a root below which the text doesn't go on.
void detach(TextRun& run) {
  if (run.parent) run.parent->children.remove(&run);
  run.parent = nullptr;
  run.known_root = nullptr;
}

/// Makes a run with all that hangs on it a tree of its own.
void split_off(TextRun& run) {
  ++root_of(run).splits;
  detach(run);
}

bool is_only_child(const TextRun& run) {
  return run.parent && run.parent->children.front() == run.parent->children.back();
}

/// Takes a run without children out of its tree, with all runs above it that lead to nothing else.
void drop_chain(TextRun& run) {
  TextRun* top = &run;
  while (is_only_child(*top)) top = top->parent;
  detach(*top);
}

/// Joins a run to one of the same row; what lies between them counts as text from now on.
void join_runs(TextRun& run, TextRun& other) {
  run.x0 = std::min(run.x0, other.x0);
  run.x1 = std::max(run.x1, other.x1);
  run.size_sum += other.size_sum;
  run.size_count += other.size_count;
  for (TextRun* child : other.children) child->parent = &run;
  run.children.splice_back(other.children);
  detach(other);
}

/// Joins the children of each run from the fork down to the given row.
void join_branches(TextRun& fork, int last_row) {
  for (TextRun* run = &fork; run->row < last_row && !run->children.empty(); run = run->children.front()) {
    TextRun& first = *run->children.front();
    while (TextRun* next = run->children.next_of(&first)) join_runs(first, *next);
  }
}

/// Mean text size of a branch, as lengths in rows.
struct BranchLimits {
  double cut = kUnknownSize;                                  // both branches are longer: they are cut apart
  double bridge = kShortBranch * kUnknownSize / kLongBranch;  // one isn't longer: the white beside it is bridged
};

BranchLimits limits_of(int size_sum, int size_count) {
  if (size_count == 0) return {};
  return {kLongBranch * size_sum / size_count, kShortBranch * size_sum / size_count};
}

/// Clears a row of text between two runs that hang together, at the narrowest place that it is shown.
class CutSearch {
 public:
  CutSearch(const CellMap& classes, const TextRun& upper, const TextRun& lower) : classes_(classes) {
    consider(upper, lower);
  }

  void consider(const TextRun& upper, const TextRun& lower) {
    const uint8_t* classes = classes_.row(upper.row);
    const auto cells = std::count_if(classes + upper.x0, classes + upper.x1, [](uint8_t c) { return c & cell::text; });
    if (upper_ && cells >= text_cells_) return;
    text_cells_ = cells;
    upper_ = &upper;
    lower_ = &lower;
  }

  RUN_CUT make() const {
    const int first = std::max(0, std::max(upper_->x0, lower_->x0) - 1);
    const int end = std::min(classes_.width(), std::min(upper_->x1, lower_->x1) + 1);
    uint8_t* classes = classes_.row(upper_->row);
    for (int x = first; x < end; ++x) classes[x] &= static_cast<uint8_t>(~kTextRunBits);
    return {upper_->row, first, end};
  }

 private:
  CellMap classes_;
  std::ptrdiff_t text_cells_ = 0;
  const TextRun* upper_ = nullptr;
  const TextRun* lower_ = nullptr;
};

class RunTracking {
 public:
  RunTracking(const CellMap& classes, const CellMap& scores, const DLIST<CLUMP>& gaps)
      : classes_(classes), scores_(scores) {
    for (const CLUMP* gap : gaps) {
      if (gap->kind == ClumpKind::column) column_gaps_.push_back(gap);
    }
  }

  std::vector<RUN_CUT> track() {
    std::vector<TextRun*> open;  // runs of the row above
    for (int y = 0; y <= classes_.height() && !run_is_cancelled(); ++y) {
      find_runs(y);
      for (TextRun* run : open) continue_run(*run);
      std::swap(open, runs_);
    }
    return std::move(cuts_);
  }

 private:
  void find_runs(int y) {
    runs_.clear();
    next_ = 0;
    if (y == classes_.height()) return;
    const uint8_t *classes = classes_.row(y), *scores = scores_.row(y);
    for (int x = 0; x < classes_.width(); ++x) {
      if ((classes[x] & kTextRunBits) == 0) continue;
      TextRun& run = all_runs_.emplace_back(x, x, y);
      for (; x < classes_.width() && (classes[x] & kTextRunBits) != 0; ++x) {
        run.size_sum += scores[x];
        run.size_count += scores[x] != 0;
      }
      run.x1 = x;
      runs_.push_back(&run);
    }
  }

  /// Finds out how the text goes on below a run.
  void continue_run(TextRun& run) {
    if (next_ < runs_.size() && runs_[next_]->parent && runs_[next_]->x1 >= run.x0) {
      join_below(run, *runs_[next_]);
      return;
    }
    while (next_ < runs_.size() && runs_[next_]->x1 < run.x0) ++next_;
    if (!attach_runs_below(run)) end_branch(run);
  }

  /// Stays at a run that reaches further than this one: it may touch the next one as well.
  bool attach_runs_below(TextRun& run) {
    bool is_continued = false;
    for (; next_ < runs_.size() && runs_[next_]->x0 <= run.x1; ++next_) {
      attach_child(run, *runs_[next_]);
      is_continued = true;
      if (runs_[next_]->x1 > run.x1) break;
    }
    return is_continued;
  }

  /// Two branches that end in neighbouring runs of one row and meet below them.
  struct Meeting {
    std::vector<TextRun*> left;  // from the last run upwards; only as many rows as both branches have
    std::vector<TextRun*> right;
    TextRun* fork = nullptr;  // where both come from; null for separate trees

    Meeting(TextRun* left_run, TextRun* right_run) {
      while (left_run && right_run && left_run != right_run) {
        left.push_back(left_run);
        right.push_back(right_run);
        left_run = left_run->parent;
        right_run = right_run->parent;
      }
      if (left_run == right_run) fork = left_run;
    }
  };

  /// `below` hangs on a run to the left of this one already.
  void join_below(TextRun& run, TextRun& below) {
    TextRun& left_run = *below.parent;
    const Meeting meeting(&left_run, &run);
    const TextRun& left_top = meeting.fork ? *meeting.left.back() : root_of(left_run);
    const TextRun& right_top = meeting.fork ? *meeting.right.back() : root_of(run);
    const int left_rows = below.row - left_top.row, right_rows = below.row - right_top.row;
    const BranchLimits limits = limits_at(meeting, left_top, right_top);

    bool may_cut = std::min(left_rows, right_rows) > limits.cut;
    if (std::min(left_rows, right_rows) <= limits.bridge && is_clean(meeting)) {
      bridge(meeting);
      if (meeting.fork) {
        for (std::size_t i = 0; i < meeting.left.size(); ++i) join_runs(*meeting.left[i], *meeting.right[i]);
        return;
      }
      may_cut = false;
    }
    if (may_cut) {
      cut_apart(meeting, run, below);
    } else if (right_rows < left_rows || (right_rows == left_rows && width(run) <= width(left_run))) {
      drop_chain(run);
    } else {
      leave_parent(below);
      attach_runs_below(run);
    }
  }

  static int width(const TextRun& run) { return run.x1 - run.x0; }

  static BranchLimits limits_at(const Meeting& meeting, const TextRun& left_top, const TextRun& right_top) {
    int sum = 0, count = 0;
    auto add = [&](const TextRun& run) {
      sum += run.size_sum;
      count += run.size_count;
    };
    if (meeting.fork) {
      for (const TextRun* run : meeting.left) add(*run);
      for (const TextRun* run : meeting.right) add(*run);
    } else {
      add(left_top);
      add(right_top);
    }
    return limits_of(sum, count);
  }

  static void leave_parent(TextRun& run) {
    TextRun& parent = *run.parent;
    detach(run);
    if (parent.children.empty()) drop_chain(parent);
  }

  /// Whether nothing but text, and no more than one stretch of it in a row, lies between the branches.
  bool is_clean(const Meeting& meeting) const {
    for (std::size_t i = 0; i < meeting.left.size(); ++i) {
      const uint8_t* classes = classes_.row(meeting.left[i]->row);
      int stretches = 0;
      bool was_empty = false;
      for (int x = meeting.left[i]->x1; x < meeting.right[i]->x0; ++x) {
        if ((classes[x] & ~kTextRunBits) != 0) return false;
        if (was_empty && classes[x] != 0 && ++stretches > 1) return false;
        was_empty = classes[x] == 0;
      }
    }
    return true;
  }

  void bridge(const Meeting& meeting) const {
    for (std::size_t i = 0; i < meeting.left.size(); ++i) bridge(*meeting.left[i], *meeting.right[i]);
  }
  void bridge(const TextRun& left, const TextRun& right) const {
    uint8_t* classes = classes_.row(left.row);
    for (int x = left.x1; x < right.x0; ++x) classes[x] |= cell::text_area;
  }

  void cut_apart(const Meeting& meeting, TextRun& run, TextRun& below) {
    cut_above(*below.parent, below);
    cut_above(run, below);
    if (TextRun* fork = meeting.fork) {
      for (TextRun* top : {meeting.left.back(), meeting.right.back()}) cut_above(*fork, *top);
      for (TextRun* top : {meeting.left.back(), meeting.right.back()}) split_off(*top);
      if (fork->children.empty()) end_branch(*fork);
    }
    drop_chain(run);
    leave_parent(below);
  }

  /// Nothing follows below a run: its branch becomes part of the text beside it, or is cut off, or is forgotten.
  void end_branch(TextRun& run) {
    TextRun* top = &run;
    int sum = run.size_sum, count = run.size_count;
    while (is_only_child(*top)) {
      top = top->parent;
      sum += top->size_sum;
      count += top->size_count;
    }
    TextRun* fork = top->parent;
    if (!fork) return;

    const BranchLimits limits = limits_of(sum, count);
    const int rows = run.row - fork->row;
    if (rows < limits.bridge && is_gap_free(*fork, run.row - 1)) {
      for_gap_rows(*fork, run.row - 1, [&](const TextRun& left, const TextRun& right) { bridge(left, right); });
      join_branches(*fork, run.row - 1);
    } else if (rows > limits.cut && count > 0) {
      for (TextRun* child : fork->children) cut_below(*fork, *child);
      while (TextRun* child = fork->children.front()) {
        split_off(*child);
        child->size_sum = fork->size_sum;
        child->size_count = fork->size_count;
      }
      drop_chain(*fork);
    } else if (rows > limits.cut) {
      cut_below(*fork, *top);
      detach(*top);
    }
    drop_chain(run);
  }

  /// Visits the first and the last branch of a fork, row by row.
  template <class Visit>
  static void for_gap_rows(const TextRun& fork, int last_row, Visit visit) {
    const TextRun *left = fork.children.front(), *right = fork.children.back();
    while (left && right && left->row <= last_row) {
      visit(*left, *right);
      left = left->children.front();
      right = right->children.back();
    }
  }

  bool is_gap_free(const TextRun& fork, int last_row) const {
    int rows = 0, blocked = 0;
    for_gap_rows(fork, last_row, [&](const TextRun& left, const TextRun& right) {
      ++rows;
      blocked += is_blocked(left, right);
    });
    return blocked <= kBlockedShare * rows;
  }

  bool is_blocked(const TextRun& left, const TextRun& right) const {
    const uint8_t* classes = classes_.row(left.row);
    for (int x = left.x1; x < right.x0; ++x) {
      if ((classes[x] & ~kTextRunBits) != 0) return true;
    }
    return std::ranges::any_of(column_gaps_, [&](const CLUMP* gap) {
      return gap->end_a.y < left.row && left.row < gap->end_b.y && left.x1 < gap->end_a.x && gap->end_a.x < right.x0;
    });
  }

  // Both clear a row of text where two runs hang together, at the narrowest place near them.
  void cut_above(const TextRun& upper, const TextRun& lower) {
    CutSearch cut(classes_, upper, lower);
    const TextRun* run = &upper;
    for (int i = 0; i < kCutReach && run->parent; ++i, run = run->parent) cut.consider(*run->parent, *run);
    cuts_.push_back(cut.make());
  }
  void cut_below(const TextRun& upper, const TextRun& lower) {
    CutSearch cut(classes_, upper, lower);
    const TextRun* run = &lower;
    for (int i = 0; i < kCutReach && !run->children.empty(); ++i, run = run->children.front()) {
      cut.consider(*run, *run->children.front());
    }
    cuts_.push_back(cut.make());
  }

  CellMap classes_;
  CellMap scores_;
  std::vector<const CLUMP*> column_gaps_;
  std::deque<TextRun> all_runs_;
  std::vector<TextRun*> runs_;  // of the row that is looked at
  std::vector<RUN_CUT> cuts_;
  std::size_t next_ = 0;  // the first of them that may touch the next run above
};

}  // namespace

std::vector<RUN_CUT> track_text_runs(const CellMap& classes, const CellMap& scores, const DLIST<CLUMP>& gaps) {
  return RunTracking(classes, scores, gaps).track();
}

}  // namespace tevk
