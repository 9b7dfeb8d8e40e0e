/*
 * Corrects the ranking that templates gave a cell with the word of a small network.
 * fwx_net_verify_doubts decides from the scores alone whether a network is needed; if so,
 * fwx_net_verify picks one by the leading class and the cell's height, runs it on the cell's
 * features and reads off its two best outputs. Both can end in rerank, which changes scores and
 * adds matches in place and returns the new score. An empty optional means that no score came of
 * it.
 */
#include "engine/fwx/networks/network_check.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "engine/fwx/candidate_list.h"
#include "engine/fwx/files/model_sections.h"
#include "engine/fwx/networks/network_eval.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr int kLowCell = 12;        // rows
constexpr int kNoLetter = 2;        // what networks answer for anything else
constexpr int kLeastValue = -1000;  // of an answer
constexpr int kHopeless = 200;      // readings below it stay as they are
constexpr int kRivalFloor = 300;

constexpr int kLeastHope = 400;  // below it, networks rarely see a letter

/// A class with such a score, and all others so far behind, is confirmed 99 times of 100.
struct ClearCase {
  int score;
  int lead;
};
constexpr ClearCase kClearCases[] = {{700, 200}, {800, 100}};

/// Classes that look alike but for size or serifs.
bool are_twins(int a, int b) {
  constexpr std::string_view kTwins[] = {"oO", "pP", "uU", "1I|"};
  const auto has = [](std::string_view twins, int code) {
    // Codes from 128 on are turned away before the cast to char, which could make another
    // character of them.
    return code < 128 && twins.find(static_cast<char>(code)) != std::string_view::npos;
  };
  return std::ranges::any_of(kTwins, [&](std::string_view twins) { return has(twins, a) && has(twins, b); });
}
bool are_equivalent(int a, int b) { return a == b || are_twins(a, b); }

struct Answer {
  int character_class = 0;
  int score = 0;
};

const FWX_NET* network_for(int character_class, int rows) {
  const FWX_NETS& nets = fwx_nets();
  const FWX_NET* net = nullptr;
  // Cells of 11 rows or fewer share one network whatever their class. From 12 rows on the class's
  // group decides, and group 0 stands for none.
  if (rows < kLowCell) {
    net = &nets.small_cells;
  } else if (const int group = nets.group_of_code[character_class]; group > 0) {
    net = &nets.verification[group];
  }
  return net != nullptr && !net->empty() ? net : nullptr;
}

/// The outputs with the greatest values among classes that the language has, -1 for none; of equal ones the first.
struct BestOutputs {
  int first = -1;
  int second = -1;
};
BestOutputs best_outputs(const FWX_NET& net, const std::vector<int>& values) {
  const std::array<bool, kFwxCodes>& usable = fwx_current_model().usable;
  BestOutputs best;
  int first_value = 0, second_value = 0;
  for (int i = 0; i < static_cast<int>(values.size()); ++i) {
    const int value = values[i];
    // Until there is a second output, second_value means nothing, as real values may be below 0.
    // With 5, 9, 7 the 9 pushes the 5 down to second place, and then the 7 replaces it.
    if (best.second >= 0 && value <= second_value) continue;
    if (!usable[net.codes[i]]) continue;
    if (best.first < 0 || value > first_value) {
      best.second = std::exchange(best.first, i);
      second_value = std::exchange(first_value, value);
    } else {
      best.second = i;
      second_value = value;
    }
  }
  return best;
}

/// A match of the answer's class, or of one that looks the same, gets at least its score, and the answer the match's.
/// Whether the match is of that very class.
bool agree(FWX_MATCH& match, Answer& answer) {
  match.score = answer.score = std::max(match.score, answer.score);
  return match.character_class == answer.character_class;
}

/// Puts the network's two best answers among the matches.
int rerank(FWX_MATCHES& found, Answer best, Answer second) {
  std::vector<FWX_MATCH>& matches = found.matches;
  const int first_class = matches.front().character_class;
  const int first_score = matches.front().score;
  const bool twin = are_twins(first_class, best.character_class) &&
                    (first_class != best.character_class || first_class == '1' || first_class == 'I');
  bool has_second = true;
  if (first_score < 250 && !twin) {
    // A weak match caps the answer unless the two are twins: with 240 from templates, a 900 from
    // the network counts as 240.
    best.score = std::min(first_score, best.score);
    has_second = false;
  }
  // Twins meet halfway instead: 240 and 900 give 570.
  if (first_score < 300 && twin) best.score = (best.score + first_score) / 2;
  if (best.score < kHopeless) return first_score;

  found.by_network = true;
  bool best_found = false, second_found = false;
  for (FWX_MATCH& match : matches) {
    if (are_equivalent(match.character_class, best.character_class)) {
      // A mere twin shares the score but leaves best_found false, so the answer's own class is
      // still added below.
      best_found |= agree(match, best);
    } else if (has_second && are_equivalent(match.character_class, second.character_class)) {
      second_found |= agree(match, second);
    } else {
      // Matches that the network contradicts end below its best: beside a best of 800, one of 900
      // falls to min(720, 675) = 675.
      match.score = std::min(best.score * 9 / 10, match.score * 3 / 4);
    }
  }
  const auto add = [&](const Answer& answer) {
    matches.insert(matches.begin(),
                   {.character_class = static_cast<uint16_t>(answer.character_class), .score = answer.score});
  };
  // Answers of 700 and 450 are rivals, 700 and 350 aren't.
  const bool rivals = best.score - second.score < 300 && second.score > kHopeless;
  if (has_second && !second_found && (first_class == second.character_class || rivals)) {
    // add inserts at the front, so the second answer has to go in before the best one.
    add(second);
    found.floor = kRivalFloor;
  }
  if (!best_found) add(best);
  return best.score;
}

bool leave_no_doubt(const std::vector<FWX_MATCH>& matches) {
  const FWX_MATCH& first = matches.front();
  int rival = 0;
  for (const FWX_MATCH& match : matches) {
    // A twin is no rival: O with 720 and o with 710 beside a C with 510 leads by 210, which meets
    // the first clear case.
    if (match.score > rival && !are_equivalent(match.character_class, first.character_class)) rival = match.score;
  }
  return std::ranges::any_of(kClearCases, [&](const ClearCase& clear) {
    return first.score >= clear.score && first.score - rival >= clear.lead;
  });
}

}  // namespace

std::optional<int> fwx_net_verify_doubts(FWX_MATCHES& found, const FWX_CELL& cell) {
  if (found.best_score() < kLeastHope) return {};
  if (!leave_no_doubt(found.matches)) return fwx_net_verify(found, cell);
  const int character_class = found.matches.front().character_class;
  // Without a network for the class even a clear case isn't confirmed, just as fwx_net_verify
  // would answer none.
  if (network_for(character_class, cell.ink.height()) == nullptr) return {};
  // The empty second answer has score 0, too low to be a rival.
  return rerank(found, {character_class, kMaxFwxScore}, {});
}

std::optional<int> fwx_net_verify(FWX_MATCHES& found, const FWX_CELL& cell) {
  if (found.matches.empty()) return {};
  const FWX_NET* net = network_for(found.matches.front().character_class, cell.ink.height());
  if (net == nullptr) return {};
  const auto features = fwx_features(cell.ink);
  if (!features) return {};
  const std::vector<int> values = fwx_net_forward(*features, *net);
  const auto [best, second] = best_outputs(*net, values);
  // No values come back when the network doesn't fit the features; best is then -1.
  if (best < 0 || values[best] <= kLeastValue) return {};
  if (net->codes[best] == kNoLetter) {
    found.no_letter = true;
    return {};
  }
  // Stands after the test for no letter, so that a hopeless reading can still be marked as none.
  if (found.best_score() < kHopeless) return found.best_score();
  if (second < 0) return {};
  const auto answer = [&](int output) { return Answer{net->codes[output], fwx_activation_score(values[output])}; };
  return rerank(found, answer(best), answer(second));
}

}  // namespace tevk
