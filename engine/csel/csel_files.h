#pragma once
// The data files of the table classifier: one for each kind of table and language.
#include <cstddef>
#include <span>

namespace tevk {

/// The letters that the kinds have in the file names.
enum class CselFile : char {
  prototypes = 'b',  // read block by block, as they are needed
  candidates = 'p',  // which codes the zones of a glyph allow
  features = 'f',    // how features are normalised; of language 0 only
  selection = 'z',   // which classes are tried
};

/// Opens a file, unless it is open for the language already. False when it is missing or broken.
bool csel_file_open(CselFile kind, int language);
/// A block of an open file; empty when there is no such block.
std::span<const std::byte> csel_file_block(CselFile kind, int index);
void csel_file_close_all();

}  // namespace tevk
