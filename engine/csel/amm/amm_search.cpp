/*
 * Finds the learnt prototypes nearest to a character's image. When an image laid by the centre of
 * its ink is given, it is searched first; the image laid by its text line then goes through the
 * tree or through the groups, and the two results are joined by class. Each better match within a
 * group lowers the limit for the prototypes after it, which spares full comparisons. On the way,
 * distances of classes that other classifiers proposed are written into their choices.
 */
#include "engine/csel/amm/amm_search.h"

#include <algorithm>

#include "engine/csel/amm/amm_distance.h"
#include "engine/csel/amm/amm_parameters.h"
#include "engine/csel/amm/amm_tree.h"

namespace tevk {
namespace {

/// Once the best match is nearer, only what the other classifiers propose is looked at.
FLOAT_THRESHOLD amm_narrow_limit{0.5F};

/// Joins what the two ways found; a class keeps its smaller distance.
void merge_candidates(const AMM_CANDIDATES& more, AMM_CANDIDATES& candidates) {
  // Each way has groups of its own for the same class, so class ids are compared here and not
  // groups.
  for (const AMM_CANDIDATE& candidate : more) {
    const auto same_class = [&](const AMM_CANDIDATE& other) {
      return other.proto->group->class_id == candidate.proto->group->class_id;
    };
    const auto known = std::ranges::find_if(candidates, same_class);
    if (known != candidates.end() && known->distance <= candidate.distance) continue;
    if (known != candidates.end()) candidates.erase(known);
    candidates.insert(std::ranges::lower_bound(candidates, candidate.distance, {}, &AMM_CANDIDATE::distance),
                      candidate);
    if (candidates.size() > kMaxCandidates) candidates.pop_back();
  }
}

AMM_CANDIDATE best_of_font(const AMM_FONT& font, const AMM_IMAGE& image, float limit) {
  AMM_CANDIDATE best{kNoDistance, nullptr};
  for (const auto& proto : font.protos) {
    // A match must be strictly nearer than the limit, so after one at distance 0 the rest can't
    // win.
    if (limit <= 0) break;
    if (!proto->may_be_near(image, limit)) continue;
    const float distance = amm_proto_distance(*proto, image, limit);
    if (distance < limit) best = {limit = distance, proto.get()};
  }
  return best;
}

}  // namespace

OtherChoices::OtherChoices(const SLIST<CHOICE>* choices) : choices_(choices) {
  // With no list no class is set, so `has` is false for every class and `tell_distance` returns
  // before it uses the null pointer.
  if (!choices_) return;
  for (const CHOICE* choice : *choices_) {
    const int id = classind_find(amm_state().classes, choice_codes(*choice));
    if (id >= 0) classes_.set(id);
  }
}

void OtherChoices::tell_distance(int class_id, float distance) const {
  if (distance == kNoDistance || !has(class_id)) return;
  const int confidence = amm_confidence(distance);
  const CHOICE& class_choice = *classind_entry(amm_state().classes, class_id);
  for (CHOICE* choice : *choices_) {
    if (choice->flags.has(ChoiceFlag::scored) || !choice_equal(*choice, class_choice)) continue;
    // A class may be reported more than once; the smallest value stays, and `kUntaught` gives way
    // to the first one.
    if (confidence < choice->AMA || choice->AMA == kUntaught) choice->AMA = static_cast<int8_t>(confidence);
  }
}

void amm_candidates_insert(const AMM_CANDIDATE& candidate, AMM_CANDIDATES& candidates) {
  const auto is_same_group = [&](const AMM_CANDIDATE& other) { return other.proto->group == candidate.proto->group; };
  const auto place = std::ranges::find_if(candidates, [&](const AMM_CANDIDATE& other) {
    return other.distance > candidate.distance || is_same_group(other);
  });
  // The place is the first entry that is farther or of the same group. With A at 0.2 and B at 0.5,
  // a new B at 0.3 goes in before the old one, which is then removed; a new B at 0.6 ends here.
  if (place != candidates.end() && place->distance <= candidate.distance) return;
  const auto next = candidates.insert(place, candidate) + 1;
  candidates.erase(std::remove_if(next, candidates.end(), is_same_group), candidates.end());
  if (candidates.size() > kMaxCandidates) candidates.pop_back();
}

AMM_CANDIDATE amm_group_best(AMM_GROUP& group, const AMM_IMAGE& image, float limit) {
  AMM_CANDIDATE best{kNoDistance, nullptr};
  const uint64_t font_bits = amm_font_bits(image.font_id);
  for (AMM_FONT& font : group.fonts) {
    if (!font.may_match(font_bits, image.width)) continue;
    const AMM_CANDIDATE found = best_of_font(font, image, limit);
    if (!found.proto) continue;
    best = found;
    limit = found.distance;
  }
  return best;
}

void amm_search_groups(const AMM_IMAGE& image, const AMM_GROUPS& groups, const OtherChoices& others,
                       AMM_CANDIDATES& candidates) {
  const float full_limit = amm_match_distance();
  float limit = full_limit;
  const auto search = [&](AMM_GROUP& group, float group_limit) {
    const AMM_CANDIDATE best = amm_group_best(group, image, group_limit);
    if (!best.proto) return;
    others.tell_distance(group.class_id, best.distance);
    amm_candidates_insert(best, candidates);
    limit = std::min(limit, best.distance + amm_margin);
  };
  // The nearest is mostly among those that were proposed, and spares the others.
  for (const auto& group : groups)
    if (others.has(group->class_id)) search(*group, full_limit);
  const uint64_t font_bits = amm_font_bits(image.font_id);
  for (const auto& group : groups) {
    if ((group->font_bits & font_bits) == 0 || others.has(group->class_id)) continue;
    // Once a match has lowered the limit, this difference is the best distance: a match at 0.4
    // makes the limit 0.7, and with the default settings the search ends.
    if (limit - amm_margin <= amm_narrow_limit) return;
    search(*group, limit);
  }
}

AMM_CANDIDATES amm_find_candidates(const AMM_IMAGE* cog, const AMM_IMAGE* bl, const OtherChoices& others) {
  AMM_CANDIDATES candidates;
  if (cog) amm_search_groups(*cog, amm_state().cog, others, candidates);
  if (!bl) return candidates;
  // Kept apart from the first result, because `amm_candidates_insert` tells entries apart by group
  // and would let a class in twice.
  AMM_CANDIDATES by_line;
  if (amm_state().tree && !candidates.empty()) {
    amm_search_tree(*bl, *amm_state().tree, amm_match_distance(), others, by_line);
  } else {
    amm_search_groups(*bl, amm_state().bl, others, by_line);
  }
  if (candidates.empty()) return by_line;
  merge_candidates(by_line, candidates);
  return candidates;
}

}  // namespace tevk
