#include "engine/chop/vector/cut_cost.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "engine/chop/vector/cut_overlap.h"
#include "engine/chop/vector/inner_outlines.h"
#include "engine/model/cuts/cut_geometry.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// The shape of the outline where a cut ends
FLOAT_THRESHOLD vecchop_turn_weight_falling{0.2f};
FLOAT_THRESHOLD vecchop_turn_weight_rising{0.4f};
FLOAT_THRESHOLD vecchop_depth_weight{2.0f};
FLOAT_THRESHOLD vecchop_sharp_bend_limit{0.989f};
FLOAT_THRESHOLD vecchop_sharp_bend_weight{5.0f};
FLOAT_THRESHOLD vecchop_zero_vector_factor{0.8f};

// The cut as a whole
INT_THRESHOLD vecchop_cross_weight{40};
FLOAT_THRESHOLD vecchop_min_cross_weight{2.0f};
FLOAT_THRESHOLD vecchop_partner_kind_weight{1.0f};
INT_THRESHOLD vecchop_min_overlap{1};
FLOAT_THRESHOLD vecchop_overlap_weight{8.0f};
FLOAT_THRESHOLD vecchop_hole_factor{2.0f};
FLOAT_THRESHOLD vecchop_plain_factor{0.75f};
FLOAT_THRESHOLD vecchop_value_scale{64.0f};

/// A cut and how it runs between its ends.
struct CutRoute {
  const CHOP& from;
  const CHOP& to;
  I2COORD first_crossing;  // the end of its way through the first stroke
  I2COORD last_crossing;   // the start of its way through the last one
  int overlap = 0;
  int partner_kind = 0;

  CutRoute(const CHOP& a, const CHOP& b, int overlap_width)
      : from(a), to(b), first_crossing(b.point), last_crossing(a.point), overlap(overlap_width) {}
};

/// `turn` is that of the outline at the other end, which makes up for the bend when the chop was chosen.
float bend_penalty(I2COORD a, I2COORD b, float turn, bool is_chosen) {
  if (cross(a, b) < 0) {
    float excess = turn_measure(a, b) + vecchop_sharp_bend_limit;
    if (excess < 0 && is_chosen) excess += turn;
    return excess < 0 ? 1 - excess * vecchop_sharp_bend_weight : 1;
  }
  const bool is_empty = a == I2COORD() || b == I2COORD();
  return is_empty ? vecchop_zero_vector_factor : 1.0f;
}

/// How deep the notches at both ends are: the least way that an outline goes up or down there.
int notch_depth(const CHOP& from, const CHOP& to) {
  const int way = from.side;
  return std::min({way * from.in_vector.y, -way * from.out_vector.y, -way * to.in_vector.y, way * to.out_vector.y});
}

float turn_factor(const CHOP& chop, float turn) {
  return 1 - turn * (chop.side < 0 ? vecchop_turn_weight_falling : vecchop_turn_weight_rising);
}

float route_factor(const CutRoute& route, const CutFrame& frame) {
  const auto& [from, to, first_crossing, last_crossing, overlap, partner_kind] = route;
  const auto height = static_cast<float>(frame.height);
  float factor = turn_factor(from, from.turn) * turn_factor(to, to.turn);
  factor *= 1 - static_cast<float>(notch_depth(from, to)) * vecchop_depth_weight / height;

  const bool is_chosen = chop_test_flags(from, ChopFlag::chosen);
  const I2COORD into_first = first_crossing - from.point;
  const I2COORD into_last = to.point - last_crossing;
  factor *= bend_penalty(from.in_vector, into_first, to.turn, is_chosen);
  factor *= bend_penalty(into_last, to.out_vector, from.turn, is_chosen);
  factor *= bend_penalty(to.in_vector, -into_last, from.turn, is_chosen);
  factor *= bend_penalty(-into_first, from.out_vector, to.turn, is_chosen);

  if (partner_kind > 0) factor *= 1 + static_cast<float>(partner_kind) * vecchop_partner_kind_weight;
  if (overlap >= vecchop_min_overlap) {
    factor *= 1 + vecchop_overlap_weight * static_cast<float>(overlap) / height;
  }
  if (is_inner_outline(*from.outline) || is_inner_outline(*to.outline)) factor *= vecchop_hole_factor;
  if (!chop_test_flags(from, ChopFlag::passed_over)) factor *= vecchop_plain_factor;
  return factor;
}

int scaled_cost(int cost, float factor) { return trunc_plus_half(std::min(cost * factor, 1e9f)); }

int route_cost(const CutRoute& route, const CutFrame& frame) {
  const int cost = cut_deviation_cost(route.to.point - route.from.point, route.from.side, frame);
  return cost < 0 ? cost : scaled_cost(cost, route_factor(route, frame));
}

}  // namespace

float turn_measure(I2COORD a, I2COORD b) {
  const auto across = static_cast<float>(cross(a, b));
  const auto along = static_cast<float>(dot(a, b));
  const float square = across * across + along * along;
  if (square == 0) return 0;
  float turn = across * across / square;
  if (along < 0) turn = 2 - turn;
  return across < 0 ? -turn : turn;
}

bool is_sharp_bend(I2COORD a, I2COORD b) {
  return cross(a, b) < 0 && turn_measure(a, b) + vecchop_sharp_bend_limit < 0;
}

int cut_deviation_cost(I2COORD cut, int side, const CutFrame& frame) {
  const I2COORD slant = frame.slant;
  const auto along = static_cast<int>(side > 0 ? -dot(cut, slant) : dot(cut, slant));
  const int across = std::abs(static_cast<int>(cross(cut, slant)));
  if (along < 0 || across > along) return -1;
  const auto square = static_cast<float>(dot(cut, cut));
  const auto height = static_cast<float>(frame.height);
  const float weight = std::max<float>(square * vecchop_cross_weight / (height * height), vecchop_min_cross_weight);
  const auto sideways = static_cast<float>(across);
  const auto upright = static_cast<float>(along);
  const float cost = (sideways * weight * sideways + upright * upright) / static_cast<float>(dot(slant, slant));
  return trunc_plus_half(std::min(cost, 1e9f));
}

float cut_factor(const CHOP& from, const CHOP& to, const CutFrame& frame) {
  return route_factor({from, to, from.link_cost + to.link_cost}, frame);
}

int pair_cost(const CHOP& chop, const CHOP& far_chop, const CutFrame& frame) {
  return route_cost({chop, far_chop, chop.link_cost + far_chop.link_cost}, frame);
}

ChainCost chain_cost(const CHOP& chop, const CutFrame& frame, const ChopArcs& arcs) {
  const CHOP& end = *chop_chain_end(chop);
  ChainCost result;
  for (const CHOP* at = &chop; at; at = at->partner->next) {
    result.pair_sum += at->partner_cost + at->partner->partner_cost;
    if (at->partner == &end) break;
  }
  const int cost = route_cost({chop, end, chain_overlap(chop, end, arcs)}, frame);
  result.cost = cost < 0 ? INT_MAX : cost;
  return result;
}

ChainCost chain_array_cost(std::span<CHOP* const> chain, const CutFrame& frame, const ChopArcs& arcs) {
  ChainCost result;
  for (const CHOP* chop : chain) result.pair_sum += chop->partner_cost;
  CutRoute route(*chain.front(), *chain.back(), 0);
  if (cut_deviation_cost(route.to.point - route.from.point, route.from.side, frame) < 0) {
    result.cost = INT_MAX;
    return result;
  }
  route.overlap = chain_array_overlap(chain, arcs);
  route.first_crossing = chain[1]->point;
  route.last_crossing = chain[chain.size() - 2]->point;
  result.cost = route_cost(route, frame);
  return result;
}

void score_chop(CHOP& chop, const CutFrame& frame) {
  const CHOP* far_end = chop_chain_end(chop);
  if (!far_end || !far_end->partner) {
    chop.value = 0;
    return;
  }
  const CHOP& end = *far_end;
  CutRoute route(chop, end, chop.link_cost + end.link_cost);
  if (&end == chop.partner) {
    const int kind = chop_partner_kind(chop);
    route.partner_kind = kind < 0 ? 5 : kind;
  } else {
    route.first_crossing = chop.partner->point;
    route.last_crossing = end.partner->point;
  }
  const float factor = route_factor(route, frame);
  const int cost = cut_deviation_cost(end.point - chop.point, chop.side, frame);
  if (cost >= 0) chop.partner_cost = scaled_cost(cost, factor);
  const float value = factor == 0 ? 32767 : vecchop_value_scale / factor;
  chop.value = static_cast<int16_t>(std::clamp(value, -32767.0f, 32767.0f));
}

void score_outline_chops(POLY_STEP& outline, const CutFrame& frame) {
  for (CHOP* chop : outline.chop_list()) score_chop(*chop, frame);
  for_inner_outlines(outline, [&frame](POLY_STEP& inner) { score_outline_chops(inner, frame); });
}

}  // namespace tevk
