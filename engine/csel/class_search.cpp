#include "engine/csel/class_search.h"

#include <algorithm>

namespace tevk {
namespace {

struct ClassList {
  std::array<uint8_t, 1 + std::tuple_size_v<decltype(CSEL_FEATURES::codes)>> classes;
  std::size_t count = 0;
};

/// The class of the last glyph of this shape, if that is known, and those of the codes that the zones allow.
ClassList csel_priority_classes(const CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  const CselClasses& classes = state.classes();
  ClassList likely;
  if (work.quick_class != kNoClass) likely.classes[likely.count++] = work.quick_class;
  for (int i = 0; i < work.features.code_count; ++i) {
    const uint8_t code_class = classes.class_of(work.features.codes[i]);
    if (code_class != kNoClass) likely.classes[likely.count++] = code_class;
  }
  return likely;
}

bool may_be(const CSEL_WORK_RECORD& work, const CselClasses& classes, uint8_t candidate) {
  const auto [least, greatest] = classes.aspects[candidate];
  return work.aspect_percent >= least && work.aspect_percent <= greatest;
}

/// The same pixels are compared with a class once, where notes are kept of them.
PrototypeMatch match_with_class(const CSEL_WORK_RECORD& work, const CselClasses& classes, uint8_t candidate) {
  CSEL_NOTES* const notes = work.glyph.notes;
  if (!notes) return csel_proto_best_match(work.steps, classes.runs[candidate]);
  if (notes->in_reach[candidate]) {
    return std::ranges::find(notes->matches, candidate, &CSEL_NOTES::ClassMatch::code_class)->match;
  }
  const PrototypeMatch match = csel_proto_best_match(work.steps, classes.runs[candidate]);
  if (match.kind == PrototypeMatch::none) {
    notes->out_of_reach.set(candidate);
  } else {
    notes->in_reach.set(candidate);
    notes->matches.push_back({candidate, match});
  }
  return match;
}

void take_match(CSEL_WORK_RECORD& work, uint16_t code, const PrototypeMatch& match) {
  if (match.against_join) work.may_be_joined = false;
  if (match.kind == PrototypeMatch::near) work.candidates.push_back({code, csel_band(match.distance)});
  if (match.kind != PrototypeMatch::sure) return;
  work.decision = code;
  work.stage = CselStage::prototype;
}

}  // namespace

void match_class_set(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state, std::span<const uint8_t> classes) {
  const CselClasses& all = state.classes();
  if (work.glyph.notes) work.untried &= ~work.glyph.notes->out_of_reach;
  work.stage = CselStage::classes_tried;
  for (const uint8_t candidate : classes) {
    if (!work.untried[candidate]) continue;
    work.untried.reset(candidate);
    if (!may_be(work, all, candidate)) continue;
    take_match(work, all.codes[candidate], match_with_class(work, all, candidate));
    if (work.decision) return;
  }
}

void classify_by_libsets(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  const ClassList likely = csel_priority_classes(work, state);
  match_class_set(work, state, std::span(likely.classes).first(likely.count));
  for (const auto& list : state.tables->sets[choose_libset(work.place, work.glyph.strict, state.content)]) {
    if (work.decision) return;
    match_class_set(work, state, list);
  }
}

void match_all_libsets(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  work.untried = state.classes_in_use();
  classify_by_libsets(work, state);
}

}  // namespace tevk
