/*
 * Turns a text into pairs of counts by splitting it at every sign that isn't a digit and pairing
 * neighbouring numbers; the usual set is parsed once and then handed out as a view.
 */
#include "engine/recog/search/piece_transitions.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr std::size_t kMaxTransitions = 16;
constexpr int kLargestNumber = 255;

bool is_digit(char c) { return c >= '0' && c <= '9'; }

std::vector<int> read_numbers(std::string_view text) {
  std::vector<int> numbers{0};
  for (const char c : text) {
    if (is_digit(c)) {
      // Stopping at 256 keeps long numbers from overflowing and still marks them as too large: 999
      // goes 9, 99, 256.
      numbers.back() = std::min(numbers.back() * 10 + (c - '0'), kLargestNumber + 1);
    } else {
      numbers.push_back(0);
    }
  }
  return numbers;
}

}  // namespace

std::vector<PieceTransition> parse_transition_set(std::string_view text) {
  std::vector<PieceTransition> transitions;
  const std::vector<int> numbers = read_numbers(text);
  // A last number without a partner makes no pair.
  for (std::size_t i = 1; i < numbers.size() && transitions.size() < kMaxTransitions; i += 2) {
    if (std::max(numbers[i - 1], numbers[i]) <= kLargestNumber) transitions.push_back({numbers[i - 1], numbers[i]});
  }
  return transitions;
}

PieceTransitions usual_transitions() {
  static const std::vector<PieceTransition> transitions = parse_transition_set("1>0 1>1 1>2 2>1 3>1");
  return transitions;
}

}  // namespace tevk
