#include "engine/csel/amm/amm_search.h"

#include <algorithm>

#include "engine/csel/amm/amm_distance.h"
#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

/// Once the best match is nearer, only what the other classifiers propose is looked at.
constexpr float kNear = 0.25F;

}  // namespace

OtherChoices::OtherChoices(const SLIST<CHOICE>& choices) : choices_(choices) {
  for (const CHOICE* choice : choices_) {
    const int id = classind_find(amm_state().classes, choice_codes(*choice));
    if (id >= 0) classes_.set(id);
  }
}

void OtherChoices::tell_distance(int class_id, float distance) const {
  if (!has(class_id)) return;
  const int confidence = amm_confidence(distance);
  const CHOICE& class_choice = *classind_entry(amm_state().classes, class_id);
  for (CHOICE* choice : choices_) {
    if (choice->flags.has(ChoiceFlag::scored) || !choice_equal(*choice, class_choice)) continue;
    if (confidence < choice->AMA || choice->AMA == kUntaught) choice->AMA = static_cast<int8_t>(confidence);
  }
}

AMM_CANDIDATE amm_group_best(AMM_GROUP& group, const AMM_IMAGE& image, float limit) {
  if (!group.may_match(image.width)) return {kNoMatch, nullptr};
  const auto end = group.protos.end();
  auto best = end;
  for (auto proto = group.protos.begin(); proto != end && limit > 0; ++proto) {
    if (!(*proto)->may_be_near(image, limit)) continue;
    const float distance = amm_proto_distance(**proto, image, limit);
    if (distance >= limit) continue;
    limit = distance;
    best = proto;
  }
  if (best == end) return {kNoMatch, nullptr};
  std::rotate(group.protos.begin(), best, best + 1);
  return {limit, group.protos.front().get()};
}

AMM_CANDIDATES amm_find_candidates(const AMM_IMAGE& image, const OtherChoices& others) {
  AMM_CANDIDATES candidates;
  float limit = kAmmFarthest;
  const auto search = [&](AMM_GROUP& group, float group_limit) {
    const AMM_CANDIDATE best = amm_group_best(group, image, group_limit);
    if (!best.proto) return;
    others.tell_distance(group.class_id, best.distance);
    candidates.insert(std::ranges::upper_bound(candidates, best.distance, {}, &AMM_CANDIDATE::distance), best);
    if (candidates.size() > kMaxCandidates) candidates.pop_back();
    limit = std::min(limit, best.distance + kAmmMargin);
  };
  // The nearest is mostly among those that were proposed, and spares the others.
  const AMM_GROUPS& groups = amm_state().groups;
  for (const auto& group : groups)
    if (others.has(group->class_id)) search(*group, kAmmFarthest);
  for (const auto& group : groups) {
    if (limit - kAmmMargin <= kNear) break;
    if (!others.has(group->class_id)) search(*group, limit);
  }
  return candidates;
}

}  // namespace tevk
