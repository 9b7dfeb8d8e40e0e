/*
 * Builds prototypes from samples. A new sample is measured against the prototypes of its group,
 * and its distance decides whether it is merged into the nearest, founds a new one, or waits in
 * the group's pending list. Merging lays the sample where it fits best, moves the running means
 * and masks, and keeps the image itself if no kept one is like it. Waiting samples are settled
 * later, by limits that close in on each other, against the prototypes as they are by then.
 */
#include "engine/csel/amm/amm_learning.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/csel/amm/amm_distance.h"
#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

// Distances: below the first a sample joins a prototype, above the second it gets one of its own.
FLOAT_THRESHOLD amm_merge_limit{1.0F};
// Samples can be left undecided only while this is above amm_merge_limit. With 1.0 and 0.9, a
// distance of 0.95 joins and one of 1.2 makes a new prototype.
FLOAT_THRESHOLD amm_new_limit{0.9F};
FLOAT_THRESHOLD amm_ink_ratio{1.0F};
INT_THRESHOLD amm_min_samples{1};              // that a prototype needs before it is used
DOUBLE_THRESHOLD amm_keep_image_factor{0.0625};  // share of a character in which samples differ that are kept
INT_THRESHOLD amm_merge_shift{1};              // lays samples on their prototype as they fit best
INT_THRESHOLD amm_merge_round{0};              // by their anchors alone

struct Nearest {
  AMM_PROTO* proto = nullptr;
  float distance = kNoDistance;
};

/// A prototype that is all doubt can only be matched exactly.
bool is_fit_to_join(const AMM_PROTO& proto, float distance) {
  // The uncertain pixels are on both sides of the comparison, so at a ratio of 1 a single pixel of
  // `ink_count` is enough.
  const auto known = static_cast<float>(proto.ink_count + proto.uncertain_count);
  return distance == 0 || known * amm_ink_ratio > static_cast<float>(proto.uncertain_count);
}

// `proto` is null when nothing was nearer than kNoDistance, so callers have to check the distance
// before they use it. A width misfit is just below that and can be returned with a prototype.
Nearest nearest_proto(const AMM_GROUP& group, const AMM_IMAGE& image) {
  Nearest nearest;
  const uint64_t font_bits = amm_font_bits(image.font_id);
  for (const AMM_FONT& font : group.fonts) {
    if (!font.may_match(font_bits, image.width)) continue;
    for (const auto& proto : font.protos) {
      const float distance = amm_proto_distance_learn(*proto, image);
      // Of equally near prototypes the first stays.
      if (distance < nearest.distance && is_fit_to_join(*proto, distance)) nearest = {proto.get(), distance};
    }
  }
  return nearest;
}

// Rounds the anchor to the nearest whole place, so that the means of a new prototype begin within
// half a pixel of 0.
ImageAlignment first_alignment(const AMM_IMAGE& image) {
  return {image.vertical_fraction >= 0.5F ? 1 : 0, image.horizontal_fraction >= 0.5F};
}

/// The place at which the sample changes the masks least.
ImageAlignment best_alignment(const AMM_PROTO& proto, const AMM_IMAGE& image) {
  const float row_offset = amm_row_offset(image, proto.centroid_row, proto.vertical_fraction);
  if (amm_merge_round) {
    return {static_cast<int>(std::floor(row_offset + 0.5F)),
            image.horizontal_fraction - proto.horizontal_fraction >= 0.5F};
  }
  const int shift = static_cast<int>(std::floor(row_offset));
  ImageAlignment best;
  int least = std::numeric_limits<int>::max();
  // Tries the whole rows on both sides of the offset with both images. On equal costs the earlier
  // trial stays.
  for (const ImageAlignment& trial :
       {ImageAlignment{shift, false}, {shift + 1, false}, {shift, true}, {shift + 1, true}}) {
    const BIT_IMAGE& bits = image_of(image, trial);
    const MISFIT misfit = bitimg_misfit(proto.masks, trial.shift, bits);
    int cost = misfit.pixels();
    // The bulk is worked out only if the pixels alone don't already lose, and only as far as it
    // could still win.
    if (cost < least) cost += bitimg_misfit_bulk(proto.masks, trial.shift, bits, misfit, least - cost);
    if (cost >= least) continue;
    least = cost;
    best = trial;
  }
  return best;
}

// Size and slack come from the first sample and stay, which add_proto relies on: it widens the
// font's range of widths only once for a prototype.
void take_first(AMM_PROTO& proto, const AMM_SAMPLE& sample) {
  proto.font_id = sample.image->font_id;
  proto.width = sample.image->width;
  proto.height = sample.image->height;
  // The plus makes a plain number of the threshold, as std::max wants both arguments of one type.
  proto.width_slack = std::max(proto.width * amm_width_tolerance, +amm_size_slack);
  proto.height_slack = std::max(proto.height * amm_height_tolerance, +amm_size_slack);
  proto.size_weight = sample.size_weight;
  proto.box = sample.image->box;
}

// Needs `sample_count` from before this sample. At 0 the old mean drops out, so the first sample
// sets it.
void update_means(AMM_PROTO& proto, const AMM_SAMPLE& sample, const ImageAlignment& alignment) {
  const auto count = static_cast<float>(proto.sample_count);
  const auto add = [count](float& mean, float value) { mean = (count * mean + value) / (count + 1); };
  const AMM_IMAGE& image = *sample.image;
  const auto shift = static_cast<float>(alignment.shift);
  // Values are taken relative to where the sample was laid: a fraction of 0.7 laid on with B
  // counts as -0.3.
  add(proto.horizontal_fraction, image.horizontal_fraction - (alignment.uses_B ? 1.0F : 0.0F));
  add(proto.vertical_fraction, image.vertical_fraction - shift);
  add(proto.centroid_row, image.centroid_row - shift);
  add(proto.score, sample.score);
}

void merge_masks(AMM_PROTO& proto, const AMM_IMAGE& image, const ImageAlignment& alignment) {
  bitimg_merge(proto.masks, alignment.shift, image_of(image, alignment));
  amm_measure_masks(proto);
}

void proto_add_sample(AMM_PROTO& proto, AMM_SAMPLE sample) {
  const bool is_first = proto.sample_count == 0;
  if (is_first) take_first(proto, sample);
  proto.tall_outline_count += sample.is_tall_outline;
  // Has to be found before the means and masks change, as it is measured against them.
  const ImageAlignment alignment = is_first ? first_alignment(*sample.image) : best_alignment(proto, *sample.image);
  update_means(proto, sample, alignment);
  ++proto.sample_count;
  // With amm_merge_shift off the masks take image A unshifted, while the means still use the
  // alignment found.
  merge_masks(proto, *sample.image, amm_merge_shift ? alignment : ImageAlignment{});
  // One that was switched off since stays so.
  if (proto.sample_count == std::max<int>(amm_min_samples, 1)) proto.usable = true;
  // A `size_weight` of 160 gives 160 * 0.0625 + 2 = 12, the highest cost at which a kept sample
  // makes this one superfluous. The first sample finds none and so is kept. This comes last
  // because it moves the image away.
  const int alike = static_cast<int>(proto.size_weight * amm_keep_image_factor + 2.0);
  if (!amm_proto_keeps_alike(proto, *sample.image, alike)) proto.kept.push_back(std::move(sample.image));
}

AMM_PROTO* add_proto(AMM_GROUP& group, AMM_SAMPLE sample) {
  const uint64_t font_bits = amm_font_bits(sample.image->font_id);
  auto font = std::ranges::find(group.fonts, font_bits, &AMM_FONT::bits);
  if (font == group.fonts.end()) font = group.fonts.insert(font, {.bits = font_bits});
  group.font_bits |= font_bits;
  // The prototype is held by pointer, so the address returned stays good when the list grows.
  AMM_PROTO& proto = *font->protos.emplace_back(std::make_unique<AMM_PROTO>());
  proto.group = &group;
  proto.serial = ++amm_state().last_serial;
  proto_add_sample(proto, std::move(sample));
  // Only after proto_add_sample are the width and its slack known. Without this, nearest_proto
  // could pass over the font for samples that fit.
  font->least_width = std::min(font->least_width, proto.width - proto.width_slack);
  font->most_width = std::max(font->most_width, proto.width + proto.width_slack);
  return &proto;
}

/// Decides the samples that are clear of two limits, and moves these closer until they all are.
void flush_pending(AMM_GROUP& group) {
  float low = amm_merge_limit, high = amm_new_limit;
  // An eighth from each side makes the limits meet after four steps: 1.0 and 1.8 become 1.4 and
  // 1.4. From then on `low >= high` sends each sample one way or the other, so the loop ends.
  const float step = (high - low) / 8;
  for (; !group.pending.empty(); low += step, high -= step) {
    std::vector<AMM_SAMPLE> undecided;
    for (AMM_SAMPLE& sample : group.pending) {
      // Measured anew in each round, since samples decided before may have changed the prototypes
      // or added some.
      const auto [nearest, distance] = nearest_proto(group, *sample.image);
      if (distance < low) {
        proto_add_sample(*nearest, std::move(sample));
      } else if (distance > high || low >= high) {
        add_proto(group, std::move(sample));
      } else {
        undecided.push_back(std::move(sample));
      }
    }
    group.pending = std::move(undecided);
  }
}

}  // namespace

// The count goes up for undecided samples too, so flush_pending doesn't count them again.
AMM_PROTO* amm_group_add_sample(AMM_GROUP& group, AMM_SAMPLE sample) {
  auto [proto, distance] = nearest_proto(group, *sample.image);
  if (distance < amm_merge_limit) {
    proto_add_sample(*proto, std::move(sample));
  } else if (distance < amm_new_limit) {
    group.pending.push_back(std::move(sample));
    proto = nullptr;
  } else {
    proto = add_proto(group, std::move(sample));
  }
  ++group.learned_count;
  return proto;
}

// Afterwards no group of either set has pending samples.
void amm_update_all_groups() {
  for (const AMM_GROUPS* groups : {&amm_state().cog, &amm_state().bl})
    for (const auto& group : *groups) flush_pending(*group);
}

}  // namespace tevk
