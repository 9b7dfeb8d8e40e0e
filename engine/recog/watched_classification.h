#pragma once
// Classification for developers who look at a single character.
namespace tevk {

class CHAR_RESULT;
class POLY_REGN;

/// Lets every classifier show how it reads the result, and score what the others propose.
void classify_result_watched(CHAR_RESULT& result, int font_id, POLY_REGN& region);
/// Reads the result anew while nothing is shown.
void reclassify_result_unwatched(CHAR_RESULT& result, POLY_REGN& region);

}  // namespace tevk
