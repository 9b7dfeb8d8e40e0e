#include "engine/fcon/groups/font_groups.h"

#include <algorithm>

#include "engine/fcon/groups/group_heights.h"
#include "engine/fcon/groups/group_statistics.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/groups/letter_rings.h"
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

struct FaceVotes {
  void add(const FaceVotes& others) {
    serif += others.serif;
    sans_serif += others.sans_serif;
  }
  /// None when the letters don't agree.
  FaceForm face() const {
    if (serif >= 2 && serif > 6 * sans_serif) return FaceForm::serif;
    return sans_serif >= 2 && sans_serif > 6 * serif ? FaceForm::sans_serif : FaceForm::none;
  }

  int serif = 0;
  int sans_serif = 0;
};

FaceVotes votes_of_letters(std::span<const FCON_LETTER> letters) {
  const auto count = [letters](FaceForm form) {
    return static_cast<int>(std::ranges::count(letters, form, &FCON_LETTER::face_form));
  };
  return {count(FaceForm::serif), count(FaceForm::sans_serif)};
}

/// For each letter the face of its word. Words that don't show it have that of their line.
std::vector<FaceForm> faces_of_words(const GALLEY& galley) {
  std::vector<FaceForm> faces(galley.batch_size, FaceForm::none);
  auto line = faces.begin();
  FaceVotes line_votes;
  for (int i = 0; i < galley.batch_size; ++i) {
    if (galley.letters[i].is_line_end()) {
      std::replace(line, faces.begin() + i, FaceForm::none, line_votes.face());
      line = faces.begin() + i + 1;
      line_votes = {};
      continue;
    }
    const int length = word_end_of(galley, i) + 1 - i;
    const FaceVotes votes = votes_of_letters(galley.batch().subspan(i, length));
    std::fill_n(faces.begin() + i, length, votes.face());
    line_votes.add(votes);
    i += length - 1;
  }
  return faces;
}

/// Makes groups of words that are joined by letters that look the same.
class GroupGrowth {
 public:
  GroupGrowth(FCON_STATE& state, std::span<const LetterRing> glyphs)
      : galley_(state.galley),
        next_alike_(galley_.batch_size, -1),
        reached_by_(galley_.batch_size),
        faces_(faces_of_words(galley_)) {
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
    face_ = FaceForm::none;
    add_word(seed);
    std::vector<int> path{seed};  // the letter in work of each word, from the seed on
    while (!path.empty()) {
      const int here = path.back();
      const int alike = next_alike_[here];
      if (alike >= 0 && galley_.letters[alike].group == 0 && reached_by_[alike] != group) {
        reached_by_[alike] = group;
        const int word = word_start_of(galley_, alike);
        if (add_word(word)) path.push_back(word);
      } else if (galley_.letters[here].status.has(LetterStatus::word_end)) {
        path.pop_back();
      } else {
        ++path.back();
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

  /// Words that lean otherwise get no group at all, those with another face one of their own.
  bool add_word(int start) {
    const int slant = word_slant_verdict(galley_, start);
    const FaceForm face = faces_[start];
    const std::span<FCON_LETTER> letters = galley_.batch().subspan(start, word_end_of(galley_, start) + 1 - start);
    if ((slant == kUpright && slant_ >= 3) || (slant >= 3 && slant_ == kUpright)) {
      for (FCON_LETTER& letter : letters) {
        letter.status.set(LetterStatus::excluded);
        letter.group = -1;
      }
      return false;
    }
    if (face != FaceForm::none && face_ != FaceForm::none && face != face_) return false;
    if (slant_ == 0) slant_ = slant;
    if (face_ == FaceForm::none) face_ = face;
    for (FCON_LETTER& letter : letters) letter.group = group_;
    return true;
  }

  GALLEY& galley_;
  std::vector<int> next_alike_;  // -1 for letters in no ring
  std::vector<int> reached_by_;  // the group that found the letter last
  std::vector<FaceForm> faces_;
  int least_initial_;
  // Of the group that grows
  int group_ = 0;
  int slant_ = 0;
  FaceForm face_ = FaceForm::none;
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
