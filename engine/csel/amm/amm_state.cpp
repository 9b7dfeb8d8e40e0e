/*
 * Holds the matcher's single state and derives from a prototype's masks the figures that weigh its
 * distances.
 */
#include "engine/csel/amm/amm_state.h"

#include <algorithm>

#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

double normaliser_of(const AMM_PROTO& proto) {
  const double size = proto.size_weight;
  if (size < 1) return 1;
  const double samples = std::min<double>(proto.sample_count, amm_count_cap);
  // Size 100, 20 uncertain pixels and 5 samples give (20 * 5 / 100 + 1) / 100 = 0.02, twice the
  // value without uncertain pixels.
  return (proto.uncertain_count * samples / size + 1) / size;
}

}  // namespace

AMM_STATE& amm_state() {
  static AMM_STATE state;
  return state;
}

const AMM_PROTO* AMM_GROUP::find_proto(int serial) const {
  for (const auto& proto : protos())
    if (proto->serial == serial) return proto.get();
  return nullptr;
}

AMM_GROUP* amm_find_group(const AMM_GROUPS& groups, int class_id) {
  const auto found = std::ranges::find(groups, class_id, &AMM_GROUP::class_id);
  return found == groups.end() ? nullptr : found->get();
}

void amm_measure_masks(AMM_PROTO& proto) {
  constexpr int kMostPixels = 32767;
  const auto& [ink, stain] = proto.masks;
  proto.ink_count = std::min(ink.ink_count(), kMostPixels);
  proto.uncertain_count = std::min(stain.ink_count() - proto.ink_count, kMostPixels);
  // Uses `size_weight` and `sample_count` as well, so both must be set before.
  proto.normaliser = normaliser_of(proto);
}

// Groups, prototypes and tree go together, so pointers to them are invalid afterwards.
void amm_clear() { amm_state() = {}; }

void amm_reset() {
  amm_clear();
  classind_alloc(amm_state().classes, AMM_STATE::kMaxClasses);
}

}  // namespace tevk
