/*
 * Sets text into justified lines on a grey page and can then turn that page into a noisy
 * black-and-white one. The typesetter measures words by the same advances that it later prints
 * them with, collects them into a line, and draws the line once the next word doesn't fit. Each
 * character that leaves ink adds its box, its text and the lines of its row to the page's letters.
 * The scan replaces the image alone and keeps its size, so the boxes still fit.
 */
#include "tools/models/printing/printed_page.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <stdexcept>

#include "host/image/gauss.h"
#include "tools/models/printing/font_outlines.h"

namespace tevk {
namespace {

// Letter size at 300 dots per inch
constexpr int kWidth = 2550, kMargin = 280;
constexpr double kLeading = 1.25;
constexpr int kBlack = 255;
// Raised figures: their size and how far they rise, in ems of the text beside them
constexpr double kRaisedSize = 0.6, kRise = 0.35;

/// The figure that is printed for a raised one, else the character itself.
char16_t lowered(char16_t character) {
  // The place in the list is the figure's value, so `kRaisedFigures` has to stay in order from 0
  // to 9: ⁴ is found at 4 and becomes 4.
  const std::size_t figure = kRaisedFigures.find(character);
  return figure == kRaisedFigures.npos ? character : static_cast<char16_t>(u'0' + figure);
}

/// A font at one size.
class PageFont : FontFile {
 public:
  PageFont(const std::string& file, int em) : FontFile(file) {
    if (FT_Set_Pixel_Sizes(face(), 0, em)) throw std::runtime_error("the font " + file + " has other sizes only");
  }

  bool has(char16_t character) const { return FT_Get_Char_Index(face(), character) != 0; }
  /// The lines of text on a baseline.
  GlyphLines lines(int baseline) {
    // Half a pixel is added before the division, to round. Without the letter the rise is 0, and
    // the line falls on the baseline.
    const auto rise = [&](char16_t character) {
      return load(character) ? static_cast<int>(face()->glyph->metrics.horiBearingY + kPixelUnits / 2) / kPixelUnits
                             : 0;
    };
    const auto depth = [&] {
      // Taken before `load`, yet it reads what that leaves: FreeType loads each glyph into the
      // same slot of the face.
      const auto& metrics = face()->glyph->metrics;
      return load(u'p') ? static_cast<int>(metrics.height - metrics.horiBearingY + kPixelUnits / 2) / kPixelUnits : 0;
    };
    return {.baseline = static_cast<int16_t>(baseline),
            .mean = static_cast<int16_t>(baseline - rise(u'x')),
            .ascender = static_cast<int16_t>(baseline - rise(u'H')),
            .descender = static_cast<int16_t>(baseline + depth())};
  }
  double width(char16_t character) {
    return load(character) ? static_cast<double>(face()->glyph->linearHoriAdvance) / 65536 : 0;
  }
  /// How much further apart than others two characters stand.
  double kerning(char16_t left, char16_t right) const {
    FT_Vector shift{};
    FT_Get_Kerning(face(), FT_Get_Char_Index(face(), left), FT_Get_Char_Index(face(), right), FT_KERNING_UNFITTED,
                   &shift);
    return static_cast<double>(shift.x) / kPixelUnits;
  }

  /// Adds a character's ink to a grey page. The box is empty when it has none, or lies outside the page.
  I2BOX print(char16_t character, double x, int baseline, CImage& page) {
    if (!load(character)) return {};
    const int column = static_cast<int>(std::floor(x));
    // Whole columns go into the box, the rest into the outline: at x = 100.25 it moves by a
    // quarter of a pixel and is placed from column 100.
    FT_Outline_Translate(&outline(), std::lround((x - column) * kPixelUnits), 0);
    const OutlineInk ink = draw(0, kWidth);
    const int left = column + ink.left, bottom = baseline - ink.bottom;
    const I2BOX box(left, bottom - ink.height, left + ink.width, bottom);
    // A character that would cross the edge is left out whole, which keeps the loop below within
    // the page.
    if (ink.levels.empty() || !I2BOX(0, 0, page.x_size(), page.y_size()).contains(box)) return {};
    const uint8_t* level = ink.levels.data();
    for (int y = box.top; y < box.bottom; ++y) {
      // Ink of neighbours that overlap adds up to black at most: 200 + 100 gives 255, where the
      // cast alone would wrap to 44.
      for (int i = box.left; i < box.right; ++i, ++level)
        page.row(y)[i] = static_cast<uint8_t>(std::min(kBlack, page.row(y)[i] + *level));
    }
    return box;
  }

 private:
  // Leaves the glyph in the face's slot, where the methods above read it before the next call
  // overwrites it. Index 0 means that the font lacks the character. Without hinting, shapes don't
  // depend on the grid of pixels.
  bool load(char16_t character) {
    const FT_UInt glyph = FT_Get_Char_Index(face(), character);
    return glyph && !FT_Load_Glyph(face(), glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
  }
};

void replace_all(std::u16string& text, std::u16string_view from, std::u16string_view to) {
  // The search goes on behind what was put in, so `to` may contain `from`. An empty `from` would
  // never end.
  for (std::size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
    text.replace(at, from.size(), to);
}

/// What a page is set with in place of what was typed.
std::u16string as_printed(std::u16string word, const PagePrinting& printing, const PageFont& font) {
  if (printing.curly_quotes && font.has(u'“') && font.has(u'’')) {
    // Opening quotes come first, since all that remain become closing ones or apostrophes.
    if (word.starts_with(u'"')) word[0] = u'“';
    if (word.starts_with(u'\'')) word[0] = u'‘';
    replace_all(word, u"\"", u"”");
    replace_all(word, u"'", u"’");
  }
  if (printing.ligatures && font.has(u'ﬁ') && font.has(u'ﬂ')) {
    replace_all(word, u"fi", u"ﬁ");
    replace_all(word, u"fl", u"ﬂ");
  }
  // A raised figure stays when the font has the plain one, as that is what gets printed.
  std::erase_if(word, [&](char16_t character) { return !font.has(lowered(character)); });
  return word;
}

std::u16string text_of(char16_t character) {
  if (character == u'ﬁ') return u"fi";
  if (character == u'ﬂ') return u"fl";
  return std::u16string(1, lowered(character));
}

/// Sets words into lines on a grey page.
class Typesetter {
 public:
  // Both arguments are kept by reference and must outlive this. Raised figures need a face of
  // their own size: an em of 52 gives them 31 pixels.
  Typesetter(const PagePrinting& printing, PrintedPage& page)
      : printing_(printing),
        font_(printing.font, printing.em),
        raised_font_(printing.font, static_cast<int>(kRaisedSize * printing.em)),
        page_(page) {}

  // Half an em must fit between baseline and margin: with a height of 3300 and an em of 50, 2995
  // is the last baseline to be printed on.
  bool is_full() const { return baseline_ + printing_.em / 2 > printing_.height - kMargin; }

  void set_paragraph(std::u16string_view text) {
    for (const auto part : std::views::split(text, u' ')) {
      const std::u16string word = as_printed({part.begin(), part.end()}, printing_, font_);
      if (word.empty()) continue;
      const double width = width_of(word);
      // `line_width_` leaves out spaces, so one is added for each word already there. In the
      // column of 1990 pixels, words of 1500 and three spaces of 12 leave 454 for the next. An
      // empty line takes even a word that is too wide.
      if (!line_.empty() && line_width_ + space() * static_cast<double>(line_.size()) + width > kWidth - 2 * kMargin)
        end_line(true);
      line_.push_back(word);
      line_width_ += width;
    }
    end_line(false);
  }

 private:
  double space() { return font_.width(u' ') * printing_.space; }
  double width_of(std::u16string_view word) {
    double width = 0;
    for (std::size_t i = 0; i < word.size(); ++i) width += advance(word, i);
    return width;
  }
  /// From the start of a character to that of the next one.
  double advance(std::u16string_view word, std::size_t i) {
    if (is_raised(word[i])) return raised_font_.width(lowered(word[i])) - printing_.tightness * kRaisedSize;
    const bool is_kerned = printing_.kerned && i + 1 < word.size();
    return font_.width(word[i]) - printing_.tightness + (is_kerned ? font_.kerning(word[i], word[i + 1]) : 0);
  }
  static bool is_raised(char16_t character) { return lowered(character) != character; }
  I2BOX print(char16_t character, double x) {
    if (!is_raised(character)) return font_.print(character, x, baseline_, page_.image);
    const int rise = static_cast<int>(kRise * printing_.em);
    return raised_font_.print(lowered(character), x, baseline_ - rise, page_.image);
  }

  void end_line(bool justified) {
    // Taken as two words at least, so that a single one doesn't divide by 0. Six words of 1600
    // pixels in all stand 390 / 5 = 78 apart when justified.
    const double gaps = static_cast<double>(std::max<std::size_t>(line_.size(), 2) - 1);
    const double gap = justified ? (kWidth - 2 * kMargin - line_width_) / gaps : space();
    double x = kMargin;
    const GlyphLines lines = font_.lines(baseline_);
    for (const std::u16string& word : line_) {
      for (std::size_t i = 0; i < word.size(); ++i) {
        // A paragraph may run past the end of the page: its rest is still measured, but neither
        // drawn nor listed.
        const I2BOX box = is_full() ? I2BOX() : print(word[i], x);
        if (!box.is_empty()) page_.letters.push_back({text_of(word[i]), box, word_, lines});
        x += advance(word, i);
      }
      x += gap;
      ++word_;
    }
    baseline_ += static_cast<int>(kLeading * printing_.em);
    line_.clear();
    line_width_ = 0;
  }

  const PagePrinting& printing_;
  PageFont font_;
  PageFont raised_font_;
  PrintedPage& page_;
  std::vector<std::u16string> line_;
  double line_width_ = 0;
  // Reads `printing_`, which must stay declared before it.
  int baseline_ = kMargin + printing_.em;
  int word_ = 0;
};

/// A scanner's view in black and white. Paper far from ink stays clean.
CImage scan(const CImage& page, const PagePrinting& printing, Random& random) {
  const CImage blurred = Gauss(page, 5, printing.blur);
  const int noise = static_cast<int>(std::lround(printing.noise * kBlack));
  const int level = static_cast<int>(std::lround(printing.ink_level * kBlack));
  CImage image(page.x_size(), page.y_size(), 1);
  for (int y = 0; y < page.y_size(); ++y) {
    const uint8_t* const from = blurred.row(y);
    uint8_t* const to = image.row(y);
    for (int x = 0; x < page.x_size(); ++x) {
      if (from[x] == 0) continue;
      int ink = from[x];
      // With the defaults, noise is 13 and level 89. Three draws add up to 39 either way, so
      // blurred ink of 50 or less never turns black, and 129 or more always does.
      for (int i = 0; i < 3; ++i) ink += random.between(-noise, noise);
      // Eight pixels share a byte, the leftmost in its highest bit: x = 10 sets 0x20 in byte 1.
      if (ink > level) to[x / 8] |= 0x80 >> x % 8;
    }
  }
  return image;
}

}  // namespace

PrintedPage set_page(std::span<const std::u16string> paragraphs, const PagePrinting& printing) {
  PrintedPage page{.image = CImage(kWidth, printing.height, 8), .letters = {}};
  Typesetter typesetter(printing, page);
  for (const std::u16string& paragraph : paragraphs) {
    if (typesetter.is_full()) break;
    typesetter.set_paragraph(paragraph);
  }
  return page;
}

PrintedPage print_page(std::span<const std::u16string> paragraphs, const PagePrinting& printing, Random& random) {
  PrintedPage page = set_page(paragraphs, printing);
  page.image = scan(page.image, printing, random);
  return page;
}

}  // namespace tevk
