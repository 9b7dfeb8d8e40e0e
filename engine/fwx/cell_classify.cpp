/*
 * Reads a cell in two stages. The first, templates and networks, depends on the pixels and can be
 * taken from an earlier cell through `kept`; the rules after it run for each cell, since they also
 * look at the line. They work on the candidate list one after another, and the last score they
 * answer decides which candidates are too far behind to stay.
 */
#include "engine/fwx/cell_classify.h"

#include "engine/fwx/dot_above_rule.h"
#include "engine/fwx/dot_comma_rule.h"
#include "engine/fwx/fwx_engine.h"
#include "engine/fwx/networks/cyrillic_letters.h"
#include "engine/fwx/networks/look_alike_networks.h"
#include "engine/fwx/stem_rule.h"
#include "engine/fwx/templates/template_reading.h"
#include "engine/params/recog.h"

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
  // The list mustn't be empty here. With a best score of 800, those below 300 go, but an e at 100
  // stays behind a leading c.
  const bool best_is_round = is_round(cell.candidates.front());
  std::erase_if(cell.candidates, [&](const FWX_CANDIDATE& candidate) {
    return candidate.score < best_score - kFarBehind && !(best_is_round && is_round(candidate));
  });
}

/// What templates and networks said of some pixels.
struct KeptReading {
  int session;
  int component_count;
  std::vector<FWX_CANDIDATE> candidates;
  bool no_letter;
};

bool read_pixels(FWX_CELL& cell, std::any* kept) {
  const int session = fwx_state().session;
  const auto* known = std::any_cast<KeptReading>(kept);
  // Null, or a `kept` that holds only the mark of a first visit, gives no known reading. One from
  // another session or with another component count is read afresh and replaced.
  if (known && known->session == session && known->component_count == cell.component_count) {
    cell.candidates = known->candidates;
    return known->no_letter;
  }
  const bool no_letter = fwx_template_classify(cell);
  // Scans have no two letters alike: only what comes a second time is worth the room.
  if (kept && kept->has_value()) {
    // Stored before the rules change the candidates, so that the next cell can apply its own.
    kept->emplace<KeptReading>(session, cell.component_count, cell.candidates, no_letter);
  } else if (kept) {
    *kept = true;
  }
  return no_letter;
}

}  // namespace

bool fwx_classify_cell(FWX_CELL& cell, const LineRows& rows, std::any* kept) {
  const bool no_letter = read_pixels(cell, kept);
  fwx_stem_rule(cell, fwx_state().settles_strokes);
  fwx_dot_above_rule(cell, rows);
  fwx_settle_groups(cell);
  fwx_settle_digits(cell);
  int best_score = fwx_dot_comma_rule(cell);
  if (fwx_cyrillic_check) best_score = fwx_check_cyrillic_letters(cell, best_score);
  drop_hopeless_candidates(cell, best_score);
  return no_letter;
}

}  // namespace tevk
