#pragma once
#include <cstdint>

namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// Changes with everything that the searches for readings look at, and with the readings that they found.
uint64_t word_fingerprint(const WORD_ARC& word, const POLY_REGN& region);

}  // namespace tevk
