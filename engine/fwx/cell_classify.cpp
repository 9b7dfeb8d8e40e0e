#include "engine/fwx/cell_classify.h"

#include "engine/fwx/dot_above_rule.h"
#include "engine/fwx/dot_comma_rule.h"
#include "engine/fwx/fwx_engine.h"
#include "engine/fwx/networks/look_alike_networks.h"
#include "engine/fwx/stem_rule.h"
#include "engine/fwx/templates/template_reading.h"

namespace tevk {
namespace {

/// Beside a good reading; c and e remain a doubt.
void drop_hopeless_candidates(FWX_CELL& cell, int best_score) {
  constexpr int kGood = 500;
  constexpr int kFarBehind = 500;
  if (best_score <= kGood) return;
  const auto is_round = [](const FWX_CANDIDATE& candidate) {
    return candidate.codes.starts_with('c') || candidate.codes.starts_with('e');
  };
  const bool best_is_round = is_round(cell.candidates.front());
  std::erase_if(cell.candidates, [&](const FWX_CANDIDATE& candidate) {
    return candidate.score < best_score - kFarBehind && !(best_is_round && is_round(candidate));
  });
}

}  // namespace

bool fwx_classify_cell(FWX_CELL& cell, const LineRows& rows) {
  const bool no_letter = fwx_template_classify(cell);
  fwx_stem_rule(cell, fwx_state().settles_strokes);
  fwx_dot_above_rule(cell, rows);
  fwx_settle_groups(cell);
  fwx_settle_digits(cell);
  drop_hopeless_candidates(cell, fwx_dot_comma_rule(cell));
  return no_letter;
}

}  // namespace tevk
