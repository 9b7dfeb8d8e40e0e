#include "engine/model/cuts/line_crossings.h"

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "engine/model/cuts/cut_geometry.h"
#include "engine/model/outlines/chain_cursor.h"

namespace tevk {
namespace {

/// The sides of the cut on which a piece has vertices.
struct SidesSeen {
  bool left = false;
  bool right = false;
};

/// The pieces that meet at a crossing both hold the step that leads over the cut, unless a vertex lies on it.
struct Crossing {
  OutlineBreak end;    // of the piece before
  OutlineBreak start;  // of the piece behind
  SidesSeen before;
};

class LineCrossings {
 public:
  LineCrossings(const POLY_STEP& outline, const OutlineCut& cut)
      : cut_(cut), at_(outline), count_(outline.step_count) {}

  std::vector<Crossing> find() {
    if (!go_back_beside_line()) return {};
    std::vector<Crossing> crossings;
    SidesSeen seen;
    I2COORD previous = place();       // the last vertex beside the line
    std::optional<OutlineBreak> met;  // the first one on the cut since then
    for (int i = 0; i < count_; ++i) {
      const OutlineBreak before = here();
      at_.forward();
      const int64_t side = cross(place(), cut_.vector);
      if (side == 0) {
        if (!met && is_on_cut()) met = here();
        continue;
      }
      if (met || leads_over_cut(previous, place())) {
        crossings.push_back({met ? *met : here(), before, seen});
        seen = {};
      }
      (side > 0 ? seen.left : seen.right) = true;
      previous = place();
      met.reset();
    }
    if (!crossings.empty()) {
      SidesSeen& first = crossings.front().before;
      first.left |= seen.left;
      first.right |= seen.right;
    }
    return crossings;
  }

 private:
  I2COORD place() const { return I2COORD(at_.x(), at_.y()) - cut_.start; }
  OutlineBreak here() const { return {at_.index(), {at_.x(), at_.y()}, static_cast<float>(dot(place(), cut_.vector))}; }

  bool go_back_beside_line() {
    for (int i = 0; i < count_; ++i) {
      at_.backward();
      if (cross(place(), cut_.vector) != 0) return true;
    }
    return false;
  }

  bool is_on_cut() const {
    const int64_t along = dot(place(), cut_.vector);
    return 0 <= along && along <= dot(cut_.vector, cut_.vector);
  }

  /// Whether the line between two vertices beside the cut's line meets the cut, its ends included.
  bool leads_over_cut(I2COORD from, I2COORD to) const {
    const bool comes_left = cross(to, cut_.vector) > 0;
    if (comes_left == (cross(from, cut_.vector) > 0)) return false;
    const int64_t at_start = cross(from, to);
    const int64_t at_end = cross(from - cut_.vector, to - cut_.vector);
    return comes_left ? at_start <= 0 && at_end >= 0 : at_start >= 0 && at_end <= 0;
  }

  const OutlineCut& cut_;
  ChainCursor at_;
  const int count_;
};

/// Whether the cut leads between a single vertex and all others. Nothing comes off there, and the piece on the other
/// side would go all the way round.
bool parts_one_vertex(std::span<const Crossing> crossings) {
  if (crossings.size() != 2) return false;
  return crossings[0].start.step == crossings[1].end.step || crossings[1].start.step == crossings[0].end.step;
}

/// On which side a piece lies that goes round an end of the cut is told by its ends.
bool lies_left(const POLY_STEP& outline, const OutlineBreak& from, const OutlineBreak& to, I2COORD cut) {
  const int64_t way_back = dot(from.point - to.point, cut);
  if (way_back != 0) return (way_back > 0) != outline.test_flag(NodeFlag::hole);
  const int last_step = (to.step == 0 ? outline.step_count : to.step) - 1;
  return cross(outline.step_vector(from.step) - outline.step_vector(last_step), cut) > 0;
}

}  // namespace

bool split_outline_along_line(POLY_STEP& outline, const OutlineCut& cut, SidePieces& pieces) {
  const std::vector<Crossing> crossings = LineCrossings(outline, cut).find();
  if (crossings.size() < 2 || parts_one_vertex(crossings)) return false;
  for (std::size_t i = 0; i < crossings.size(); ++i) {
    const OutlineBreak& from = crossings[i].start;
    const auto& [to, next, seen] = crossings[i + 1 < crossings.size() ? i + 1 : 0];
    const bool is_left = seen.left && seen.right ? lies_left(outline, from, to, cut.vector) : seen.left;
    SLIST<OUTLINE_SEGMENT>& side = is_left ? pieces.left : pieces.right;
    add_outline_segment_pair(outline, from, to, side, side);
  }
  return true;
}

}  // namespace tevk
