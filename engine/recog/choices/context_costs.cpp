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

}  // namespace

int score_result(CHAR_RESULT& result, const POLY_REGN& region, int context_class) {
  const bool is_space = result.first_group->space_kind != BreakKind::none;
  result.context_cost = is_space ? 0 : context_cost(first_context_key(result, context_class, region), region);
  result.second_context_cost = is_space ? 0 : context_cost(second_context_key(result, context_class, region), region);
  const int least = std::min(result.context_cost, result.second_context_cost);
  return result.least_context_cost = static_cast<int>(least * context_cost_scale);
}

void set_second_cost(CHOICE& choice, const CHAR_RESULT& result, int font_id, const POLY_REGN& region) {
  const bool is_space = result.first_group->space_kind != BreakKind::none;
  const int cost = is_space ? 0 : context_cost(width_key(result, choice, font_id, region), region);
  choice.SLP = stored_cost(cost);
}

}  // namespace tevk
