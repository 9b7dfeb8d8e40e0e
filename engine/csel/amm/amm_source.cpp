#include "engine/csel/amm/amm_source.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "engine/csel/amm/amm_distance.h"
#include "engine/csel/amm/amm_learning.h"
#include "engine/csel/amm/amm_measuring.h"
#include "engine/csel/amm/amm_parameters.h"
#include "engine/csel/amm/amm_passes.h"
#include "engine/csel/amm/amm_search.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/result_measures.h"

namespace tevk {
namespace {

bool is_readable(const ClassifierInput& input) {
  return input.image && !input.image->is_empty() && input.image->y_size() <= kAmmMostRows;
}

/// Pixels of ink.
int size_weight(const ClassifierInput& input) {
  return std::clamp(std::abs(result_area(input.result, input.groups)), 1, 32767);
}

/// An 'i' whose dot has run into the stroke looks so.
bool is_tall_outline(const CHAR_RESULT& result) {
  const CHAR_GROUP& group = *result.first_group;
  return result.group_count == 1 && group.outlines.size() == 1 &&
         result.box.top <= (group.rows.top + group.rows.mean) / 2;
}

/// Keeps the order by how much was learnt of a group that has just grown.
void move_up(AMM_GROUPS& groups, int class_id) {
  auto place = std::ranges::find(groups, class_id, &AMM_GROUP::class_id);
  for (; place != groups.begin() && place[-1]->learned_count < (*place)->learned_count; --place)
    std::swap(place[-1], place[0]);
}

void learn(const ClassifierInput& input, const CHOICE& choice) {
  constexpr char16_t kFirstLetter = 33;
  if (!is_readable(input) || choice.codes[0] < kFirstLetter) return;
  AMM_STATE& state = amm_state();
  const int class_id = classind_find_or_add_choice(state.classes, choice);
  if (class_id < 0) return;
  std::unique_ptr<AMM_IMAGE> image = amm_measure(input);
  if (!image) return;

  AMM_GROUP* group = amm_find_group(class_id);
  if (!group) {
    group = state.groups.emplace_back(std::make_unique<AMM_GROUP>()).get();
    group->class_id = class_id;
  }
  const float score = static_cast<float>(input.result.least_context_cost + 10 * choice.CLP);
  amm_group_add_sample(*group, {std::move(image), size_weight(input), is_tall_outline(input.result), score});
  move_up(state.groups, class_id);
}

void classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  if (!is_readable(input)) return;
  for (CHOICE* choice : *input.others)
    if (!choice->flags.has(ChoiceFlag::scored)) choice->AMA = kUntaught;
  const std::unique_ptr<AMM_IMAGE> image = amm_measure(input);
  if (!image) return;

  const AMM_CANDIDATES candidates = amm_find_candidates(*image, OtherChoices(*input.others));
  for (const auto& [distance, proto] : candidates) {
    const CHOICE& class_choice = *classind_entry(amm_state().classes, proto->group->class_id);
    // The masks find the candidates, the samples that they were made of tell how near these are.
    const int confidence = amm_image_confidence(*proto, *image, candidates.front().proto->size_weight);
    CHOICE* choice =
        choice_new(choice_init_codes(CHOICE_SOURCE::AMM, confidence, choice_codes(class_choice), proto->serial));
    choice->AMA = choice->D;
    choice_list_insert(choice, choices);
  }
}

void score_code(const ClassifierInput& input, CHOICE& expected, SLIST<CHOICE>&) {
  if (!is_readable(input)) return;
  AMM_GROUP* group = amm_find_group(classind_find(amm_state().classes, choice_codes(expected)));
  const std::unique_ptr<AMM_IMAGE> image = group ? amm_measure(input) : nullptr;
  const float nearest = image ? amm_group_best(*group, *image, kNoMatch).distance : kNoMatch;
  expected.AMA = nearest == kNoMatch ? kUntaught : static_cast<int8_t>(amm_confidence(nearest));
}

CHOICE_SOURCE open(const ClassifierSetup& setup) {
  if (setup.new_page) amm_reset();
  return CHOICE_SOURCE::AMM;
}

}  // namespace

ClassifierPlugin amm_plugin() {
  return {.open = open,
          .learn = learn,
          .classify = classify,
          .score_code = score_code,
          .close = amm_clear,
          .is_joined_i = amm_i_group_majority};
}

}  // namespace tevk
