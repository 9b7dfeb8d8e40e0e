#pragma once
// Letters of one character and font differ in their ink only by chance, unless some of them are bold.
#include <cstdlib>
#include <optional>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/bold/density_cut.h"

namespace tevk {

/// Of a letter, or the difference of two.
struct InkSize {
  int width = 0;
  int height = 0;

  InkSize difference(const InkSize& other) const {
    return {std::abs(width - other.width), std::abs(height - other.height)};
  }
  bool is_within(int greatest_width, int greatest_height, int greatest_sum) const {
    return width <= greatest_width && height <= greatest_height && width + height <= greatest_sum;
  }
};

/// How many black pixels a character's letters have to a row, and where bold ones begin.
struct InkOfRows {
  InkOfRows(const HISTOGRAM& letters, const BOLD_LENGTHS& px);

  int first_peak;
  int last_peak;
  std::optional<int> limit;  // letters with more are bold
  InkSize tolerance;         // if they have about the usual size
};

/// `mixed` where dark letters and light ones lie apart.
enum class FontWeight { mixed, regular, bold };

/// One character in one font.
struct CharacterInk {
  InkSize difference(const FCON_LETTER& letter) const { return usual.difference({letter.width, letter.height}); }
  /// What the ink of a letter's rows tells; none when it tells nothing.
  std::optional<bool> is_bold_by_rows(const FCON_LETTER& letter, const BOLD_LENGTHS& px) const;
  /// Letters with a higher density are bold.
  int density_limit() const;

  const LetterRing* ring;
  const FONT_GROUP* font;
  InkSize usual;  // the most frequent
  // Of letters of about that size
  InkOfRows rows;
  DENSITY_CUT cut;
  int samples;
  FontWeight weight = FontWeight::regular;  // with two samples and more
};

/// Letters that touch others get their density without these.
CharacterInk measure_character_ink(std::span<FCON_LETTER> letters, const LetterRing& ring, const FONT_GROUP& font,
                                   const CImage& image, const BOLD_LENGTHS& px);

}  // namespace tevk
