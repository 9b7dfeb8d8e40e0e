/*
 * Settles readings that look alike by asking one network about groups of similar characters and
 * another about digits. Both take the same features of the cell's ink, and outputs are matched to
 * meanings through the network's codes. Groups are judged by position: characters of different
 * groups at the same position share a score. Results go back into the candidate list as changed
 * scores, votes or one added candidate, and a cell that gives no clear answer keeps its list.
 */
#include "engine/fwx/networks/look_alike_networks.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "engine/fwx/candidate_list.h"
#include "engine/fwx/files/model_sections.h"
#include "engine/fwx/networks/network_eval.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr int kHopeless = 200;
constexpr int kLeastValue = -999;  // of a network's output

// Empty when the cell has no usable features or they don't fit the network. For groups that leaves
// all scores at 0, so no position is found.
std::vector<int> ask(const FWX_NET& net, const FWX_CELL& cell) {
  const auto features = fwx_features(cell.ink);
  return features ? fwx_net_forward(*features, net) : std::vector<int>();
}

// Null for a candidate that isn't a single code, or whose code has no class in the current model.
const FWX_CLASS* class_of(const FWX_CANDIDATE& candidate) {
  const auto code = fwx_single_code(candidate);
  return code ? fwx_current_model().classes[*code].get() : nullptr;
}

// Groups

constexpr int kPositions = 16;
using PositionScores = std::array<int, kPositions>;

// A character is in doubt only while its group has another member that is active and not excluded;
// 0 marks an empty place among the members.
bool is_in_doubt(const FWX_CLASS& known) {
  const auto& groups = fwx_current_model().active;
  const FWX_GROUP* group = known.group != 0 ? fwx_group(known.group) : nullptr;
  return group != nullptr && std::ranges::any_of(group->members, [&](uint8_t member) {
           return member != 0 && member != known.code && groups[member] && !fwx_excluded_member(member);
         });
}

bool needs_group_check(const FWX_CELL& cell) {
  constexpr int kRivals = 300;
  if (fwx_nets().groups.empty() || cell.candidates.empty()) return false;
  const FWX_CLASS* best = nullptr;
  for (const FWX_CANDIDATE& candidate : cell.candidates) {
    const FWX_CLASS* known = class_of(candidate);
    if (known == nullptr) continue;
    // The first candidate with a class decides by its attribute whether the cell is checked at
    // all, while nearness is measured from the front of the list.
    if (best == nullptr) best = known;
    if ((best->attributes & kFwxNoGroupCheck) != 0) return false;
    const bool is_near = cell.candidates.front().score - candidate.score <= kRivals;
    // Votes are flags compared as a number: once judge has set kGroupVote the value can't be below
    // it, so a judged candidate doesn't call for another check.
    if (is_near && candidate.votes < kGroupVote && is_in_doubt(*known)) return true;
  }
  return false;
}

/// Some positions stand for others where the language has only one of the two.
void adjust_to_language(PositionScores& scores, uint8_t key) {
  const FWX_MODEL& model = fwx_current_model();
  const auto& present = model.usable_positions;
  // Takes the higher of both scores and leaves the other as it is. With position 2 unusable, its
  // 300 lifts a 100 at position 15 to 300.
  const auto raise = [&](int position, int other) { scores[position] = std::max(scores[position], scores[other]); };
  if (present[13]) {
    const bool keeps_i = key == 'i' && model.active['i'] && !fwx_excluded_member('i');
    if (!keeps_i) raise(13, 6);
    raise(13, 1);
  } else {
    raise(6, 13);
  }
  if (!present[2]) raise(15, 2);
  // Replaces instead of raising: position 3 loses its own score even when that is higher.
  if (present[3]) scores[3] = scores[4];
  if (!present[9]) raise(12, 9);
}

PositionScores position_scores(const FWX_NET& net, const std::vector<int>& values, uint8_t key) {
  PositionScores scores{};
  for (std::size_t i = 0; i < values.size(); ++i) {
    // Codes of 16 and above stand for no position and are passed over.
    if (net.codes[i] < kPositions) scores[net.codes[i]] = fwx_activation_score(values[i]);
  }
  adjust_to_language(scores, key);
  return scores;
}

/// 0 for none.
int best_position(const PositionScores& scores) {
  const auto& present = fwx_current_model().usable_positions;
  int best = 0;
  for (int position = 1; position < kPositions; ++position) {
    // Of equal scores the lowest position wins, and unusable positions never compete.
    if (present[position] && (best == 0 || scores[position] > scores[best])) best = position;
  }
  return best != 0 && scores[best] >= kHopeless ? best : 0;
}

// What the network said of one cell, applied to all its candidates. Positions count from 1, and 0
// means that none was found.
struct GroupVerdict {
  uint8_t key;
  int position;
  PositionScores scores;
};

/// Whether the candidate is the one that the network means.
bool judge(FWX_CANDIDATE& candidate, const FWX_CLASS& known, const GroupVerdict& verdict, int best_score) {
  constexpr int kDoubtful = 100;
  constexpr int kClearlyWorse = 250;
  constexpr int kTolerant = 6;
  const int score = verdict.scores[known.position];
  // A verdict score of 600 rules out positions below 350, unless the verdict is position 6.
  const bool is_worse = verdict.position != kTolerant && verdict.scores[verdict.position] - kClearlyWorse > score;
  // Neither ruled out nor chosen: the candidate keeps its score and gets no vote.
  if (score >= kDoubtful && !is_worse && known.position != verdict.position) return false;
  candidate.votes |= kGroupVote;
  if (score < kDoubtful || is_worse) {
    candidate.score = 0;
    return false;
  }
  const bool is_own = known.group == verdict.key;
  // In the verdict's own group the rise starts from the best score, wherever the candidate stood:
  // 600 with a network score of 500 gives 650. In another group it starts from the candidate's own
  // score and is smaller: 600 gives 630.
  candidate.score = is_own ? best_score + best_score * score / 6000 : candidate.score + candidate.score * score / 10000;
  candidate.score = std::min(candidate.score, kMaxFwxScore);
  return is_own;
}

// Adds the character that the network means when no candidate was it, two points above the front
// of the list. The list has to be sorted by then, and an empty place in the group adds nothing.
void add_member(FWX_CELL& cell, const GroupVerdict& verdict) {
  const FWX_GROUP* group = fwx_group(verdict.key);
  const uint8_t member = group != nullptr ? group->members[verdict.position - 1] : 0;
  if (member == 0) return;
  const FWX_CANDIDATE& best = cell.candidates.front();
  const char code = static_cast<char>(member);
  fwx_add_candidate(cell, {.codes = {&code, 1}, .score = std::min(best.score + 2, kMaxFwxScore), .votes = kGroupVote});
}

}  // namespace

void fwx_settle_groups(FWX_CELL& cell) {
  constexpr int kDottedStroke = 12, kStroke = 6;
  if (!needs_group_check(cell)) return;
  const auto in_group = [](const FWX_CANDIDATE& candidate) {
    const FWX_CLASS* known = class_of(candidate);
    return known != nullptr && fwx_current_model().active[known->code] && known->group != 0;
  };
  const auto first = std::ranges::find_if(cell.candidates, in_group);
  if (first == cell.candidates.end()) return;
  const FWX_NET& net = fwx_nets().groups;
  // The first active candidate with a group lends its key, though candidates of other groups are
  // judged as well.
  GroupVerdict verdict{.key = class_of(*first)->group, .position = 0, .scores = {}};
  verdict.scores = position_scores(net, ask(net, cell), verdict.key);
  verdict.position = best_position(verdict.scores);
  if (verdict.position == 0) return;
  // In this group position 12 counts as 6, and its score moves along so that judge compares with
  // the right one.
  if (verdict.key == 'i' && verdict.position == kDottedStroke) {
    verdict.position = kStroke;
    verdict.scores[kStroke] = verdict.scores[kDottedStroke];
  }
  // Copied before the loop, because judge may change this very candidate's score.
  const int best_score = first->score;
  bool is_settled = false;
  for (FWX_CANDIDATE& candidate : cell.candidates) {
    // With |= each candidate in a group is judged, even after one has settled the matter; || would
    // stop there.
    if (in_group(candidate)) is_settled |= judge(candidate, *class_of(candidate), verdict, best_score);
  }
  fwx_sort_candidates(cell);
  if (!is_settled) add_member(cell, verdict);
}

namespace {

// Digits

bool is_unsure_digit(const FWX_CELL& cell) {
  constexpr int kSure = 700;
  constexpr uint16_t kLikeDigit = 0x40;
  if (cell.candidates.empty() || cell.candidates.front().score > kSure) return false;
  const std::string& best = cell.candidates.front().codes;
  if (best.size() != 1 || best[0] < '0' || best[0] > '9') return false;
  return std::none_of(cell.candidates.begin() + 1, cell.candidates.end(), [](const FWX_CANDIDATE& candidate) {
    const FWX_CLASS* known = class_of(candidate);
    return known != nullptr && (known->flags[3] & kLikeDigit) != 0;
  });
}

}  // namespace

// Puts another digit in front when the network is sure of it and clearly prefers it to its second
// choice.
void fwx_settle_digits(FWX_CELL& cell) {
  constexpr int kLeastScore = 300;
  const FWX_NET& net = fwx_nets().digits;
  if (net.empty() || !is_unsure_digit(cell)) return;
  const std::vector<int> values = ask(net, cell);
  if (values.empty()) return;
  const auto winner = std::ranges::max_element(values);
  const int score = *winner < kLeastValue ? 0 : fwx_activation_score(*winner);
  int second_score = 0;
  for (auto value = values.begin(); value != values.end(); ++value) {
    // The winner is left out by place, not by value, so an equal output counts as second and
    // brings the lead to 0.
    if (value != winner) second_score = std::max(second_score, fwx_activation_score(*value));
  }
  const uint16_t code = net.codes[winner - values.begin()];
  const FWX_CANDIDATE& best = cell.candidates.front();
  // Scores of 650 and 400 lead by 250, enough to replace a 3 but not a 7.
  const int least_lead = best.codes == "7" ? 300 : 200;
  const std::string digit(1, static_cast<char>(code));
  // The range is tested first, because the code is an index into the active characters.
  if (code > 255 || !fwx_current_model().active[code] || digit == best.codes) return;
  if (score < kLeastScore || score - second_score < least_lead) return;

  const int new_score = std::min(best.score + 2, kMaxFwxScore);
  // A digit that is already listed is raised in place, so it doesn't appear twice.
  const auto known = std::ranges::find(cell.candidates, digit, &FWX_CANDIDATE::codes);
  if (known == cell.candidates.end()) {
    fwx_add_candidate(cell, {.codes = digit, .score = new_score, .votes = kNetworkVote});
    return;
  }
  known->score = new_score;
  known->votes |= kNetworkVote;
  fwx_sort_candidates(cell);
}

}  // namespace tevk
