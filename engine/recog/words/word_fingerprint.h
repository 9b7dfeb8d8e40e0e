#pragma once
#include <cstdint>

namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// Changes with everything that the searches for readings look at. They leave it as it is, unless they guess.
uint64_t cells_fingerprint(const WORD_ARC& word, const POLY_REGN& region);
/// Changes with the readings that the searches found, whatever their order: rating changes that.
uint64_t readings_fingerprint(const WORD_ARC& word);

}  // namespace tevk
