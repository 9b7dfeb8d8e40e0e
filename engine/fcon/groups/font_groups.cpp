#include "engine/fcon/groups/font_groups.h"

#include <algorithm>

#include "engine/fcon/groups/group_heights.h"
#include "engine/fcon/groups/group_statistics.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/groups/letter_rings.h"
#include "engine/fcon/groups/word_looks.h"
#include "engine/fcon/shapes/letter_shapes.h"

namespace tevk {
namespace {

constexpr int kMostGroups = 499;

/// Letters of the batch that look the same.
std::vector<LetterRing> rings_of_glyphs(FCON_STATE& state) {
  std::vector<LetterRing> characters = telling_letter_rings(state, true);
  if (std::ranges::none_of(characters, [](const LetterRing& ring) { return ring.size() > 1; }))
    characters = telling_letter_rings(state, false);
  std::vector<LetterRing> glyphs;
  for (const LetterRing& ring : characters)
    std::ranges::move(split_rings_by_template(state.galley, ring), std::back_inserter(glyphs));
  return glyphs;
}

/// Makes groups of words that are joined by letters that look the same.
class GroupGrowth {
 public:
  GroupGrowth(FCON_STATE& state, std::span<const LetterRing> glyphs)
      : galley_(state.galley),
        next_alike_(galley_.batch_size, -1),
        reached_by_(galley_.batch_size),
        looks_(looks_of_words(galley_)) {
    for (const LetterRing& ring : glyphs)
      for (std::size_t i = 0; i < ring.size(); ++i) next_alike_[ring[i]] = ring[(i + 1) % ring.size()];
    // A large small letter at the beginning of a text was a capital.
    least_initial_ = state.image.x_resolution() / 5;
  }

  /// Gives the group to the word that begins at `seed` and all that are joined to it; false when the word tells
  /// nothing.
  bool grow(int seed, int group) {
    if (!is_seed(seed)) return false;
    group_ = group;
    slant_ = 0;
    look_ = {};
    add_word(seed);
    struct Step {
      int letter;
      int word_end;
    };
    std::vector<Step> path{{seed, word_end_of(galley_, seed)}};  // from the seed on, the letter in work of each word
    while (!path.empty()) {
      const int here = path.back().letter;
      const int alike = next_alike_[here];
      if (alike >= 0 && galley_.letters[alike].group == 0 && reached_by_[alike] != group) {
        reached_by_[alike] = group;
        const int word = word_start_of(galley_, alike);
        if (add_word(word)) path.push_back({word, word_end_of(galley_, word)});
      } else if (here == path.back().word_end) {
        path.pop_back();
      } else {
        ++path.back().letter;
      }
    }
    return true;
  }

 private:
  bool is_seed(int seed) {
    FCON_LETTER& letter = galley_.letters[seed];
    if (!letter.status.has(LetterStatus::word_end) || next_alike_[seed] >= 0 || tall_letter_test(letter) ||
        x_height_letter_test(letter) || letter.slant != 0)
      return true;
    if (letter.height <= least_initial_) return false;
    if (letter.code == 'p') {
      letter.code = 'P';
    } else if (letter.code == 'y' && letter.width > letter.height) {
      letter.code = 'Y';
    } else {
      return false;
    }
    return true;
  }

  /// Words that lean otherwise get no group at all, those with another face or size one of their own.
  bool add_word(int start) {
    const int slant = word_slant_verdict(galley_, start);
    const std::span<FCON_LETTER> letters = galley_.batch().subspan(start, word_end_of(galley_, start) + 1 - start);
    if ((slant == kUpright && slant_ >= 3) || (slant >= 3 && slant_ == kUpright)) {
      for (FCON_LETTER& letter : letters) {
        letter.status.set(LetterStatus::excluded);
        letter.group = -1;
      }
      return false;
    }
    const WORD_LOOK& look = looks_[start];
    if (!may_share_font(look, look_)) return false;
    if (slant_ == 0) slant_ = slant;
    if (look_.face == FaceForm::none) look_.face = look.face;
    if (look_.x_height == 0) look_.x_height = look.x_height;
    for (FCON_LETTER& letter : letters) letter.group = group_;
    return true;
  }

  GALLEY& galley_;
  std::vector<int> next_alike_;   // -1 for letters in no ring
  std::vector<int> reached_by_;   // the group that found the letter last
  std::vector<WORD_LOOK> looks_;  // of the words that letters stand in
  int least_initial_;
  // Of the group that grows
  int group_ = 0;
  int slant_ = 0;
  WORD_LOOK look_;
};

/// How many groups there are then.
int grow_groups(FCON_STATE& state, std::span<const LetterRing> glyphs) {
  GroupGrowth growth(state, glyphs);
  int count = 0;
  for (int i = 0; i < state.galley.batch_size && count < kMostGroups; ++i) {
    const FCON_LETTER& letter = state.galley.letters[i];
    if (letter.status.has(LetterStatus::word_start) && letter.group == 0 && growth.grow(i, count + 1)) ++count;
  }
  return count;
}

}  // namespace

void fcon_build_font_groups(FCON_STATE& state) {
  const std::vector<LetterRing> glyphs = rings_of_glyphs(state);
  measure_letter_shapes(state, glyphs);
  int count = grow_groups(state, glyphs);
  if (count == 0) {
    count = 1;
    for (FCON_LETTER& letter : state.galley.batch()) letter.group = letter.is_line_end() ? 0 : 1;
  }

  state.group_letters.assign(count + 1, {});
  for (int i = 0; i < state.galley.batch_size; ++i)
    if (const int group = state.galley.letters[i].group; group > 0) state.group_letters[group].push_back(i);
  state.groups.assign(count + 1, {});
  for (int group = 1; group <= count; ++group)
    state.groups[group] = collect_group_statistics(state, state.group_letters[group]);
  estimate_missing_heights(state);
}

}  // namespace tevk
