#include "engine/recog/corrections/bare_strokes.h"

#include <algorithm>
#include <utility>

#include "engine/recog/choices/look_alikes.h"
#include "engine/recog/words/word_costs.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// An 'i' may have lost its dot.
bool is_stroke(char16_t code) { return code == u'I' || code == u'l' || code == u'i'; }

/// Typewriters and receipts print a small 'l' with a foot, like a '1'.
bool are_one_and_l(char16_t a, char16_t b) { return (a == u'1' && b == u'l') || (a == u'l' && b == u'1'); }

/// Whether the readings differ, but in nothing except bare strokes and rings.
bool differ_in_strokes(const WORD_CHOICE& a, const WORD_CHOICE& b) {
  if (a.entries.size() != b.entries.size()) return false;
  const bool is_short = a.entries.size() < 3;  // "A1" is as likely as "Al"
  return std::ranges::equal(a.entries, b.entries, [=](const WORD_ENTRY& in_a, const WORD_ENTRY& in_b) {
    if (in_a.result != in_b.result) return false;
    if (choice_equal(*in_a.choice, *in_b.choice)) return true;
    const char16_t code_a = in_a.choice->codes[0], code_b = in_b.choice->codes[0];
    if (is_ring(code_a) && is_ring(code_b)) return may_be_either(*in_a.result, u'O', u'0');
    if (!is_short && are_one_and_l(code_a, code_b)) return true;
    return is_stroke(code_a) && is_stroke(code_b) && may_be_either(*in_a.result, u'I', u'l');
  });
}

/// Whether the character is the first of the capitals that end an abbreviation such as "VoIP".
bool resumes_capitals(std::u16string_view text, std::size_t i) {
  return i >= 2 && i + 1 < text.size() && ChrUIsUpper(text[i - 2]) && ChrUIsLower(text[i - 1]) &&
         !is_stroke(text[i - 1]) && std::ranges::all_of(text.substr(i + 1), ChrUIsUpper);
}

/// Strokes that stand where no text has them: small ones among capitals, an 'I' behind a small letter.
int misplaced_strokes(const WORD_CHOICE& reading) {
  const auto is_other = [](char16_t code) { return !is_stroke(code); };
  const auto count = [&](auto test) {
    return std::ranges::count_if(reading.text, [&](char16_t code) { return is_other(code) && test(code); });
  };
  const bool is_all_capitals = count(ChrUIsUpper) > 1 && count(ChrUIsLower) == 0;
  // Hardly any sentence starts so: it is a numeral.
  int misplaced = reading.text == u"Ill";
  bool behind_small = false;
  for (std::size_t i = 0; i < reading.text.size(); ++i) {
    const char16_t code = reading.text[i];
    if (is_other(code)) {
      behind_small = ChrUIsLower(code);
      continue;
    }
    const bool is_among_capitals = is_all_capitals || resumes_capitals(reading.text, i);
    misplaced += code == u'I' ? behind_small && !is_among_capitals : is_among_capitals;
  }
  return misplaced;
}

bool is_likelier(const WORD_CHOICE& reading, const WORD_CHOICE& other) {
  const bool is_word = reading.kind <= WordKind::system_dictionary;
  // Dictionaries have most words with an 'I' in front with an 'i' too, and take any nought for a number.
  const auto have_as_many = [&](char16_t code) {
    return std::ranges::count(reading.text, code) == std::ranges::count(other.text, code);
  };
  const bool is_told = have_as_many(u'i') && have_as_many(u'0');
  if (is_told && is_word != (other.kind <= WordKind::system_dictionary)) return is_word;
  return misplaced_strokes(reading) + misplaced_rings(reading) < misplaced_strokes(other) + misplaced_rings(other);
}

/// Whether the reading is a short number, and the other one has bare strokes for its ones, or a small "o" for noughts
/// as low as that. Long ones may be codes that have letters.
bool is_number_of(const WORD_CHOICE& reading, const WORD_CHOICE& other) {
  constexpr int kMostDigits = 4;
  const auto is_certain = [](char16_t code) { return ChrUIsDigit(code) && code != u'0' && code != u'1'; };
  const auto is_letter = [](char16_t code) { return ChrUIsAlNum(code) && !ChrUIsDigit(code); };
  return std::ranges::any_of(reading.text, is_certain) && std::ranges::none_of(reading.text, is_letter) &&
         std::ranges::count_if(reading.text, ChrUIsDigit) <= kMostDigits &&
         std::ranges::equal(reading.text, other.text, [](char16_t code, char16_t in_other) {
           return code == in_other || (code == u'1' && is_stroke(in_other)) || (code == u'0' && in_other == u'o');
         });
}

/// Whether the reading ends as "1st" and "21st" do, and the other one has a bare stroke for the one.
bool is_first_of(const WORD_CHOICE& reading, const WORD_CHOICE& other) {
  constexpr std::u16string_view kFirst = u"1st";
  const std::size_t one = reading.text.find(kFirst);
  if (one == reading.text.npos || other.kind <= WordKind::system_dictionary || !is_stroke(other.text[one]))
    return false;
  const auto is_letter = [](char16_t code) { return ChrUIsAlpha(code); };
  const std::u16string_view text = reading.text;
  std::u16string as_other = reading.text;
  as_other[one] = other.text[one];
  return as_other == other.text && std::ranges::none_of(text.substr(0, one), is_letter) &&
         std::ranges::none_of(text.substr(one + kFirst.size()), is_letter);
}

}  // namespace

void rate_bare_strokes(const SC_WORD& readings) {
  for (WORD_CHOICE* likelier : readings) {
    if (!likelier) continue;
    for (WORD_CHOICE* other : readings) {
      if (!other || likelier->pri >= other->pri) continue;
      if (likelier->text.size() != other->text.size() || likelier->text == other->text) continue;
      const bool has_one =
          std::ranges::any_of(likelier->text, [](char16_t code) { return code == u'0' || code == u'1'; });
      const bool is_better = (has_one && (is_number_of(*likelier, *other) || is_first_of(*likelier, *other))) ||
                             (differ_in_strokes(*likelier, *other) && is_likelier(*likelier, *other));
      if (!is_better) continue;
      likelier->pri = std::exchange(other->pri, other->pri - kOutOfTheRace);
      word_choice_total(*likelier);
      word_choice_total(*other);
    }
  }
}

}  // namespace tevk
