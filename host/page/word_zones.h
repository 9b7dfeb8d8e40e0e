#pragma once
#include <span>
#include <vector>

namespace tevk {

class CPage;
struct DrawnWord;

/// Finds the zone of each word, -1 for one without an area. Zones change where the words show that they were found
/// wrong on the picture of the page, and words in none get zones of their own.
std::vector<int> place_words(CPage& page, std::span<const DrawnWord> words);

}  // namespace tevk
