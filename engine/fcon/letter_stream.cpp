/*
 * Turns the text of a page into a flat stream of records for letters, spaces and line ends.
 * Letter2CPS filters the letters and hands those that pass to a StreamWriter, which scales their
 * boxes to the ink image and puts in a space where the style or size breaks a word. The writer
 * remembers the last letter and its place in word and line, so letters must come in reading order,
 * each followed by its ends.
 */
#include "engine/fcon/letter_stream.h"

#include <algorithm>

#include "engine/model/codes/engine_codes.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// As the page was found to be, or a caller marked its first zone.
bool is_dot_matrix_print(const CPage& page) {
  constexpr int kDotMatrix = 2;
  constexpr int kFineDotMatrix = 7;
  // Without zones the filling is 0, which is neither of the two marks, and the page's own finding
  // decides.
  const int filling = page.OCRZoneCount() > 0 ? page.OCRZone(0).filling : 0;
  return page.GetDetectedFM() == FillingMethod::DotMatrix || filling == kDotMatrix || filling == kFineDotMatrix;
}

/// Origins 4 to 10 and 14 are marks and pictures.
bool was_read(const LETTER& letter) {
  const int origin = letter.origin();
  return origin < 4 || (origin > 10 && origin != 14);
}

bool has_attributes(const LETTER& letter, const CImage& image) {
  constexpr int kSpeckHeight = 3;  // pixels, at most
  // Only letters and digits can be specks, since a full stop may well be this low.
  const bool is_speck = ChrUIsAlNum(letter.code) && letter.height <= kSpeckHeight;
  return !letter.is_space() && !is_speck && was_read(letter) && letter.right() <= image.x_size() &&
         letter.bottom() <= image.y_size();
}

class StreamWriter {
 public:
  // The records are held by reference and must outlive the writer.
  StreamWriter(std::vector<CPS_RECORD>& records, const CPage& page, const CImage& ink)
      : records_(records), resolution_(page.GetImage(kOcrImage)->x_resolution()), reduction_(reduction_of(page, ink)) {}

  void add(const LETTER& letter, int index);
  void add_ends(Flags<LetterEnd> ends);

 private:
  int in_hundredths_of_inch(int pixels) const { return pixels * 100 / resolution_; }
  // Rounds to the nearest pixel: with a reduction of 2, 7 becomes 8 / 2 = 4.
  int reduced(int pixels) const { return (pixels + reduction_ / 2) / reduction_; }
  bool continues_word(const LETTER& letter) const;
  void add_letter(const LETTER& letter, int index);

  std::vector<CPS_RECORD>& records_;
  int resolution_;
  int reduction_;
  bool in_line_ = false;
  int letters_in_word_ = 0;
  bool ends_line_ = false;  // the next space, as behind a drop capital
  Flags<LetterStyle> raised_{};
  int size_ = 0;  // of the last letter
};

constexpr Flags<LetterStyle> kBreaks = Flags(LetterStyle::DropCapital) | LetterStyle::StartsAttribute;
constexpr Flags<LetterStyle> kRaised = Flags(LetterStyle::Subscript) | LetterStyle::Superscript;

bool StreamWriter::continues_word(const LETTER& letter) const {
  // Letters with a break style stay together; the first one without it behind them starts anew.
  if (letters_in_word_ == 0 || (ends_line_ && !letter.style.has_any(kBreaks))) return false;
  // A single large letter is an initial.
  const bool is_small_beside = in_hundredths_of_inch(size_) > in_hundredths_of_inch(2 * letter.font_size);
  // Size only matters for the second letter of a word: 30 before 12 is more than double and splits
  // them. A change to or from a raised or lowered position splits at any place.
  return (letter.style & kRaised) == raised_ && (letters_in_word_ > 1 || !is_small_beside);
}

void StreamWriter::add(const LETTER& letter, int index) {
  // The first letter of a line gets no space before it.
  if (in_line_ && !continues_word(letter)) {
    records_.push_back({.code = kFconSpaceCode, .ends_line = ends_line_});
    ends_line_ = false;
  }
  add_letter(letter, index);
  in_line_ = true;
  raised_ = letter.style & kRaised;
  size_ = letter.font_size;
  if (letter.style.has_any(kBreaks)) ends_line_ = true;
}

void StreamWriter::add_letter(const LETTER& letter, int index) {
  constexpr Flags<LetterStyle> kTaken =
      Flags(LetterStyle::Bold) | LetterStyle::Italic | LetterStyle::Serif | LetterStyle::SansSerif;
  CPS_RECORD record;
  record.code = letter.code < kSpaceCode ? kRejectEngineCode : engine_code_of(letter.code);
  record.index = index;
  record.left = reduced(letter.left);
  record.top = reduced(letter.top);
  // Taken from the reduced edges, so that the box ends where its right edge falls. Edges at 5 and
  // 6 both become 3 with a reduction of 2, hence the minimum of 1.
  record.width = std::max(1, reduced(letter.right()) - record.left);
  record.height = std::max(1, reduced(letter.bottom()) - record.top);
  record.style = letter.style & kTaken;
  record.zone = letter.zone;
  // The increment stands on the left of && and so runs for each letter. The count goes on across
  // splits by style or size, so only the first letter behind a word end can be marked.
  record.begins_unknown_word = letters_in_word_++ == 0 && !letter.in_dictionary();
  records_.push_back(record);
}

void StreamWriter::add_ends(Flags<LetterEnd> ends) {
  if (ends.has(LetterEnd::Word)) {
    records_.push_back({.code = kFconSpaceCode});
    letters_in_word_ = 0;
  }
  // A line end by itself keeps the letter count, so a word that runs on into the next line isn't
  // taken for a new one.
  if (ends.has(LetterEnd::Line)) {
    records_.push_back({.code = kLineEndCode});
    in_line_ = false;
  }
}

}  // namespace

LETTER_STREAM Letter2CPS(const CPage& page, const CImage& ink) {
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  LETTER_STREAM stream{.dot_matrix = is_dot_matrix_print(page)};
  stream.records.reserve(letters.size() * 5 / 4);
  StreamWriter writer(stream.records, page, ink);
  for (int i = 0; i < std::ssize(letters); ++i) {
    if (has_attributes(letters[i], *page.GetImage(kOcrImage))) writer.add(letters[i], i);
    // Runs for letters that were left out too, otherwise their word or line would never be closed.
    writer.add_ends(letters[i].ends);
  }
  // Closes the last line if the text doesn't; a page without letters gets no records.
  if (!letters.empty() && !letters.back().ends.has(LetterEnd::Line)) writer.add_ends(LetterEnd::Line);
  return stream;
}

}  // namespace tevk
