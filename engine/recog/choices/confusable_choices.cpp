/*
 * Thins out the scored choices of a result and adds readings to it. Resolving goes through stages
 * on one list: spare digits go, then strokes, then full stops and commas are judged, and at last
 * letters and digits are put at no cost's worth where a full stop is found beside. The removals
 * share one walk that never takes the last scored choice, and the tests look only at combined
 * choices of a single code. Adding copies a classifier's choice under another code, then has it
 * combined and given a width cost.
 */
#include "engine/recog/choices/confusable_choices.h"

#include <array>
#include <cstdint>
#include <string_view>
#include <utility>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/context_costs.h"
#include "engine/recog/choices/look_alikes.h"
#include "engine/recog/recog_context.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr char16_t kSlashedL = u'\u0142';

/// The code of a choice that was combined from single characters; 0 for others.
char16_t combined_code(const CHOICE& choice) {
  const bool is_combined = choice.source == CHOICE_SOURCE::RCOMB || choice.source == CHOICE_SOURCE::RCOMBA;
  return is_combined && choice.code_count == 1 ? choice.codes[0] : kEmptyCode;
}

// The choice must be out of the list already. The result forgets it before it is freed, so that no
// pointer to it stays behind.
void drop(CHOICE* choice, CHAR_RESULT& result) {
  result_forget_choice(result, choice);
  choice_free(choice);
}

// Scored choices stand first, so the count ends at the first other one. There is no test for the
// list's end here: `is_scored` has to answer false for null.
int count_scored(const SLIST<CHOICE>& choices) {
  int count = 0;
  for (const CHOICE* choice = choices.front(); is_scored(choice); choice = choices.next_of(choice)) ++count;
  return count;
}

/// Takes out the scored choices that the test names, as long as another one is left, and hands them over.
template <class Test, class Take>
void take_scored(CHAR_RESULT& result, Test is_wanted, Take take) {
  // With three scored choices that are all wanted, two are taken and the third stays, whatever the
  // test says of it.
  int left = count_scored(result.choices);
  SLIST_ITERATOR<CHOICE> place(result.choices);
  for (CHOICE* choice = place.begin(); is_scored(choice) && left > 1;) {
    if (!is_wanted(*choice)) {
      choice = place.next();
      continue;
    }
    // Unlinked before it is handed over, since `take` may free it or put it into another list.
    // After that only the iterator, which then stands on the follower, may be asked for the next
    // one.
    place.remove();
    --left;
    take(choice);
    choice = *place;
  }
}

/// Only the best digit stays.
void keep_one_digit(CHAR_RESULT& result) {
  bool seen = false;
  // The test remembers what it saw, so it has to be asked once for each choice in list order. Of
  // '1', 'l', '7' the '1' stays as the first digit, the 'l' is none, and the '7' goes.
  auto is_another_digit = [&](const CHOICE& choice) {
    const bool is_digit = ChrUIsDigit(combined_code(choice));
    return is_digit && std::exchange(seen, true);
  };
  take_scored(result, is_another_digit, [&](CHOICE* choice) {
    drop(choice, result);
    result.flags.set(ResultFlag::digits_removed);
  });
}

// Whether a scored choice was combined to one of these codes. Choices of several codes, or
// straight from a classifier, match nothing.
bool has_scored(const CHAR_RESULT& result, std::u16string_view codes) {
  for (const CHOICE* choice : result.choices) {
    if (!is_scored(choice)) break;
    const char16_t code = combined_code(*choice);
    if (code != kEmptyCode && codes.find(code) != codes.npos) return true;
  }
  return false;
}

/// Which stroke a code stands for; 0 for one that is none.
int stroke_reading(char16_t code) {
  switch (code) {
    case u'1':
      return kMayBeOne;
    case u'I':
      return kMayBeCapitalI;
    case u'l':
      return kMayBeSmallL;
    case kSlashedL:
      return kMayBeSlashedL;
    default:
      return 0;
  }
}

// A one is allowed only in a word marked as numeric. Without a word, or for a piece that was cut,
// the question asks for the votes alone.
StrokeQuestion stroke_question(const CHAR_RESULT& result, const WORD_ARC* word, int font_id) {
  return {.font_id = font_id,
          .allow_one = word && word->flags.has(ArcFlag::numeric),
          .by_votes_only = !word || result.flags.has(ResultFlag::cut_piece)};
}

/// Puts the strokes that its votes and its shape rule out behind all other readings.
void resolve_strokes(CHAR_RESULT& result, const StrokeQuestion& question, const POLY_REGN& region) {
  // The mask may leave several strokes. If it holds the bits for '1' and 'l', these two stay and
  // 'I' is ruled out. The slashed l stays only when its bit is the sole one.
  const int mask = stroke_class_mask(result, question, region);
  const bool only_slashed_l = mask == kMayBeSlashedL;
  // A 't' has a bar too: by its shape alone each would be a slashed l.
  const bool is_slashed_l_read = has_scored(result, {&kSlashedL, 1});
  auto is_ruled_out = [&](const CHOICE& choice) {
    const char16_t code = combined_code(choice);
    if (code == u't') return only_slashed_l && is_slashed_l_read;
    const int reading = stroke_reading(code);
    return reading == kMayBeSlashedL ? !only_slashed_l : reading != 0 && (mask & reading) == 0;
  };
  // Nobody read the slashed l that alone is left, so the first ruled out stroke takes its code and
  // thereby escapes the removal below. A 't' isn't touched here, as it is ruled out only where a
  // slashed l had been read before.
  if (only_slashed_l && !is_slashed_l_read) {
    for (CHOICE* choice : result.choices) {
      if (!is_scored(choice) || !is_ruled_out(*choice)) continue;
      choice_set_code(*choice, kSlashedL);
      break;
    }
  }
  // Gathered first and put back after the walk, which would otherwise meet them again.
  SLIST<CHOICE> demoted;
  take_scored(result, is_ruled_out, [&](CHOICE* choice) { demoted.append_at_end(choice); });
  while (CHOICE* choice = demoted.pop_front()) {
    // Each gathered choice either returns to the result at no cost's worth or is freed, so none is
    // left without an owner.
    if (combine_keep_demoted > 1) {
      choice->CLP = stored_cost(kNoCost);
      choice_list_insert(choice, result.choices);
    } else {
      drop(choice, result);
    }
  }
}

void resolve_marks(CHAR_RESULT& result) {
  const int mask = punct_class_mask(result);
  auto is_ruled_out = [mask](const CHOICE& choice) {
    const char16_t code = combined_code(choice);
    return (code == u'.' && !(mask & kMayBeFullStop)) || (code == u',' && !(mask & kMayBeComma));
  };
  // Ruled out marks are freed, whatever `combine_keep_demoted` says. A lone '.' stays even if the
  // mask denies it.
  take_scored(result, is_ruled_out, [&](CHOICE* choice) { drop(choice, result); });
}

/// No letter stands for itself and a full stop.
void refuse_letters(CHAR_RESULT& result) {
  for (CHOICE* choice : result.choices) {
    if (!is_scored(choice)) break;
    // Digits are refused as well. The choices stay in the list, but their costs change in place,
    // so the order has to be restored afterwards.
    if (ChrUIsAlNum(combined_code(*choice))) choice->CLP = stored_cost(kNoCost);
  }
  choice_list_reorder_scored(result.choices);
}

/// Whether the result may be the Latin letter, which may have been taken for its double in another script.
bool has_choice(const CHAR_RESULT& result, char16_t code) {
  constexpr int kEnglish = 0;
  // Unlike the tests above this looks at unscored choices too, and at longer ones by their first
  // code.
  for (const CHOICE* choice : result.choices) {
    if (ChrPageModify2Language(choice_code_at(*choice, 0), kEnglish) == code) return true;
  }
  return false;
}

/// The last choice of FWX, or else of CSEL.
const CHOICE* model_for_alternative(const CHAR_RESULT& result) {
  const CHOICE* last_csel = nullptr;
  const CHOICE* last_fwx = nullptr;
  for (const CHOICE* choice : result.choices) {
    if (choice->source == CHOICE_SOURCE::CSEL) last_csel = choice;
    if (choice->source == CHOICE_SOURCE::FWX) last_fwx = choice;
  }
  return last_fwx ? last_fwx : last_csel;
}

// Does nothing when neither classifier left a choice to copy, or when the code is there already.
bool add_alternative_choice(char16_t code, CHAR_RESULT& result, int font_id, POLY_REGN& region) {
  const CHOICE* model = model_for_alternative(result);
  if (!model || has_choice(result, code)) return false;
  CHOICE alternative = *model;
  choice_set_code(alternative, code);
  // An R of 0 becomes 1 and D goes up by one, but not beyond 124: 40 turns into 41, while 124
  // stays.
  if (alternative.R == 0) {
    alternative.R = 1;
    if (alternative.D < 124) ++alternative.D;
  }
  choice_list_insert(choice_new(alternative), result.choices);
  WidthCosts(result, font_id, region).tell(*add_combined_choice(alternative, result, region));
  return true;
}

}  // namespace

void resolve_confusable_choices(CHAR_RESULT& result, const WORD_ARC* word, int font_id, POLY_REGN& region) {
  // The flag tells of this call only.
  result.flags.clear(ResultFlag::digits_removed);
  // Comes before the strokes, because it may settle them: of '7' and '1' only the '7' is left, and
  // the stroke question isn't asked.
  keep_one_digit(result);
  if (has_scored(result, language_has_slashed_l() ? u"1Il\u0142" : u"1Il")) {
    resolve_strokes(result, stroke_question(result, word, font_id), region);
  }
  if (has_scored(result, u".,")) resolve_marks(result);
  if (has_full_stop_beside(result, region.groups)) refuse_letters(result);
}

bool add_confusable_alternatives(CHAR_RESULT& result, int font_id, POLY_REGN& region) {
  struct Pair {
    char16_t read;
    char16_t alternative;
    bool seen = false;
  };
  std::array pairs = {Pair{u'q', u'g'}, Pair{u'D', u'p'}, Pair{u'v', u'y'}};
  bool added = false;
  for (const CHOICE* choice : result.choices) {
    for (Pair& pair : pairs) {
      // Each pair is tried once, even if nothing could be added. A 'D' that fits doesn't use up
      // its pair, so a later misfit 'D' still counts.
      if (pair.seen || choice->code_count != 1 || choice->codes[0] != pair.read) continue;
      if (pair.read == u'D' && !choice->flags.has(ChoiceFlag::misfit)) continue;
      pair.seen = true;
      // This inserts into the list being walked. The new codes 'g', 'p' and 'y' start no pair
      // themselves, so the walk can't feed itself.
      added |= add_alternative_choice(pair.alternative, result, font_id, region);
    }
  }
  return added;
}

}  // namespace tevk
