/*
 * Finds heights for groups that have none, in three stages. Each such group is first weighed by
 * its whole ring, then takes the heights of the most similar group in the words beside it, if
 * there is one. What still lacks heights at the end gets the capital height and face of the
 * largest fully measured group. Groups are handled in rising order, so a later one can borrow what
 * an earlier one has just received.
 */
#include "engine/fcon/groups/group_heights.h"

#include <cstdlib>
#include <string_view>

#include "engine/fcon/groups/character_forms.h"
#include "engine/fcon/groups/height_counts.h"
#include "engine/fcon/groups/letter_predicates.h"

namespace tevk {
namespace {

/// Whether neither its capitals nor its small letters tell how high it is.
bool group_lacks_heights(const FONT_GROUP& group) {
  // A negative cap_samples, which stands for a broader count of tall letters, still counts as
  // having samples.
  return (group.cap_height == 0 && group.x_height == 0) || (group.cap_samples == 0 && group.x_samples == 0);
}

/// How well a character's height tells that of its font.
struct HeightWeight {
  bool is_tall;
  int weight;
};
// Characters in none of the lists, such as 'H' or 'd', are tall with weight 64, so one of them
// counts as much as eight of 'O'. Codes from 128 up are outside the lists and go by their form.
HeightWeight height_weight(uint16_t code) {
  constexpr struct {
    std::string_view characters;
    HeightWeight height;
  } kWeights[] = {
      {"aemnr", {false, 64}},         {"cosuvwxz", {false, 8}},           {"\"'*+,-.:;=^_`~", {false, 1}},
      {"1CIOSUVWXZijlty", {true, 8}}, {"!#$%&()/<>[]{}@\\|?", {true, 1}},
  };
  if (code >= 128) return {!character_form(code).has(CharacterForm::x_height), 8};
  for (const auto& [characters, height] : kWeights)
    if (characters.find(static_cast<char>(code)) != std::string_view::npos) return height;
  return {true, 64};
}

/// By all letters of the group, punctuation as well.
void weigh_heights(const GALLEY& galley, const LetterRing& ring, FONT_GROUP& group) {
  int tallest = 0;
  for (const int i : ring) tallest = std::max(tallest, galley.letters[i].height);
  // The counts have 64 places, so heights are halved to fit and the centres shifted back. A
  // tallest letter of 130 gives 65 after one halving, which is still too much, and 33 after two.
  const int halvings = halvings_for(tallest);
  HEIGHT_COUNTS tall;
  HEIGHT_COUNTS small;
  for (const int i : ring) {
    const auto [is_tall, weight] = height_weight(galley.letters[i].code);
    (is_tall ? tall : small).add(halved(galley.letters[i].height, halvings), weight);
    // Samples count letters, while the totals in the height counts are sums of weights.
    ++(is_tall ? group.cap_samples : group.x_samples);
  }
  if (tall.total > 0) group.cap_height = tall.centre() << halvings;
  if (small.total > 0) group.x_height = small.centre() << halvings;
  if (group.cap_height == 0 || group.x_height == 0) return;
  // With an x-height of 20, capitals fit from 25 to 35. Outside that range a height goes only if
  // the other has more than three times its weight; otherwise both stay for now.
  if (group.case_mode != CaseMode::small_capitals && !heights_fit(group.cap_height, group.x_height)) {
    if (tall.total > 3 * small.total) {
      group.x_height = group.x_samples = 0;
    } else if (small.total > 3 * tall.total) {
      group.cap_height = 0;
    }
  }
  // Capitals can't be lower than small letters, so the height with less weight goes, and the
  // capitals' on a tie.
  if (group.cap_height != 0 && group.x_height != 0 && group.cap_height < group.x_height)
    (tall.total <= small.total ? group.cap_height : group.x_height) = 0;
}

/// The groups beside a group whose heights are most like its own.
class ClosestNeighbours {
 public:
  // Crosswise, capitals are compared with one and a half times the other's x-height, and small
  // letters with two thirds of its capital height. This serves neighbours that have only the
  // opposite height.
  ClosestNeighbours(const FONT_GROUP& group, bool crosswise) : group_(group), crosswise_(crosswise) {}

  void compare(const FONT_GROUP& other) {
    if (crosswise_) {
      by_cap_.take(group_.cap_height, other.x_height * 3 / 2, other);
      by_x_.take(group_.x_height, other.cap_height * 2 / 3, other);
    } else {
      by_cap_.take(group_.cap_height, other.cap_height, other);
      by_x_.take(group_.x_height, other.x_height, other);
    }
  }
  /// Null when there was none to compare with.
  const FONT_GROUP* best() const { return by_x_.distance >= by_cap_.distance * 2 / 3 ? by_cap_.group : by_x_.group; }

 private:
  struct Closest {
    void take(int height, int other_height, const FONT_GROUP& other) {
      // An unknown height matches nothing, and of equally close groups the first one stays.
      if (height == 0 || other_height == 0 || std::abs(height - other_height) >= distance) return;
      distance = std::abs(height - other_height);
      group = &other;
    }
    // This start value makes best() pass over a side without a match. Differences in x-height
    // weigh more: against a capital difference of 6, one of 3 wins and one of 4 loses.
    int distance = 65536;
    const FONT_GROUP* group = nullptr;
  };
  const FONT_GROUP& group_;
  bool crosswise_;
  Closest by_cap_;
  Closest by_x_;
};

/// The group in the words beside it that is most like it; null for none.
const FONT_GROUP* closest_neighbour(const FCON_STATE& state, int group, bool crosswise) {
  const GALLEY& galley = state.galley;
  ClosestNeighbours neighbours(state.groups[group], crosswise);
  const auto compare = [&](int word) {
    const int other = galley.letters[galley.words[word].first].group;
    // A neighbouring word is judged by the group of its first letter.
    if (other > 0 && other != group) neighbours.compare(state.groups[other]);
  };
  int before = -1;
  for (const int i : state.group_letters[group]) {
    const int word = galley.letters[i].word;
    // A word is looked up once for a run of its letters. Neighbours across a sentence boundary are
    // left out below.
    if (word == before || word < 0) continue;
    before = word;
    const Flags<WordMark> marks = galley.words[word].flags;
    if (!marks.has(WordMark::sentence_start) && word > 0) compare(word - 1);
    if (!marks.has(WordMark::sentence_end) && word + 1 < std::ssize(galley.words)) compare(word + 1);
  }
  return neighbours.best();
}

// Like heights are tried before crosswise ones. A neighbour's heights replace both of the group's,
// even those just weighed, and a zero is copied too.
void borrow_neighbour_heights(FCON_STATE& state, int number) {
  const FONT_GROUP* other = closest_neighbour(state, number, false);
  if (!other) other = closest_neighbour(state, number, true);
  FONT_GROUP& group = state.groups[number];
  if (other) {
    group.cap_height = other->cap_height;
    group.x_height = other->x_height;
  } else if (group.letters == 0) {
    group.cap_height = group.x_height = 0;  // signs alone don't tell how high letters are
  }
}

/// Gives the groups that still lack heights those of the largest group.
void default_group_heights(FCON_STATE& state) {
  // Used if no group has both heights with samples: a resolution of 300 gives 300 * 9 / 72 = 37.
  FONT_GROUP usual{.cap_height = state.image.x_resolution() * 9 / 72, .face = FaceForm::serif, .is_face_sure = true};
  for (const FONT_GROUP& group : state.groups)
    if (group.cap_samples > 0 && group.cap_height > 0 && group.x_samples > 0 && group.x_height > 0 &&
        group.letters > usual.letters)
      usual = group;
  // Group 0 stands for none and is skipped, so the list must not be empty.
  for (FONT_GROUP& group : std::span(state.groups).subspan(1)) {
    if (!group_lacks_heights(group)) continue;
    // At least one sample, or the group would still pass for one without heights.
    group.cap_samples = std::max(group.letters, 1);
    group.cap_height = usual.cap_height;
    group.letter_pitch = 0;
    group.face = usual.face;
    group.is_face_sure = usual.is_face_sure;
  }
}

}  // namespace

void estimate_missing_heights(FCON_STATE& state) {
  for (int group = 1; group < std::ssize(state.groups); ++group) {
    if (!group_lacks_heights(state.groups[group])) continue;
    weigh_heights(state.galley, state.group_letters[group], state.groups[group]);
    borrow_neighbour_heights(state, group);
    state.groups[group].letter_pitch = 0;
  }
  default_group_heights(state);
}

}  // namespace tevk
