#include "engine/csel/amm/amm_learning.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/csel/amm/amm_distance.h"
#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

constexpr float kFarthestSample = 1.0F;  // from a prototype that it joins
constexpr float kSizeSlack = 1.5F;       // pixels by which sizes may differ in any case
constexpr float kSizeTolerance = 0.25F;
constexpr double kMostAlike = 0.09;  // share of a character in which samples differ that are kept

struct Nearest {
  AMM_PROTO* proto = nullptr;
  float distance = kNoMatch;
};

Nearest nearest_proto(const AMM_GROUP& group, const AMM_IMAGE& image) {
  Nearest nearest;
  for (const auto& proto : group.protos) {
    const float distance = amm_proto_distance_learn(*proto, image);
    // One that is all doubt can only be matched exactly.
    const bool may_join = distance == 0 || proto->ink_count > 0;
    if (may_join && distance < nearest.distance) nearest = {proto.get(), distance};
  }
  return nearest;
}

ImageAlignment first_alignment(const AMM_IMAGE& image) {
  return {image.vertical_fraction >= 0.5F ? 1 : 0, image.horizontal_fraction >= 0.5F};
}

/// The place at which the sample changes the masks least.
ImageAlignment best_alignment(const AMM_PROTO& proto, const AMM_IMAGE& image) {
  const float row_offset = amm_row_offset(image, proto.centroid_row, proto.vertical_fraction);
  const int shift = static_cast<int>(std::floor(row_offset));
  ImageAlignment best;
  int least = std::numeric_limits<int>::max();
  for (const ImageAlignment& trial :
       {ImageAlignment{shift, false}, {shift + 1, false}, {shift, true}, {shift + 1, true}}) {
    const BIT_IMAGE& bits = image_of(image, trial);
    const MISFIT misfit = bitimg_misfit(proto.masks, trial.shift, bits);
    int cost = misfit.pixels();
    if (cost < least) cost += bitimg_misfit_bulk(proto.masks, trial.shift, bits, misfit, least - cost);
    if (cost >= least) continue;
    least = cost;
    best = trial;
  }
  return best;
}

void take_first(AMM_PROTO& proto, const AMM_SAMPLE& sample) {
  proto.usable = true;
  proto.font_id = sample.image->font_id;
  proto.width = sample.image->width;
  proto.x_height = sample.image->x_height;
  proto.width_slack = std::max(proto.width * kSizeTolerance, kSizeSlack);
  proto.x_height_slack = std::max(proto.x_height * kSizeTolerance, kSizeSlack);
  proto.size_weight = sample.size_weight;
  proto.box = sample.image->box;
}

void update_means(AMM_PROTO& proto, const AMM_SAMPLE& sample, const ImageAlignment& alignment) {
  const auto count = static_cast<float>(proto.sample_count);
  const auto add = [count](float& mean, float value) { mean = (count * mean + value) / (count + 1); };
  const AMM_IMAGE& image = *sample.image;
  const auto shift = static_cast<float>(alignment.shift);
  add(proto.vertical_fraction, image.vertical_fraction - shift);
  add(proto.centroid_row, image.centroid_row - shift);
  add(proto.score, sample.score);
}

void proto_add_sample(AMM_PROTO& proto, AMM_SAMPLE sample) {
  const bool is_first = proto.sample_count == 0;
  if (is_first) take_first(proto, sample);
  proto.tall_outline_count += sample.is_tall_outline;
  const ImageAlignment alignment = is_first ? first_alignment(*sample.image) : best_alignment(proto, *sample.image);
  update_means(proto, sample, alignment);
  ++proto.sample_count;
  bitimg_merge(proto.masks, alignment.shift, image_of(*sample.image, alignment));
  amm_measure_masks(proto);
  const int alike = static_cast<int>(proto.size_weight * kMostAlike + 2.0);
  if (!amm_proto_keeps_alike(proto, *sample.image, alike)) proto.kept.push_back(std::move(sample.image));
}

void add_proto(AMM_GROUP& group, AMM_SAMPLE sample) {
  AMM_PROTO& proto = *group.protos.emplace_back(std::make_unique<AMM_PROTO>());
  proto.group = &group;
  proto.serial = ++amm_state().last_serial;
  proto_add_sample(proto, std::move(sample));
  group.least_width = std::min(group.least_width, proto.width - proto.width_slack);
  group.most_width = std::max(group.most_width, proto.width + proto.width_slack);
}

}  // namespace

void amm_group_add_sample(AMM_GROUP& group, AMM_SAMPLE sample) {
  const auto [proto, distance] = nearest_proto(group, *sample.image);
  if (distance < kFarthestSample) {
    proto_add_sample(*proto, std::move(sample));
  } else {
    add_proto(group, std::move(sample));
  }
  ++group.learned_count;
}

}  // namespace tevk
