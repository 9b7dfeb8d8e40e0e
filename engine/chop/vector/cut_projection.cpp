#include "engine/chop/vector/cut_projection.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <vector>

#include "engine/chop/vector/inner_outlines.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD vecchop_projection_steepness{4};  // the least square of rows to a column

template <class Key>
std::vector<CHOP*> members_by(const DLIST<CHOP>& chops, Key key) {
  std::vector<CHOP*> members;
  members.reserve(chops.size());
  for (CHOP* chop : chops) members.push_back(chop);
  std::ranges::sort(members, {}, key);
  return members;
}

/// Makes ends on one side of the strokes, for the chops on the other.
class EndMaker {
 public:
  EndMaker(const DLIST<CHOP>& sources, const DLIST<CHOP>& known_ends, int side, int window, const CutFrame& frame,
           DLIST<CHOP>& made)
      : sources_(members_by(sources, [](const CHOP* chop) { return std::tuple(chop->point.x, chop->step); })),
        known_ends_(members_by(known_ends, [](const CHOP* chop) { return chop->step; })),
        side_(side),
        window_(window),
        frame_(frame),
        made_(made) {}

  void begin(POLY_STEP& outline) {
    outline_ = &outline;
    next_end_ = 0;
  }
  void visit(I2COORD at, int step) {
    while (first_ > 0 && sources_[first_ - 1]->point.x >= at.x - window_) --first_;
    while (first_ < sources_.size() && sources_[first_]->point.x < at.x - window_) ++first_;
    if (first_ == sources_.size() || sources_[first_]->point.x > at.x + window_ || has_known_end(step)) return;
    CHOP* end = nullptr;
    for (std::size_t i = first_; i < sources_.size() && sources_[i]->point.x <= at.x + window_; ++i) {
      CHOP& chop = *sources_[i];
      if (!reaches(chop, at)) continue;
      const int cost = cut_deviation_cost(chop.point - at, side_, frame_);
      if (cost >= 0 && !(chop.next && chop.link_cost <= cost)) end = link(chop, end, at, step, cost);
    }
  }

 private:
  /// Steps come in their order.
  bool has_known_end(int step) {
    for (; next_end_ < known_ends_.size(); ++next_end_) {
      const CHOP& end = *known_ends_[next_end_];
      if (end.step > step) return false;
      if (end.step == step && end.outline == outline_) return true;
    }
    return false;
  }

  /// Whether the way from a chop leads across its stroke and is no longer than the one that it has.
  bool reaches(const CHOP& chop, I2COORD at) const {
    const int dx = at.x - chop.point.x;
    const int dy = at.y - chop.point.y;
    return side_ * dy <= 0 && dx * dx * vecchop_projection_steepness <= dy * dy &&
           (!chop.next || dx * dx + dy * dy < chop.link_cost);
  }

  /// Leads a chop to the end at this place, null as long as there is none, and answers that.
  CHOP* link(CHOP& chop, CHOP* end, I2COORD at, int step, int cost) {
    if (chop.next && chop.next->referrers <= 1) {
      if (!end) return move_end(chop, at, step, cost);
      made_.remove(chop.next);
      chop_free(chop.next);
      chop.next = nullptr;
    }
    if (!end) {
      end = make_chop(at, side_, false, *outline_, step);
      made_.append_at_end(end);
    }
    chop_set_next(chop, end, cost);
    return end;
  }
  /// The end that only this chop refers to comes here.
  CHOP* move_end(CHOP& chop, I2COORD at, int step, int cost) {
    CHOP* end = chop.next;
    end->point = at;
    end->step = step;
    end->outline = outline_;
    chop.link_cost = cost;
    chop_set_next(*end, &chop, cost);
    return end;
  }

  std::vector<CHOP*> sources_;
  std::vector<CHOP*> known_ends_;
  int side_;
  int window_;
  const CutFrame& frame_;
  DLIST<CHOP>& made_;
  POLY_STEP* outline_ = nullptr;
  std::size_t next_end_ = 0;
  std::size_t first_ = 0;  // of the sources within the window
};

/// On which side of a stroke a vertex lies, by the codes of the steps before and behind it.
enum class StrokeSide : uint8_t { neither, lower, upper };
using VertexSides = std::array<std::array<StrokeSide, 4>, 4>;
constexpr VertexSides vertex_sides(bool inverted) {
  VertexSides sides{};
  for (int before = 0; before < 4; ++before) {
    for (int code = 0; code < 4; ++code) {
      const int way = kStepX[before] + kStepX[code], rise = kStepY[code] - kStepY[before];
      const bool is_upper = (way < 0) != inverted;
      if (way != 0 && (is_upper ? rise <= 0 : rise >= 0)) {
        sides[before][code] = is_upper ? StrokeSide::upper : StrokeSide::lower;
      }
    }
  }
  return sides;
}
constexpr VertexSides kSides = vertex_sides(false), kInvertedSides = vertex_sides(true);

/// Shows each vertex of an outline to the side of the stroke that it lies on.
void visit_vertices(POLY_STEP& outline, bool is_inside, EndMaker& lower_ends, EndMaker& upper_ends) {
  const VertexSides& sides = outline.test_flag(NodeFlag::hole) != is_inside ? kInvertedSides : kSides;
  lower_ends.begin(outline);
  upper_ends.begin(outline);
  int code_before = outline.code_at(outline.step_count - 1);
  int i = 0;
  for (const ChainStep step : outline.steps()) {
    const StrokeSide side = sides[code_before][step.code];
    if (side != StrokeSide::neither) {
      (side == StrokeSide::upper ? upper_ends : lower_ends).visit({step.x, step.y}, i);
    }
    code_before = step.code;
    ++i;
  }
}

}  // namespace

void project_cross_links(POLY_STEP& outline, const SidedChops& chops, int window, const CutFrame& frame,
                         DLIST<CHOP>& made) {
  EndMaker upper_ends(chops.lower, chops.upper, +1, window, frame, made);
  EndMaker lower_ends(chops.upper, chops.lower, -1, window, frame, made);
  visit_vertices(outline, false, lower_ends, upper_ends);
  for_inner_outlines(outline, [&](POLY_STEP& inner) { visit_vertices(inner, true, lower_ends, upper_ends); });
}

void resolve_cross_links(const DLIST<CHOP>& chops, const CutFrame& frame, DLIST<CHOP>& made) {
  for (CHOP* chop : chops) {
    chop->link_cost = 0;
    CHOP* end = chop->next;
    if (!end) continue;
    const int cost = pair_cost(*chop, *end, frame);
    if (!chop->partner || cost < chop->partner_cost) {
      chop_set_partner(*chop, end, cost);
      chop->next = nullptr;
      if (end->partner == chop) end->partner_cost = cost;
    } else {
      chop_set_next(*chop, nullptr, 0);
      if (end->referrers > 0) continue;
      made.remove(end);
      chop_free(end);
    }
  }
}

}  // namespace tevk
