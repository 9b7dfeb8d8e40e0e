#pragma once
// The letters of a page as the engine hands them over.
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/page/colour_word.h"

namespace tevk {

/// Pairs of bits tell the two states of one attribute; neither set: not known.
enum class LetterStyle : uint16_t {
  Upright = 0x1,
  Italic = 0x2,
  Regular = 0x4,
  Bold = 0x8,
  SansSerif = 0x10,
  Serif = 0x20,
  Proportional = 0x40,
  FixedPitch = 0x80,
  SmallCapital = 0x100,
  Underlined = 0x200,
  StruckThrough = 0x400,
  Subscript = 0x800,
  Superscript = 0x1000,
  DropCapital = 0x2000,
  StartsAttribute = 0x4000,
  Inverse = 0x8000,
};

/// What ends with a letter. Recognition ends a line with a space letter that carries Line.
enum class LetterEnd : uint16_t {
  Line = 0x1,
  Paragraph = 0x2,
  Word = 0x4,  // one that a hyphen parts ends in the next line
  Zone = 0x8,
  Page = 0x10,
  Cell = 0x20,
  InCell = 0x80,  // ends nothing: the letter stands in a table cell
};

enum class LetterMark : uint32_t {
  Bullet = 0x1,
  Doubtful = 0x20000,
  Noisy = 0x80000,
  Sure = 0x800000,
  FullCapital = 0x80000000,  // among small capitals
};

/// A row of dots, a drawn or a dashed line that leads the eye from text to text.
enum class LeaderKind : uint8_t { None = 0, Dotted = 2, Solid = 3, Dashed = 4 };

constexpr char16_t kSpaceCode = u' ';
/// The code of a letter that stands for an image in the text.
constexpr char16_t kImageCode = 0xFFFC;

/// Letter files hold these records as they lie in memory.
struct LETTER {
  uint16_t left = 0;
  uint16_t top = 0;
  uint16_t width = 0;
  uint16_t height = 0;
  uint32_t reserved_8 = 0;
  uint16_t font_size = 0;  // pixels
  uint16_t baseline = 0;   // y
  uint16_t zone = 0;       // index of its OCR zone
  char16_t code = 0;
  uint8_t confidence_byte = 0;
  uint8_t weight = 0;  // stroke weight of its font, in hundredths
  uint8_t alternative_count = 0;
  uint8_t reserved_23 = 0;
  uint32_t alternatives = 0;  // where its container keeps them; 0: none
  uint16_t space_count = 0;
  LeaderKind leader = LeaderKind::None;  // in place of a space
  uint8_t reserved_31 = 0;
  Flags<LetterStyle> style;
  uint16_t style_lock = 0;  // 0: later passes may write the style
  Flags<LetterMark> marks;
  Flags<LetterEnd> ends;
  uint8_t dash_length = 0;  // of an underline or a leader, pixels
  uint8_t dash_gap = 0;
  int32_t cell = 0;  // index of the table cell or form field
  uint16_t word_tag = 0xFFFF;
  uint16_t reserved_50 = 0xFFFF;
  uint8_t foreground = 0;  // numbers in its container's colour tables; 0: none
  uint8_t background = 0;
  uint16_t reserved_54 = 0;

  bool is_space() const { return code == kSpaceCode; }
  bool is_line_end() const { return ends.has(LetterEnd::Line); }
  bool is_leader() const { return is_space() && leader != LeaderKind::None; }
  int right() const { return left + width; }
  int bottom() const { return top + height; }
  I2BOX box() const { return {left, top, right(), bottom()}; }
  void set_box(const tagRECT& rect) {
    left = static_cast<uint16_t>(rect.left);
    top = static_cast<uint16_t>(rect.top);
    width = static_cast<uint16_t>(rect.width());
    height = static_cast<uint16_t>(rect.height());
  }

  /// 0 is sure, 99 is unsure.
  int confidence() const { return confidence_byte & 0x7F; }
  void set_confidence(int value) {
    confidence_byte = static_cast<uint8_t>((confidence_byte & 0x80) | (value < 0 ? 0 : value > 99 ? 99 : value));
  }
  bool in_dictionary() const { return (confidence_byte & 0x80) == 0; }
  void set_in_dictionary(bool yes) {
    confidence_byte = static_cast<uint8_t>(yes ? confidence_byte & 0x7F : confidence_byte | 0x80);
  }

  /// In the text layer of a PDF page, where bits 8 to 10 of `ends` mean something else: whether a letter is none of the
  /// text, as page numbers and ornaments are.
  bool is_pdf_artifact() const { return (ends.word() >> 8 & 6) == 2; }
  void mark_pdf_artifact() { ends = Flags<LetterEnd>(uint16_t{2 << 8}); }

  /// Which recogniser the letter comes from, 0 to 31.
  int origin() const { return static_cast<int>(marks.word() >> 5 & 0x1F); }
  void set_origin(int kind) {
    marks = Flags<LetterMark>((marks.word() & ~0x3E0u) | static_cast<uint32_t>(kind & 0x1F) << 5);
  }
};

static_assert(sizeof(LETTER) == 56 && std::is_trivially_copyable_v<LETTER>);
static_assert(offsetof(LETTER, font_size) == 12 && offsetof(LETTER, code) == 18);
static_assert(offsetof(LETTER, confidence_byte) == 20 && offsetof(LETTER, alternatives) == 24);
static_assert(offsetof(LETTER, space_count) == 28 && offsetof(LETTER, style) == 32);
static_assert(offsetof(LETTER, marks) == 36 && offsetof(LETTER, ends) == 40);
static_assert(offsetof(LETTER, cell) == 44 && offsetof(LETTER, word_tag) == 48);
static_assert(offsetof(LETTER, foreground) == 52);

/// Letters in reading order, with the texts and colours that they refer to.
class CLetterCont {
 public:
  bool empty() const { return letters_.empty(); }
  int size() const { return static_cast<int>(letters_.size()); }
  void clear();

  /// All letters; inserting and deleting makes the span invalid.
  std::span<LETTER> GetText() { return letters_; }
  std::span<const LETTER> GetText() const { return letters_; }

  void AddLetter(const LETTER& letter) { letters_.push_back(letter); }
  /// A space letter that reaches from the last letter to x. Nothing happens before the first letter.
  void AddSpace(int x, int count, bool underlined);
  /// A space letter without width that ends the line. Nothing happens before the first letter.
  void AddLineEnd();

  void InsertLetter(int index, const LETTER& letter);
  /// As AddSpace, behind the letter at index - 1.
  void InsertSpace(int index, int x, int count, bool underlined);
  /// A leader takes zone, baseline, font size and cell of the letter at `reference`.
  void InsertLeader(int index, int reference, const tagRECT& rect, int count, LeaderKind kind);
  void DeleteLetter(int index) { DeleteLetters(index, 1); }
  void DeleteLetters(int first, int count);

  /// Adds a text that could stand in place of the letter, behind those it has.
  void insertAltern(int index, std::u16string_view text);
  std::span<const std::u16string> Alternatives(const LETTER& letter) const;

  /// Colours of the ink and the paper of a letter. A full table gives the nearest colour that it has.
  void AddFGColour(int index, Colour colour);
  void AddBGColour(int index, Colour colour);
  /// kUndefinedColour when the letter has none.
  Colour FGColour(const LETTER& letter) const;
  Colour BGColour(const LETTER& letter) const;

  /// The text as UTF-8: spaces as often as counted, a line feed for each line end.
  std::string ToUtf8() const;
  /// Write the text, or the letters as a letter file; false when the file can't be written.
  bool WriteText(const std::string& path) const;
  bool WriteLcs(const std::string& path) const;

 private:
  std::vector<LETTER> letters_;
  std::vector<std::vector<std::u16string>> alternatives_;
  std::vector<Colour> foregrounds_;
  std::vector<Colour> backgrounds_;
};

}  // namespace tevk
