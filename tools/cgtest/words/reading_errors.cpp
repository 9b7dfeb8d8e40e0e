/*
 * Explains why a word's first reading beat the right one, and whether character widths would have
 * chosen better. One path scores each reading by its worst character width and checks if the best
 * by that measure is the right one. The other walks the first and the right reading side by side,
 * splits them where their results differ, and compares classifier and segmentation scores of each
 * differing part. Both only lower entries of the caller's counts, which must be long enough to be
 * indexed by the counters used here.
 */
#include "tools/cgtest/words/reading_errors.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <tuple>

#include "engine/model/fonts/font_record.h"
#include "engine/params/accuracy.h"
#include "host/base/log.h"
#include "host/text/utf8.h"
#include "tools/cgtest/words/word_counters.h"

namespace tevk {
namespace {

// Infinity ranks a reading without any measured width behind all measured ones.
constexpr double kUnknownWidths = std::numeric_limits<double>::infinity();

/// How far the character that fits its font least lies from the usual width, in spreads.
double width_deviation(const WORD_CHOICE& reading, const WORD_ARC& word) {
  // Real deviations are never negative, so -1 still standing after the loop means that no
  // character could be measured. A box 24 wide, with a usual width of 20 and a spread of 2, gives
  // 2.
  double largest = -1;
  for (const auto& [result, choice] : reading.entries) {
    if (!result) continue;
    const auto [width, spread] = fonttab_word_class_width(page_fonts(), *choice, word);
    // Without a width or a usable spread the quotient would be infinite or NaN and spoil the
    // maximum.
    if (width == 0 || spread == 0 || std::isnan(spread)) continue;
    largest = std::max(largest, std::abs(static_cast<double>(result->box.width()) - width) / spread);
  }
  return largest < 0 ? kUnknownWidths : largest;
}

using Entries = std::span<const WORD_ENTRY>;

/// What speaks for a part of a reading, weighted by groups: higher is better.
struct PartScore {
  explicit PartScore(Entries entries) {
    for (const auto& [result, choice] : entries) {
      if (!result) continue;
      // Weighting by groups makes parts comparable that cut the same groups into different numbers
      // of results: one result over two groups counts as much as two results over one group each.
      // The sums are 64 bits wide, so the products are widened before they are multiplied.
      cells += int64_t{result->least_context_cost} * result->group_count;
      classes += int64_t{choice->CLP} * 10 * result->group_count;
    }
  }
  std::string text() const { return "c=" + std::to_string(cells) + ",s=" + std::to_string(classes); }

  int64_t cells = 0;
  int64_t classes = 0;
};

std::u16string text_of(Entries entries) {
  std::u16string text;
  for (const WORD_ENTRY& entry : entries) text += choice_short_text(*entry.choice);
  return text;
}

bool is_stroke(const CHOICE& choice) {
  const char16_t code = choice.codes[0];
  return choice.code_count == 1 && (code == u'I' || code == u'l' || code == u'1');
}

class ReadingComparison {
 public:
  // The word must have at least one reading, as the first is dereferenced here. Only references
  // are kept, so word and readings must outlive the comparison.
  ReadingComparison(const WORD_ARC& word, const WORD_CHOICE& right)
      : word_(word), top_reading_(*word.words.front()), right_reading_(right) {}

  /// The counter of the reason that weighs most; none for equal readings.
  std::optional<WordCounter> find_reason() {
    Entries top = top_reading_.entries;
    Entries right = right_reading_.entries;
    // Each round consumes at least one entry: either both start with the same result, or the
    // common one lies further on in at least one of them. With results A B C against A D C, the
    // rounds compare A with A, B with D, and C with C.
    while (!top.empty() && !right.empty()) {
      std::size_t top_length = 1;
      std::size_t right_length = 1;
      if (top[0].result == right[0].result) {
        if (top[0].choice != right[0].choice) compare_choices(top[0], right[0]);
      } else {
        std::tie(top_length, right_length) = find_common_result(top, right);
        compare_parts(top.first(top_length), right.first(right_length));
      }
      top = top.subspan(top_length);
      right = right.subspan(right_length);
    }
    return reason_;
  }

 private:
  /// How many characters of both come before they meet again.
  static std::pair<std::size_t, std::size_t> find_common_result(Entries top, Entries right) {
    // Takes the earliest result of the right reading that the top one also has. One of the two
    // lengths may be 0, which makes an empty part with scores of 0; without a common result both
    // remainders form one part.
    for (std::size_t i = 0; i < right.size(); ++i) {
      const auto same = std::ranges::find(top, right[i].result, &WORD_ENTRY::result);
      if (same != top.end()) return {same - top.begin(), i};
    }
    return {top.size(), right.size()};
  }

  void compare_choices(const WORD_ENTRY& top, const WORD_ENTRY& right) {
    // Strokes are tested before the scores, so a mix-up of I, l and 1 is counted as such whichever
    // choice the classifiers prefer.
    if (is_stroke(*top.choice) && is_stroke(*right.choice)) {
      note(kStrokeConfusion, "w_wci", {&top, 1}, {&right, 1});
    } else if (top.choice->CLP > right.choice->CLP) {
      note(kByClassifiers, "w_wccls", {&top, 1}, {&right, 1});
    } else {
      note(kByWordScore, "w_wcexp(ch)", {&top, 1}, {&right, 1});
    }
  }

  void compare_parts(Entries top, Entries right) {
    const PartScore top_score(top);
    const PartScore right_score(right);
    // Segmentation is asked first, and classifiers only if it doesn't favour the top part. If
    // neither does, the win is put down to the word score.
    if (top_score.cells > right_score.cells) {
      note(kBySegmentation, "w_wcseg", top, right, top_score.text(), right_score.text());
    } else if (top_score.classes > right_score.classes) {
      note(kByClassifiers, "w_wccls(seg)", top, right, top_score.text(), right_score.text());
    } else {
      note(kByWordScore, "w_wcexp(seg)", top, right, top_score.text(), right_score.text());
    }
  }

  void note(WordCounter reason, const char* label, Entries top, Entries right, const std::string& top_score = {},
            const std::string& right_score = {}) {
    // A stroke confusion in one place and a word score win in another are thus counted once, as
    // the word score. The order of the enumerators in WordCounter decides this.
    reason_ = std::max(reason, reason_.value_or(reason));  // they are counted from the least to the weightiest
    if (!log_is_on()) return;
    const std::string top_text = utf8_from_utf16(text_of(top));
    const std::string right_text = utf8_from_utf16(text_of(right));
    log_text(LogModule::trace, 6, "diffstr", __LINE__, "%s: [%s]%s %s", label, top_text.c_str(), top_score.c_str(),
             utf8_from_utf16(word_choice_dump(top_reading_)).c_str());
    log_text(LogModule::trace, 6, "diffstr", __LINE__, "%s: at (%d,%d) beats correct word [%s]->[%s]%s %s", label,
             word_.box.left, word_.box.top, top_text.c_str(), right_text.c_str(), right_score.c_str(),
             utf8_from_utf16(word_choice_dump(right_reading_)).c_str());
  }

  const WORD_ARC& word_;
  const WORD_CHOICE& top_reading_;
  const WORD_CHOICE& right_reading_;
  std::optional<WordCounter> reason_;
};

}  // namespace

void check_widths(const WORD_ARC& word, const WORD_CHOICE& right, std::vector<int>& counts) {
  const WORD_CHOICE* top = word.words.front();
  if (!top || word.font == 0) return;
  const double of_top = width_deviation(*top, word);
  const WORD_CHOICE* best = nullptr;
  double of_best = kUnknownWidths;
  for (const WORD_CHOICE* reading : word.words) {
    if (reading->flags.has(WordFlag::duplicate)) continue;
    const double deviation = width_deviation(*reading, word);
    // On a tie the earlier reading stays, so a later one must fit strictly better to replace it.
    if (deviation >= of_best) continue;
    best = reading;
    of_best = deviation;
  }
  // The first test also keeps infinity from being subtracted from infinity. A first reading of
  // unknown width against a measured one gives an infinite gain, which passes any finite
  // threshold.
  if (of_best == kUnknownWidths || of_top - of_best <= diffstr_width_threshold) return;
  if (best == &right || word_text_equal(*best, right)) {
    // The text is enough here, while the case below compares addresses and so needs the right
    // reading to be the word's own object. If neither holds, widths would swap one wrong reading
    // for another, and nothing is counted.
    --counts[kWidthsBetter];
  } else if (top == &right) {
    --counts[kWidthsWorse];
    if (of_top == kUnknownWidths) --counts[kWidthsUnknown];
  }
}

void compare_readings(const WORD_ARC& word, const WORD_CHOICE& right, std::vector<int>& counts) {
  if (const auto reason = ReadingComparison(word, right).find_reason()) --counts[*reason];
}

}  // namespace tevk
