#include "engine/csel/amm/amm_distance.h"

#include <algorithm>
#include <cmath>

#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

INT_THRESHOLD amm_try_neighbours{1};  // the three next best alignments as well
INT_THRESHOLD amm_key_check{1};       // no match between two fonts

constexpr int kNoCost = 9999;

/// The least cost of the likeliest alignment and its neighbours. `cost(alignment, budget)` needn't be right beyond its
/// budget.
template <class Cost>
int least_cost(float row_offset, bool prefers_B, int budget, Cost cost) {
  const int shift = static_cast<int>(std::floor(row_offset + 0.5F));
  int least = cost(ImageAlignment{shift, prefers_B}, budget);
  if (!amm_try_neighbours) return least;
  const int next = row_offset >= static_cast<float>(shift) ? shift + 1 : shift - 1;
  for (const ImageAlignment& other : {ImageAlignment{next, prefers_B}, {next, !prefers_B}, {shift, !prefers_B}}) {
    if (least == 0) break;
    least = std::min(least, cost(other, std::min(budget, least)));
  }
  return least;
}

bool differs(float size, float other, float tolerance) {
  const float difference = std::abs(size - other);
  return difference > size * tolerance && difference > amm_size_slack;
}

/// That a character is like itself tells nothing of what it is.
bool is_made_of(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  return proto.sample_count == 1 && proto.box == sample.box;
}

/// What a prototype keeps to compare a sample with: the character itself only when there is no other.
class KeptSamples {
 public:
  KeptSamples(const AMM_PROTO& proto, const AMM_IMAGE& sample)
      : sample_(sample),
        has_others_(std::ranges::any_of(proto.kept, [&](const auto& kept) { return kept->box != sample.box; })) {}

  /// At most the budget.
  int distance(const AMM_IMAGE& kept, int budget) const {
    if (has_others_ && kept.box == sample_.box) return budget;
    return std::min(budget, amm_compare_samples(kept, sample_, budget));
  }

 private:
  const AMM_IMAGE& sample_;
  const bool has_others_;
};

double distance_to_whole(float fraction) { return std::abs(fraction - std::round(fraction)); }

}  // namespace

float amm_row_offset(const AMM_IMAGE& sample, float centroid_row, float vertical_fraction) {
  const float offset = sample.centroid_row - centroid_row;
  return offset < -3 || offset > 3 ? sample.vertical_fraction - vertical_fraction : offset;
}

int amm_compare(const AMM_IMAGE& sample, const AMM_PROTO& proto, int budget) {
  // Each pixel of ink that one has too many costs at least one.
  const int least =
      std::max(proto.ink_count - sample.ink_count, sample.ink_count - proto.ink_count - proto.uncertain_count);
  if (least > budget) return least;

  const float row_offset = amm_row_offset(sample, proto.centroid_row, proto.vertical_fraction);
  const bool prefers_B = sample.horizontal_fraction - proto.horizontal_fraction >= 0.5F;
  return least_cost(row_offset, prefers_B, budget, [&](const ImageAlignment& alignment, int allowed) {
    const BIT_IMAGE& image = image_of(sample, alignment);
    const int plain = bitimg_least_cost(proto.ink_mask, proto.paper_mask, alignment.shift, image);
    if (plain > allowed) return plain;
    int rest = bitimg_missing_ink(proto.ink_mask, alignment.shift, image, allowed);
    if (rest >= 0) rest = bitimg_extra_ink(proto.paper_mask, alignment.shift, image, rest);
    return allowed - rest;
  });
}

int amm_compare_samples(const AMM_IMAGE& first, const AMM_IMAGE& second, int budget) {
  const int least = std::abs(first.ink_count - second.ink_count);
  if (least > budget) return least;

  const bool first_is_fixed =
      distance_to_whole(first.horizontal_fraction) <= distance_to_whole(second.horizontal_fraction);
  const AMM_IMAGE& fixed = first_is_fixed ? first : second;
  const AMM_IMAGE& other = first_is_fixed ? second : first;
  const bool fixed_B = fixed.horizontal_fraction > 0.5F;
  const float difference = fixed.horizontal_fraction - other.horizontal_fraction;
  const bool prefers_B = !(difference > 0.5F || (difference > -0.5F && !fixed_B));
  const float row_offset = amm_row_offset(other, fixed.centroid_row, fixed.vertical_fraction);
  return least_cost(row_offset, prefers_B, budget, [&](const ImageAlignment& alignment, int allowed) {
    const BIT_IMAGE& on = fixed_B ? fixed.B : fixed.A;
    return allowed - bitimg_difference(on, alignment.shift, image_of(other, alignment), allowed);
  });
}

double amm_proto_normaliser(const AMM_PROTO& proto) {
  const double size = proto.size_weight;
  if (size < 1) return 1;
  const double samples = std::min<double>(proto.sample_count, amm_count_cap);
  return (proto.uncertain_count * samples / size + 1) / size;
}

float amm_proto_size_check(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  if (differs(proto.height, sample.height, amm_height_tolerance)) return kNoMatch;
  if (differs(proto.width, sample.width, amm_width_tolerance)) return kWidthMisfit;
  const bool other_font = proto.style_key != 0 && sample.style_key != 0 && proto.style_key != sample.style_key;
  return amm_key_check && other_font ? kNoMatch : 0;
}

float amm_proto_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample, float limit) {
  if (proto.sample_count == 0) return kNoMatch;
  if (const float misfit = amm_proto_size_check(proto, sample)) return misfit;
  if (is_made_of(proto, sample)) return kNoMatch;
  const double normaliser = amm_proto_normaliser(proto);
  const int budget = static_cast<int>(std::min(limit / normaliser, 1e6)) + 1;
  const int cost = amm_compare(sample, proto, budget);
  return cost == kNoCost ? kNoMatch : static_cast<float>(cost * normaliser);
}

float amm_proto_distance_learn(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  if (proto.sample_count == 0) return kNoMatch;
  if (const float misfit = amm_proto_size_check(proto, sample)) return misfit;
  const int cost = amm_compare(sample, proto, kNoCost);
  if (cost == kNoCost) return kNoMatch;
  const auto size = static_cast<float>(std::max(proto.size_weight, 1));
  return (static_cast<float>(proto.uncertain_count) * amm_count_cap / size + 1) * static_cast<float>(cost) / size;
}

bool amm_proto_keeps_alike(const AMM_PROTO& proto, const AMM_IMAGE& sample, int limit) {
  const KeptSamples samples(proto, sample);
  return std::ranges::any_of(proto.kept, [&](const auto& kept) { return samples.distance(*kept, limit + 1) <= limit; });
}

int amm_proto_image_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  if (proto.kept.empty()) return kNoCost;
  const KeptSamples samples(proto, sample);
  // A near one at the beginning makes short work of the others.
  const auto likeliest = std::ranges::min_element(
      proto.kept, {}, [&](const auto& kept) { return std::abs(kept->ink_count - sample.ink_count); });
  int least = samples.distance(**likeliest, kNoCost);
  for (const auto& kept : proto.kept)
    if (kept != *likeliest) least = samples.distance(*kept, least);
  return least;
}

float amm_proto_to_proto(const AMM_PROTO& proto, const AMM_PROTO& other) {
  return other.kept.empty() ? kNoMatch : amm_proto_distance(proto, *other.kept.front(), kNoMatch);
}

}  // namespace tevk
