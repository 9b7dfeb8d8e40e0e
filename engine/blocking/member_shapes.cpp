/*
 * Sorts the members of a text line into blots, letters and others by compactness first and the
 * tags of their outlines second. A blot's outlines are never looked at.
 */
#include "engine/blocking/member_shapes.h"

#include "engine/blocking/block_records.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

// One outline with another tag is enough; a group without outlines counts as ragged.
bool has_straight_edges(const CHAR_GROUP& group) {
  for (const POLY_STEP* outline : group.outlines) {
    if (outline->get_tag() != kUnevenEdges) return true;
  }
  return false;
}

}  // namespace

MemberShapes member_shapes(const TEXT_LINE& line) {
  constexpr float kBlot = 2.0f;  // compactness
  MemberShapes shapes;
  for (const CHAR_GROUP* group : bk_line_of(line)->members) {
    if (group_compactness(*group) < kBlot) {
      ++shapes.blots;
    } else {
      ++(has_straight_edges(*group) ? shapes.letters : shapes.others);
    }
  }
  return shapes;
}

}  // namespace tevk
