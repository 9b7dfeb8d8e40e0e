/*
 * Collects letter numbers from a batch by line, character, group, template or run. Rings keep the
 * letters in reading order and hold indices into the galley, so they stay valid only while letters
 * keep their places. Most functions only read the galley; join_blanks() instead marks or recodes
 * letters and shortens the list of lines. The marks it sets keep those letters out of the rings
 * that groups begin with.
 */
#include "engine/fcon/groups/letter_rings.h"

#include <algorithm>
#include <unordered_map>

#include "engine/fcon/groups/character_forms.h"
#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

template <class Takes>
std::vector<LetterRing> rings_of_characters(const GALLEY& galley, Takes takes) {
  std::vector<LetterRing> rings(kCharSlots);
  for (int i = 0; i < galley.batch_size; ++i) {
    const FCON_LETTER& letter = galley.letters[i];
    if (letter.is_line_end() || !takes(letter)) continue;
    if (const std::optional<int> slot = fcon_char_slot(letter.code)) rings[*slot].push_back(i);
  }
  // Empty rings go, so a ring's place in the result no longer tells its slot. Characters without a
  // slot are in no ring.
  std::erase_if(rings, [](const LetterRing& ring) { return ring.empty(); });
  return rings;
}

bool may_start_group(const FCON_LETTER& letter) {
  return !letter.punctuation && !letter.status.has_any(Flags(LetterStatus::excluded) | LetterStatus::small_capital);
}

/// A ring for each number that `key` has; letters with 0 are alone.
std::vector<LetterRing> split_ring(const GALLEY& galley, const LetterRing& ring, int FCON_LETTER::*key) {
  // Numbers 3, 0, 3, 0 give the parts {0, 2}, {1} and {3}. The map does store a place for 0, but
  // it isn't used.
  std::vector<LetterRing> parts;
  std::unordered_map<int, std::size_t> part_of;
  for (const int i : ring) {
    const int number = galley.letters[i].*key;
    const auto [place, is_new] = part_of.try_emplace(number, parts.size());
    if (is_new || number == 0) {
      parts.push_back({i});
    } else {
      parts[place->second].push_back(i);
    }
  }
  return parts;
}

}  // namespace

// Line ends that follow each other make no empty line.
std::vector<BATCH_LINE> lines_of(const GALLEY& galley) {
  std::vector<BATCH_LINE> lines;
  for (int i = 0; i < galley.batch_size; ++i) {
    if (galley.letters[i].is_line_end()) continue;
    const int first = i;
    while (i + 1 < galley.batch_size && !galley.letters[i + 1].is_line_end()) ++i;
    lines.push_back({first, i + 1});
  }
  return lines;
}

void join_blanks(GALLEY& galley, std::vector<BATCH_LINE>& lines) {
  int longest = 0;
  // Measured before any joining, so joined lines can't raise the limit for later ones.
  for (const BATCH_LINE& line : lines) longest = std::max(longest, line.last - line.first);
  for (std::size_t i = 1; i < lines.size();) {
    const auto [first, last] = lines[i];
    BATCH_LINE& above = lines[i - 1];
    const std::span<FCON_LETTER> letters = galley.batch().subspan(first, last - first);
    const bool is_blank = std::ranges::all_of(letters, [](const auto& each) { return is_one_of(each.code, "_-"); });
    // With a longest line of 60, a line of 20 takes up 40 dashes but not 41. Those that don't fit
    // get the reject code instead.
    if (is_blank && above.last - above.first + last - first <= longest) {
      // Starts at the old end of the line above, so the line end between the two is marked as
      // well.
      for (int k = above.last; k < last; ++k) galley.letters[k].status.set(LetterStatus::excluded);
      above.last = last;
      lines.erase(lines.begin() + static_cast<std::ptrdiff_t>(i));
      // The next line has moved to this place, so i stays; a further blank line may join the same
      // line.
      continue;
    }
    if (is_blank) {
      for (FCON_LETTER& letter : letters) letter.code = kRejectEngineCode;
    }
    ++i;
  }
}

std::vector<LetterRing> letter_slot_rings(FCON_STATE& state) {
  return rings_of_characters(state.galley, [](const FCON_LETTER& letter) { return !letter.punctuation; });
}

std::vector<LetterRing> telling_letter_rings(FCON_STATE& state, bool skip_both_cases) {
  return rings_of_characters(state.galley, [skip_both_cases](const FCON_LETTER& letter) {
    // Leaving out characters that look alike in both cases avoids beginning a group with a letter
    // whose case, and so whose height, is in doubt.
    return may_start_group(letter) && !(skip_both_cases && character_form(letter.code).has(CharacterForm::both_cases));
  });
}

LetterRing ring_of_c_and_e(const GALLEY& galley) {
  LetterRing ring;
  for (int i = 0; i < galley.batch_size; ++i) {
    const FCON_LETTER& letter = galley.letters[i];
    if (is_one_of(letter.code, "ce") && may_start_group(letter) && !letter.status.has(LetterStatus::bold))
      ring.push_back(i);
  }
  return ring;
}

std::vector<LetterRing> ring_split_by_group(const GALLEY& galley, const LetterRing& ring) {
  return split_ring(galley, ring, &FCON_LETTER::group);
}
std::vector<LetterRing> split_rings_by_template(const GALLEY& galley, const LetterRing& ring) {
  return split_ring(galley, ring, &FCON_LETTER::template_id);
}

// A letter that has a group, or is a line end, gives an empty ring.
LetterRing ring_ungrouped_run(const GALLEY& galley, int letter) {
  LetterRing ring;
  for (; letter < galley.batch_size; ++letter) {
    const FCON_LETTER& here = galley.letters[letter];
    if (here.group != 0 || here.is_line_end()) break;
    // Small capitals are passed over without ending the run.
    if (!here.status.has(LetterStatus::small_capital)) ring.push_back(letter);
  }
  return ring;
}

}  // namespace tevk
