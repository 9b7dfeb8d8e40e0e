#include "engine/csel/amm/amm_state.h"

#include <algorithm>

namespace tevk {

AMM_STATE& amm_state() {
  static AMM_STATE state;
  return state;
}

AMM_GROUP* amm_find_group(const AMM_GROUPS& groups, int class_id) {
  const auto found = std::ranges::find(groups, class_id, &AMM_GROUP::class_id);
  return found == groups.end() ? nullptr : found->get();
}

void amm_count_pixels(AMM_PROTO& proto) {
  constexpr int kMostPixels = 32767;
  proto.ink_count = std::min(bitimg_count(proto.ink_mask), kMostPixels);
  const int paper_count = bitimg_count(proto.paper_mask);
  proto.uncertain_count = std::min(proto.paper_mask.pixel_count() - proto.ink_count - paper_count, kMostPixels);
}

void amm_clear() { amm_state() = {}; }

void amm_reset() {
  amm_clear();
  classind_alloc(amm_state().classes, AMM_STATE::kMaxClasses);
}

}  // namespace tevk
