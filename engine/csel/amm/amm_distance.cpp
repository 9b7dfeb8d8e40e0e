#include "engine/csel/amm/amm_distance.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

constexpr int kNoCost = 9999;
constexpr int kFarthestConfidence = 63;

/// The whole rows on both sides of an offset, the nearest first.
std::array<int, 2> likely_shifts(float row_offset) {
  const int nearest = static_cast<int>(std::floor(row_offset + 0.5F));
  return {nearest, row_offset >= static_cast<float>(nearest) ? nearest + 1 : nearest - 1};
}

/// The least cost of a sample on a prototype's masks, or on another sample, at the likeliest alignment and its
/// neighbours; above the budget when there is none.
template <class Masks>
int least_cost(const Masks& masks, const AMM_IMAGE& sample, float row_offset, int budget) {
  int least = budget + 1;
  const auto pay = [&](const ImageAlignment& alignment, const MISFIT& misfit) {
    const int rest = least - 1 - misfit.pixels();
    if (rest < 0) return;
    const int bulk = bitimg_misfit_bulk(masks, alignment.shift, image_of(sample, alignment), misfit, rest);
    least = std::min(least, misfit.pixels() + bulk);
  };
  const auto misfit_at = [&](const ImageAlignment& alignment) {
    return bitimg_misfit(masks, alignment.shift, image_of(sample, alignment));
  };
  for (const int shift : likely_shifts(row_offset)) {
    if (bitimg_least_misfit(masks, shift, sample.A) >= least) continue;
    const ImageAlignment on_A{shift, false}, on_B{shift, true};
    const MISFIT of_A = misfit_at(on_A), of_B = misfit_at(on_B);
    // The one with fewer pixels may well spare the other.
    const bool begins_with_B = of_B.pixels() < of_A.pixels();
    if (begins_with_B) pay(on_B, of_B);
    pay(on_A, of_A);
    if (!begins_with_B) pay(on_B, of_B);
  }
  return least;
}

/// Whether the sample's size and font fit.
bool may_match(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  return std::abs(proto.x_height - sample.x_height) <= proto.x_height_slack &&
         std::abs(proto.width - sample.width) <= proto.width_slack &&
         (proto.font_id == sample.font_id || proto.font_id == 0 || sample.font_id == 0);
}

/// The cost of a sample on a prototype's masks. Above the budget it is only known to be above.
int compare(const AMM_IMAGE& sample, const AMM_PROTO& proto, int budget) {
  const float row_offset = amm_row_offset(sample, proto.centroid_row, proto.vertical_fraction);
  return least_cost(proto.masks, sample, row_offset, budget);
}

/// That a character is like itself tells nothing of what it is.
bool is_made_of(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  return proto.sample_count == 1 && proto.box == sample.box;
}

float distance_to_whole(float fraction) { return std::min(fraction, 1 - fraction); }

/// The cost of one sample on another. Above the budget it is only known to be above.
int compare_samples(const AMM_IMAGE& first, const AMM_IMAGE& second, int budget) {
  const int least = std::abs(first.ink_count() - second.ink_count());
  if (least > budget) return least;

  const bool first_is_fixed =
      distance_to_whole(first.horizontal_fraction) <= distance_to_whole(second.horizontal_fraction);
  const AMM_IMAGE& fixed = first_is_fixed ? first : second;
  const AMM_IMAGE& other = first_is_fixed ? second : first;
  const bool fixed_B = fixed.horizontal_fraction > 0.5F;
  const float row_offset = amm_row_offset(other, fixed.centroid_row, fixed.vertical_fraction);
  return least_cost(fixed_B ? fixed.B : fixed.A, other, row_offset, budget);
}

/// What a prototype keeps to compare a sample with: the character itself only when there is no other.
class KeptSamples {
 public:
  KeptSamples(const AMM_PROTO& proto, const AMM_IMAGE& sample)
      : sample_(sample),
        has_others_(std::ranges::any_of(proto.kept, [&](const auto& kept) { return kept->box != sample.box; })) {}

  /// Above the budget the cost is only known to be above.
  int cost(const AMM_IMAGE& kept, int budget) const {
    return has_others_ && kept.box == sample_.box ? kNoCost : compare_samples(kept, sample_, budget);
  }

 private:
  const AMM_IMAGE& sample_;
  const bool has_others_;
};

/// The least cost on a sample that the prototype keeps; `worth(cost)` tells up to where a lesser one would matter.
template <class Worth>
int least_kept_cost(const AMM_PROTO& proto, const AMM_IMAGE& sample, Worth worth) {
  const KeptSamples samples(proto, sample);
  int least = kNoCost;
  int budget = worth(least);
  const auto look_at = [&](const AMM_IMAGE& kept) {
    const int cost = budget < 0 ? kNoCost : samples.cost(kept, budget);
    if (cost > budget) return;
    least = cost;
    budget = worth(least);
  };
  // A near one at the beginning makes short work of the others.
  const auto likeliest = std::ranges::min_element(
      proto.kept, {}, [&](const auto& kept) { return std::abs(kept->ink_count() - sample.ink_count()); });
  look_at(**likeliest);
  for (const auto& kept : proto.kept)
    if (kept != *likeliest) look_at(*kept);
  return least;
}

}  // namespace

float amm_row_offset(const AMM_IMAGE& sample, float centroid_row, float vertical_fraction) {
  const float offset = sample.centroid_row - centroid_row;
  return offset < -3 || offset > 3 ? sample.vertical_fraction - vertical_fraction : offset;
}

float amm_proto_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample, float limit) {
  if (!may_match(proto, sample) || is_made_of(proto, sample)) return kNoMatch;
  const int budget = static_cast<int>(std::min(limit / proto.normaliser, 1e6)) + 1;
  return static_cast<float>(compare(sample, proto, budget) * proto.normaliser);
}

float amm_proto_distance_learn(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  if (!may_match(proto, sample)) return kNoMatch;
  const auto size = static_cast<float>(proto.size_weight);
  const auto cost = static_cast<float>(compare(sample, proto, kNoCost));
  return (static_cast<float>(proto.uncertain_count) * kAmmMostTolerant / size + 1) * cost / size;
}

bool amm_proto_keeps_alike(const AMM_PROTO& proto, const AMM_IMAGE& sample, int limit) {
  return std::ranges::any_of(proto.kept,
                             [&](const auto& kept) { return compare_samples(*kept, sample, limit) <= limit; });
}

int amm_proto_image_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  return least_kept_cost(proto, sample, [](int cost) { return cost - 1; });
}

int amm_confidence(float distance) {
  const auto confidence = static_cast<int>(std::clamp(distance * 3 / kAmmScale, 0.0F, 1000.0F));
  return confidence > kFarthestConfidence ? kRefusedDistance : confidence;
}

int amm_image_confidence(const AMM_PROTO& proto, const AMM_IMAGE& sample, int size_weight) {
  const auto size = static_cast<float>(size_weight);
  const auto confidence_of = [size](int cost) { return amm_confidence(static_cast<float>(cost) / size); };
  return confidence_of(least_kept_cost(proto, sample, [&](int cost) {
    const int confidence = std::min(confidence_of(cost), kFarthestConfidence + 1);
    return confidence == 0 ? -1 : std::min(static_cast<int>(confidence * kAmmScale / 3 * size) + 1, cost);
  }));
}

float amm_proto_to_proto(const AMM_PROTO& proto, const AMM_PROTO& other) {
  return amm_proto_distance(proto, *other.kept.front(), kNoMatch);
}

}  // namespace tevk
