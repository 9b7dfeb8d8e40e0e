#pragma once
#include <span>
#include <string_view>
#include <vector>

namespace tevk {

/// So many pieces may be read as so many characters, whatever the classifiers say of them.
struct PieceTransition {
  int pieces = 0;
  int characters = 0;
};

using PieceTransitions = std::span<const PieceTransition>;

/// From a text such as "2>1 3>1": any sign ends a number. Pairs after the sixteenth, and numbers above 255, are left
/// out.
std::vector<PieceTransition> parse_transition_set(std::string_view text);

/// A piece may be nothing or two characters, and two or three pieces may be one.
PieceTransitions usual_transitions();

}  // namespace tevk
