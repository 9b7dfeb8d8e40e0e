#include "engine/fwx/candidate_list.h"

#include <algorithm>

#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr std::size_t kMostCodes = 6;
constexpr uint16_t kLikely = 0x1;  // in a class's first flags

bool contradict(uint8_t a, uint8_t b) { return (a == 1 && b == 255) || (a == 255 && b == 1); }

bool is_same(const FWX_CANDIDATE& candidate, const FWX_READING& reading) {
  return candidate.codes == reading.codes && !contradict(candidate.size_class, reading.size_class) &&
         !contradict(candidate.case_class, reading.case_class);
}

/// Two that vote alike are surer than the surer one.
void join(FWX_CANDIDATE& candidate, const FWX_READING& reading) {
  if (reading.size_class != 0) candidate.size_class = reading.size_class;
  if (reading.case_class != 0) candidate.case_class = reading.case_class;
  if ((reading.votes & ~candidate.votes) == 0) {
    candidate.score = std::max(candidate.score, reading.score);
  } else {
    candidate.score += reading.score - candidate.score * reading.score / kMaxFwxScore;
    candidate.votes |= reading.votes;
  }
}

}  // namespace

std::optional<uint8_t> fwx_single_code(const FWX_CANDIDATE& candidate) {
  if (candidate.codes.size() != 1) return {};
  return static_cast<uint8_t>(candidate.codes[0]);
}

void fwx_add_candidate(FWX_CELL& cell, const FWX_READING& given) {
  FWX_READING reading = given;
  if (reading.codes.size() == 1) {
    const FWX_MODEL& model = fwx_current_model();
    const auto code = static_cast<uint8_t>(reading.codes[0]);
    if (!model.active[code]) return;
    const FWX_CLASS* known = model.classes[code].get();
    if (known != nullptr && (known->flags[0] & kLikely) != 0 && !cell.ink.is_white()) {
      reading.score = std::min(reading.score + reading.score / 8, kMaxFwxScore);
    }
  }
  std::vector<FWX_CANDIDATE> joined;
  std::erase_if(cell.candidates, [&](FWX_CANDIDATE& candidate) {
    if (!is_same(candidate, reading)) return false;
    join(candidate, reading);
    joined.push_back(std::move(candidate));
    return true;
  });
  if (joined.empty()) {
    fwx_insert_candidate(cell, {.codes = std::string(reading.codes.substr(0, kMostCodes)),
                                .score = reading.score,
                                .votes = reading.votes,
                                .size_class = reading.size_class,
                                .case_class = reading.case_class});
  }
  for (FWX_CANDIDATE& candidate : joined) fwx_insert_candidate(cell, std::move(candidate));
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
  if (activation < -999) return 0;
  if (activation < 0) return 200 + activation * 200 / 1000;
  if (activation <= 450) return 200 + activation * 500 / 450;
  if (activation < 2000) return 700 + activation * 300 / 2000;
  return kMaxFwxScore;
}

}  // namespace tevk
