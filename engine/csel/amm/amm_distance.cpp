/*
 * Compares a character with prototypes by laying bit images over each other at a few alignments
 * and adding up what the differing pixels cost. A budget runs through the comparisons: once a cost
 * can't beat the best so far, the work stops and the result only tells that it is above. Size and
 * font are checked before pixels, since that is cheap. Raw costs are then divided by the
 * character's size to make distances, and these are scaled into confidences.
 */
#include "engine/csel/amm/amm_distance.h"

#include <algorithm>
#include <cmath>

#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

INT_THRESHOLD amm_try_neighbours{1};  // the three next best alignments as well

constexpr int kNoCost = 9999;
constexpr int kFarthestConfidence = 63;

/// The least cost of a sample on a prototype's masks, or on another sample, at the likeliest alignment and its
/// neighbours; above the budget when there is none.
template <class Masks>
int least_cost(const Masks& masks, const AMM_IMAGE& sample, float row_offset, bool prefers_B, int budget) {
  // Starting one above the budget lets a cost equal to the budget still win, and is itself the
  // answer when none does.
  int least = budget + 1;
  const auto pay = [&](const ImageAlignment& alignment, const MISFIT& misfit) {
    // The most that the bulk may add and still win. With `least` at 21 and 8 misfit pixels, 12 is
    // left, for a total of 20.
    const int rest = least - 1 - misfit.pixels();
    if (rest < 0) return;
    const int bulk = bitimg_misfit_bulk(masks, alignment.shift, image_of(sample, alignment), misfit, rest);
    least = std::min(least, misfit.pixels() + bulk);
  };
  const auto misfit_at = [&](const ImageAlignment& alignment) {
    return bitimg_misfit(masks, alignment.shift, image_of(sample, alignment));
  };
  const std::array<int, 2> shifts = amm_likely_shifts(row_offset);
  // Only here does `prefers_B` matter; with neighbours tried, both images are laid on at each
  // shift.
  if (!amm_try_neighbours) {
    pay({shifts[0], prefers_B}, misfit_at({shifts[0], prefers_B}));
    return least;
  }
  for (const int shift : shifts) {
    // A bound taken from image A alone rules out both images at this shift.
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

/// That a character is like itself tells nothing of what it is.
bool is_made_of(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  // The box identifies the character, so a prototype of one sample with the same box is that very
  // character.
  return proto.sample_count == 1 && proto.box == sample.box;
}

/// What a prototype keeps to compare a sample with: the character itself only when there is no other.
class KeptSamples {
 public:
  KeptSamples(const AMM_PROTO& proto, const AMM_IMAGE& sample)
      : sample_(sample),
        has_others_(std::ranges::any_of(proto.kept, [&](const auto& kept) { return kept->box != sample.box; })) {}

  /// Above the budget the cost is only known to be above.
  int cost(const AMM_IMAGE& kept, int budget) const {
    // kNoCost is above the budgets that least_kept_cost passes on, so the character itself drops
    // out there.
    return has_others_ && kept.box == sample_.box ? kNoCost : amm_compare_samples(kept, sample_, budget);
  }

 private:
  const AMM_IMAGE& sample_;
  const bool has_others_;
};

/// The least cost on a sample that the prototype keeps; `worth(cost)` tells up to where a lesser one would matter.
template <class Worth>
int least_kept_cost(const AMM_PROTO& proto, const AMM_IMAGE& sample, Worth worth) {
  if (proto.kept.empty()) return kNoCost;
  const KeptSamples samples(proto, sample);
  int least = kNoCost;
  int budget = worth(least);
  const auto look_at = [&](const AMM_IMAGE& kept) {
    // A negative budget means no cost could matter any more, so the remaining samples are passed
    // over without a comparison.
    const int cost = budget < 0 ? kNoCost : samples.cost(kept, budget);
    if (cost > budget) return;
    least = cost;
    budget = worth(least);
  };
  // A near one at the beginning makes short work of the others.
  const auto likeliest = std::ranges::min_element(
      proto.kept, {}, [&](const auto& kept) { return bitimg_least_misfit(kept->A, 0, sample.A); });
  look_at(**likeliest);
  for (const auto& kept : proto.kept)
    if (kept != *likeliest) look_at(*kept);
  return least;
}

float distance_to_whole(float fraction) { return std::min(fraction, 1 - fraction); }

}  // namespace

float amm_row_offset(const AMM_IMAGE& sample, float centroid_row, float vertical_fraction) {
  // Centroids more than 3 rows apart say little about the alignment, so the fractions of the
  // anchors decide instead.
  const float offset = sample.centroid_row - centroid_row;
  return offset < -3 || offset > 3 ? sample.vertical_fraction - vertical_fraction : offset;
}

std::array<int, 2> amm_likely_shifts(float row_offset) {
  // 1.3 gives shifts 1 and 2, while 1.7 gives 2 and 1.
  const int nearest = static_cast<int>(std::floor(row_offset + 0.5F));
  return {nearest, row_offset >= static_cast<float>(nearest) ? nearest + 1 : nearest - 1};
}

int amm_compare(const AMM_IMAGE& sample, const AMM_PROTO& proto, int budget) {
  const float row_offset = amm_row_offset(sample, proto.centroid_row, proto.vertical_fraction);
  const bool prefers_B = sample.horizontal_fraction - proto.horizontal_fraction >= 0.5F;
  return least_cost(proto.masks, sample, row_offset, prefers_B, budget);
}

int amm_compare_samples(const AMM_IMAGE& first, const AMM_IMAGE& second, int budget) {
  // Images whose ink differs by so many pixels differ in at least that many places, so this bound
  // can be returned without laying them over each other.
  const int least = std::abs(first.ink_count() - second.ink_count());
  if (least > budget) return least;

  // The sample whose anchor is nearer to a whole column stays in place and the other is moved, so
  // the result doesn't hang on a rounding of both.
  const bool first_is_fixed =
      distance_to_whole(first.horizontal_fraction) <= distance_to_whole(second.horizontal_fraction);
  const AMM_IMAGE& fixed = first_is_fixed ? first : second;
  const AMM_IMAGE& other = first_is_fixed ? second : first;
  const bool fixed_B = fixed.horizontal_fraction > 0.5F;
  const float difference = fixed.horizontal_fraction - other.horizontal_fraction;
  // Fixed at 0.1 and the other at 0.7 differ by -0.6, so B is preferred. Fixed at 0.9, which uses
  // its own B, and the other at 0.2 differ by 0.7, so A is.
  const bool prefers_B = !(difference > 0.5F || (difference > -0.5F && !fixed_B));
  const float row_offset = amm_row_offset(other, fixed.centroid_row, fixed.vertical_fraction);
  return least_cost(fixed_B ? fixed.B : fixed.A, other, row_offset, prefers_B, budget);
}

// Height is tested before width, so kWidthMisfit also tells that the height fits. A font of 0 on
// either side goes with any font.
float amm_proto_size_check(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  if (std::abs(proto.height - sample.height) > proto.height_slack) return kNoDistance;
  if (std::abs(proto.width - sample.width) > proto.width_slack) return kWidthMisfit;
  const bool other_font = proto.font_id != 0 && sample.font_id != 0 && proto.font_id != sample.font_id;
  return amm_key_check && other_font ? kNoDistance : 0;
}

float amm_proto_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample, float limit) {
  if (proto.sample_count == 0) return kNoDistance;
  if (const float misfit = amm_proto_size_check(proto, sample)) return misfit;
  if (is_made_of(proto, sample)) return kNoDistance;
  // The added 1 makes up for the fraction cut off: a limit of 0.5 with a normaliser of 0.03 gives
  // 16.67 and a budget of 17. The cap keeps the conversion to int in range.
  const int budget = static_cast<int>(std::min(limit / proto.normaliser, 1e6)) + 1;
  const int cost = amm_compare(sample, proto, budget);
  return cost == kNoCost ? kNoDistance : static_cast<float>(cost * proto.normaliser);
}

float amm_proto_distance_learn(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  if (proto.sample_count == 0) return kNoDistance;
  if (const float misfit = amm_proto_size_check(proto, sample)) return misfit;
  const int cost = amm_compare(sample, proto, kNoCost);
  if (cost == kNoCost) return kNoDistance;
  const auto size = static_cast<float>(std::max(proto.size_weight, 1));
  // Doubt in the prototype raises the distance. With a size of 100 and 20 uncertain pixels the
  // cost is multiplied by 1 + 0.2 * amm_count_cap.
  return (static_cast<float>(proto.uncertain_count) * amm_count_cap / size + 1) * static_cast<float>(cost) / size;
}

// The limit doubles as the budget, since a cost above it needs no exact value. False for a
// prototype that keeps nothing yet.
bool amm_proto_keeps_alike(const AMM_PROTO& proto, const AMM_IMAGE& sample, int limit) {
  return std::ranges::any_of(proto.kept,
                             [&](const auto& kept) { return amm_compare_samples(*kept, sample, limit) <= limit; });
}

int amm_proto_image_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  return least_kept_cost(proto, sample, [](int cost) { return cost - 1; });
}

int amm_confidence(float distance) {
  // Clamped before the conversion, so that even kNoDistance fits an int. A distance of ten times
  // amm_scale gives about 30.
  const auto confidence = static_cast<int>(std::clamp(distance * 3 / amm_scale, 0.0F, 1000.0F));
  return confidence > kFarthestConfidence ? kRefusedDistance : confidence;
}

int amm_image_confidence(const AMM_PROTO& proto, const AMM_IMAGE& sample, int size_weight) {
  const auto size = static_cast<float>(std::max(size_weight, 1));
  const auto confidence_of = [size](int cost) { return amm_confidence(static_cast<float>(cost) / size); };
  return confidence_of(least_kept_cost(proto, sample, [&](int cost) {
    const int confidence = std::min(confidence_of(cost), kFarthestConfidence + 1);
    // Only costs that would round to a lower confidence are worth finding. At confidence 6 and
    // size 100 the budget is 200 * amm_scale + 1, or the present cost if that is less. At
    // confidence 0 nothing can improve, and -1 ends the search.
    return confidence == 0 ? -1 : std::min(static_cast<int>(confidence * amm_scale / 3 * size) + 1, cost);
  }));
}

// Not symmetric: the first sample that `other` keeps stands for it and is measured against the
// masks of `proto`.
float amm_proto_to_proto(const AMM_PROTO& proto, const AMM_PROTO& other) {
  return other.kept.empty() ? kNoDistance : amm_proto_distance(proto, *other.kept.front(), kNoDistance);
}

}  // namespace tevk
