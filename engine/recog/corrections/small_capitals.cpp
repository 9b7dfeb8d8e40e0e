/*
 * Looks for small capitals line by line: the capitals' heights go into a histogram, whose usual
 * height stands for the small size and a larger mode for the full one. Words of capitals, or of
 * small letters shaped like them, are tested against both heights; a word that passes has its
 * groups flagged and its lower-case codes raised. The last marked word and one doubtful word are
 * remembered from line to line, so words must come in order. Numbers are set aside and joined when
 * all lines are done, and fonts are assigned last.
 */
#include "engine/recog/corrections/small_capitals.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/corrections/small_capital_fonts.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kFewestCapitals = 4;     // of a line
constexpr int kMostLetters = 64;       // of a word that are measured
constexpr int kLargePrint = 150;       // pixels
constexpr double kMostFullSize = 1.8;  // for the height of small capitals
constexpr double kTallCapital = 1.45;  // with its accent, for the height of small capitals

/// How a letter's height tells its size.
enum class Shape {
  capital,
  hanging_capital,  // reaches below the base row, like Q
  accented_capital,
  tall_capital,  // its accent touches it
  digit,
  lower_case,
  sign,
};

struct MeasuredLetter {
  WORD_ENTRY entry;
  Shape shape;
  int top;         // without accents
  int height;      // down to its end
  int over_base;   // down to the base row
  int cap_height;  // to the base row, for letters that end near it

  // Compares by position in Shape: the four kinds of capital must stay first there, with
  // tall_capital the last of them.
  bool is_capital() const { return shape <= Shape::tall_capital; }
};

// Capitals are told apart by the size bits of their code. One with exactly the bits from descender
// to ascender hangs; one that rises above the capitals is accented if parts lie above its body,
// and tall if its accent has merged with it.
Shape shape_of(char16_t code, bool has_parts_above) {
  if (ChrUIsDigit(code)) return Shape::digit;
  if (ChrUIsLower(code)) return Shape::lower_case;
  if (!ChrUIsUpper(code)) return Shape::sign;
  const std::optional<uint8_t> size = ChrUSizeAttrib(code);
  constexpr uint8_t kFromDescenderToAscender = kSizeDescender | kSizeBelowBase | kSizeBody | kSizeAscender;
  if (!size) return Shape::capital;
  if (*size == kFromDescenderToAscender) return Shape::hanging_capital;
  if (*size & kSizeAboveCapitals) return has_parts_above ? Shape::accented_capital : Shape::tall_capital;
  return Shape::capital;
}

// Rows grow downwards. With top 100, base 130 and bottom 132 the height is 32 and cap_height 30.
// With top 125 and bottom 140 more than half lies below the base row, so cap_height is the whole
// 15 and not 5. The entry must have a result and a choice.
MeasuredLetter measure(const WORD_ENTRY& entry, const POLY_REGN& region) {
  const CHAR_RESULT& cell = *entry.result;
  const OutlinesAboveMean above = result_outlines_above_mean(cell, region.groups);
  const int base = cell.first_group->rows.base;
  const int top = above.body_top;
  const int height = cell.box.bottom - top;
  const bool hangs = 2 * (cell.box.bottom - base) > height;
  return {
      entry, shape_of(entry.choice->codes[0], above.count > 0), top, height, base - top, hangs ? height : base - top};
}

std::vector<MeasuredLetter> measure_word(const WORD_CHOICE& word, const POLY_REGN& region) {
  std::vector<MeasuredLetter> letters;
  for (const WORD_ENTRY& entry : word.entries) {
    const bool is_letter = entry.result && entry.choice && entry.result->first_group->space_kind == BreakKind::none;
    if (is_letter) letters.push_back(measure(entry, region));
  }
  return letters;
}

/// What a word is made of.
struct Contents {
  int capitals = 0;
  int digits = 0;
  int lower = 0;
  int invariant = 0;  // lower-case letters that look like their capitals

  explicit Contents(const std::vector<MeasuredLetter>& letters) {
    constexpr std::u16string_view kInvariant = u"copsuvwxz";
    for (const MeasuredLetter& letter : letters) {
      capitals += letter.is_capital();
      digits += letter.shape == Shape::digit;
      lower += letter.shape == Shape::lower_case;
      invariant += kInvariant.find(letter.entry.choice->codes[0]) != kInvariant.npos;
    }
  }
  bool is_number() const { return capitals == 0 && lower == 0 && digits > 0; }
  // Small letters are let in when all of them look like their capitals: Cows passes with 3 of 3,
  // Cat fails with 0 of 2. Digits may stand beside capitals, but not beside small letters, and a
  // word without a capital fails.
  bool may_be_small_capitals() const {
    return lower == 0 ? capitals > 0 : lower == invariant && digits == 0 && capitals > 0;
  }
};

/// The heights of a line's capitals: the usual one, and that of the larger ones among them.
struct LineHeights {
  int common = 0;
  int full = 0;  // 0: there are none

  explicit LineHeights(const HISTOGRAM& heights) : common(heights.modian()) {
    const double least = common > kLargePrint ? 1.08 : 1.15;
    // The first mode within the range is taken. For a common height of 20 the range is 23 to 36,
    // for 200 it is 216 to 360.
    for (int mode = heights.next_mode(HISTOGRAM::kNoMode); mode != HISTOGRAM::kNoMode && full == 0;
         mode = heights.next_mode(mode)) {
      const double ratio = static_cast<double>(mode) / common;
      if (least <= ratio && ratio <= kMostFullSize) full = mode;
    }
  }

  double letter_tolerance() const { return common <= kLargePrint ? 0.15 : 0.09; }
  double flat_tolerance() const { return common <= kLargePrint ? 0.1 : 0.08; }
};

float mean_of(float sum, int count) { return count > 0 ? sum / static_cast<float>(count) : 0; }

/// Letters of the two sizes.
struct SizeMeans {
  void add(const MeasuredLetter& letter, bool is_small) {
    const bool tells = letter.shape != Shape::hanging_capital && letter.shape != Shape::tall_capital;
    if (!tells) return;
    (is_small ? small_sum : full_sum) += static_cast<float>(letter.height);
    ++(is_small ? small_count : full_count);
  }
  float small() const { return mean_of(small_sum, small_count); }
  float full() const { return mean_of(full_sum, full_count); }

  float small_sum = 0, full_sum = 0;
  int small_count = 0, full_count = 0;
};

void mark_letter(const MeasuredLetter& letter, bool is_small, const POLY_REGN& region) {
  for (CHAR_GROUP* group : GroupRun(*letter.entry.result, region.groups)) {
    // Letters of full size get this flag too; full_capital comes on top of it. The codes change
    // below, but the word's text stays old until record() rebuilds it.
    group->flags.set(GroupFlag::small_capital);
    if (!is_small && letter.shape != Shape::sign) group->flags.set(GroupFlag::full_capital);
  }
  if (letter.shape == Shape::lower_case) {
    choice_set_code(*letter.entry.choice, ChrUConv2Upper(letter.entry.choice->codes[0]));
  }
}

/// A word against the heights of its line.
class WordTest {
 public:
  // Goes through the first 64 capitals and keeps what is_small() needs: whether neighbours are
  // level, and where their tops lie. One capital that fits neither height fails the word. Both
  // arguments are held by reference and must outlive the test.
  WordTest(const std::vector<MeasuredLetter>& letters, const LineHeights& line) : letters_(letters), line_(line) {
    int last = 0, largest_jump = 0, count = 0;
    for (const MeasuredLetter& letter : letters) {
      if (!letter.is_capital() || ++count > kMostLetters) continue;
      if (last != 0) largest_jump = std::max(largest_jump, std::abs(letter.cap_height - last));
      last = letter.cap_height;
      const bool common = is_common(letter);
      any_common_ |= common;
      all_fit_ &= common || is_full(letter);
      tops_.push_back(letter.top);
    }
    // At a common height of 40 a largest jump of 3 pixels is still flat, one of 4 isn't.
    is_flat_ = line.common * line.flat_tolerance() > largest_jump;
    std::ranges::sort(tops_);
  }

  bool all_fit() const { return all_fit_; }
  bool has_small_letters() const { return any_common_; }

  bool is_small(const MeasuredLetter& letter) const {
    const int tolerance = trunc_plus_half(line_.common * line_.letter_tolerance());
    if (std::abs(letter.height - line_.common) < tolerance) return true;
    if (letter.shape == Shape::tall_capital) return letter.height < kTallCapital * line_.common;
    if (letter.shape != Shape::hanging_capital && letter.shape != Shape::accented_capital) return false;
    // In a flat word the height over the base row decides, otherwise the distance from the median
    // top. The shapes that get here are capitals, and a word with a capital has put at least one
    // top into tops_, so the index is valid.
    const int distance = is_flat_ ? letter.over_base - line_.common : letter.top - tops_[tops_.size() / 2];
    return std::abs(distance) < tolerance;
  }

 private:
  bool is_common(const MeasuredLetter& letter) const {
    if (letter.shape == Shape::tall_capital) return letter.cap_height < kTallCapital * line_.common;
    return std::abs(letter.over_base - line_.common) < line_.common * line_.letter_tolerance();
  }
  bool is_full(const MeasuredLetter& letter) const {
    return letter.shape == Shape::tall_capital ||
           (line_.full > 0 && std::abs(letter.over_base - line_.full) < line_.full * line_.letter_tolerance());
  }

  const std::vector<MeasuredLetter>& letters_;
  const LineHeights& line_;
  std::vector<int> tops_;
  bool all_fit_ = true;
  bool any_common_ = false;
  bool is_flat_ = false;
};

struct Candidate {
  int index;
  std::vector<MeasuredLetter> letters;
  Contents contents{letters};

  float mean_lower_height() const {
    float sum = 0;
    for (const MeasuredLetter& letter : letters) {
      if (letter.shape == Shape::lower_case) sum += static_cast<float>(letter.height);
    }
    return mean_of(sum, contents.lower);
  }
};

class SmallCapitals {
 public:
  explicit SmallCapitals(POLY_REGN& region) : region_(region) {}

  void run() {
    const WORD_POS_ARRAY& words = region_.word_positions;
    for (std::size_t begin = 0, end; begin < words.size(); begin = end) {
      const TEXT_LINE* line = words[begin].word->start->text_line;
      for (end = begin; end < words.size() && words[end].word->start->text_line == line;) ++end;
      scan_line(begin, end);
    }
    // The order counts: joining needs the flags of all lines, and it appends numbers behind words
    // that come after them, so the list is sorted again before fonts are assigned.
    join_digit_words();
    std::ranges::sort(marked_, {}, &CapitalsWord::index);
    assign_small_caps_fonts(region_, marked_);
    fix_digit_word_fonts(region_, numbers_);
  }

 private:
  // Makes last_marked_ + 1 no valid index at the start. Numbers raise last_marked_ as well, but k
  // of them bring it to k - 2, while the next word has index k or more.
  static constexpr int kNone = -2;

  void scan_line(std::size_t begin, std::size_t end) {
    std::vector<Candidate> candidates;
    HISTOGRAM heights(0, largest_height(begin, end));
    for (std::size_t i = begin; i < end; ++i) {
      const auto& [word, reading] = region_.word_positions[i];
      word->flags.clear(ArcFlag::small_capitals);
      Candidate candidate{static_cast<int>(i), measure_word(*reading, region_)};
      if (!candidate.contents.may_be_small_capitals() && !candidate.contents.is_number()) continue;
      int count = 0;
      for (const MeasuredLetter& letter : candidate.letters) {
        // An accent that touches its letter would add to the height and put a false peak into the
        // histogram.
        const bool tells_size = letter.is_capital() && letter.shape != Shape::tall_capital;
        if (tells_size && ++count <= kMostLetters) heights.add(letter.cap_height);
      }
      candidates.push_back(std::move(candidate));
    }
    // Such a line leaves its words unmarked and its numbers unnoted, and previous_height_ stays
    // that of the last line that was judged.
    if (heights.total_count() < kFewestCapitals) return;
    const LineHeights line(heights);
    if (line.common <= 0) return;
    for (const Candidate& candidate : candidates) judge(candidate, line);
    previous_height_ = line.common;
  }

  int largest_height(std::size_t begin, std::size_t end) const {
    int largest = 0;
    for (std::size_t i = begin; i < end; ++i) largest = std::max(largest, region_.word_positions[i].word->box.height());
    return largest;
  }

  void judge(const Candidate& word, const LineHeights& line) {
    if (word.contents.is_number()) {
      note_number(word, line);
      return;
    }
    const WordTest test(word.letters, line);
    if (!test.all_fit()) return;
    if (is_in_small_capitals(word, test, line)) {
      mark(word, test, line);
    } else {
      pending_ = word;
    }
  }

  /// By its own letters, or as it goes on from a word that is.
  bool is_in_small_capitals(const Candidate& word, const WordTest& test, const LineHeights& line) const {
    const bool follows = word.index == last_marked_ + 1;
    const bool has_small_letters = line.full > 0 && test.has_small_letters();
    const auto is_line_height = [&line](double height) {
      return approximately_equal_double(line.common, height, kSameLetterHeight);
    };
    if (word.contents.lower == 0) {
      // Capitals of one size don't tell by themselves. They go on from a marked word if their line
      // has two sizes or is as high as the line before: 30 after 28 is within the factor 1.1, 30
      // after 26 isn't.
      return has_small_letters || (follows && (line.full > 0 || is_line_height(previous_height_)));
    }
    const float height = word.mean_lower_height();
    return (has_small_letters && is_line_height(height)) || (follows && is_small_height(height));
  }

  bool is_small_height(float height) const {
    if (marked_.empty()) return false;
    const CapitalsWord& last = marked_.back();
    // If the last marked word had no small letters, their height is reckoned from its full one: 42
    // gives 30.
    const float small = last.small_height != 0 ? last.small_height : last.full_height * 5 / 7;
    return approximately_equal_double(height, small, kSameLetterHeight);
  }

  void mark(const Candidate& word, const WordTest& test, const LineHeights& line) {
    // The waiting word may end the line before and is then measured by this line's heights. It has
    // to be recorded before the present word, because is_small_height() takes the last entry of
    // marked_ for the latest word. Used or not, it is dropped afterwards.
    if (pending_ && pending_->index + 1 == word.index &&
        (pending_->contents.lower == 0 ||
         approximately_equal_double(line.common, pending_->mean_lower_height(), kSameLetterHeight))) {
      mark_by_references(*pending_, static_cast<float>(line.common), static_cast<float>(line.full));
    }
    pending_.reset();
    SizeMeans means;
    for (const MeasuredLetter& letter : word.letters) {
      const bool is_small = test.is_small(letter);
      mark_letter(letter, is_small, region_);
      if (letter.shape != Shape::sign) means.add(letter, is_small);
    }
    record(word, means);
    last_marked_ = word.index;
  }

  /// By the nearer of two heights.
  void mark_by_references(const Candidate& word, float small_height, float full_height) {
    SizeMeans means;
    for (const MeasuredLetter& letter : word.letters) {
      const auto height = static_cast<float>(letter.height);
      // A tie is small: between 20 and 28 a height of 24 is small, 25 is full. If full_height is
      // 0, as in a line with one size, letters from half of small_height upwards are small.
      const bool is_small = std::abs(height - full_height) >= std::abs(height - small_height);
      mark_letter(letter, is_small, region_);
      means.add(letter, is_small);
    }
    record(word, means);
  }

  void record(const Candidate& word, const SizeMeans& means) {
    if (word.contents.lower > 0) word_rebuild_text(*region_.word_positions[word.index].choice);
    marked_.push_back({word.index, font_size(word.index), means.small(), means.full()});
    region_.word_positions[word.index].word->flags.set(ArcFlag::small_capitals);
  }

  void note_number(const Candidate& word, const LineHeights& line) {
    const int full = line.full > 0 ? line.full : 7 * line.common / 10;
    SizeMeans means;
    for (const MeasuredLetter& letter : word.letters) {
      if (letter.shape != Shape::digit) continue;
      const int height = letter.entry.result->box.height();
      means.add(letter, std::abs(height - line.common) < std::abs(height - full));
    }
    numbers_.push_back({word.index, font_size(word.index), means.small(), means.full()});
    // Lets the next word follow across the number: after marked word 5 and number 6, word 7 still
    // goes on. A word of another kind between them breaks the sequence.
    ++last_marked_;
  }

  /// Numbers between words of small capitals belong to them.
  void join_digit_words() {
    const auto is_marked = [this](std::size_t i) {
      return i < region_.word_positions.size() && region_.word_positions[i].word->flags.has(ArcFlag::small_capitals);
    };
    for (const CapitalsWord& number : numbers_) {
      const auto i = static_cast<std::size_t>(number.index);
      // Of two numbers in a row neither is joined, since each finds the other without the flag.
      if (number.font_size <= 0 || i == 0 || !is_marked(i - 1) || !is_marked(i + 1)) continue;
      const Candidate word{number.index, measure_word(*region_.word_positions[i].choice, region_)};
      // With 0 as the small height, a digit is full when it exceeds half the font's capital
      // height: 30.6 is cut to 30, so a height of 28 is full and one of 12 is small.
      mark_by_references(word, 0, std::trunc(number.font_size));
    }
  }

  float font_size(int index) const {
    const FONT_RECORD* font =
        fonttab_get(page_fonts(), static_cast<int>(region_.word_positions[index].word->start->font));
    return font ? font->heights[kCapHeight].mean : 0;
  }

  POLY_REGN& region_;
  std::vector<CapitalsWord> marked_;
  std::vector<CapitalsWord> numbers_;
  std::optional<Candidate> pending_;  // a word without small capitals of its own that the next one may explain
  int last_marked_ = kNone;
  int previous_height_ = 0;  // of the line before
};

}  // namespace

void set_small_caps(const ISLIST<POLY_REGN>& regions) {
  // Each region gets a new object, so no word follows or waits across regions.
  for (POLY_REGN* region : regions) SmallCapitals(*region).run();
}

}  // namespace tevk
