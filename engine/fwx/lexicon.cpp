/*
 * Provides a lexicon without words: reading one yields null and leaves the stream alone, and a
 * cursor can neither step nor be final.
 */
#include "engine/fwx/lexicon.h"

namespace tevk {

struct FWX_LEXICON {};

void FwxLexiconDeleter::operator()(FWX_LEXICON* lexicon) const { delete lexicon; }
FwxLexiconPtr fwx_lexicon_read(std::istream&) { return nullptr; }
FWX_LEXICON_CURSOR fwx_lexicon_start(const FWX_LEXICON& lexicon) { return {&lexicon}; }
bool fwx_lexicon_step(FWX_LEXICON_CURSOR&, uint8_t) { return false; }
bool fwx_lexicon_final(const FWX_LEXICON_CURSOR&) { return false; }

}  // namespace tevk
