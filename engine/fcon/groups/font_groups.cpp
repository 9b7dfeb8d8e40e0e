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
        glyphs_(glyphs),
        glyph_of_(galley_.batch_size, -1),
        reached_by_(glyphs.size()),
        looks_(looks_of_words(galley_)) {
    for (std::size_t i = 0; i < glyphs.size(); ++i)
      for (const int letter : glyphs[i]) glyph_of_[letter] = static_cast<int>(i);
    // A large small letter at the beginning of a text was a capital.
    least_initial_ = state.image.x_resolution() / 5;
  }

  /// Gives the group to the word that begins at `seed` and all that are joined to it; false when the word tells
  /// nothing.
  bool grow_font_group(int seed, int group) {
    if (!is_seed(seed)) return false;
    group_ = group;
    slant_ = 0;
    look_ = {};
    words_.clear();
    add_word(seed);
    for (std::size_t i = 0; i < words_.size(); ++i)
      for (int letter = words_[i]; letter <= word_end_of(galley_, words_[i]); ++letter) add_words_with(letter);
    return true;
  }

 private:
  bool is_seed(int seed) {
    FCON_LETTER& letter = galley_.letters[seed];
    if (!letter.status.has(LetterStatus::word_end) || glyph_of_[seed] >= 0 || tall_letter_test(letter) ||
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

  void add_words_with(int letter) {
    const int glyph = glyph_of_[letter];
    if (glyph < 0 || reached_by_[glyph] == group_) return;
    reached_by_[glyph] = group_;
    for (const int other : glyphs_[glyph])
      if (galley_.letters[other].group == 0) add_word(word_start_of(galley_, other));
  }

  /// Words that lean otherwise get no group at all, those with another face or size one of their own.
  void add_word(int start) {
    const int slant = word_slant_verdict(galley_, start);
    const std::span<FCON_LETTER> letters = galley_.batch().subspan(start, word_end_of(galley_, start) + 1 - start);
    if ((slant == kUpright && slant_ >= 3) || (slant >= 3 && slant_ == kUpright)) {
      for (FCON_LETTER& letter : letters) {
        letter.status.set(LetterStatus::excluded);
        letter.group = -1;
      }
      return;
    }
    const WORD_LOOK& look = looks_[start];
    if (!may_share_font(look, look_)) return;
    if (slant_ == 0) slant_ = slant;
    if (look_.face == FaceForm::none) look_.face = look.face;
    if (look_.x_height == 0) look_.x_height = look.x_height;
    for (FCON_LETTER& letter : letters) letter.group = group_;
    words_.push_back(start);
  }

  GALLEY& galley_;
  std::span<const LetterRing> glyphs_;
  std::vector<int> glyph_of_;     // each letter's; -1 for none
  std::vector<int> reached_by_;   // the group that found the glyph last
  std::vector<WORD_LOOK> looks_;  // of the words that letters stand in
  int least_initial_;
  // Of the group that grows
  int group_ = 0;
  std::vector<int> words_;  // by their first letters
  int slant_ = 0;
  WORD_LOOK look_;
};

/// How many groups there are then.
int grow_groups(FCON_STATE& state, std::span<const LetterRing> glyphs) {
  GroupGrowth growth(state, glyphs);
  int count = 0;
  for (int i = 0; i < state.galley.batch_size && count < kMostGroups; ++i) {
    const FCON_LETTER& letter = state.galley.letters[i];
    if (letter.status.has(LetterStatus::word_start) && letter.group == 0 && growth.grow_font_group(i, count + 1))
      ++count;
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
