/*
 * Compares a glyph with the prototypes of classes, list by list, until one surely matches.
 * classify_by_libsets starts with the classes that are likely beforehand, then takes the sets for
 * the glyph's place; each list goes to match_class_set and, without a decision, to
 * walk_decision_tree. They share the work record: untried holds the classes still open, near
 * matches gather in candidates, and a sure one sets decision. untried has to be filled first,
 * since a class without its bit is skipped.
 */
#include "engine/csel/class_search.h"

#include <algorithm>

namespace tevk {
namespace {

struct ClassList {
  // One place for quick_class and one for each code, so the list can't overflow. The array isn't
  // initialised: read no further than count.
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
    // Two codes can share a class, or repeat the quick class. match_class_set clears a class's
    // untried bit the first time and skips the repeats.
    if (code_class != kNoClass) likely.classes[likely.count++] = code_class;
  }
  return likely;
}

bool may_be(const CSEL_WORK_RECORD& work, const CselClasses& classes, uint8_t candidate) {
  const auto [least, greatest] = classes.aspects[candidate];
  return work.aspect_percent >= least && work.aspect_percent <= greatest;
}

// Looks among the matches found before and measures only when there is none, filing the result
// under near or out_of_reach. It doesn't consult out_of_reach: match_class_set has struck those
// classes from untried beforehand.
PrototypeMatch match_with_class(CSEL_WORK_RECORD& work, const CselClasses& classes, uint8_t candidate) {
  CselMatches& matches = *work.matches;
  const auto known = std::ranges::find(matches.near, candidate, &PrototypeTable::ClassMatch::code_class);
  if (known != matches.near.end()) return known->match;
  const PrototypeMatch match = classes.prototypes.best_match(work.steps, candidate);
  if (match.kind == PrototypeMatch::none) {
    matches.out_of_reach.set(candidate);
  } else {
    matches.near.push_back({candidate, match});
  }
  return match;
}

/// Few classes are near a glyph: to find them all at once takes less than to try one after the other.
void match_with_all_classes(CSEL_WORK_RECORD& work, const CselClasses& classes) {
  CselMatches& matches = *work.matches;
  if (matches.is_complete) return;
  // out_of_reach starts with each bit set, and the loop clears those of the near classes. A class
  // that near_classes left out thus counts as failed.
  matches = {
      .out_of_reach = ClassSet().set(), .near = classes.prototypes.near_classes(work.steps), .is_complete = true};
  for (const auto& [code_class, match] : matches.near) matches.out_of_reach.reset(code_class);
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
  work.untried &= ~work.matches->out_of_reach;
  work.stage = CselStage::classes_tried;
  if (work.untried.none()) return;
  for (const uint8_t candidate : classes) {
    if (!work.untried[candidate]) continue;
    // Cleared before the test of proportions: a class that fails it isn't looked at again until
    // match_all_libsets fills untried anew.
    work.untried.reset(candidate);
    if (!may_be(work, all, candidate)) continue;
    take_match(work, all.codes[candidate], match_with_class(work, all, candidate));
    if (work.decision) return;
  }
}

namespace {

void merge_node_classes(CSEL_WORK_RECORD& work, const CselClasses& classes, std::span<const uint8_t> merged, int band) {
  for (const uint8_t one : merged) {
    const auto known = std::ranges::find(work.candidates, classes.codes[one], &CSEL_CANDIDATE::code);
    if (known == work.candidates.end()) {
      work.candidates.push_back({classes.codes[one], band});
    } else {
      known->band = std::min(known->band, band);
    }
  }
}

void keep_two_best(std::vector<CSEL_WORK_RECORD::NearNode>& nodes, CSEL_WORK_RECORD::NearNode node) {
  // Equal distances go behind those already there. With 10 and 20 kept, 15 pushes out the 20,
  // while another 20 is dropped itself.
  nodes.insert(std::ranges::upper_bound(nodes, node.distance, {}, &CSEL_WORK_RECORD::NearNode::distance), node);
  if (nodes.size() > 2) nodes.pop_back();
}

/// Tries the nodes of classes that didn't match. One that the glyph surely belongs to leaves only its own classes.
void walk_decision_tree(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state, std::span<const uint8_t> pending) {
  const CselClasses& classes = state.classes();
  if (classes.classes_of_node.empty()) return;
  for (const uint8_t candidate : pending)
    for (const uint16_t i : classes.nodes_of_class[candidate]) {
      const std::span<const uint8_t> members = classes.classes_of_node[i];
      const auto is_allowed = [&](uint8_t member) { return state.classes_in_use()[member]; };
      if (work.visited_nodes[i] || std::ranges::none_of(members, is_allowed)) continue;
      work.visited_nodes.set(i);
      const PrototypeMatch match = classes.node_prototypes.best_match(work.steps, i);
      if (match.kind == PrototypeMatch::near) keep_two_best(work.near_nodes, {i, match.distance});
      if (match.kind != PrototypeMatch::sure) continue;
      // A single member may still match surely, so they are tried one by one first. Those already
      // tried are skipped through untried.
      match_class_set(work, state, members);
      if (work.decision) return;
      work.node_accepted = true;
      std::erase_if(work.candidates, [&](const CSEL_CANDIDATE& other) {
        return std::ranges::find(members, classes.class_of(other.code)) == members.end();
      });
      // Members that hadn't come near by themselves enter here too. The others keep their band if
      // it is smaller.
      return merge_node_classes(work, classes, members, csel_band(kNoMatch));
    }
}

}  // namespace

void classify_by_libsets(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  const ClassList likely = csel_priority_classes(work, state);
  const auto search = [&](std::span<const uint8_t> list) {
    match_class_set(work, state, list);
    if (!work.decision) walk_decision_tree(work, state, list);
    return work.decision || work.node_accepted;
  };
  if (search(std::span(likely.classes).first(likely.count))) return;
  match_with_all_classes(work, state.classes());
  for (const auto& list : state.tables->sets[choose_libset(work.place, work.glyph.strict, state.content)])
    if (search(list)) return;
  // Reached without a decision or an accepted node: the members of the nearest nodes, two at most,
  // become candidates by their node's distance.
  for (const auto& [node, distance] : work.near_nodes)
    merge_node_classes(work, state.classes(), state.classes().classes_of_node[node], csel_band(distance));
}

void match_all_libsets(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  // Visited nodes and known matches stay as they were, so classes out of reach are struck off
  // again at once.
  work.untried = state.classes_in_use();
  classify_by_libsets(work, state);
}

}  // namespace tevk
