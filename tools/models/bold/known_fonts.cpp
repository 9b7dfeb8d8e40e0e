/*
 * Prints letters and digits in known fonts at a run of sizes, measures their ink and writes the
 * results as one binary file. make_known_fonts goes through the kinds of face; fonts_of picks the
 * list for each, and the italic bit picks the file within a row. measure_print turns one character
 * at one size into one entry. Entries have no label for font or size: their position alone tells
 * both, so the order of the lists and loops is part of the file's format.
 */
#include "tools/models/bold/known_fonts.h"

#include <array>
#include <cstring>
#include <fstream>
#include <span>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "engine/fcon/bold/knowledge_base.h"
#include "engine/fcon/shapes/run_measures.h"
#include "tools/models/printing/printed_letter.h"

namespace tevk {
namespace {

// The blocks of a face are written in this order, one for each of the 62 characters.
constexpr std::string_view kCharacters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
constexpr int kLeastSize = 6;  // points

/// A font in its upright and its italic form. Some have no italics: those of another stand in.
struct KnownFont {
  // Both paths are relative to kFontFolder.
  std::string_view upright;
  std::string_view italic;
};

constexpr std::string_view kFontFolder = "/usr/share/fonts/";

// The order tells which regular and which bold font are one: see knowledge_base.cpp.
constexpr KnownFont kSerif[] = {
    {"opentype/urw-base35/P052-Roman.otf", "opentype/urw-base35/P052-Italic.otf"},
    {"opentype/urw-base35/URWBookman-Light.otf", "opentype/urw-base35/URWBookman-LightItalic.otf"},
    {"truetype/liberation/LiberationMono-Regular.ttf", "truetype/liberation/LiberationMono-Italic.ttf"},
    {"opentype/ebgaramond/EBGaramond12-Regular.otf", "opentype/ebgaramond/EBGaramond12-Italic.otf"},
    {"truetype/charis/CharisSIL-Regular.ttf", "truetype/charis/CharisSIL-Italic.ttf"},
    {"truetype/dejavu/DejaVuSerif.ttf", "opentype/linux-libertine/LinLibertine_RI.otf"},
    {"opentype/linux-libertine/LinLibertine_R.otf", "opentype/linux-libertine/LinLibertine_RI.otf"},
    {"opentype/roboto/slab/RobotoSlab-Regular.otf", "truetype/crosextra/Caladea-Italic.ttf"},
    {"opentype/roboto/slab/RobotoSlab-Light.otf", "truetype/gentium-basic/GenBasI.ttf"},
    {"opentype/urw-base35/C059-Roman.otf", "opentype/urw-base35/C059-Italic.otf"},
    {"truetype/liberation/LiberationSerif-Regular.ttf", "truetype/liberation/LiberationSerif-Italic.ttf"},
    {"truetype/crosextra/Caladea-Regular.ttf", "truetype/crosextra/Caladea-Italic.ttf"},
};
// Rows don't match those of kSerif by number throughout: the light slab has no row here, so C059
// is the tenth regular font but the ninth bold one. Adding, removing or moving a row shifts the
// entries of the fonts behind it.
constexpr KnownFont kBoldSerif[] = {
    {"opentype/urw-base35/P052-Bold.otf", "opentype/urw-base35/P052-BoldItalic.otf"},
    {"opentype/urw-base35/URWBookman-Demi.otf", "opentype/urw-base35/URWBookman-DemiItalic.otf"},
    {"truetype/liberation/LiberationMono-Bold.ttf", "truetype/liberation/LiberationMono-BoldItalic.ttf"},
    {"opentype/ebgaramond/EBGaramond12-Bold.otf", "opentype/linux-libertine/LinLibertine_RBI.otf"},
    {"truetype/charis/CharisSIL-Bold.ttf", "truetype/charis/CharisSIL-BoldItalic.ttf"},
    {"truetype/dejavu/DejaVuSerif-Bold.ttf", "opentype/linux-libertine/LinLibertine_RBI.otf"},
    {"opentype/linux-libertine/LinLibertine_RB.otf", "opentype/linux-libertine/LinLibertine_RBI.otf"},
    {"opentype/roboto/slab/RobotoSlab-Bold.otf", "truetype/crosextra/Caladea-BoldItalic.ttf"},
    {"opentype/urw-base35/C059-Bold.otf", "opentype/urw-base35/C059-BdIta.otf"},
    {"truetype/liberation/LiberationSerif-Bold.ttf", "truetype/liberation/LiberationSerif-BoldItalic.ttf"},
    {"truetype/crosextra/Caladea-Bold.ttf", "truetype/crosextra/Caladea-BoldItalic.ttf"},
};
constexpr KnownFont kSans[] = {
    {"truetype/liberation/LiberationSans-Regular.ttf", "truetype/liberation/LiberationSans-Italic.ttf"},
    {"truetype/liberation/LiberationSansNarrow-Regular.ttf", "truetype/liberation/LiberationSansNarrow-Italic.ttf"},
    {"opentype/urw-base35/URWGothic-Book.otf", "opentype/urw-base35/URWGothic-BookOblique.otf"},
    {"truetype/lato/Lato-Regular.ttf", "truetype/lato/Lato-Italic.ttf"},
    {"truetype/lato/Lato-Light.ttf", "truetype/lato/Lato-LightItalic.ttf"},
    {"truetype/dejavu/DejaVuSans.ttf", "truetype/roboto/unhinted/RobotoTTF/Roboto-Italic.ttf"},
    {"truetype/open-sans/OpenSans-Regular.ttf", "truetype/open-sans/OpenSans-Italic.ttf"},
    {"opentype/cantarell/Cantarell-Regular.otf", "truetype/open-sans/OpenSans-LightItalic.ttf"},
    {"truetype/open-sans/OpenSans-Light.ttf", "truetype/roboto/unhinted/RobotoTTF/Roboto-LightItalic.ttf"},
    {"truetype/crosextra/Carlito-Regular.ttf", "truetype/crosextra/Carlito-Italic.ttf"},
    {"truetype/roboto/unhinted/RobotoTTF/Roboto-Regular.ttf", "truetype/roboto/unhinted/RobotoTTF/Roboto-Italic.ttf"},
};
// PTS75F in the third row has no regular counterpart in kSans, while the light fonts and Cantarell
// there have none here. Lato is thus fourth in kSans and fifth here.
constexpr KnownFont kBoldSans[] = {
    {"truetype/liberation/LiberationSans-Bold.ttf", "truetype/liberation/LiberationSans-BoldItalic.ttf"},
    {"truetype/liberation/LiberationSansNarrow-Bold.ttf", "truetype/liberation/LiberationSansNarrow-BoldItalic.ttf"},
    {"truetype/paratype/PTS75F.ttf", "truetype/paratype/PTS76F.ttf"},
    {"opentype/urw-base35/URWGothic-Demi.otf", "opentype/urw-base35/URWGothic-DemiOblique.otf"},
    {"truetype/lato/Lato-Bold.ttf", "truetype/lato/Lato-BoldItalic.ttf"},
    {"truetype/dejavu/DejaVuSans-Bold.ttf", "truetype/roboto/unhinted/RobotoTTF/Roboto-BoldItalic.ttf"},
    {"truetype/open-sans/OpenSans-Bold.ttf", "truetype/open-sans/OpenSans-BoldItalic.ttf"},
    {"truetype/crosextra/Carlito-Bold.ttf", "truetype/crosextra/Carlito-BoldItalic.ttf"},
    {"truetype/roboto/unhinted/RobotoTTF/Roboto-Bold.ttf", "truetype/roboto/unhinted/RobotoTTF/Roboto-BoldItalic.ttf"},
};

// Looks at the serif and bold bits only. Upright and italic faces share a list, so a font has the
// same position in both.
std::span<const KnownFont> fonts_of(int face_kind) {
  // One branch is made a span by name because the two arrays differ in length and have no common
  // type of their own.
  if (face_kind & kSerifFace) return face_kind & kBoldFace ? std::span<const KnownFont>(kBoldSerif) : kSerif;
  return face_kind & kBoldFace ? std::span<const KnownFont>(kBoldSans) : kSans;
}

/// As a page of 300 dots per inch shows it: a little blurred.
KnbEntry measure_print(PrintFont& font, char character, int points, bool is_serif) {
  // Working in 64ths of a pixel keeps fractions of a pixel in whole numbers. 6 points give 64 * 6
  // * 300 / 72 = 1600 units, or 25 pixels; the blur is 38 units, about 0.6 of a pixel.
  constexpr int kUnits = 64;  // of Printing to a pixel
  // Made anew for each letter, so a measurement doesn't depend on which letters were printed
  // before it.
  Random no_chance(0);
  const auto print = font.print(character, {.em = kUnits * points * 300 / 72, .blur = kUnits * 6 / 10}, no_chance);
  // A character that can't be printed still yields an entry, all zeros, which keeps the entries
  // behind it in their places.
  if (!print) return {};
  FCON_LETTER letter;
  letter.code = character;
  letter.width = print->image.x_size();
  letter.height = print->image.y_size();
  if (!is_serif) letter.style = LetterStyle::SansSerif;
  // Gets the letter with code, size and style already filled in; the stroke width and the black
  // pixels are read from it afterwards.
  measure_letter_ink(letter, print->image);
  return {.width = static_cast<int8_t>(letter.width),
          .height = static_cast<int8_t>(letter.height),
          .stroke_width = static_cast<int8_t>(letter.stroke_width),
          .black_pixels = static_cast<int16_t>(letter.black_pixels)};
}

}  // namespace

void make_known_fonts(const std::string& path) {
  std::ofstream file(path, std::ios::binary);
  // The number of a face is a set of bits for serif, bold and italic, and also the index of its
  // tag.
  for (int face_kind = 0; face_kind < kFaceTagCount; ++face_kind) {
    // Collected by character although the loops run by font, because the file holds all fonts of
    // one character together and each font is opened just once for a face.
    std::array<std::vector<KnbEntry>, kCharacters.size()> entries;
    for (const KnownFont& known : fonts_of(face_kind)) {
      PrintFont font(std::string(kFontFolder).append(face_kind & kItalicFace ? known.italic : known.upright));
      // The entry of a font at a size ends up at font * kKnbSizes + size. An upright serif face
      // therefore gets 12 * kKnbSizes entries for each character.
      for (std::size_t i = 0; i < kCharacters.size(); ++i)
        for (int size = 0; size < kKnbSizes; ++size)
          entries[i].push_back(measure_print(font, kCharacters[i], kLeastSize + size, face_kind & kSerifFace));
    }
    for (std::size_t i = 0; i < kCharacters.size(); ++i) {
      KnbHead head{.tag = {}, .code = kCharacters[i], .entries = static_cast<int16_t>(entries[i].size())};
      // Copies no more than the field holds and adds no terminator; bytes that a shorter tag
      // leaves over stay zero.
      kFaceTags[face_kind].copy(head.tag, sizeof head.tag);
      // Head and entries go out as they lie in memory, so a reader needs the same struct layout
      // and byte order.
      file.write(reinterpret_cast<const char*>(&head), sizeof head);
      file.write(reinterpret_cast<const char*>(entries[i].data()), entries[i].size() * sizeof(KnbEntry));
    }
  }
  // A stream stays failed after its first error, so this one check also catches a file that
  // couldn't be opened and earlier writes.
  if (!file.flush()) throw std::runtime_error("can't write " + path);
}

}  // namespace tevk
