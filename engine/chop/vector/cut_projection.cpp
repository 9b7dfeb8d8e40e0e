#include "engine/chop/vector/cut_projection.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <memory>
#include <tuple>
#include <vector>

#include "engine/chop/vector/stroke_tangents.h"
#include "host/base/lanes.h"

namespace tevk {
namespace {

constexpr int16_t kProjectionSteepness = 2;  // the fewest rows to a column

template <class Key>
std::vector<CHOP*> members_by(const DLIST<CHOP>& chops, Key key) {
  std::vector<CHOP*> members;
  members.reserve(chops.size());
  for (CHOP* chop : chops) members.push_back(chop);
  std::ranges::sort(members, {}, key);
  return members;
}

/// A chop that looks for its end.
struct Source {
  CHOP* chop = nullptr;
  int cost = INT_MAX;     // of the cheapest way so far
  std::size_t offer = 0;  // where that leads
};
/// Some of them, for which a place is looked at in one go.
struct SourceBlock {
  std::array<Source, kLaneCount> sources;
  Lanes x{};
  Lanes height{};
  Lanes reach = all_lanes(-1);  // no way may be longer
  // Columns of the outermost places from which one of them is near enough
  int left = 0;
  int right = 0;

  /// From which the way to a place is short and steep enough.
  LaneSet near_to(int16_t place_x, int16_t place_height, Lanes window) const {
    const Lanes dx = x - place_x;
    const Lanes beside = dx < 0 ? -dx : dx;
    const Lanes is_far = beside > window;
    const Lanes way = place_height - height;
    return LaneSet(~(is_far | ((beside & ~is_far) * kProjectionSteepness > way) | (way > reach)));
  }
};

/// Finds ends on one side of the strokes for the chops on the other.
class EndFinder {
 public:
  EndFinder(const DLIST<CHOP>& sources, const DLIST<CHOP>& known_ends, int side, int window, const CutFrame& frame)
      : known_ends_(members_by(known_ends, [](const CHOP* chop) { return chop->step; })),
        side_(side),
        window_(all_lanes(window)),
        frame_(frame) {
    int place = 0;
    for (CHOP* chop : sources) chop->place = place++;
    offers_.reserve(kUsualOffers * sources.size());
    blocks_.resize((sources.size() + kLaneCount - 1) / kLaneCount);
    std::size_t count = 0;
    for (CHOP* chop : members_by(sources, [](const CHOP* chop) { return std::tuple(chop->point.x, chop->step); })) {
      SourceBlock& block = blocks_[count / kLaneCount];
      const std::size_t lane = count++ % kLaneCount;
      block.sources[lane].chop = chop;
      block.x[lane] = chop->point.x;
      block.height[lane] = height_of(chop->point);
      block.reach[lane] = INT16_MAX;
      if (lane == 0) block.left = chop->point.x - window;
      block.right = chop->point.x + window;
    }
  }

  void begin(POLY_STEP& outline) {
    outline_ = &outline;
    next_end_ = 0;
  }
  void visit(I2COORD at, int step) {
    bool is_free = false;
    const int16_t height = height_of(at);
    for (SourceBlock& block : blocks_) {
      if (at.x < block.left) break;
      if (at.x > block.right) continue;
      for (LaneSet near = block.near_to(at.x, height, window_); !near.empty(); near.drop_first()) {
        const int lane = near.first();
        Source& source = block.sources[lane];
        const int cost = cut_deviation_cost(source.chop->point - at, side_, frame_);
        if (cost < 0 || cost >= source.cost) continue;
        if (!is_free && has_known_end(step)) return;
        is_free = true;
        source.cost = cost;
        source.offer = offers_.size();
        block.reach[lane] = static_cast<int16_t>(std::min(std::sqrt(static_cast<float>(cost)), 32767.0f));
        offers_.push_back({at, step, cost, outline_, &source});
      }
    }
  }

  /// Makes an end at the last place that each chop was offered, where that is cheaper than the partner that it has.
  void make_ends(const NestedVertices& outlines, DLIST<CHOP>& made) {
    std::unique_ptr<CHOP> end;  // one that isn't taken is tried at the next place
    std::vector<CHOP*> takers;
    for (std::size_t first = 0, behind; first < offers_.size(); first = behind) {
      const Offer& place = offers_[first];
      const Offer* cheapest = &place;
      takers.clear();
      for (behind = first; behind < offers_.size() && offers_[behind].is_at(place); ++behind) {
        const Offer& offer = offers_[behind];
        if (offer.cost < cheapest->cost) cheapest = &offer;
        if (offer.source->offer == behind) takers.push_back(offer.source->chop);
      }
      if (takers.empty()) continue;
      if (!end) end.reset(make_chop(place.point, side_, false, *place.outline, place.step));
      end->point = place.point;
      end->outline = place.outline;
      end->step = place.step;
      chop_tangents(*end, outlines.of(*place.outline), frame_.height);
      end->partner = cheapest->source->chop;
      end->partner_cost = cheapest->cost;
      std::ranges::sort(takers, {}, &CHOP::place);
      bool is_taken = false;
      for (CHOP* chop : takers) is_taken |= take_end(*chop, *end);
      if (is_taken) made.append_at_end(end.release());
    }
  }

 private:
  static constexpr std::size_t kUsualOffers = 8;  // for a chop

  /// A way from a source that was cheaper than those before.
  struct Offer {
    I2COORD point;
    int step;
    int cost;
    POLY_STEP* outline;
    Source* source;

    bool is_at(const Offer& other) const { return step == other.step && outline == other.outline; }
  };

  bool take_end(CHOP& chop, CHOP& end) const {
    const int cost = pair_cost(chop, end, frame_);
    if (chop.partner && cost >= chop.partner_cost) return false;
    chop_set_partner(chop, &end, cost);
    if (end.partner == &chop) end.partner_cost = cost;
    return true;
  }

  /// Above the sources, for ends on the upper side; below them otherwise.
  int16_t height_of(I2COORD at) const { return static_cast<int16_t>(side_ > 0 ? -at.y : at.y); }

  /// Steps come in their order.
  bool has_known_end(int step) {
    for (; next_end_ < known_ends_.size(); ++next_end_) {
      const CHOP& end = *known_ends_[next_end_];
      if (end.step > step) return false;
      if (end.step == step && end.outline == outline_) return true;
    }
    return false;
  }

  std::vector<SourceBlock> blocks_;  // from left to right
  std::vector<CHOP*> known_ends_;
  std::vector<Offer> offers_;
  int side_;
  Lanes window_;
  const CutFrame& frame_;
  POLY_STEP* outline_ = nullptr;
  std::size_t next_end_ = 0;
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
void visit_vertices(const OutlineVertices& vertices, bool is_inside, EndFinder& lower_ends, EndFinder& upper_ends) {
  POLY_STEP& outline = vertices.outline();
  const VertexSides& sides = outline.test_flag(NodeFlag::hole) != is_inside ? kInvertedSides : kSides;
  lower_ends.begin(outline);
  upper_ends.begin(outline);
  const std::span<const I2COORD> points = vertices.points();
  const uint8_t* const codes = vertices.code(0);
  for (int i = 0; i < static_cast<int>(points.size()); ++i) {
    const StrokeSide side = sides[codes[i - 1]][codes[i]];
    if (side != StrokeSide::neither) (side == StrokeSide::upper ? upper_ends : lower_ends).visit(points[i], i);
  }
}

}  // namespace

void project_cross_links(const NestedVertices& outlines, const SidedChops& chops, int window, const CutFrame& frame,
                         DLIST<CHOP>& made) {
  EndFinder upper_ends(chops.lower, chops.upper, +1, window, frame);
  EndFinder lower_ends(chops.upper, chops.lower, -1, window, frame);
  visit_vertices(outlines.outer(), false, lower_ends, upper_ends);
  for (const OutlineVertices& inner : outlines.inner()) visit_vertices(inner, true, lower_ends, upper_ends);
  upper_ends.make_ends(outlines, made);
  lower_ends.make_ends(outlines, made);
}

}  // namespace tevk
