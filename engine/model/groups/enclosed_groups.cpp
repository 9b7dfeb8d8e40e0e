/*
 * Hands groups to the outlines that enclose them. OPEN_GROUPS pairs the list of groups with an
 * index of their points, and both must change together, or a lookup would find groups that have
 * left. A move looks up the points in the node's box, drops groups whose own box reaches too far
 * out, and lets the outline classify the rest in one pass.
 */
#include "engine/model/groups/enclosed_groups.h"

#include <vector>

#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/outline_node.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Pixels that a group may reach over the box of the outline.
INT_THRESHOLD enclosure_margin{16};

}  // namespace

OPEN_GROUPS::OPEN_GROUPS(DLIST<CHAR_GROUP>& groups, const I2BOX& area) : list(groups), places(area, groups.size()) {
  CancelPoll poll;
  for (CHAR_GROUP* group : list) {
    // Groups not indexed by then stay in the list, but lookups won't find them.
    if (poll.is_cancelled()) return;
    places.add_back(group, group_point(*group));
  }
}

void OPEN_GROUPS::put_in_front(DLIST<CHAR_GROUP>& groups) {
  // Walked backwards because each is added at the front: for A, B, C the index receives C, B, A
  // and ends in list order.
  for (CHAR_GROUP* group = groups.back(); group; group = groups.previous_of(group)) {
    places.add_front(group, group_point(*group));
  }
  list.splice_front(groups);
}

void OPEN_GROUPS::put_behind(DLIST<CHAR_GROUP>& groups) {
  for (CHAR_GROUP* group : groups) places.add_back(group, group_point(*group));
  list.splice_back(groups);
}

void groups_move_inside_outline(const POLY_BASE& node, OPEN_GROUPS& groups, DLIST<CHAR_GROUP>& to) {
  I2BOX around = node.box;
  around.outset(enclosure_margin, enclosure_margin);
  std::vector<int> candidates;
  std::vector<ENCLOSURE_PROBE> probes;
  for (const auto [order, number] : groups.places.find_in(node.box)) {
    const auto& member = groups.places[number];
    if (!around.contains(member.item->box)) continue;
    ENCLOSURE_PROBE probe;
    // The candidate's position, by which the result finds its way back.
    probe.step = static_cast<int>(candidates.size());
    probe.point = member.point;
    probes.push_back(probe);
    candidates.push_back(number);
  }
  if (probes.empty()) return;
  PROBE_ROWS rows;
  node.classify_probes(probes, rows);
  // The test sorts the probes; the groups keep their order.
  std::vector<bool> is_inside(candidates.size());
  for (const ENCLOSURE_PROBE& probe : probes) is_inside[probe.step] = probe.result != 0;
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    if (!is_inside[i]) continue;
    // Copies the entry, since the removal below changes the index it is read from.
    const auto [group, point, order, next] = groups.places[candidates[i]];
    groups.places.remove(group, point);
    groups.list.remove(group);
    to.append_at_end(group);
  }
}

}  // namespace tevk
