#pragma once
// Reads and cuts characters where a reference says that they are.
namespace tevk {

class POLY_REGN;

/// Enters a classifier and a chopper that know the letters of the page's box file.
void plug_in_known_letters();

/// Cuts the region's text as the reference has it where that reads better.
void known_letter_refine(POLY_REGN& region);

}  // namespace tevk
