#pragma once
// What coarse scans of forms have, beside their letters.
#include "tools/models/numbers/random.h"
#include "tools/models/printing/printed_page.h"

namespace tevk {

/// Draws rules below words, which may touch them, above them, and between them.
void add_rules(PrintedPage& page, Random& random);

/// Strikes some letters more weakly than others, as typewriters do.
void weaken_letters(PrintedPage& page, Random& random);

/// What fax machines and old copiers make of a page of grey ink: black and white, with ragged edges and broken strokes.
CImage copy_in_black_and_white(const CImage& page, Random& random);

}  // namespace tevk
