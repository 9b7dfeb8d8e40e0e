/*
 * Rechecks a cell whose best reading is one of three similar Cyrillic letters. The bitmap is set
 * upright, reduced to 9 x 9 densities and given to a built-in network; its outputs are then
 * averaged into the candidates' scores, and a winning letter that isn't listed is added. Outputs,
 * enumerators and kSmallLetters share one order, which has to stay the same in all three.
 */
#include "engine/fwx/networks/cyrillic_letters.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fwx/candidate_list.h"
#include "engine/fwx/networks/cyrillic_weights.h"
#include "engine/fwx/networks/network_eval.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr int kCyrillicPage = 1251;
constexpr uint8_t kSmallBit = 0x20;  // of small letters in that page
// The small letters и, н and п, in the order of the first three enumerators: letter_of turns an
// index straight into one.
constexpr std::array<uint8_t, 3> kSmallLetters{0xE8, 0xED, 0xEF};
constexpr int kCapitalCost = 15;

CyrillicLetter letter_of(uint8_t code) {
  // Setting the bit makes capitals match too: 0xC8 becomes 0xE8.
  const auto known = std::ranges::find(kSmallLetters, code | kSmallBit);
  return known == kSmallLetters.end() ? kOtherLetter : static_cast<CyrillicLetter>(known - kSmallLetters.begin());
}

int score_of(int activation) {
  // Both slopes meet at 250 for an activation of 0: 100 gives 400, -100 gives 200, and -500 or
  // less gives 0.
  return std::min(activation >= 0 ? 250 + activation * 3 / 2 : std::max((activation + 500) / 2, 0), kMaxFwxScore);
}

/// Moves the rows of a letter that leans to the right, when both sides lean alike.
FWX_BITMAP straightened(const FWX_BITMAP& bitmap) {
  const int rows = bitmap.height / 4, width = bitmap.width;
  if (rows < 1) return bitmap;
  struct Margins {
    int left = 0, right = 0;
  };
  const auto margins = [&](int first) {
    Margins sum;
    for (int y = first; y < first + rows; ++y) {
      const uint8_t* row = bitmap.row(y);
      // Looks no farther than the middle, so a white row counts as half the width.
      sum.left += static_cast<int>(std::find(row, row + width / 2, 1) - row);
      for (int x = width; x > width / 2 && row[x - 1] == 0; --x) ++sum.right;
    }
    return sum;
  };
  const Margins top = margins(0), bottom = margins(bitmap.height - rows);
  // The middles of the top and bottom quarters lie three quarters of the height apart, so 4/3
  // extends the mean difference to the full height. With 5 rows each, left sums of 30 and 15 make
  // a lean of 4.
  const int left = (top.left - bottom.left) * 4 / (3 * rows), right = (bottom.right - top.right) * 4 / (3 * rows);
  if (left < 3 || right < 3 || std::abs(left - right) > std::max((width + 4) / 8, 1)) return bitmap;
  FWX_BITMAP upright(width, bitmap.height);
  for (int y = 0; y < bitmap.height; ++y) {
    // The shift shrinks by one every few rows: a lean of 4 over 20 rows moves rows 0 to 4 by 4 and
    // rows 15 to 19 by 1.
    const int shift = std::clamp(left - y / std::max(bitmap.height / left, 1), 0, width);
    std::copy(bitmap.row(y) + shift, bitmap.row(y) + width, upright.row(y));
  }
  return upright;
}

// Both array sizes are deduced, so weights and bias with different numbers of outputs don't
// compile.
template <std::size_t Outputs, std::size_t Inputs>
FWX_LAYER layer_of(const int8_t (&weights)[Outputs][Inputs], const int8_t (&bias)[Outputs], int scale) {
  FWX_LAYER layer{.inputs = Inputs, .outputs = Outputs, .bias = {bias, bias + Outputs}, .scale = scale};
  for (const auto& of_output : weights) layer.weights.insert(layer.weights.end(), of_output, of_output + Inputs);
  return layer;
}

}  // namespace

GridDensities fwx_grid_densities(const FWX_BITMAP& bitmap) {
  GridDensities ink{}, pixels{};
  // The factor is rounded down, so the last pixel stays below part 9: of 20 pixels, number 19
  // falls in part 8.
  const auto part = [](int at, int size) { return at * (kGridSide * 16384 / size) / 16384; };
  for (int y = 0; y < bitmap.height; ++y) {
    for (int x = 0; x < bitmap.width; ++x) {
      const int i = part(x, bitmap.width) + kGridSide * part(y, bitmap.height);
      ink[i] += bitmap.row(y)[x];
      ++pixels[i];
    }
  }
  for (std::size_t i = 0; i < ink.size(); ++i)
    ink[i] = static_cast<int16_t>(ink[i] * 512 / std::max<int>(pixels[i], 1));
  const int most = std::max<int>(std::ranges::max(ink), 1);
  for (int16_t& density : ink) density = static_cast<int16_t>(density * 512 / most);
  return ink;
}

const FWX_NET& fwx_net_default() {
  static const FWX_NET net = [] {
    FWX_NET made;
    made.layers = {layer_of(kCyrillicHidden, kCyrillicHiddenBias, kCyrillicHiddenScale),
                   layer_of(kCyrillicOutput, kCyrillicOutputBias, kCyrillicOutputScale)};
    fwx_net_prepare(made);
    return made;
  }();
  return net;
}

int fwx_check_cyrillic_letters(FWX_CELL& cell, int best_score) {
  if (fwx_code_page() != kCyrillicPage || cell.candidates.empty()) return best_score;
  const auto best = fwx_single_code(cell.candidates.front());
  if (!best || letter_of(*best) == kOtherLetter) return best_score;
  const std::vector<int> values =
      fwx_net_forward(fwx_grid_densities(straightened(cell.ink.bitmap())), fwx_net_default());
  const auto winner = static_cast<CyrillicLetter>(std::ranges::max_element(values) - values.begin());
  // Nothing changes when the network agrees with the best candidate, or prefers an output that
  // stands for neither these letters nor the rest.
  if (winner == kLatinU || winner == kLatinN || winner == letter_of(*best)) return best_score;

  // The rest has no code to add, and its index would lie beyond kSmallLetters.
  bool is_listed = winner == kOtherLetter;
  for (FWX_CANDIDATE& candidate : cell.candidates) {
    const auto code = fwx_single_code(candidate);
    if (!code) continue;
    const CyrillicLetter letter = letter_of(*code);
    // The mean of both opinions: a network score of 400 and a candidate's 600 make 500.
    candidate.score = (score_of(values[letter]) + candidate.score) / 2;
    // The network can't tell capitals from small letters, so a small deduction puts the small one
    // first where both were equal.
    if ((*code & kSmallBit) == 0) candidate.score = std::max(candidate.score - kCapitalCost, 0);
    candidate.votes |= kNetworkVote;
    is_listed |= letter == winner;
  }
  fwx_sort_candidates(cell);
  if (!is_listed) {
    const int score = score_of(values[winner]);
    const char small = static_cast<char>(kSmallLetters[winner]), capital = static_cast<char>(small & ~kSmallBit);
    constexpr uint16_t kVotes = kTemplateVote | kNetworkVote;
    fwx_add_candidate(cell, {.codes = {small}, .score = score, .votes = kVotes});
    fwx_add_candidate(cell, {.codes = {capital}, .score = std::max(score - kCapitalCost, 0), .votes = kVotes});
  }
  return cell.candidates.front().score;
}

}  // namespace tevk
