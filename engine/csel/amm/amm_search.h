#pragma once
#include <bitset>
#include <span>
#include <vector>

#include "engine/csel/amm/amm_state.h"
#include "host/base/list.h"

namespace tevk {

struct AMM_CANDIDATE {
  float distance;
  AMM_PROTO* proto;
};
constexpr std::size_t kMaxCandidates = 5;
/// The nearest first, one of each class.
using AMM_CANDIDATES = std::vector<AMM_CANDIDATE>;

/// The other classifiers' choices for a character, which get the matcher's opinion: how far their class is.
class OtherChoices {
 public:
  explicit OtherChoices(const SLIST<CHOICE>* choices);

  bool has(int class_id) const { return classes_.test(class_id); }
  void tell_distance(int class_id, float distance) const;

 private:
  const SLIST<CHOICE>* choices_;
  std::bitset<AMM_STATE::kMaxClasses> classes_;
};

void amm_candidates_insert(const AMM_CANDIDATE& candidate, AMM_CANDIDATES& candidates);

/// The nearest usable prototype below the limit, which becomes the group's first; null when there is none.
AMM_CANDIDATE amm_group_best(AMM_GROUP& group, const AMM_IMAGE& image, float limit);
void amm_search_groups(const AMM_IMAGE& image, const AMM_GROUPS& groups, const OtherChoices& others,
                       AMM_CANDIDATES& candidates);
/// By either way of laying images on each other; each image may be null.
AMM_CANDIDATES amm_find_candidates(const AMM_IMAGE* cog, const AMM_IMAGE* bl, const OtherChoices& others);

}  // namespace tevk
