#pragma once
namespace tevk {

class POLY_REGN;

/// Marks a word of the region's chosen path as junk, or not. `noise` is the largest of the page's regions.
void rate_word_entry_junk(POLY_REGN& region, int position, float noise);

}  // namespace tevk
