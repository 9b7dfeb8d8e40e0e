#pragma once
#include <cstdint>

namespace tevk {

class CHAR_RESULT;
class POLY_REGN;
class WORD_ARC;

/// Changes with everything that the scores of a word's results follow from, apart from the single result.
uint64_t scoring_fingerprint(const WORD_ARC& word, const POLY_REGN& region);
/// Changes with the choices of a result, its scores, and what stands beside it. `scoring` is that of its word.
uint64_t result_fingerprint(const CHAR_RESULT& result, const POLY_REGN& region, uint64_t scoring);

}  // namespace tevk
