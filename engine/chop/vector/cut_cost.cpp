/*
 * Prices cuts as a length times a factor. The length comes from `cut_deviation_cost`, where a
 * negative answer means no cut; the factor gathers what speaks for or against the outline's shape
 * at both ends, the overlap and the kind of outline. Pairs, linked chains and chains still being
 * tried are each put into a `CutRoute`, so they share one formula and can be compared.
 * `score_chop` writes results back to the chop, and needs its partner and links to be set.
 */
#include "engine/chop/vector/cut_cost.h"

#include <algorithm>
#include <array>
#include <bit>
#include <climits>
#include <cmath>

#include "engine/chop/vector/cut_overlap.h"
#include "engine/chop/vector/inner_outlines.h"
#include "engine/model/cuts/cut_geometry.h"
#include "host/base/lanes.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// The shape of the outline where a cut ends
constexpr float kTurnWeightFalling = 0.2f;
constexpr float kTurnWeightRising = 0.4f;
constexpr float kDepthWeight = 2.0f;
// A right angle measures 1, so this is a bend of about 84 degrees.
constexpr float kSharpBendLimit = 0.989f;
constexpr float kSharpBendWeight = 5.0f;
constexpr float kZeroVectorFactor = 0.8f;

// The cut as a whole
constexpr float kCrossWeight = 40;
constexpr float kMinCrossWeight = 2.0f;
constexpr float kPartnerKindWeight = 1.0f;
constexpr int kMinOverlap = 1;  // pixels
constexpr float kOverlapWeight = 8.0f;
constexpr float kHoleFactor = 2.0f;
constexpr float kPlainFactor = 0.75f;
constexpr float kValueScale = 64.0f;

/// How far a way turns, by its parts across and along the way before: see `turn_measure`.
float turn_of(int64_t across_way, int64_t along_way) {
  const auto across = static_cast<float>(across_way);
  const auto along = static_cast<float>(along_way);
  const float square = across * across + along * along;
  if (square == 0) return 0;
  // This is the squared sine of the angle, continued beyond a right angle as 2 minus it. Across 3
  // and along 4 give 9 / 25 = 0.36, along -4 gives 1.64, and across -3 makes either negative.
  float turn = across * across / square;
  if (along < 0) turn = 2 - turn;
  return across < 0 ? -turn : turn;
}

/// A cut and how it runs between its ends.
struct CutRoute {
  const CHOP& from;
  const CHOP& to;
  I2COORD first_crossing;  // the end of its way through the first stroke
  I2COORD last_crossing;   // the start of its way through the last one
  int overlap = 0;
  int partner_kind = 0;

  // The crossings start out as for a cut through one stroke, where the way in and the way out are
  // the whole cut. Chains replace them with the chops next to their ends.
  CutRoute(const CHOP& a, const CHOP& b, int overlap_width)
      : from(a), to(b), first_crossing(b.point), last_crossing(a.point), overlap(overlap_width) {}
};

using Floats = float __attribute__((vector_size(16)));

/// Four points or ways; each lane has the one's x and y.
WideLanes lanes_of(I2COORD a, I2COORD b, I2COORD c, I2COORD d) {
  const auto packed = [](I2COORD at) { return std::bit_cast<int32_t>(at); };
  return WideLanes{packed(a), packed(b), packed(c), packed(d)};
}

/// What the outline's bends into a cut and out of it add to its cost: on the way into and out of the cut's start, then
/// at its end.
Floats bend_penalties(const CutRoute& route) {
  const CHOP& from = route.from;
  const CHOP& to = route.to;
  // x is in the lower half of a lane; shifting it up and back down restores its sign.
  const auto x_of = [](WideLanes ways) { return __builtin_convertvector(ways << 16 >> 16, Floats); };
  const auto y_of = [](WideLanes ways) { return __builtin_convertvector(ways >> 16, Floats); };
  const WideLanes outline = lanes_of(from.in_vector, from.out_vector, to.in_vector, to.out_vector);
  const WideLanes starts = lanes_of(from.point, from.point, route.last_crossing, route.last_crossing);
  const WideLanes ends = lanes_of(route.first_crossing, route.first_crossing, to.point, to.point);
  // Subtracted as whole 32-bit numbers, a borrow from x would change y, hence the change to
  // `Lanes`.
  const auto cut = std::bit_cast<WideLanes>(std::bit_cast<Lanes>(ends) - std::bit_cast<Lanes>(starts));
  // Below 0 the outline turns back to the left.
  const Floats across = (x_of(outline) * y_of(cut) - y_of(outline) * x_of(cut)) * Floats{1, 1, -1, -1};
  // The signs turn the cut round where needed, so that the lanes measure four turns along the
  // outline of the parts: into the cut at its start, from the cut back onto the outline there, and
  // the same two at its end.
  const Floats along = (x_of(outline) * x_of(cut) + y_of(outline) * y_of(cut)) * Floats{1, -1, -1, 1};
  const Floats square = across * across + along * along;
  // With a zero way this is 0 / 0. The NaN fails the comparisons below, and the lane gets
  // `kZeroVectorFactor`.
  const Floats part = across * across / square;
  Floats excess = kSharpBendLimit - (along < 0 ? 2 - part : part);
  if (from.flags.has(ChopFlag::chosen)) {
    // The turn at the other end makes up for the bend.
    excess = excess < 0 ? excess + Floats{to.turn, to.turn, from.turn, from.turn} : excess;
  }
  const Floats blunt = square == 0 ? Floats{} + kZeroVectorFactor : Floats{} + 1;
  // Only bends to the left beyond the limit are penalised. A measure of 1.189 exceeds it by 0.2
  // and gives 1 + 0.2 * 5 = 2, which doubles the cost.
  return (across < 0) & (excess < 0) ? 1 - excess * kSharpBendWeight : blunt;
}

/// How deep the notches at both ends are: the least way that an outline goes up or down there.
int notch_depth(const CHOP& from, const CHOP& to) {
  const int way = from.side;
  // The signs make ways into a notch and out of it positive at both ends. If one of them runs the
  // other way, the depth is negative and `route_factor` makes the cut dearer.
  return std::min({way * from.in_vector.y, -way * from.out_vector.y, -way * to.in_vector.y, way * to.out_vector.y});
}

float turn_factor(const CHOP& chop, float turn) {
  // A turn of 0.5 gives 0.9 on the side below 0 and 0.8 on the other; negative turns raise the
  // factor above 1.
  return 1 - turn * (chop.side < 0 ? kTurnWeightFalling : kTurnWeightRising);
}

float route_factor(const CutRoute& route, const CutFrame& frame) {
  const CHOP& from = route.from;
  const CHOP& to = route.to;
  const auto height = static_cast<float>(frame.height);
  float factor = turn_factor(from, from.turn) * turn_factor(to, to.turn);
  // A depth of 5 at a height of 40 gives 1 - 5 * 2 / 40 = 0.75.
  factor *= 1 - static_cast<float>(notch_depth(from, to)) * kDepthWeight / height;

  const Floats bends = bend_penalties(route);
  factor = factor * bends[0] * bends[3] * bends[2] * bends[1];

  if (route.partner_kind > 0) factor *= 1 + static_cast<float>(route.partner_kind) * kPartnerKindWeight;
  // An overlap of 5 at a height of 40 gives 1 + 8 * 5 / 40 = 2.
  if (route.overlap >= kMinOverlap) factor *= 1 + kOverlapWeight * static_cast<float>(route.overlap) / height;
  if (is_inner_outline(*from.outline) || is_inner_outline(*to.outline)) factor *= kHoleFactor;
  if (!from.flags.has(ChopFlag::passed_over)) factor *= kPlainFactor;
  return factor;
}

// The cap comes before the conversion, since a float beyond the range of an int can't be
// converted.
int scaled_cost(int cost, float factor) { return trunc_plus_half(std::min(cost * factor, 1e9f)); }

int route_cost(const CutRoute& route, const CutFrame& frame) {
  const int cost = cut_deviation_cost(route.to.point - route.from.point, route.from.side, frame);
  // A negative length passes through unscaled, so that callers can still tell that there is no
  // cut.
  return cost < 0 ? cost : scaled_cost(cost, route_factor(route, frame));
}

}  // namespace

float turn_measure(I2COORD a, I2COORD b) { return turn_of(cross(a, b), dot(a, b)); }

bool is_sharp_bend(I2COORD a, I2COORD b) { return cross(a, b) < 0 && turn_measure(a, b) + kSharpBendLimit < 0; }

int slanted_length(I2COORD cut, int along, int across, const CutFrame& frame) {
  const auto square = static_cast<float>(dot(cut, cut));
  const auto height = static_cast<float>(frame.height);
  // Leaning costs more the longer the cut is. At a height of 40, a cut of length 20 weighs it 400
  // * 40 / 1600 = 10 times, while one of length 8 comes to 1.6 and is raised to 2.
  const float weight = std::max(square * kCrossWeight / (height * height), kMinCrossWeight);
  const auto sideways = static_cast<float>(across);
  const auto upright = static_cast<float>(along);
  const float cost =
      (sideways * weight * sideways + upright * upright) / static_cast<float>(dot(frame.slant, frame.slant));
  return trunc_plus_half(std::min(cost, 1e9f));
}

float cut_factor(const CHOP& from, const CHOP& to, const CutFrame& frame) {
  return route_factor({from, to, from.overlap + to.overlap}, frame);
}

int pair_cost(const CHOP& chop, const CHOP& far_chop, const CutFrame& frame) {
  return route_cost({chop, far_chop, chop.overlap + far_chop.overlap}, frame);
}

ChainCost chain_cost(const CHOP& chop, const CutFrame& frame, const ChopArcs& arcs) {
  // The chain must be complete: neither its end nor the partners on the way are checked for null.
  const CHOP& end = *chop_chain_end(chop);
  ChainCost result;
  for (const CHOP* at = &chop; at; at = at->partner->next) {
    result.pair_sum += at->partner_cost + at->partner->partner_cost;
    if (at->partner == &end) break;
  }
  const int cost = route_cost({chop, end, chain_overlap(chop, end, arcs)}, frame);
  // A chain that can't be cut becomes the dearest, so it loses comparisons by cost.
  result.cost = cost < 0 ? INT_MAX : cost;
  return result;
}

ChainCost chain_array_cost(std::span<CHOP* const> chain, int most, const CutFrame& frame, const ChopArcs& arcs) {
  ChainCost result{INT_MAX};
  CutRoute route(*chain.front(), *chain.back(), 0);
  const int length = cut_deviation_cost(route.to.point - route.from.point, route.from.side, frame);
  if (length < 0) return result;
  // Needs at least one pair. With exactly one, these are the end and the start again, as in a
  // plain cut.
  route.first_crossing = chain[1]->point;
  route.last_crossing = chain[chain.size() - 2]->point;
  int cost = scaled_cost(length, route_factor(route, frame));
  // The overlap's own factor is never below 1, so a positive cost over the limit can't come down
  // again, and measuring the overlap is spared. A cost equal to the limit goes on.
  if (cost > most) return result;
  route.overlap = chain_array_overlap(chain, arcs);
  if (route.overlap > 0) cost = scaled_cost(length, route_factor(route, frame));
  result.cost = cost;
  for (const CHOP* chop : chain) result.pair_sum += chop->partner_cost;
  return result;
}

void score_chop(CHOP& chop, const CutFrame& frame) {
  const CHOP* far_end = chop_chain_end(chop);
  if (!far_end || !far_end->partner) {
    // Without a complete cut the value is 0, and `partner_cost` stays as it was.
    chop.value = 0;
    return;
  }
  const CHOP& end = *far_end;
  CutRoute route(chop, end, chop.overlap + end.overlap);
  if (&end == chop.partner) {
    const int kind = chop_partner_kind(chop);
    // A kind below 0 counts as 5, which multiplies the factor by 6.
    route.partner_kind = kind < 0 ? 5 : kind;
  } else {
    route.first_crossing = chop.partner->point;
    route.last_crossing = end.partner->point;
  }
  const float factor = route_factor(route, frame);
  const int cost = cut_deviation_cost(end.point - chop.point, chop.side, frame);
  // If there is no valid length, the old cost stays, but the value is still set from the shape.
  if (cost >= 0) chop.partner_cost = scaled_cost(cost, factor);
  // The better the cut, the higher the value: a factor of 0.5 gives 128, one of 2 gives 32. The
  // clamp keeps tiny factors within 16 bits.
  const float value = factor == 0 ? 32767 : kValueScale / factor;
  chop.value = static_cast<int16_t>(std::clamp(value, -32767.0f, 32767.0f));
}

void score_outline_chops(POLY_STEP& outline, const CutFrame& frame) {
  for (CHOP* chop : outline.chop_list()) score_chop(*chop, frame);
  for_inner_outlines(outline, [&frame](POLY_STEP& inner) { score_outline_chops(inner, frame); });
}

}  // namespace tevk
