#pragma once
#include <span>
#include <vector>

namespace tevk {

class CHAR_GROUP;

/// Letters of one line, from left to right.
using LetterRow = std::vector<CHAR_GROUP*>;

/// Rows of three letters and more that are as high as each other and stand level, with gaps up to `widest_gap` letter
/// heights. In spaced headings nothing else tells that letters are text, or that they belong together. Letters of other
/// heights may stand between them.
std::vector<LetterRow> find_spaced_rows(std::span<CHAR_GROUP* const> groups, double widest_gap);

}  // namespace tevk
