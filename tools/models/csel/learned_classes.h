#pragma once
// Which characters the table classifier learns as one: those that differ only in their size, their place on the line
// or their accent. These are told later.
#include <cstdint>
#include <vector>

namespace tevk {

/// The engine codes of a shape that a language has. The first one stands for the class.
using LearnedClass = std::vector<uint16_t>;

/// Those of frequent characters come first: of equal candidates the first one wins.
std::vector<LearnedClass> learned_classes(int language);

/// What fonts have for an engine code; 0 when that isn't a single letter.
char32_t printed_character(uint16_t engine_code);

}  // namespace tevk
