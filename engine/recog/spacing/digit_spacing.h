#pragma once
namespace tevk {

class POLY_REGN;

/// The width that the figures from an entry of a chosen word on are set to; 0 when they aren't.
float digit_pitch_for_word(const POLY_REGN& region, int word, int entry);

}  // namespace tevk
