/*
 * Walks round the chops of an outline, gathers neighbouring short cuts of similar length into
 * runs, and picks a place or two for a cut in each run. Where a flat gap parts a run from the
 * following one, both are cut beside the gap; otherwise the height of the stroke among the rows of
 * the line decides between the ends and the middle. The shortest cut at the wanted column is
 * preferred, and a new one can be built when none crosses it. Choosing comes before rejecting,
 * because the chops of a run that aren't flagged as chosen are then rejected. The list of chops
 * must be in step order.
 */
#include "engine/chop/vector/parallel_runs.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/chop/vector/cut_overlap.h"
#include "engine/chop/vector/stroke_tangents.h"
#include "engine/model/cuts/cut_geometry.h"
#include "engine/model/groups/char_group.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD vecchop_run_max_height{0.4};  // of the height of small letters
// Applied to squared lengths, so 3 lets one cut be about 1.7 times as long as another, and more
// when both are very short.
DOUBLE_THRESHOLD vecchop_run_length_ratio{3.0};
DOUBLE_THRESHOLD vecchop_run_spacing_ratio{1.35};
INT_THRESHOLD vecchop_run_slack{3};  // pixels that a cut may lie beside its place

/// Cuts side by side, from left to right: their lower ends lie from `first` to `last` in the list of chops, which goes
/// round.
struct ParallelRun {
  CHOP* first;
  CHOP* last;
  // Set when the run passes the end of the list or was found by starting over at its front.
  // Thinning stops after such a run.
  bool goes_round = false;
};

/// Where a run is to be cut.
struct CutPlace {
  int x;
  // The slack counts only for cuts that exist already; a new one is built exactly at x.
  int left_slack = 0;
  int right_slack = 0;
};

struct Columns {
  int left;
  int right;
  bool meet(int from, int to) const { return left <= to && from <= right; }
};
Columns columns_of(const CHOP& cut) {
  const auto [left, right] = std::minmax(cut.point.x, cut.partner->point.x);
  return {left, right};
}

int64_t square(int64_t value) { return value * value; }
int64_t square_length(const CHOP& cut) {
  const I2COORD way = cut.partner->point - cut.point;
  return dot(way, way);
}

// Counts forwards along the outline and over its start: from step 95 to step 3 of 100 it is 8.
int steps_between(const CHOP& from, const CHOP& to) {
  const int steps = to.step - from.step;
  return steps < 0 ? steps + from.outline->step_count : steps;
}

/// A new cut that isn't on the outlines yet.
struct BuiltCut {
  I2COORD lower;
  int lower_step;
  I2COORD upper;
  int upper_step;

  int64_t square_length() const { return dot(upper - lower, upper - lower); }
};

/// The runs of one outline.
class RunThinning {
 public:
  RunThinning(const OutlineVertices& vertices, const CHAR_GROUP& group, const CutFrame& frame)
      : vertices_(vertices),
        outline_(vertices.outline()),
        chops_(outline_.chop_list()),
        rows_(group.rows),
        frame_(frame) {}

  void run() {
    std::optional<ParallelRun> run = find_run(chops_.front());
    while (run) {
      std::optional<ParallelRun> following = run_behind(*run);
      const CHOP* last = run->last;
      bool is_end = run->goes_round;
      // When the outline has a single run, the search comes round to that same run, which is then
      // cut alone. A pair is done in one go, so the walk continues behind the second run.
      if (following && following->first != run->first && is_flat_between(*run->last, *following->first)) {
        cut_beside_gap(*run, *following);
        is_end = is_end || following->goes_round;
        last = following->last;
      } else {
        cut_alone(*run);
      }
      CHOP* next = is_end ? nullptr : chops_.next_of(last);
      run = next ? find_run(next) : std::nullopt;
    }
    // Thinning by itself just sets flags and costs; columns and overlaps have to be set again only
    // when chops were added to the list.
    if (!has_new_cuts_) return;
    set_chop_columns(vertices_);
    set_chop_overlaps(outline_);
  }

 private:
  CHOP* next_round(const CHOP* chop) const {
    CHOP* next = chops_.next_of(chop);
    return next ? next : chops_.front();
  }

  // Finding runs

  std::optional<ParallelRun> find_run(CHOP* from) const {
    for (CHOP* chop = from; chop; chop = chops_.next_of(chop)) {
      if (!may_start_run(*chop)) continue;
      const ParallelRun run = extend_run(chop);
      // Both ends have to advance by more than 2 columns. A cut that found no companion advances
      // by 0 and so never counts as a run.
      const bool is_wide =
          run.last->point.x - chop->point.x > 2 && run.last->partner->point.x - chop->partner->point.x > 2;
      if (is_wide) return run;
    }
    return {};
  }
  /// The next run, or the first one behind the start of the list.
  std::optional<ParallelRun> run_behind(const ParallelRun& run) const {
    if (CHOP* next = chops_.next_of(run.last)) {
      if (auto found = find_run(next)) return found;
    }
    auto found = find_run(chops_.front());
    if (found) found->goes_round = true;
    return found;
  }

  bool may_start_run(const CHOP& chop) const {
    return chop.side < 0 && chop_is_mutual(chop) && chop.partner->outline == &outline_ &&
           chop.point.y - chop.partner->point.y < frame_.height * vecchop_run_max_height;
  }
  ParallelRun extend_run(CHOP* first) const {
    ParallelRun run{first, first};
    // Later cuts are compared with the first one, not with their neighbour, so that lengths can't
    // drift along the run.
    const auto length = static_cast<double>(square_length(*first));
    bool goes_round = false;
    for (CHOP* chop = first;;) {
      chop = chops_.next_of(chop);
      if (!chop) {
        chop = chops_.front();
        goes_round = true;
      }
      if (chop == first) return run;
      // Chops without a mutual partner are stepped over and don't end the run.
      if (!chop_is_mutual(*chop)) continue;
      if (!continues_run(*run.last, *chop, length)) return run;
      run.last = chop;
      // Taken over only with a chop that joins, so a walk that passes the end of the list in vain
      // doesn't mark the run.
      run.goes_round = goes_round;
    }
  }
  bool continues_run(const CHOP& cut, const CHOP& next, double first_length) const {
    const double length_ratio = vecchop_run_length_ratio;
    const double spacing_ratio = vecchop_run_spacing_ratio;
    const CHOP& upper = *cut.partner;
    const CHOP& next_upper = *next.partner;
    const int lower_way = next.point.x - cut.point.x;
    if (next.side > 0 || next_upper.outline != upper.outline || lower_way <= 0) return false;
    const auto length = static_cast<double>(square_length(next));
    // The 3 keeps tiny cuts comparable. If the first squared length is 30, the next may be from 7
    // to 99.
    if (length > length_ratio * (first_length + 3) || first_length > length_ratio * (length + 3)) return false;
    const int upper_way = next_upper.point.x - upper.point.x;
    const double lower_limit = spacing_ratio * lower_way + 2;
    const double upper_limit = spacing_ratio * upper_way + 2;
    // The lower side is followed from left to right and the upper one from right to left, hence
    // the swapped order. A lower way of 10 gives a limit of 1.35 * 10 + 2 = 15.5, so the upper
    // ends may be 15 columns apart but not 16.
    return lower_way <= upper_limit && upper_way <= lower_limit && steps_between(cut, next) <= lower_limit &&
           steps_between(next_upper, upper) <= upper_limit;
  }

  /// Whether the outline between two cuts is flat, above and below.
  bool is_flat_between(const CHOP& left, const CHOP& right) const {
    return left.point.x < right.point.x && left.partner->point.x < right.partner->point.x && is_flat(left, right) &&
           is_flat(*right.partner, *left.partner);
  }
  bool is_flat(const CHOP& from, const CHOP& to) const {
    int top = from.point.y, bottom = top, y = top;
    int step = from.step;
    for (int left = steps_between(from, to); left > 0; --left) {
      y += from.outline->step_vector(step).y;
      step = step + 1 == from.outline->step_count ? 0 : step + 1;
      top = std::min(top, y);
      bottom = std::max(bottom, y);
      // The whole range of heights counts, not just the two ends, so a bump in between is noticed
      // too. With a height of 20, a range of 10 still passes.
      if (bottom - top > frame_.height / 2) return false;
    }
    return true;
  }

  // Choosing places

  /// Two strokes that a flat gap parts: each is cut on the side of the gap.
  void cut_beside_gap(const ParallelRun& left, const ParallelRun& right) {
    const int slack = vecchop_run_slack;
    // Slack leads away from the gap, into the stroke. If the last cut starts at column 40 and its
    // overlap is 2, the place is 38, and cuts from 35 to 38 may serve.
    choose_cuts(left, {columns_of(*left.last).left - left.last->overlap, slack, 0});
    choose_cuts(right, {columns_of(*right.first).right + right.first->partner->overlap, 0, slack});
  }

  void cut_alone(const ParallelRun& run) {
    const CHOP& first = *run.first;
    const CHOP& last = *run.last;
    const int start = columns_of(first).right + first.partner->overlap;
    const int end = columns_of(last).left - last.overlap;
    const int lower = first.point.y;
    const int upper = first.partner->point.y;
    const int middle = (rows_.base + rows_.mean) / 2;
    // y grows downwards. With the mean row at 80 and the base at 100, the middle is 90; a stroke
    // from 89 to 93 is nearer to it than to either row, so the run is cut at both ends.
    if (lower - middle < rows_.base - lower && middle - upper < upper - rows_.mean) {
      choose_cuts(run, {start}, CutPlace{end});
    } else if (lower < middle && upper - rows_.top > rows_.mean - upper) {
      // Here the stroke lies above the middle and nearer to the mean row than to the top. If its
      // last cut leans and the outline turns back to the left behind it, the middle of that cut
      // replaces the run's end.
      const bool hangs_back = last.point.x < last.partner->point.x && last.out_vector.x < 0;
      choose_cuts(run, {hangs_back ? (last.point.x + last.partner->point.x) / 2 : end});
    } else {
      choose_cuts(run, place_in_middle(run, start, end));
    }
  }
  static CutPlace place_in_middle(const ParallelRun& run, int start, int end) {
    const int slack = vecchop_run_slack;
    const int sum = columns_of(*run.first).right + columns_of(*run.last).left;
    const int shift = run.last->overlap - run.first->partner->overlap;
    // With the overlaps taken off, no room is left, and this is the midpoint of start and end: for
    // 24 and 20 it gives 22.
    if (end <= start) return {(sum - shift) / 2, slack, slack};
    const int x = std::clamp(sum / 2 + shift, start, end);
    // Slack is cut down so that the search stays between start and end: with 10, 12 and 14 for
    // start, x and end, it is 2 on each side.
    return {x, std::min(slack, x - start), std::min(slack, end - x)};
  }

  // Choosing cuts

  template <class Visit>
  void for_run(CHOP* first, const CHOP* last, Visit visit) const {
    for (CHOP* chop = first;; chop = next_round(chop)) {
      visit(*chop);
      if (chop == last) return;
    }
  }

  void choose_cuts(const ParallelRun& run, const CutPlace& place, std::optional<CutPlace> second = {}) {
    const int left = columns_of(*run.first).left;
    const int right = std::max(left, columns_of(*run.last).right);
    const auto clamped = [left, right](CutPlace where) {
      where.x = std::clamp(where.x, left, right);
      return where;
    };
    // Fetched before choosing, because inserting a cut can reuse a chop of this run and give it
    // another partner.
    CHOP* const upper_last = run.last->partner;
    const CHOP* const upper_first = run.first->partner;
    choose_cut(run, clamped(place));
    if (second) choose_cut(run, clamped(*second));
    const auto pass_over = [](CHOP& chop) {
      if (!chop.flags.has(ChopFlag::chosen)) {
        chop.flags.set(ChopFlag::rejected);
        chop.flags.set(ChopFlag::passed_over);
      }
    };
    for_run(run.first, run.last, pass_over);
    // The upper ends follow each other from right to left in the list, so this walk starts at the
    // partner of the last cut.
    for_run(upper_last, upper_first, pass_over);
  }

  void choose_cut(const ParallelRun& run, const CutPlace& place) {
    CHOP* best = nullptr;
    int64_t best_length = INT64_MAX;
    const auto for_cuts = [&](int from, int to, auto length_of) {
      for_run(run.first, run.last, [&](CHOP& cut) {
        if (!chop_is_mutual(cut) || !columns_of(cut).meet(from, to)) return;
        const int64_t length = length_of(cut);
        if (length >= best_length) return;
        best = &cut;
        best_length = length;
      });
    };
    for_cuts(place.x, place.x, square_length);
    std::optional<BuiltCut> built;
    if (!best && (built = build_cut(run, place.x))) best_length = built->square_length();
    // A cut within the slack still has to beat the one at the column, and its overlaps count as
    // extra height. Against a new cut of squared length 25, one with a height of 3, an overlap of
    // 1 and a width of 1 wins with 16 + 1 = 17.
    for_cuts(place.x - place.left_slack, place.x + place.right_slack, [](const CHOP& cut) {
      const I2COORD way = cut.partner->point - cut.point;
      return square(std::abs(way.y) + cut.overlap + cut.partner->overlap) + square(way.x);
    });
    if (best) {
      choose(*best, *best->partner);
    } else if (built) {
      insert_cut(run, *built);
    }
  }
  void choose(CHOP& lower, CHOP& upper) const {
    for (CHOP* chop : {&lower, &upper}) chop->flags.set(ChopFlag::chosen);
    lower.partner_cost = upper.partner_cost = pair_cost(lower, upper, frame_);
  }

  // New cuts

  /// Goes from the next cut on the right along both sides of the stroke to the column.
  std::optional<BuiltCut> build_cut(const ParallelRun& run, int x) const {
    const CHOP* right = run.first;
    const auto is_right_of = [&](const CHOP& chop) {
      return chop.side < 0 && chop.partner && chop.partner->outline == &outline_ && columns_of(chop).left >= x;
    };
    // The search may leave the run and go round the whole list; after a full round there is no cut
    // to start from.
    while (!is_right_of(*right)) {
      right = next_round(right);
      if (right == run.first) return {};
    }
    const auto lower = walk_to_column(*right, x, -1);
    const auto upper = walk_to_column(*right->partner, x, +1);
    if (!lower || !upper) return {};
    return BuiltCut{lower->point, lower->step, upper->point, upper->step};
  }

  struct OutlinePlace {
    I2COORD point;
    int step;
  };
  /// Along the outline to the column, and then on as long as that leads into the stroke.
  static std::optional<OutlinePlace> walk_to_column(const CHOP& from, int x, int way) {
    const POLY_STEP& outline = *from.outline;
    OutlinePlace at{from.point, from.step};
    const auto next_place = [&] {
      const int count = outline.step_count;
      OutlinePlace next = at;
      if (way > 0) {
        next.point += outline.step_vector(at.step);
        next.step = at.step + 1 == count ? 0 : at.step + 1;
      } else {
        // Going back, the step changes first, since the vector to undo is that of the step before.
        next.step = at.step == 0 ? count - 1 : at.step - 1;
        next.point -= outline.step_vector(next.step);
      }
      return next;
    };
    for (int left = outline.step_count; at.point.x != x; --left) {
      if (left == 0) return {};
      at = next_place();
    }
    // On the column itself the walk goes on upwards from the lower side and downwards from the
    // upper one, which makes the cut as short as the outline allows there.
    for (OutlinePlace next = next_place(); next.point.x == x && (next.point.y - at.point.y) * way > 0;) {
      at = next;
      next = next_place();
    }
    return at;
  }

  void insert_cut(const ParallelRun& run, const BuiltCut& cut) {
    CHOP& lower = insert_chop({cut.lower, cut.lower_step}, -1, *run.first);
    CHOP& upper = insert_chop({cut.upper, cut.upper_step}, +1, *run.first->partner);
    for (CHOP* chop : {&lower, &upper}) {
      chop_tangents(*chop, vertices_, frame_.height);
      // The place may have held a chop already, one that was rejected earlier.
      chop->flags.clear(ChopFlag::rejected);
      chop->flags.set(ChopFlag::chosen);
    }
    chop_set_partner(lower, &upper, pair_cost(lower, upper, frame_));
    chop_set_partner(upper, &lower, lower.partner_cost);
  }
  /// The chop at a place of the outline; a new one when there is none.
  CHOP& insert_chop(const OutlinePlace& place, int side, CHOP& near) {
    CHOP* before = &near;
    while (before && before->step > place.step) before = chops_.previous_of(before);
    // After going back from the nearby chop, this goes forward to the last one not behind the
    // place. With chops at 10, 20 and 30, place 24 goes behind 20, place 20 reuses that chop
    // whatever its side, and place 5 goes to the front.
    for (CHOP* next = before ? chops_.next_of(before) : chops_.front(); next && next->step <= place.step;) {
      before = next;
      next = chops_.next_of(next);
    }
    if (before && before->step == place.step) return *before;
    CHOP* chop = make_chop(place.point, side, false, outline_, place.step);
    if (before) {
      DLIST_ITERATOR<CHOP>(chops_, before).append_after(chop);
    } else {
      chops_.insert_at_front(chop);
    }
    has_new_cuts_ = true;
    return *chop;
  }

  const OutlineVertices& vertices_;
  POLY_STEP& outline_;
  DLIST<CHOP>& chops_;
  const LineRows& rows_;
  const CutFrame& frame_;
  bool has_new_cuts_ = false;
};

}  // namespace

void thin_parallel_runs(const OutlineVertices& vertices, const CHAR_GROUP& group, const CutFrame& frame) {
  if (!vertices.outline().chop_list().empty()) RunThinning(vertices, group, frame).run();
}

}  // namespace tevk
