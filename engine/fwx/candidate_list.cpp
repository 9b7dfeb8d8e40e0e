/*
 * Keeps a cell's readings in order of falling score, with one entry for each string that comes in
 * through fwx_add_candidate. A new reading is checked against the current model, joined with its
 * equal if there is one, and inserted by its score. Insertion relies on the list being sorted, so
 * code that changes scores in place has to call fwx_sort_candidates before the next insertion.
 */
#include "engine/fwx/candidate_list.h"

#include <algorithm>

#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr uint16_t kLikely = 0x1;  // in a class's first flags

/// Two that vote alike are surer than the surer one.
void join(FWX_CANDIDATE& reading, const FWX_CANDIDATE& known) {
  // No vote that the known reading lacks means no new evidence, so the higher score stands.
  // Otherwise the scores add up like independent chances: two halves of kMaxFwxScore make three
  // quarters, and the maximum is never passed.
  if ((reading.votes & ~known.votes) == 0) {
    reading.score = std::max(known.score, reading.score);
  } else {
    reading.score += known.score - known.score * reading.score / kMaxFwxScore;
  }
  reading.votes |= known.votes;
}

}  // namespace

std::optional<uint8_t> fwx_single_code(const FWX_CANDIDATE& candidate) {
  if (candidate.codes.size() != 1) return {};
  return static_cast<uint8_t>(candidate.codes[0]);
}

void fwx_add_candidate(FWX_CELL& cell, FWX_CANDIDATE reading) {
  if (const auto code = fwx_single_code(reading)) {
    const FWX_MODEL& model = fwx_current_model();
    if (!model.active[*code]) return;
    const FWX_CLASS* known = model.classes[*code].get();
    // A likely character gains an eighth, 400 becoming 450, before it is joined with its equal.
    if (known != nullptr && (known->flags[0] & kLikely) != 0 && !cell.ink.is_white()) {
      reading.score = std::min(reading.score + reading.score / 8, kMaxFwxScore);
    }
  }
  const auto same = std::ranges::find(cell.candidates, reading.codes, &FWX_CANDIDATE::codes);
  if (same != cell.candidates.end()) {
    // The joined score may belong elsewhere in the list, so the old entry goes and the reading is
    // inserted anew.
    join(reading, *same);
    cell.candidates.erase(same);
  }
  fwx_insert_candidate(cell, std::move(reading));
}

void fwx_insert_candidate(FWX_CELL& cell, FWX_CANDIDATE candidate) {
  const auto worse =
      std::ranges::upper_bound(cell.candidates, candidate.score, std::ranges::greater(), &FWX_CANDIDATE::score);
  cell.candidates.insert(worse, std::move(candidate));
}

void fwx_sort_candidates(FWX_CELL& cell) {
  std::ranges::stable_sort(cell.candidates, std::ranges::greater(), &FWX_CANDIDATE::score);
}

int fwx_promote_candidate(FWX_CELL& cell, FWX_CANDIDATE* first, FWX_CANDIDATE* second, uint8_t code) {
  // With 500 for the first and 600 for the second, they end at 600 and 480. Both scores are
  // written before the sort, which may move other candidates to where the pointers point.
  if (second != nullptr && (first == nullptr || second->score >= first->score)) {
    const int score = second->score;
    second->score = score * 4 / 5;
    if (first != nullptr) first->score = score;
    fwx_sort_candidates(cell);
    const char text = static_cast<char>(code);
    if (first == nullptr) fwx_add_candidate(cell, {.codes = {&text, 1}, .score = score});
  }
  return cell.candidates.empty() ? 0 : cell.candidates.front().score;
}

int fwx_activation_score(int activation) {
  // Straight pieces, steepest from 0 to 450: -500 gives 100, 225 gives 450 and 1000 gives 850.
  if (activation < -999) return 0;
  if (activation < 0) return 200 + activation * 200 / 1000;
  if (activation <= 450) return 200 + activation * 500 / 450;
  if (activation < 2000) return 700 + activation * 300 / 2000;
  return kMaxFwxScore;
}

}  // namespace tevk
