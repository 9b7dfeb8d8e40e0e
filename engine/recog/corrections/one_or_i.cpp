#include "engine/recog/corrections/one_or_i.h"

#include <algorithm>
#include <vector>

#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/look_alikes.h"
#include "engine/recog/words/word_costs.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// What a letter's cost loses when the following word speaks against it.
constexpr int kWordAgainstOne = 400000;  // more than any cost: the word decides where the image doesn't tell
constexpr int kWordAgainstI = 25000;
constexpr int kClearlyOne = 120000;  // a '1' that reads better than an 'I' by this stays one before any word

constexpr std::u16string_view kBesideFigures = u"$¢£¤¥º€";

bool is_one_or_i(char16_t code) { return code == u'1' || code == u'I'; }

bool is_good_dictionary_word(const WORD_CHOICE& reading) {
  return reading.kind == WordKind::system_dictionary && (reading.dictionary_class < DictionaryClass::compound ||
                                                         reading.dictionary_class == DictionaryClass::pure_number);
}

/// Whether the texts differ, but in nothing except 'I' and '1'.
bool are_alternatives(std::u16string_view a, std::u16string_view b) {
  return a != b && std::ranges::equal(a, b, [](char16_t in_a, char16_t in_b) {
           return in_a == in_b || (is_one_or_i(in_a) && is_one_or_i(in_b));
         });
}

/// The character behind each code of the text. There are fewer where a neighbour, which shares choices, has written
/// them in another script.
std::vector<WORD_ENTRY> entries_by_code(const WORD_CHOICE& reading) {
  std::vector<WORD_ENTRY> entries;
  for (const WORD_ENTRY& entry : reading.entries) {
    const std::u16string_view codes = choice_codes(*entry.choice);
    const bool is_shown = std::u16string_view(reading.text).substr(entries.size()).starts_with(codes);
    if (is_shown) entries.insert(entries.end(), codes.size(), entry);
  }
  return entries;
}

/// What speaks for one of two characters, one of them an 'I' and the other a '1'. The following word alone never makes
/// a '1' of an 'I': too many words can follow both.
int cost_of(const WORD_ENTRY& entry, FollowingWord following) {
  const bool is_i = entry.choice->codes[0] == u'I';
  const int cost = single_i_cost(*entry.result, *entry.choice);
  if (following == FollowingWord::goes_with_i && !is_i) return cost - kWordAgainstOne;
  if (following == FollowingWord::other && is_i && cost < 0) return cost - kWordAgainstI;
  return cost;
}

bool is_clearly_one(const WORD_ENTRY& entry, const WORD_ENTRY& as_i) {
  return entry.choice->codes[0] == u'1' && choice_cost(*entry.choice) > choice_cost(*as_i.choice) + kClearlyOne;
}

/// How much better one of the two is in the place of the other.
int gain_of(const WORD_ENTRY& other, const WORD_ENTRY& entry, FollowingWord following) {
  if (is_clearly_one(other, entry)) return 1;
  if (is_clearly_one(entry, other)) return -1;
  return cost_of(other, following) - cost_of(entry, following);
}

/// Whether the letters around decide, and not the strokes themselves.
bool stands_in_word(const WORD_CHOICE& reading) {
  return std::ranges::any_of(reading.text, [](char16_t code) { return ChrUIsAlNum(code) && !is_one_or_i(code); });
}

/// Whether the other reading is better wherever the two differ.
bool is_better(const WORD_CHOICE& other, const WORD_CHOICE& top, FollowingWord following) {
  const bool has_figures = top.text.find_first_of(kBesideFigures) != top.text.npos;
  if (!has_figures && stands_in_word(top)) return false;
  const std::vector<WORD_ENTRY> other_entries = entries_by_code(other);
  const std::vector<WORD_ENTRY> top_entries = entries_by_code(top);
  if (other_entries.size() < other.text.size() || top_entries.size() < top.text.size()) return false;
  bool better = false;
  for (std::size_t i = 0; i < top.text.size(); ++i) {
    if (top.text[i] == other.text[i]) continue;
    const int gain =
        has_figures ? (other.text[i] == u'1' ? 1 : -1) : gain_of(other_entries[i], top_entries[i], following);
    if (gain < 0) return false;
    if (gain > 0) better = true;
  }
  return better;
}

}  // namespace

FollowingWord following_word(const WORD_CHOICE& reading) {
  if (reading.dictionary_class == DictionaryClass::post_i) return FollowingWord::goes_with_i;
  return reading.kind <= WordKind::system_dictionary ? FollowingWord::other : FollowingWord::unknown;
}

void prefer_tall_letter_reading(SLIST<WORD_CHOICE>& readings, FollowingWord following) {
  WORD_CHOICE* const top = readings.front();
  if (!top) return;
  const bool ends_in_ones = top->text.ends_with(u"11");
  bool may_be_il = false;
  for (WORD_CHOICE* reading = readings.next_of(top); reading; reading = readings.next_of(reading)) {
    if (is_good_dictionary_word(*top) && !is_good_dictionary_word(*reading)) continue;
    if (reading->text.size() != top->text.size()) continue;
    if (ends_in_ones && reading->text.ends_with(u"Il")) may_be_il = true;
    if (ends_in_ones && may_be_il && following == FollowingWord::unknown && reading->text.ends_with(u"II")) {
      following = FollowingWord::goes_with_i;
    }
    if (!are_alternatives(top->text, reading->text) || !is_better(*reading, *top, following)) continue;
    readings.remove(reading);
    readings.insert_at_front(reading);
    reading->cls = top->cls + 1;
    word_choice_total(*reading);
    return;
  }
}

}  // namespace tevk
