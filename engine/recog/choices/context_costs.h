#pragma once
// What a result's shape and neighbours say of it.
#include <optional>

#include "engine/model/groups/char_result.h"
#include "engine/recog/choices/context_keys.h"

namespace tevk {

/// Sets the costs of the result among its neighbours and answers the least of them. `context_class` selects the
/// model's trees.
int score_result(CHAR_RESULT& result, const POLY_REGN& region, int context_class = kOwnContext);
/// The same as if the result weren't a piece of a word.
int rescore_result_in_context(CHAR_RESULT& result, const POLY_REGN& region);
/// What `score_result` would answer; the result keeps its costs.
int result_min_cost(CHAR_RESULT& result, const POLY_REGN& region);

/// Tells the scored choices of a result what their widths among its neighbours say of them.
class WidthCosts {
 public:
  WidthCosts(const CHAR_RESULT& result, int font_id, const POLY_REGN& region)
      : result_(result), font_id_(font_id), region_(region) {}
  void tell(CHOICE& choice);

 private:
  const CHAR_RESULT& result_;
  const int font_id_;
  const POLY_REGN& region_;
  std::optional<WidthSurroundings> surroundings_;  // measured when the first choice needs it
};

}  // namespace tevk
