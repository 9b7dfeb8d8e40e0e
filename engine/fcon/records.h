#pragma once
// Records that the font attributes of a page are found with: its letters as a stream, and a batch of them with their
// words and fonts.
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "host/base/flags.h"
#include "host/page/page.h"

namespace tevk {

/// What stands in the place of a character's engine code.
enum FconCode : uint16_t {
  kLineEndCode = 10,
  kFconSpaceCode = 32,
};

/// Whether it is one of some characters of ASCII.
inline bool is_one_of(uint16_t code, std::string_view characters) {
  return code < 128 && characters.find(static_cast<char>(code)) != characters.npos;
}

// The letter stream

struct CPS_RECORD {
  bool is_letter() const { return !is_line_end() && code != kFconSpaceCode; }
  bool is_line_end() const { return code == kLineEndCode; }

  uint16_t code = 0;
  bool ends_line = false;  // of a space
  // Of letters only
  int index = -1;  // in the page's text
  int left = 0;
  int top = 0;
  int width = 0;
  int height = 0;
  bool begins_unknown_word = false;  // one in no dictionary
  Flags<LetterStyle> style{};        // bold, italic, serif, sans serif; faces later as most of its font have them
  int zone = 0;
  int template_id = 0;  // the same for letters that look the same; 0 for none
};

struct LETTER_STREAM {
  bool dot_matrix = false;  // print
  std::vector<CPS_RECORD> records{};
};

// A batch

enum class LetterStatus : uint16_t {
  word_start = 0x1,
  word_end = 0x2,
  line_end = 0x4,
  excluded = 0x8,        // from font groups
  small_capital = 0x10,  // or the first letter of a word of them: no group grows from it
  bold = 0x20,
  marked_space = 0x40,     // behind it ended the line
  weight_unknown = 0x200,  // not asked whether it is bold
  first_capital = 0x400,   // the large one among small capitals
  against_bold = 0x2000,   // surely regular
  for_bold = 0x4000,       // surely bold; before that is known, the start of an unknown word
};

enum class SlantState : uint8_t { undecided = 1, slanted = 2, upright = 4, measured = 8 };

/// What a character's form tells about the face.
enum class FaceForm : uint8_t { none = 0, serif = 1, sans_serif = 2, italic = 4 };

/// A letter, or the end of a line.
struct FCON_LETTER : CPS_RECORD {
  bool punctuation = false;
  Flags<LetterStatus> status;
  int word = -1;  // in the galley
  int group = 0;  // of font groups, later the page font; 0 for none, -1 for none for good

  // Ink; 0 where it can't be measured
  int black_pixels = 0;
  int ink_percent = 0;   // of the box
  int stroke_width = 0;  // pixels
  int line_width = 0;
  int margin = 0;  // by how much it passed the limit for a sure weight

  // Form, as the character's rule sees it
  FaceForm face_form = FaceForm::none;
  uint8_t slant = 0;        // 0 unknown, 1 upright, up to 15 in steps of 2 degrees
  uint16_t shape_word = 0;  // measures that some characters of different fonts differ in

  Flags<LetterStyle> line_style;  // italic, serif, sans serif; what most words of its line say
  Flags<SlantState> slant_state;
};

enum class WordMark : uint16_t {
  sentence_start = 0x1,
  sentence_end = 0x2,
  line_start = 0x4,
  line_end = 0x8,
  bold = 0x10,
  slanted = 0x20,       // most of it
  bold_line = 0x100,    // most words of its line are
  set_regular = 0x200,  // surely not slanted or bold
  set_bold = 0x400,     // surely
};

struct FCON_WORD {
  Flags<WordMark> flags;
  int first = 0;  // letter
  int letters = 0;
  int hyphen = -1;  // where in the word; -1 for none
  int zone = 0;
  int group = 0;        // of the last letter
  int ink_percent = 0;  // means
  int stroke_width = 0;
  // How many of its letters and digits
  int alphanumeric = 0;
  int capitals = 0;
  int small_s = 0;
  int bold = 0;
  int came_bold = 0;
  int for_bold = 0;  // surely; votes use them up
  int against_bold = 0;
};

enum class CaseMode : uint8_t { unknown, mixed, small_capitals };

/// Characters that look different in most fonts.
constexpr std::string_view kTellingCharacters = ".,'O0Il1S5";
struct TELLING_CHARACTER {
  int count = 0;
  int size = 0;  // of most: how wide stops and how high commas and apostrophes are, in tenths how narrow O and 0
  uint16_t shape_word = 0;  // the mean one
};

/// Letters that are set in one font.
struct FONT_GROUP {
  bool has_fixed_pitch() const { return letter_pitch > 0 || letter_pitch < -1; }
  bool is_surely_serif() const { return face == FaceForm::serif && is_face_sure; }

  int letters = 0;     // and digits
  int cap_height = 0;  // of letters as b and d while there are hardly any capitals
  int x_height = 0;
  int ascender_height = 0;  // of letters as b and d
  int letter_pitch = 0;     // above 0 fixed, below -1 probably fixed, -1 proportional, 0 unknown
  int digit_pitch = 0;
  int cap_samples = 0;  // below 0: of letters that only reach about as high
  int x_samples = 0;
  int capitals = 0;  // and digits
  int face_votes = 0;
  int slant_votes = 0;  // -1: a single one of few letters
  int ink_percent = 0;
  int slant = 0;                   // as of letters
  FaceForm face = FaceForm::none;  // serif or sans serif
  bool is_face_sure = false;
  CaseMode case_mode = CaseMode::unknown;
  std::array<TELLING_CHARACTER, kTellingCharacters.size()> telling{};
};

/// Letters in reading order, and the words of the batch in work.
struct GALLEY {
  std::span<FCON_LETTER> batch() { return {letters.data(), static_cast<std::size_t>(batch_size)}; }
  std::span<const FCON_LETTER> batch() const { return {letters.data(), static_cast<std::size_t>(batch_size)}; }
  std::span<FCON_LETTER> letters_of(const FCON_WORD& word) { return batch().subspan(word.first, word.letters); }
  std::span<const FCON_LETTER> letters_of(const FCON_WORD& word) const {
    return batch().subspan(word.first, word.letters);
  }

  std::vector<FCON_LETTER> letters;  // those behind the batch wait for the next one
  int batch_size = 0;
  std::vector<FCON_WORD> words;
};

/// Letters by their numbers in the batch.
using LetterRing = std::vector<int>;

/// How many pixels of the page are one of the image that its letters are measured on.
inline int reduction_of(const CPage& page, const CImage& ink) {
  return page.GetImage(kOcrImage)->x_resolution() / ink.x_resolution();
}

/// A page while its font attributes are found.
struct FCON_STATE {
  FCON_STATE(const CPage& source, const CImage& ink) : page(source), image(ink), reduction(reduction_of(source, ink)) {}

  const CPage& page;
  const CImage& image;  // that its letters are measured on
  int reduction;
  bool dot_matrix = false;

  GALLEY galley;
  // Of the batch, from 1 on
  std::vector<FONT_GROUP> groups;
  std::vector<LetterRing> group_letters;
  // Of the page, from 1 on
  std::vector<FONT_GROUP> fonts;
};

}  // namespace tevk
