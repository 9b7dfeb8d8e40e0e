// Groups by the outline they lie in.
#include <vector>

#include "engine/model/char_group.h"
#include "engine/model/group_editing.h"
#include "engine/model/group_measures.h"
#include "engine/model/outline_node.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Pixels that a group may reach over the box of the outline.
INT_THRESHOLD enclosure_margin{16};

}  // namespace

I2BOX enclosure_box(const POLY_BASE& node) {
  I2BOX around = node.box;
  around.outset(enclosure_margin, enclosure_margin);
  return around;
}

void groups_move_inside_outline(const POLY_BASE& node, std::span<CHAR_GROUP* const> near, DLIST<CHAR_GROUP>& groups,
                                DLIST<CHAR_GROUP>& to) {
  const I2BOX around = enclosure_box(node);
  std::vector<CHAR_GROUP*> candidates;
  std::vector<ENCLOSURE_PROBE> probes;
  for (CHAR_GROUP* group : near) {
    if (!around.contains(group->box)) continue;
    const I2COORD point = group_point(*group);
    if (!node.box.contains(point)) continue;
    ENCLOSURE_PROBE probe;
    probe.step = static_cast<int>(candidates.size());
    probe.point = point;
    probes.push_back(probe);
    candidates.push_back(group);
  }
  PROBE_ROWS rows;
  node.classify_probes(probes, rows);
  // The test sorts the probes; the groups keep their order.
  std::vector<bool> is_inside(candidates.size());
  for (const ENCLOSURE_PROBE& probe : probes) is_inside[probe.step] = probe.result != 0;
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    if (!is_inside[i]) continue;
    groups.remove(candidates[i]);
    to.append_at_end(candidates[i]);
  }
}

}  // namespace tevk
