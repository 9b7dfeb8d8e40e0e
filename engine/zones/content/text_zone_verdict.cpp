#include "engine/zones/content/text_zone_verdict.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <set>
#include <string_view>

#include "host/page/page.h"

namespace tevk {
namespace {

// How many letters a zone has that...
constexpr int kMostLetters = 150;     // is looked at
constexpr int kMostMeasured = 14;     // has its letters compared in size
constexpr int kFewestOfWideZone = 8;  // is text because it is wide
constexpr int kFewLetters = 28;       // may be little print on much ground
constexpr int kFewSure = 8;           // the same, of those that were surely read
constexpr int kFewDigits = 4;         // may hold strokes that were read as ones
constexpr int kNumber = 10;           // is a number when most of them are digits
constexpr int kFewOfDrawing = 10;     // may be a drawing that was read as letters

// Confidence values; the lower, the surer.
constexpr int kSureLetter = 64;    // highest of a letter that counts as read
constexpr int kSureDigit = 96;     // the same for a digit
constexpr int kDoubtfulRing = 67;  // highest of a zero by itself that is one
constexpr int kDoubtfulSign = 95;  // the same for other letters

// Letters of one size on one line differ less in height, width and top: variances in square pixels.
constexpr int kEvenHeight = 6, kEvenWidth = 20, kEvenTop = 4;
constexpr int kNearMean = 3;  // pixels
// Scattered ink differs more: 5625ths of a square inch.
constexpr int kScatteredHeight = 512, kScatteredWidth = 256;

bool is_one_of(char16_t code, std::u16string_view codes) { return codes.find(code) != codes.npos; }
bool is_digit_like_code(char16_t code) { return is_one_of(code, u"0123456789|lI"); }
bool is_numeric_code(char16_t code) { return is_digit_like_code(code) || is_one_of(code, u"./,"); }
bool is_symbol_code(char16_t code) { return is_one_of(code, u"()[]{}!?>\u201E#%&@\\^_|~\u201A$+/*-.,`ilxI1"); }

/// How letters differ in one measure.
struct Spread {
  int mean = 0;
  int variance = 0;

  template <class Measure>
  Spread(const std::vector<LETTER>& letters, Measure measure) {
    int64_t sum = 0, squares = 0;
    const int count = static_cast<int>(letters.size());
    for (const LETTER& letter : letters) sum += std::invoke(measure, letter);
    mean = static_cast<int>(sum / count);
    for (const LETTER& letter : letters) {
      const int64_t difference = std::invoke(measure, letter) - mean;
      squares += difference * difference;
    }
    variance = static_cast<int>(std::min<int64_t>(squares / std::max(count - 1, 1), INT32_MAX));
  }
  Spread() = default;
  bool is_near(int value) const { return std::abs(value - mean) <= kNearMean; }
};

/// The letters of a zone that aren't spaces, counted.
class LetterCounts {
 public:
  LetterCounts(const ZONE_CHECK_ENTRY& entry, const std::vector<LETTER>& letters)
      : width_(entry.box.width()), height_(entry.box.height()), count_(static_cast<int>(letters.size())) {
    if (count_ <= kMostMeasured) {
      heights_ = Spread(letters, &LETTER::height);
      widths_ = Spread(letters, &LETTER::width);
      tops_ = Spread(letters, &LETTER::top);
    }
    is_uniform_ = heights_.variance < kEvenHeight && widths_.variance < kEvenWidth && tops_.variance < kEvenTop;
    for (const LETTER& letter : entry.letters) {
      if (letter.is_line_end()) end_line();
      if (!letter.is_space()) add(letter);
    }
    has_dashes_around_ = letters.front().code == u'-' && letters.back().code == u'-';
  }

  TextVerdict verdict(int x_resolution, int y_resolution) const {
    if (is_page_number()) return TextVerdict::keep;
    const int doubtful = digits_ < kFewDigits && ones_ <= doubtful_ ? doubtful_ - ones_ : doubtful_;
    const int reasons = count_reasons(doubtful);
    TextVerdict verdict = reasons > 0 && !looks_like_text(reasons) ? TextVerdict::examine : TextVerdict::keep;

    const auto limit = [](int share, int resolution) { return int64_t{share} * resolution * resolution / 5625; };
    const bool is_scattered = tops_.variance > limit(kScatteredHeight, y_resolution);
    if (is_scattered && heights_.variance > limit(kScatteredHeight, y_resolution) &&
        widths_.variance > limit(kScatteredWidth, x_resolution)) {
      verdict = TextVerdict::examine;
    }
    const int lines = std::max(lines_, 1);
    const bool is_column_of_rings = wide_zeros_ > 1 && count_ < kFewOfDrawing && 2 * lines > count_ &&
                                    height_ > 4 * width_ && doubtful >= count_ / 2;
    if (is_column_of_rings && is_scattered) verdict = TextVerdict::graphic;
    return is_column_of_numbers() ? TextVerdict::keep : verdict;
  }

 private:
  bool is_page_number() const { return has_dashes_around_ && digits_ < kFewDigits && digits_ + 3 >= count_; }
  bool is_column_of_numbers() const {
    return lines_ > 3 && count_ / lines_ < 3 && lines_ > count_ / lines_ && numeric_lines_ > 3 * lines_ / 4;
  }
  int64_t area() const { return int64_t{width_} * height_; }

  /// How much speaks against text: too little was read, or it fills too little of the zone.
  int count_reasons(int doubtful) const {
    const int quarter = count_ / 4, half = count_ / 2;
    const bool is_little_print = sure_area_ < area() / 8 && sure_ < kFewSure && count_ < kFewLetters && sure_ < half;
    return (count_ < 3 && sure_ == 0) + (doubtful > quarter + half && quarter > 0) + is_little_print +
           (sure_ < quarter);
  }
  /// Whether the shape of the zone, or of what was read, says more than few reasons against text.
  bool looks_like_text(int reasons) const {
    const bool is_number = count_ >= kNumber && 4 * digits_ > 3 * count_;
    const bool is_long_line = sure_ > 5 && 16 * height_ < width_;
    const bool is_full = count_ < 4 && doubtful_area_ > area() / 4 + area() / 8;
    return is_long_line || (reasons < 2 && (is_number || 2 * height_ <= width_)) || (reasons < 3 && is_full);
  }

  void end_line() {
    ++lines_;
    if (line_numeric_ > 3 * line_letters_ / 4) ++numeric_lines_;
    line_letters_ = line_numeric_ = 0;
  }

  void add(const LETTER& letter) {
    const int confidence = letter.confidence();
    const int area = letter.width * letter.height;
    ++line_letters_;
    ones_ += letter.code == u'1';
    wide_zeros_ += letter.code == u'0' && 10 * letter.width > 12 * letter.height;
    if (confidence <= kSureDigit && is_digit_like_code(letter.code)) ++digits_;
    if (confidence <= kSureDigit && is_numeric_code(letter.code)) ++line_numeric_;
    const bool is_like_others =
        is_uniform_ && heights_.is_near(letter.height) && widths_.is_near(letter.width) && tops_.is_near(letter.top);
    if (confidence <= kSureLetter && (!is_symbol_code(letter.code) || is_like_others)) {
      ++sure_;
      sure_area_ += area;
    } else {
      ++doubtful_;
      doubtful_area_ += area;
    }
  }

  int width_, height_;
  int count_;
  Spread heights_, widths_, tops_;  // zeros for many letters
  bool is_uniform_ = true;          // one line of letters of one size
  bool has_dashes_around_ = false;
  int lines_ = 0, numeric_lines_ = 0;
  int line_letters_ = 0, line_numeric_ = 0;
  int ones_ = 0, wide_zeros_ = 0, digits_ = 0;
  int sure_ = 0, doubtful_ = 0;
  int64_t sure_area_ = 0, doubtful_area_ = 0;
};

/// Dirt, borders and drawings are read as strokes and dots, surely at times. Two other letters that were read surely,
/// or in words of a dictionary, are print, however many signs stand around them: a formula, or numbers in brackets.
bool has_print(const std::vector<LETTER>& letters) {
  constexpr std::u16string_view kStrokesAndDots = u"ilI1|!.,:;-_~'`\"/\\";
  std::set<char16_t> codes;
  for (const LETTER& letter : letters) {
    const bool is_read = letter.confidence() <= kSureLetter || letter.in_dictionary();
    if (is_read && !is_one_of(letter.code, kStrokesAndDots)) codes.insert(letter.code);
  }
  return codes.size() >= 2;
}

/// Single letters that dots, rings and strokes are read as.
TextVerdict single_letter_verdict(const ZONE_CHECK_ENTRY& entry, const LETTER& letter, const CImage& image) {
  const int width = entry.box.width(), height = entry.box.height();
  const int confidence = letter.confidence_byte;  // not in a dictionary: less sure than any other
  const auto is_smaller = [&](int hundredths) { return letter.font_size < hundredths * image.y_resolution() / 100; };
  const bool fills_width = 10 * letter.width > 9 * width, fills_height = 10 * letter.height > 9 * height;
  if (height > width) {
    const bool is_sign = confidence > kDoubtfulSign && !is_digit_like_code(letter.code);
    if (is_sign && is_smaller(11) && fills_width && fills_height) return TextVerdict::examine;
  } else {
    const bool is_ring = letter.code == u'0' && confidence > kDoubtfulRing && 10 * width < image.x_resolution();
    const bool is_dash = letter.code == u'1' && confidence > kDoubtfulSign && letter.height < letter.width;
    if (is_ring || (is_dash && is_smaller(8) && fills_width)) return TextVerdict::examine;
  }
  const bool is_blot = letter.code == u'.' && 6 * width > image.x_resolution();
  return is_blot ? TextVerdict::noise : TextVerdict::keep;
}

}  // namespace

TextVerdict text_zone_verdict(const ZONE_CHECK_ENTRY& entry, const CPage& page) {
  std::vector<LETTER> letters;
  std::ranges::copy_if(entry.letters, std::back_inserter(letters), [](const LETTER& each) { return !each.is_space(); });
  const int count = static_cast<int>(letters.size());
  if (count == 0) return TextVerdict::examine;
  if (count > kMostLetters) return TextVerdict::keep;
  const auto with_mark = [&letters](LetterMark mark) {
    return static_cast<int>(
        std::ranges::count_if(letters, [mark](const LETTER& each) { return each.marks.has(mark); }));
  };
  if (with_mark(LetterMark::Sure) > count / 2) return TextVerdict::keep;
  if (4 * entry.box.height() < 3 * entry.box.width() && count >= kFewestOfWideZone) return TextVerdict::keep;
  if (page.isTextualPdf() && count < kFewOfDrawing && with_mark(LetterMark::Doubtful) == count)
    return TextVerdict::graphic;
  if (has_print(letters)) return TextVerdict::keep;
  const CImage& image = *page.GetImage(kOcrImage);
  if (count == 1) {
    const TextVerdict verdict = single_letter_verdict(entry, letters[0], image);
    if (verdict != TextVerdict::keep) return verdict;
  }
  return LetterCounts(entry, letters).verdict(image.x_resolution(), image.y_resolution());
}

}  // namespace tevk
