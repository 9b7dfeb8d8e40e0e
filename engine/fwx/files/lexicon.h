#pragma once
// Word lists of the language files, packed as an automaton over code page bytes.
#include <cstdint>
#include <istream>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace tevk {

struct FWX_LEXICON;
struct FwxLexiconDeleter {
  void operator()(FWX_LEXICON* lexicon) const;
};
using FwxLexiconPtr = std::unique_ptr<FWX_LEXICON, FwxLexiconDeleter>;

/// Null when the lexicon doesn't hold together.
FwxLexiconPtr fwx_lexicon_read(std::istream& file);

/// A place in a lexicon, after some bytes of a word.
struct FWX_LEXICON_CURSOR {
  const FWX_LEXICON* lexicon = nullptr;  // null: it has no words
  uint32_t position = 0;
};
FWX_LEXICON_CURSOR fwx_lexicon_start(const FWX_LEXICON& lexicon);
/// False, and the cursor stays, when no word goes on with the byte.
bool fwx_lexicon_step(FWX_LEXICON_CURSOR& cursor, uint8_t byte);
/// The kinds of words that end here, a bit each; 0 when none does.
uint32_t fwx_lexicon_final_tags(const FWX_LEXICON_CURSOR& cursor);
inline bool fwx_lexicon_final(const FWX_LEXICON_CURSOR& cursor) { return fwx_lexicon_final_tags(cursor) != 0; }
/// The words that are made of these letters.
std::vector<std::string> fwx_lexicon_words(const FWX_LEXICON& lexicon, std::string_view letters);

}  // namespace tevk
