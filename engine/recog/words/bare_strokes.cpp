#include "engine/recog/words/bare_strokes.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/recog/words/word_costs.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kSameDistance = 2;

/// An 'i' may have lost its dot.
bool is_stroke(char16_t code) { return code == u'I' || code == u'l' || code == u'i'; }

const CHOICE* choice_of_image(const CHAR_RESULT& result, char16_t code) {
  for (const CHOICE* choice : result.choices) {
    if (choice->source == CHOICE_SOURCE::CSEL && choice->code_count == 1 && choice->codes[0] == code) return choice;
  }
  return nullptr;
}

/// Whether the image says nothing of which of both it is.
bool is_bare(const CHAR_RESULT& result) {
  const CHOICE* capital = choice_of_image(result, u'I');
  const CHOICE* small = choice_of_image(result, u'l');
  return capital && small && std::abs(capital->D - small->D) <= kSameDistance;
}

/// Whether the readings differ, but in nothing except bare strokes.
bool differ_in_strokes(const WORD_CHOICE& a, const WORD_CHOICE& b) {
  if (a.text == b.text || a.entries.size() != b.entries.size()) return false;
  return std::ranges::equal(a.entries, b.entries, [](const WORD_ENTRY& in_a, const WORD_ENTRY& in_b) {
    if (in_a.result != in_b.result) return false;
    if (choice_equal(*in_a.choice, *in_b.choice)) return true;
    return is_stroke(in_a.choice->codes[0]) && is_stroke(in_b.choice->codes[0]) && is_bare(*in_a.result);
  });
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
  for (const char16_t code : reading.text) {
    misplaced += code == u'I' ? behind_small : is_stroke(code) && is_all_capitals;
    if (is_other(code)) behind_small = ChrUIsLower(code);
  }
  return misplaced;
}

bool is_likelier(const WORD_CHOICE& reading, const WORD_CHOICE& other) {
  const bool is_word = reading.kind <= WordKind::system_dictionary;
  // Dictionaries have most words with an 'I' in front with an 'i' too.
  const bool is_told = std::ranges::count(reading.text, u'i') == std::ranges::count(other.text, u'i');
  if (is_told && is_word != (other.kind <= WordKind::system_dictionary)) return is_word;
  return misplaced_strokes(reading) < misplaced_strokes(other);
}

}  // namespace

void rate_bare_strokes(const SC_WORD& readings) {
  for (WORD_CHOICE* likelier : readings) {
    for (WORD_CHOICE* other : readings) {
      if (!likelier || !other || likelier->pri >= other->pri) continue;
      if (!differ_in_strokes(*likelier, *other) || !is_likelier(*likelier, *other)) continue;
      likelier->pri = std::exchange(other->pri, other->pri - kOutOfTheRace);
      word_choice_total(*likelier);
      word_choice_total(*other);
    }
  }
}

}  // namespace tevk
