#pragma once
// The cell classifier's data files. A shape file has the characters of a family of languages with their templates and
// networks, a language file the characters of one language.
//
// Both begin with five words: 0, 124 or 125, 86 or 83, 0, Windows' number of the code page; a language file goes on
// with the language's number. Sections follow, each after a word with its letter. A word has 4 bytes, the lowest last.
#include <istream>
#include <ostream>

#include "engine/fwx/files/character_section.h"
#include "engine/fwx/files/lexicon.h"

namespace tevk {

// 0, or below 0 for a file that doesn't hold together, or comes at the wrong time
int fwx_load_shapes(std::istream& file);
/// Answers the language's number. The shape file goes first.
int fwx_load_language(std::istream& file);
int fwx_unload_shapes();
/// A word list of the files by its number; null when there is none.
const FWX_LEXICON* fwx_lexicon(int number);

struct FWX_SHAPE_FILE {
  int code_page = 0;
  FWX_CHARACTERS characters{};
  FWX_TEMPLATE_GROUPS templates{};
  FWX_NETS nets{};
};
void fwx_write_shapes(std::ostream& file, const FWX_SHAPE_FILE& shapes);

struct FWX_LANGUAGE_FILE {
  int code_page = 0;
  int number = 0;
  FWX_CHARACTERS characters{};
};
void fwx_write_language(std::ostream& file, const FWX_LANGUAGE_FILE& language);

}  // namespace tevk
