#pragma once
namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// Cuts the doubtful characters of a word, and joins those that may be parts of one.
void repair_weak_cells(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
