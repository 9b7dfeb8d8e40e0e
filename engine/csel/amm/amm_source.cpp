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
#include "engine/csel/amm/amm_views.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/result_measures.h"

namespace tevk {
namespace {

/// How far the kept samples are, in place of the masks, tells the distance of a choice.
INT_THRESHOLD amm_conf_from_images{1};
/// Share of its ink that a character's size counts as; with 0 its outlines' length does.
FLOAT_THRESHOLD amm_area_weight{1.0F};

/// Marks that are told apart by their place on the line alone.
constexpr std::u16string_view kMarksOnLine = u"'`,./-_\\";

bool is_readable(const ClassifierInput& input) {
  return input.image && !input.image->is_empty() && input.image->y_size() <= amm_max_height;
}

int size_weight(const ClassifierInput& input) {
  constexpr int kMost = 32767;
  if (amm_area_weight <= 0) return input.result.perimeter;
  const auto ink = static_cast<float>(std::abs(result_area(input.result, input.groups)));
  return std::clamp(static_cast<int>(ink * amm_area_weight), 1, kMost);
}

/// An 'i' whose dot has run into the stroke looks so.
bool is_tall_outline(const CHAR_RESULT& result) {
  const CHAR_GROUP& group = *result.first_group;
  return result.group_count == 1 && group.outlines.size() == 1 &&
         result.box.top <= (group.rows.top + group.rows.mean) / 2;
}

/// False when the character can't be measured, and when it waits to be decided.
bool learn_into(AMM_GROUPS& groups, int class_id, std::unique_ptr<AMM_IMAGE> image, const ClassifierInput& input,
                const CHOICE& choice) {
  if (!image) return false;
  AMM_GROUP* group = amm_find_group(groups, class_id);
  if (!group) {
    group = groups.emplace_back(std::make_unique<AMM_GROUP>()).get();
    group->class_id = class_id;
  }
  amm_show_learning(*group, *image);
  const float score = static_cast<float>(input.result.least_context_cost + 10 * choice.CLP);
  return amm_group_add_sample(*group, {std::move(image), size_weight(input), is_tall_outline(input.result), score}) !=
         nullptr;
}

/// Keeps the order by how much was learnt of a group that has just grown.
void move_up(AMM_GROUPS& groups, int class_id) {
  auto place = std::ranges::find(groups, class_id, &AMM_GROUP::class_id);
  if (place == groups.end()) return;
  for (; place != groups.begin() && place[-1]->learned_count < (*place)->learned_count; --place)
    std::swap(place[-1], place[0]);
}

void learn(const ClassifierInput& input, const CHOICE& choice) {
  constexpr char16_t kFirstLetter = 33;
  const char16_t code = choice.codes[0];
  if (!is_readable(input) || code < kFirstLetter) return;
  AMM_STATE& state = amm_state();
  const int class_id = classind_find_or_add_choice(state.classes, choice);
  if (class_id < 0) return;
  if (amm_use_cog && kMarksOnLine.find(code) == kMarksOnLine.npos) {
    if (!learn_into(state.cog, class_id, amm_measure_cog(input), input, choice)) return;
  }
  if (!amm_use_bl) return;
  learn_into(state.bl, class_id, amm_measure_bl(input), input, choice);
  move_up(state.bl, class_id);
}

/// The distance of a candidate's choice. The masks find the candidates, the samples that they were made of tell how
/// near these are.
int confidence_of(const AMM_CANDIDATE& candidate, const AMM_CANDIDATE& nearest, const AMM_IMAGE* bl) {
  if (!amm_conf_from_images || !bl) return amm_confidence(candidate.distance);
  return amm_image_confidence(*candidate.proto, *bl, nearest.proto->size_weight);
}

void classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  if (!is_readable(input)) return;
  for (CHOICE* choice : *input.others)
    if (!choice->flags.has(ChoiceFlag::scored)) choice->AMA = kUntaught;
  const auto bl = amm_use_bl ? amm_measure_bl(input) : nullptr;
  const auto cog = amm_use_cog ? amm_measure_cog(input) : nullptr;
  const AMM_CANDIDATES candidates = amm_find_candidates(cog.get(), bl.get(), OtherChoices(input.others));
  if (bl) amm_show_search(*bl, candidates);
  for (const AMM_CANDIDATE& candidate : candidates) {
    const CHOICE& class_choice = *classind_entry(amm_state().classes, candidate.proto->group->class_id);
    const int confidence = confidence_of(candidate, candidates.front(), bl.get());
    CHOICE* choice = choice_new(
        choice_init_codes(CHOICE_SOURCE::AMM, confidence, choice_codes(class_choice), candidate.proto->serial));
    choice->AMA = choice->D;
    choice_list_insert(choice, choices);
  }
}

void score_code(const ClassifierInput& input, CHOICE& expected, SLIST<CHOICE>&) {
  if (!is_readable(input)) return;
  const AMM_STATE& state = amm_state();
  const int class_id = classind_find(state.classes, choice_codes(expected));
  float nearest = kNoDistance;
  const auto search = [&](const AMM_GROUPS& groups, const std::unique_ptr<AMM_IMAGE>& image) {
    AMM_GROUP* group = image ? amm_find_group(groups, class_id) : nullptr;
    if (group) nearest = std::min(nearest, amm_group_best(*group, *image, kNoDistance).distance);
  };
  if (amm_use_bl) search(state.bl, amm_measure_bl(input));
  if (amm_use_cog) search(state.cog, amm_measure_cog(input));
  expected.AMA = nearest == kNoDistance ? kUntaught : static_cast<int8_t>(amm_confidence(nearest));
}

CHOICE_SOURCE open(const ClassifierSetup& setup) {
  if (setup.new_page) amm_reset();
  amm_show_serial.remove_callback(amm_show_proto);
  amm_show_serial.add_callback(amm_show_proto);
  return CHOICE_SOURCE::AMM;
}

void close() {
  amm_show_serial.remove_callback(amm_show_proto);
  amm_clear();
}

}  // namespace

ClassifierPlugin amm_plugin() {
  return {.open = open,
          .set_flags = amm_set_flags,
          .update_groups = amm_update_all_groups,
          .learn = learn,
          .classify = classify,
          .score_code = score_code,
          .close = close,
          .is_joined_i = amm_i_group_majority,
          .takes_threads = true};
}

}  // namespace tevk
