#pragma once
// Zones of text made of the letters that a PDF file tells.

namespace tevk {

class CPage;

/// Replaces the page's zones by those of its letters: lines of one size that stand below each other.
void DecompPdf(CPage& page);

}  // namespace tevk
