#pragma once
// How far characters and prototypes are from each other. A distance is the cost of what differs for each pixel of the
// character.
#include <array>

#include "engine/csel/amm/amm_state.h"

namespace tevk {

constexpr float kNoDistance = 9999;
constexpr float kWidthMisfit = 9998;

/// Where one image is tried on another.
struct ImageAlignment {
  int shift = 0;  // rows up
  bool uses_B = false;
};
/// How many rows the sample has to go up to lie on what has these means.
float amm_row_offset(const AMM_IMAGE& sample, float centroid_row, float vertical_fraction);
/// The whole rows on both sides of that, the nearest first.
std::array<int, 2> amm_likely_shifts(float row_offset);
inline const BIT_IMAGE& image_of(const AMM_IMAGE& sample, const ImageAlignment& alignment) {
  return alignment.uses_B ? sample.B : sample.A;
}

// The cost of a sample on a prototype's masks, and on another sample. Above the budget it is only known to be above.
int amm_compare(const AMM_IMAGE& sample, const AMM_PROTO& proto, int budget);
int amm_compare_samples(const AMM_IMAGE& first, const AMM_IMAGE& second, int budget);

/// 0 when the sample's size and font fit, else a distance.
float amm_proto_size_check(const AMM_PROTO& proto, const AMM_IMAGE& sample);

/// For searches: distances above the limit are only known to be above.
float amm_proto_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample, float limit);
/// For learning: samples that vary count in full from the first on.
float amm_proto_distance_learn(const AMM_PROTO& proto, const AMM_IMAGE& sample);
/// The least cost on a sample that the prototype keeps; on the character itself only if it keeps no other.
int amm_proto_image_distance(const AMM_PROTO& proto, const AMM_IMAGE& sample);
/// Whether that cost is at most `limit`.
bool amm_proto_keeps_alike(const AMM_PROTO& proto, const AMM_IMAGE& sample, int limit);
/// A distance in the unit of choices.
int amm_confidence(float distance);
/// What a choice gets for that cost, as one of a character of this size.
int amm_image_confidence(const AMM_PROTO& proto, const AMM_IMAGE& sample, int size_weight);
float amm_proto_to_proto(const AMM_PROTO& proto, const AMM_PROTO& other);

}  // namespace tevk
