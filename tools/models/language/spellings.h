#pragma once
// The words of a language, for its dictionary.
#include <span>
#include <string>
#include <string_view>

#include "tools/models/language/prose.h"

namespace tevk {

struct SpellingSources {
  std::u16string_view list;  // a word a line
  const Prose& prose;
  std::span<const std::u16string_view> numerals{};  // words in any case
  bool add_from_prose = false;                      // what it has more than once
  bool drop_rare_short = false;                     // short words that it hardly has: misread ones look like them
};
/// One word a line, in the order in which they load fastest.
std::u16string make_spellings(const SpellingSources& sources);

}  // namespace tevk
