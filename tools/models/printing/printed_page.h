#pragma once
// Pages of running text as a scanner sees them, and where each letter stands on them.
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/model/groups/glyph_sample.h"
#include "host/base/geometry.h"
#include "host/image/image.h"
#include "tools/models/numbers/random.h"

namespace tevk {

/// How a page comes out. Lengths in pixels; ink from 0 to 1.
struct PagePrinting {
  std::string font;
  int height = 3300;  // of the page
  int em = 50;
  double tightness = 0;  // how much closer letters stand than designed
  bool kerned = false;   // by the font's table of pairs
  double space = 1;      // between words, against the designed one; justified lines stretch it
  double blur = 0.6;     // standard deviation
  double noise = 0.05;   // three times this much at most
  double ink_level = 0.35;
  bool curly_quotes = false;
  bool ligatures = false;
};

struct PlacedLetter {
  std::u16string text;    // two letters for a ligature
  I2BOX box;              // of its ink
  int word = 0;           // counted on the page
  GlyphLines lines = {};  // rows of the page
};

struct PrintedPage {
  CImage image;
  std::vector<PlacedLetter> letters;  // in reading order
};

/// These are set small and high, and their text is the plain figure.
constexpr std::u16string_view kRaisedFigures = u"⁰¹²³⁴⁵⁶⁷⁸⁹";

/// Sets paragraphs in one column until the page is full. Characters that the font hasn't got are left out. The image is
/// grey, with ink of 255. Throws std::runtime_error when the font can't be used.
PrintedPage set_page(std::span<const std::u16string> paragraphs, const PagePrinting& printing);

/// The same as a scanner sees it in black and white.
PrintedPage print_page(std::span<const std::u16string> paragraphs, const PagePrinting& printing, Random& random);

}  // namespace tevk
