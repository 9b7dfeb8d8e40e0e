#include "engine/zones/content/text_zone_verdict.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <set>
#include <string_view>

#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kMostLetters = 150;     // of a zone that is looked at
constexpr int kMostMeasured = 14;     // of a zone whose letters are compared in size
constexpr int kSureLetter = 64;       // highest confidence value of a letter that counts as read
constexpr int kSureDigit = 96;        // the same for a digit
constexpr int kFewestOfWideZone = 8;  // letters that make a wide zone text
constexpr int kNearMean = 3;          // pixels

bool is_one_of(char16_t code, std::u16string_view codes) { return codes.find(code) != codes.npos; }
bool is_digit_like(char16_t code) { return is_one_of(code, u"0123456789|lI"); }
bool is_symbol(char16_t code) { return is_one_of(code, u"()[]{}!?>\u201E#%&@\\^_|~\u201A$+/*-.,`ilxI1"); }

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
    is_uniform_ = heights_.variance < 6 && widths_.variance < 20 && tops_.variance < 4;
    for (const LETTER& letter : entry.letters) {
      if (letter.is_line_end()) end_line();
      if (!letter.is_space()) add(letter);
    }
    has_dashes_around_ = letters.front().code == u'-' && letters.back().code == u'-';
  }

  TextVerdict verdict(int x_resolution, int y_resolution) const {
    const int n = count_;
    if (has_dashes_around_ && digits_ < 4 && digits_ + 3 >= n) return TextVerdict::keep;  // a page number
    const int doubtful = digits_ < 4 && ones_ <= doubtful_ ? doubtful_ - ones_ : doubtful_;
    const int64_t area = int64_t{width_} * height_;
    int reasons = 0;
    if (n < 3 && sure_ == 0) ++reasons;
    if (doubtful > n / 4 + n / 2 && n / 4 > 0) ++reasons;
    if (sure_area_ < area / 8 && sure_ < 8 && n < 28 && sure_ < n / 2) ++reasons;
    if (sure_ < n / 4) ++reasons;

    TextVerdict verdict = reasons > 0 ? TextVerdict::examine : TextVerdict::keep;
    const bool is_number = static_cast<float>(digits_) / static_cast<float>(n) > 0.75F && n >= 10;
    if (reasons < 2 && (2 * height_ <= width_ || is_number)) verdict = TextVerdict::keep;
    if (sure_ > 5 && 16 * height_ < width_) verdict = TextVerdict::keep;
    if (reasons < 3 && n < 4 && doubtful_area_ > area / 4 + area / 8) verdict = TextVerdict::keep;

    const int64_t high_limit = int64_t{512} * y_resolution * y_resolution / 5625;
    const int64_t wide_limit = int64_t{256} * x_resolution * x_resolution / 5625;
    const bool is_scattered = tops_.variance > high_limit;
    if (n <= kMostMeasured && heights_.variance > high_limit && widths_.variance > wide_limit && is_scattered) {
      verdict = TextVerdict::examine;
    }
    const int lines = std::max(lines_, 1);
    if (wide_zeros_ > 1 && 2 * lines > n && is_scattered && height_ > 4 * width_ && n < 10 && doubtful >= n / 2) {
      verdict = TextVerdict::graphic;
    }
    const bool is_column_of_numbers = lines > 3 && n / lines < 3 && lines > n / lines && numeric_lines_ > 3 * lines / 4;
    return is_column_of_numbers ? TextVerdict::keep : verdict;
  }

 private:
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
    if (confidence <= kSureDigit && is_digit_like(letter.code)) ++digits_;
    if (confidence <= kSureDigit && (is_digit_like(letter.code) || is_one_of(letter.code, u"./,"))) ++line_numeric_;
    const bool is_like_others =
        is_uniform_ && heights_.is_near(letter.height) && widths_.is_near(letter.width) && tops_.is_near(letter.top);
    if (confidence <= kSureLetter && (!is_symbol(letter.code) || is_like_others)) {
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
  const int64_t width = entry.box.width(), height = entry.box.height();
  const int64_t x_squared = int64_t{image.x_resolution()} * image.x_resolution();
  const int confidence = letter.confidence_byte;  // not in a dictionary: less sure than any other
  const bool fills_width = 10 * letter.width > 9 * width;
  if (height > width) {
    if (confidence > 95 && letter.font_size < 11 * image.y_resolution() / 100 && 10 * letter.height > 9 * height &&
        fills_width && !is_digit_like(letter.code)) {
      return TextVerdict::examine;
    }
  } else {
    if (letter.code == u'0' && confidence > 67 && width * width < x_squared / 100) return TextVerdict::examine;
    if (letter.code == u'1' && confidence > 95 && letter.font_size < 8 * image.y_resolution() / 100 &&
        letter.height < letter.width && fills_width) {
      return TextVerdict::examine;
    }
  }
  return letter.code == u'.' && width * width > x_squared / 36 ? TextVerdict::noise : TextVerdict::keep;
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
  if (page.isTextualPdf() && count < 10 && with_mark(LetterMark::Doubtful) == count) return TextVerdict::graphic;
  if (has_print(letters)) return TextVerdict::keep;
  const CImage& image = *page.GetImage(kOcrImage);
  if (count == 1) {
    const TextVerdict verdict = single_letter_verdict(entry, letters[0], image);
    if (verdict != TextVerdict::keep) return verdict;
  }
  return LetterCounts(entry, letters).verdict(image.x_resolution(), image.y_resolution());
}

}  // namespace tevk
