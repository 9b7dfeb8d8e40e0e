#pragma once
#include "engine/blocking/sizes/text_size.h"

namespace tevk {

struct BK_LINE;

constexpr int kLongLine = 20;          // members, that tell their own size
constexpr std::size_t kManyLines = 3;  // that tell the size of their region

struct WordSizeSource {
  const TextSizeChain& chain;  // of the line, its region and the page
  const DLIST<TEXT_LINE>& lines;
  const ISLIST<POLY_REGN>& regions;
  int min_height;  // of what counts as text
};
/// Gives each word of the line, whose members know their words, the size that its letters fit best.
void choose_word_sizes(BK_LINE& line, const WordSizeSource& source);

}  // namespace tevk
