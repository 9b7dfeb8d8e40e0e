#pragma once
namespace tevk {

class POLY_REGN;

/// What goes for all new results of a word that is cut or joined.
struct PieceJob {
  POLY_REGN& region;  // that holds the word
  int font_id = 0;    // of the word, in the page's font table; 0 for none
  int stamp = 0;      // kept as the results' chop score, up to 255
};

}  // namespace tevk
