#pragma once
// Letters as a scanner sees them on a printed page.
#include <memory>
#include <optional>
#include <string>

#include "engine/model/groups/glyph_sample.h"
#include "tools/models/numbers/random.h"

namespace tevk {

/// How one letter comes out. Lengths in 1/64 pixel, ratios in 1/256, ink up to 255.
struct Printing {
  int em = 0;
  int x_shift = 0;  // against the grid of pixels
  int y_shift = 0;
  int width = 256;
  int slant = 0;   // to the right
  int spread = 0;  // of the ink: what strokes gain in width
  int blur = 0;    // standard deviation, up to a pixel
  int noise = 0;   // standard deviation, wherever there is ink
  int threshold = 128;
  int copies = 0;         // that were made on the way, each with the same blur, noise and threshold
  int smallest_part = 0;  // black parts of fewer pixels are dropped
};

/// Its black pixels, without a margin.
struct PrintedLetter {
  CImage image;
  GlyphLines lines;

  GlyphSample sample() { return glyph_sample_mask(PIXELS(&image), lines); }
};

/// Whether enough is left of a letter's width or height, in pixels. Light print loses its thin strokes: what is left
/// may be a mere speck, which would teach nonsense.
constexpr bool is_mostly_there(int size, double printed) { return size + 1 >= 0.75 * printed; }

class PrintFont {
 public:
  /// Throws std::runtime_error when the file can't be used.
  explicit PrintFont(const std::string& file);
  ~PrintFont();

  /// None when the font hasn't got the character, or none of it is left.
  std::optional<PrintedLetter> print(char32_t character, const Printing& printing, Random& random);

 private:
  struct Face;
  std::unique_ptr<Face> face_;
};

}  // namespace tevk
