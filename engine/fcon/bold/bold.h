#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Lengths in pixels of the page that have the given number of pixels at 300 dots per inch.
struct BOLD_LENGTHS {
  int r;  // dots per inch
  int px1 = r / 300;
  int px2 = r / 150;
  int px3 = r / 100;
  int px4 = r / 75;
  int px5 = r / 60;
  int px6 = r / 50;
  int px9 = r / 33;
  int px10 = r / 30;
  int px15 = r / 20;
  int px20 = r / 15;
  int px26 = 2 * r / 23;
  int px27 = r / 11;
  int px30 = r / 10;
  int px37 = r / 8;
  int px40 = 2 * r / 15;
  int px50 = r / 6;
  int px60 = r / 5;
  int px80 = 4 * r / 15;
};

/// Decides for a batch which letters are bold, which are italic, and which lines have serifs.
class CBold {
 public:
  explicit CBold(FCON_STATE& state);
  void classify();

  // Letters by how dark others of the same character are
  void classifyByDensity();
  /// By samples of known fonts.
  void testLetterByKnowledgeBase(FCON_LETTER& letter);

  // Letters by the white between their strokes. `shift` says how dark the page is, -20 to 20.
  int pageBaseDensity() const;
  void measureLineWidths();
  void markDefinitelyRegular(int shift);
  void markDefinitelyBold(int shift);
  void showBoldMarks() const;

  // Words by their letters, then by the words around them
  void voteWords();
  void boldZonesByMarks();
  void refineZoneWords(int base_density);
  void refineZoneItalic();
  void refineLineMinorities(double factor);

  /// Words by the stems of their letters.
  void classifyItalic();
  void showItalicEvidence() const;

 private:
  FCON_STATE& state_;
  BOLD_LENGTHS px_;

  int regular_marks_ = 0;
  int bold_marks_ = 0;

  // Pairs of a character and a font group, by what their densities told
  int pairs_ = 0;
  int pairs_without_cut_ = 0;
  int pairs_raised_ = 0;   // the limit, so that none is bold
  int pairs_lowered_ = 0;  // so that all are
};

}  // namespace tevk
