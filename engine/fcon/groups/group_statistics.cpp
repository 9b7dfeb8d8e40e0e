/*
 * Turns a ring of letters into the measurements of one font. The case mode is found first, because
 * it marks the first capitals of words and decides how capitals are sorted by height. Heights are
 * counted in 64 places, with one number of halvings for the whole ring, telling characters
 * included. Slant, face and ink are then voted on by the letters, and results with too few votes
 * are withdrawn.
 */
#include "engine/fcon/groups/group_statistics.h"

#include <cstdlib>

#include "engine/fcon/groups/height_counts.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/groups/telling_characters.h"
#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kLeaning = 5;  // as italic letters do that show no slant

/// Groups begin with small capitals or don't have them. Marks the first capitals of words.
CaseMode find_case_mode(GALLEY& galley, const LetterRing& ring) {
  const auto begins_word = [&](int i) { return galley.letters[i].status.has(LetterStatus::word_start); };
  SmallCapitals verdict = SmallCapitals::no;
  for (std::size_t i = 0; i < ring.size() && verdict == SmallCapitals::no; ++i)
    if (begins_word(ring[i])) verdict = small_caps_word_test(galley, ring[i]);
  if (verdict != SmallCapitals::yes) return verdict == SmallCapitals::no ? CaseMode::unknown : CaseMode::mixed;

  int letters = 0;
  int lowercase = 0;
  for (const int i : ring) {
    // Called for its marks: measure_heights() needs the first capital of each word to tell it from
    // the small ones.
    if (begins_word(i)) small_caps_word_test(galley, i);
    letters += is_letter_or_digit(galley.letters[i]);
    lowercase += is_lowercase(galley.letters[i]);
    // Small letters among the first ten don't overturn the verdict yet.
    if (letters > 10 && lowercase > frac(letters, 13)) return CaseMode::mixed;
  }
  return CaseMode::small_capitals;
}

/// Drops the height that fewer letters have when the two don't belong to one font.
void drop_odd_height(FONT_GROUP& group) {
  if (group.cap_height == 0 || group.x_height == 0 || group.case_mode == CaseMode::small_capitals ||
      heights_fit(group.cap_height, group.x_height))
    return;
  // The count is negative when it comes from the broad test.
  const int cap_samples = std::abs(group.cap_samples);
  if (!has_capitals(group)) {
    // As an f that goes below the line
    group.cap_height = group.ascender_height = group.cap_samples = 0;
  } else if (cap_samples >= group.x_samples && group.x_samples < 50) {
    group.x_height = group.x_samples = 0;
  } else if (cap_samples < group.x_samples && cap_samples < 50) {
    group.cap_height = 0;
  }
}

void measure_heights(const GALLEY& galley, const LetterRing& ring, int halvings, FONT_GROUP& group) {
  HEIGHT_COUNTS capitals;
  HEIGHT_COUNTS ascenders;  // often higher than capitals
  HEIGHT_COUNTS small;
  HEIGHT_COUNTS at_least_tall;
  for (const int i : ring) {
    const FCON_LETTER& letter = galley.letters[i];
    if (!is_letter_or_digit(letter)) continue;
    const int height = halved(letter.height, halvings);
    if (x_height_letter_test(letter)) {
      small.add(height);
    } else if (group.case_mode == CaseMode::small_capitals) {
      // Capitals that aren't marked as first are small ones, so their height becomes the group's
      // x-height.
      if (is_capital(letter)) (letter.status.has(LetterStatus::first_capital) ? capitals : small).add(height);
    } else if (tall_letter_test(letter)) {
      (is_lowercase(letter) ? ascenders : capitals).add(height);
    }
    if (group.case_mode != CaseMode::small_capitals && tall_letter_broad_test(letter)) at_least_tall.add(height);
  }

  const int tall = capitals.total + ascenders.total;
  group.cap_samples = tall;
  group.capitals = capitals.total;
  if (ascenders.total > 0) group.ascender_height = ascenders.centre() << halvings;
  // Fewer than three capitals don't tell a height alone, so the ascenders join them. This needs
  // group.capitals, set just above, which goes on counting real capitals only.
  if (!has_capitals(group)) capitals.add(ascenders);
  // Too few surely tall letters give way to the broader count. With 2 against 30, 2 is less than
  // 30 / 8 = 3, so the 30 are used and cap_samples becomes -30, the sign telling where they came
  // from.
  if (tall < 10 && (tall == 0 || tall < at_least_tall.total / 8)) {
    capitals = at_least_tall;
    group.cap_samples = -at_least_tall.total;
  }
  group.x_samples = small.total;
  if (capitals.total > 0) group.cap_height = capitals.centre() << halvings;
  if (small.total > 0) group.x_height = small.centre() << halvings;
  drop_odd_height(group);
}

void find_slant(const GALLEY& galley, const LetterRing& ring, FONT_GROUP& group) {
  std::array<int, 16> slants{};
  for (const int i : ring) {
    const FCON_LETTER& letter = galley.letters[i];
    if (letter.punctuation) continue;
    const bool is_round = letter.code == 'o' || letter.code == 'e';
    // Slants 2 and 3 count only in letters at least 19 high. Round letters help only until there
    // are five votes.
    if (letter.slant != 0 && (letter.slant == kUpright || letter.slant > 3 || letter.height >= 19) &&
        !(is_round && group.slant_votes >= 5)) {
      ++slants[letter.slant];
      ++group.slant_votes;
    } else if (letter.slant == 0 && letter.face_form == FaceForm::italic && letter.code != '1') {
      // Italic forms without a measured slant vote as slanted; a '1' doesn't.
      ++slants[kLeaning];
      ++group.slant_votes;
    }
  }
  if (group.slant_votes == 0) return;
  group.slant = group.slant_votes < 3 ? hist_mean_index(slants) : hist_balance_index(slants);

  const bool is_rare = group.slant_votes <= frac(group.letters, 13);
  // Two votes of which one is upright contradict each other, so a slanted result from them is
  // dropped, as is a result of 2.
  if (group.slant == 2 || (group.slant_votes == 2 && group.slant >= 3 && slants[kUpright] > 0)) {
    group.slant = group.slant_votes = 0;
  } else if (group.slant_votes == 1 && (group.slant == 1 || group.slant == 3)) {
    // A vote count of -1 keeps the slant but marks it as resting on a single letter.
    group.slant_votes = -1;
  } else if (group.slant > 1 && is_rare) {
    // A lone slanted vote survives only in a group of up to ten letters; other rare slants are
    // cleared.
    if (group.slant_votes == 1 && group.letters < 11) {
      group.slant_votes = -1;
    } else {
      group.slant = group.slant_votes = 0;
    }
  }
}

void find_face(const GALLEY& galley, const LetterRing& ring, FONT_GROUP& group) {
  int serif = 0;
  int sans_serif = 0;
  for (const int i : ring) {
    const FCON_LETTER& letter = galley.letters[i];
    if (letter.punctuation || letter.code == '1') continue;
    // Italic forms vote for serif.
    serif += letter.face_form == FaceForm::serif || letter.face_form == FaceForm::italic;
    sans_serif += letter.face_form == FaceForm::sans_serif;
  }
  group.face_votes = serif + sans_serif;
  // Fewer than three votes, or a tie, leave the face as it was. Nine votes of ten make it sure,
  // four of five don't.
  if (group.face_votes >= 3 && serif != sans_serif) {
    group.face = serif > sans_serif ? FaceForm::serif : FaceForm::sans_serif;
    group.is_face_sure = percent_of(std::max(serif, sans_serif), group.face_votes) >= 86;
  }
  // Too few votes for the number of letters withdraw even a clear majority.
  if (group.face_votes <= frac(group.letters, 6)) {
    group.face = FaceForm::none;
    group.face_votes = 0;
  }
}

/// The mean of the letters that have ink; 0 when most have none.
int mean_ink(const GALLEY& galley, const LetterRing& ring) {
  int letters = 0;
  int measured = 0;
  int sum = 0;
  for (const int i : ring) {
    const FCON_LETTER& letter = galley.letters[i];
    if (!is_letter_or_digit(letter)) continue;
    ++letters;
    measured += letter.ink_percent != 0;
    sum += letter.ink_percent;
  }
  // Letters without ink add nothing to the sum and aren't divided by. With 20, 30, 40 and two
  // zeros, three of five are measured and the mean is 90 / 3 = 30.
  return measured > 1 && 2 * measured > letters ? sum / measured : 0;
}

}  // namespace

FONT_GROUP collect_group_statistics(FCON_STATE& state, const LetterRing& letters) {
  GALLEY& galley = state.galley;
  const auto count = [&](auto is_counted) {
    return static_cast<int>(std::ranges::count_if(letters, [&](int i) { return is_counted(galley.letters[i]); }));
  };
  // Only letters and digits count here, the same ones that measure_heights() adds, so none of them
  // exceeds the 64 places.
  int tallest = 0;
  for (const int i : letters)
    if (is_letter_or_digit(galley.letters[i])) tallest = std::max(tallest, galley.letters[i].height);
  const int halvings = halvings_for(tallest);

  FONT_GROUP group;
  group.letters = count(is_letter_or_digit);
  // Must come before the heights, which read both the mode and the marks it sets. The letter count
  // above is needed by slant and face to tell rare votes.
  group.case_mode = find_case_mode(galley, letters);
  measure_heights(galley, letters, halvings, group);
  find_slant(galley, letters, group);
  find_face(galley, letters, group);
  group.ink_percent = mean_ink(galley, letters);
  for (std::size_t i = 0; i < kTellingCharacters.size(); ++i)
    group.telling[i] = measure_character(galley, letters, kTellingCharacters[i], halvings);
  return group;
}

}  // namespace tevk
