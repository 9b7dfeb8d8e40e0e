#include "engine/recog/words/word_junk.h"

#include <algorithm>
#include <string_view>

#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/recog.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/recog_context.h"
#include "engine/recog/words/word_keys.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr char16_t kBullet = u'\u2022';
constexpr int kBulletScore = -100;
constexpr int kLeastTextScore = -49320;  // one word in four

/// Asks the model rather than the rules below, which tell more as long as no text with dirt was counted for it.
INT_THRESHOLD junk_by_model{0};
constexpr std::size_t kJunkTree = 3;

INT_THRESHOLD junk_line_exempt{1};
DOUBLE_THRESHOLD junk_min_measure{0.0};

/// Labels that stand about in a drawing or a form look odd, and are text all the same.
bool is_exempt(const POLY_REGN& region) { return junk_line_exempt && region.alignment == Alignment::irregular; }

/// The word may have put a character's double in its place, as '1' for 'l': what is printed clearly stays text.
int cost_as_text(const WORD_ENTRY& character) {
  constexpr int kClear = -1824;
  const CHOICE* best = character.result->choices.front();
  const bool is_clear = best && best->flags.has(ChoiceFlag::scored) && best->CLP * 10 > kClear;
  return is_clear && choices_agree(best, character.choice) ? 0 : character.choice->CLP * 10;
}

/// The worst character alone would tell little: true words have a bad one as well.
int mean_choice_cost(const WORD_CHOICE& reading) {
  int sum = 0;
  for (const WORD_ENTRY& entry : reading.entries) sum += cost_as_text(entry);
  return reading.entries.empty() ? 0 : sum / static_cast<int>(reading.entries.size());
}

bool is_number(std::u16string_view text) {
  constexpr int kFewestDigits = 3;
  const auto digits = std::ranges::count_if(text, ChrUIsDigit);
  return digits >= kFewestDigits && 10 * digits > 6 * std::ssize(text);
}

/// Borders and creases look so, and dictionaries have them all the same.
bool is_bare_stroke(std::u16string_view text) {
  constexpr std::u16string_view kStrokes = u"Il1|!";
  return text.size() == 1 && kStrokes.find(text[0]) != kStrokes.npos;
}

/// Classifiers hardly know a thin one, but dirt is seldom so long and level.
bool is_dash(const WORD_CHOICE& reading) {
  if (reading.text != u"-") return false;
  const I2BOX& box = reading.entries.front().result->box;
  const LineRows& rows = reading.entries.front().result->first_group->rows;
  return box.width() > 4 * box.height() && box.width() >= rows.base - rows.mean &&
         box.width() <= 2 * (rows.base - rows.top);
}

/// Dirt isn't of one height: these are capitals or figures in a font that classifiers hardly know.
bool is_even_row(const WORD_CHOICE& reading) {
  constexpr int kFewest = 5, kFewestWide = 3;
  if (std::ssize(reading.entries) < kFewest) return false;
  I2BOX row;
  int wide = 0;  // Strokes of hatching are as even.
  for (const WORD_ENTRY& entry : reading.entries) {
    row |= entry.result->box;
    wide += 2 * entry.result->box.width() > entry.result->box.height();
  }
  const auto fills_row = [&row](const WORD_ENTRY& entry) {
    const I2BOX& box = entry.result->box;
    return 10 * std::max(box.top - row.top, row.bottom - box.bottom) <= row.height();
  };
  return wide >= kFewestWide && std::ranges::all_of(reading.entries, fills_row);
}

/// How likely the reading is text, in the scale of costs.
int text_score(const WORD_CHOICE& reading) {
  if ((reading.text.size() == 1 && reading.text[0] == kBullet) || is_dash(reading)) return kBulletScore;
  // Words that dictionaries have may be printed worse, and digits look like each other.
  constexpr int kTrust = 2;
  const bool is_word = reading.kind <= WordKind::system_dictionary && !is_bare_stroke(reading.text);
  const bool is_trusted = is_word || is_number(reading.text) || is_even_row(reading);
  return mean_choice_cost(reading) / (is_trusted ? kTrust : 1);
}

}  // namespace

void rate_word_entry_junk(POLY_REGN& region, int position, float noise) {
  const auto& [word, reading] = region.word_positions[position];
  const bool asks_model = junk_by_model && reading->text != std::u16string_view(&kBullet, 1);
  reading->w = asks_model ? dimtree_lookup(recog_context().model.word_trees[kJunkTree], 0,
                                           word_junk_key(region.word_positions, static_cast<std::size_t>(position)))
                          : text_score(*reading);
  const bool is_suspect = reading->w < kLeastTextScore && teeout_discard_junk && !word->flags.has(ArcFlag::fixed);
  word->flags.set(ArcFlag::junk, is_suspect && !is_exempt(region) && noise > junk_min_measure);
}

}  // namespace tevk
