#pragma once
// How well the letters of print hang together: tells which of several ways to find the ink suits a page.
#include <cstdlib>
#include <span>

#include "host/image/image.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {

struct Soundness {
  int letters = 0;             // whole ones
  int joined = 0;              // groups of letters that touch
  int rating = 0;              // the more whole letters, the higher
  double quality = 0;          // of the rating each letter's share: with all their holes they get some 1.3
  bool runs_together = false;  // many letters touch their neighbours
  int stems = 0;               // letters so narrow as an i

  /// No other ink can be much sounder.
  bool is_good() const { return quality > 0.7; }
  /// No language has so many narrow letters: they are what is left of others without their thin strokes.
  bool lacks_thin_strokes() const { return stems > 0.65 * letters; }
  /// By so many percent of the other rating, which may be below 0.
  bool is_above(const Soundness& other, int margin) const {
    return rating > other.rating + std::abs(other.rating) * margin / 100;
  }
};

/// Where most letters touch, only the dots between them can be measured: `usual_letter` is their height in other ink,
/// in pixels, or 0.
Soundness soundness(const CImage& ink, int usual_letter = 0);

int whole_letters(std::span<const InkPart> parts);
/// Whether many letters of so many pixels touch their neighbours.
bool run_together(std::span<const InkPart> parts, int letter);
/// Whether there are more specks than such letters.
bool is_speckled(std::span<const InkPart> parts, int letter);

}  // namespace tevk
