/*
 * Cuts each line of letters into pieces where a gap is wider than words leave, and sums up each
 * piece: its box, baseline, words and counts of signs. Lines come first, then the word gap usual
 * on the whole page, which sets the limits for all pieces. Dotted and dashed lines of the page are
 * added last, as they are matched to finished pieces. Gaps are measured between letters as they
 * stand on the page, while boxes and baselines are stored levelled. Pieces keep indices into the
 * page's letters, so these must not be moved while the indices are in use.
 */
#include "engine/tables/text_pieces.h"

#include <string_view>

#include "engine/tables/filled_gap.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

using Letters = std::span<const LETTER>;

bool is_digit(char16_t code) { return code >= u'0' && code <= u'9'; }

/// Neither a letter nor a digit.
bool is_mark(char16_t code) {
  // Setting bit 0x20 turns capitals into small letters, so one range covers both: 'A' (0x41)
  // becomes 'a' (0x61), while '[' (0x5B) becomes 0x7B, beyond 'z'.
  if (code < 0x80) return !is_digit(code) && ((code | 0x20) < u'a' || (code | 0x20) > u'z');
  return code < 0xC0 || (code >= 0x2010 && code < 0x2070);
}

/// What dashed and dotted rules are read as.
bool is_rule_sign(char16_t code) {
  constexpr std::u16string_view kSigns = u"-_=.*~\u2013\u2014\u2022\u00B7";
  return kSigns.find(code) != kSigns.npos;
}

bool is_currency(char16_t code) {
  constexpr std::u16string_view kSigns = u"$\u00A3\u00A5\u20AC";
  return kSigns.find(code) != kSigns.npos;
}

// A half-open range of letters, spaces included. Its height is at least 1, since gaps are divided
// by it.
struct LetterLine {
  int first;
  int end;
  int height;  // mean of its letters
};

/// Whether a letter is a currency's sign that stands apart before its number, as in accounts. Where a line ends with
/// one, they stand behind.
bool is_sign_before_number(Letters letters, const LetterLine& line, int i) {
  // In "Total $ 12" the sign has spaces on both sides and the line ends with a digit, so it goes
  // with 12. In "12 $ 15 $" the last sign shows that signs stand behind their numbers.
  if (!is_currency(letters[i].code) || i == line.first || !letters[i - 1].is_space()) return false;
  const Letters behind = letters.subspan(i + 1, line.end - i - 1);
  if (behind.empty() || !behind.front().is_space()) return false;
  const auto last = std::ranges::find_if_not(behind.rbegin(), behind.rend(), &LETTER::is_space);
  return last != behind.rend() && !is_currency(last->code);
}

std::vector<LetterLine> letter_lines(Letters letters) {
  std::vector<LetterLine> lines;
  const int count = static_cast<int>(letters.size());
  for (int first = 0; first < count; first = lines.back().end) {
    int end = first, height = 0, inked = 0;
    bool is_ended = false;
    // The letter that ends a line still belongs to it. The first letter always passes, so each
    // round of the outer loop moves on.
    for (; end < count && letters[end].zone == letters[first].zone && !is_ended; ++end) {
      if (!letters[end].is_space()) height += letters[end].height, ++inked;
      is_ended = letters[end].is_line_end();
    }
    lines.push_back({first, end, std::max(1, height / std::max(1, inked))});
  }
  return lines;
}

/// What stands between the words of the page, in letter heights: typewriters leave more room than printers. Numbers
/// don't count, as they stand in columns.
double usual_word_gap(Letters letters, const std::vector<LetterLine>& lines) {
  constexpr double kWidest = 1.2;
  std::vector<double> gaps;
  for (const LetterLine& line : lines) {
    for (int i = line.first + 1; i + 1 < line.end; ++i) {
      const LETTER &before = letters[i - 1], &behind = letters[i + 1];
      // Only a single space between two inked letters counts as a word gap.
      if (!letters[i].is_space() || before.is_space() || behind.is_space()) continue;
      if (is_digit(before.code) || is_digit(behind.code)) continue;
      gaps.push_back(static_cast<double>(behind.left - before.right()) / line.height);
    }
  }
  // At most 1.2, so that widely spaced text can't raise the limit for a wide gap above 1.92 letter
  // heights.
  return gaps.empty() ? 0 : std::min(ranked_value(gaps, 1.0 / 3), kWidest);
}

void add_letter(TextPiece& piece, const LETTER& letter, const I2BOX& box, bool is_behind_dot) {
  constexpr int kMostDigits = 4;
  // "2024" grows as 2, 20, 202, 2024. A fifth letter or one that is no digit clears the value, and
  // it stays empty, as later digits need a value to add to.
  const bool is_value = is_digit(letter.code) && piece.letters < kMostDigits && (piece.letters == 0 || piece.value);
  piece.value = is_value ? std::optional(10 * piece.value.value_or(0) + letter.code - u'0') : std::nullopt;
  piece.box |= box;
  // Moves the baseline as far as levelling moved the letter's top. The last letter of the piece
  // decides.
  piece.baseline = letter.baseline + box.top - letter.top;
  piece.text += letter.code;
  ++piece.letters;
  piece.digits += is_digit(letter.code);
  piece.marks += is_mark(letter.code);
  piece.rule_signs += is_rule_sign(letter.code);
  piece.equals_signs += letter.code == u'=';
  piece.leader_dots += letter.code == u'.' && is_behind_dot;
}

/// Rows of dots may have become lines of the page.
void add_drawn_leaders(std::vector<TextPiece>& pieces, const CPage& page, const Slant& slant) {
  for (const RLINE& line : page.Lines()) {
    if (line.is_vertical() || (line.style != PageLineStyle::Dotted && line.style != PageLineStyle::Dashed)) continue;
    const I2BOX box =
        slant.levelled(to_box({std::min(line.x1, line.x2), line.y1, std::max(line.x1, line.x2), line.y2}));
    for (TextPiece& piece : pieces) {
      if (piece.leads_into(box.left, box.centre().y)) piece.leader_dots += box.width() / piece.height;
    }
  }
}

}  // namespace

int usual_letter_height(const CPage& page) {
  constexpr int kSpeck = 4;  // pixels
  std::vector<int> heights;
  for (const LETTER& letter : page.GetLetters().GetText()) {
    if (!letter.is_space() && letter.height > kSpeck) heights.push_back(letter.height);
  }
  return heights.empty() ? 0 : ranked_value(heights);
}

std::vector<TextPiece> text_pieces(const CPage& page, const Slant& slant) {
  const Letters letters = page.GetLetters().GetText();
  const std::vector<LetterLine> lines = letter_lines(letters);
  const double usual_gap = usual_word_gap(letters, lines);
  // With a usual gap of 0.5 heights the limits are 1.3 and 0.65, with 1.0 they are 1.6 and 1.3.
  // The wide one is always the larger.
  const double wide_gap = std::max(1.3, 1.6 * usual_gap), word_gap = std::max(0.6, 1.3 * usual_gap);
  const int usual_height = usual_letter_height(page);
  // Without an image the width of a gap decides alone.
  const CImage* ink = page.GetImage(kOcrImage);

  std::vector<TextPiece> pieces;
  for (const LetterLine& line : lines) {
    const int widest = static_cast<int>(wide_gap * line.height);
    const LETTER* before = nullptr;
    int right = 0;  // of the piece
    bool is_behind_sign = false;
    for (int i = line.first; i < line.end; ++i) {
      const LETTER& letter = letters[i];
      if (letter.is_space()) continue;
      const bool is_sign = is_sign_before_number(letters, line, i);
      const bool is_wide_gap =
          before && !is_behind_sign && letter.left - right > widest &&
          !(ink && is_filled_gap(*ink, *before, letter, std::max(line.height, usual_height), widest));
      // A sign parts from a number before it even at a narrow gap, and the gap behind the sign
      // never parts: "12 $ 15" gives "12" and "$15".
      const bool is_apart = is_wide_gap || (is_sign && before && is_digit(before->code));
      is_behind_sign = is_sign;
      if (!before || is_apart) {
        // The piece before ends here, not at its last letter, so the spaces between go with it.
        // The pieces of a line thus cover all its letters, and moving them by index loses none.
        if (before) pieces.back().end = i;
        TextPiece& piece = pieces.emplace_back();
        piece.first = before ? i : line.first;
        piece.end = line.end;
        piece.height = line.height;
        piece.word_gap = static_cast<int>(word_gap * line.height);
        piece.wide_gap = widest;
        right = letter.right();
      }
      const bool is_behind_dot = before && before->code == u'.';
      const I2BOX box = slant.levelled(letter.box());
      add_letter(pieces.back(), letter, box, is_behind_dot);
      std::vector<TextWord>& words = pieces.back().words;
      // A new piece has no words, so the letter before is only looked at when there is one.
      if (words.empty() || letters[i - 1].is_space()) words.push_back({box.left, box.right, false});
      words.back().right = std::max<int>(words.back().right, box.right);
      words.back().has_digit |= is_digit(letter.code);
      // The furthest edge so far, as a letter may end left of the one before it.
      right = std::max(right, letter.right());
      before = &letter;
    }
  }
  add_drawn_leaders(pieces, page, slant);
  return pieces;
}

}  // namespace tevk
