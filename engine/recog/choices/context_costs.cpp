/*
 * Turns a result's surroundings into costs: keys are built for it, looked up in the model's trees,
 * and the answers stored or returned. Results that begin with a break cost nothing and need no
 * key. The costs by width go to the single choices instead of the result.
 */
#include "engine/recog/choices/context_costs.h"

#include <algorithm>

#include "engine/model/groups/char_group.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/context_keys.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

/// Weight of the costs among the neighbours against those of the choices.
DOUBLE_THRESHOLD context_cost_scale{1.0};
// The scaled cost loses its fraction: 25 and 40 at a scale of 0.5 give 12.
int least_cost(int own, int before_next) { return static_cast<int>(std::min(own, before_next) * context_cost_scale); }

}  // namespace

int score_result(CHAR_RESULT& result, const POLY_REGN& region, int context_class) {
  if (result.first_group->space_kind != BreakKind::none) {
    return result.context_cost = result.second_context_cost = result.least_context_cost = 0;
  }
  const auto [own, before_next] = context_keys(result, context_class, region);
  result.context_cost = context_cost(own, region);
  result.second_context_cost = context_cost(before_next, region);
  return result.least_context_cost = least_cost(result.context_cost, result.second_context_cost);
}

int rescore_result_in_context(CHAR_RESULT& result, const POLY_REGN& region) {
  return score_result(result, region, kBlobContext);
}

int result_min_cost(CHAR_RESULT& result, const POLY_REGN& region) {
  if (result.first_group->space_kind != BreakKind::none) return 0;
  const auto [own, before_next] = context_keys(result, kOwnContext, region);
  return least_cost(context_cost(own, region), context_cost(before_next, region));
}

void WidthCosts::tell(CHOICE& choice) {
  if (result_.first_group->space_kind != BreakKind::none) {
    choice.SLP = 0;
    return;
  }
  // Measured once for all choices told by this object, so the result's neighbours mustn't change
  // between the calls.
  if (!surroundings_) surroundings_ = width_surroundings(result_, font_id_, region_);
  choice.SLP = stored_cost(context_cost(width_key(result_, choice, font_id_, *surroundings_, region_), region_));
}

}  // namespace tevk
