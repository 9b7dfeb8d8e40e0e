#pragma once
// Characters of fixed pitch follow one another at even distances. Their middles show that also where their sides don't:
// in photographs, in worn print, and where narrow letters have broad serifs or none.
#include <vector>

namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// Marks the regions whose characters keep a rhythm as surely of fixed pitch, and parts them into cells of that width.
/// Few characters may keep a rhythm by chance: they only follow one that the page has elsewhere.
void follow_rhythms(const std::vector<POLY_REGN*>& regions);

/// The pitch of a line in a region of fixed pitch, which may have one of its own, as large print on receipts does; 0
/// where it is surely of other print.
int pitch_of_line(const TEXT_LINE& line, const POLY_REGN& region);

}  // namespace tevk
