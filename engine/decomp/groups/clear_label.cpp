/*
 * Judges a list of groups in two passes: the first finds the greatest height, the second tests the
 * groups at least half as high, and the first that fails decides.
 */
#include "engine/decomp/groups/clear_label.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

bool is_cleanly_printed(const CHAR_GROUP& group) {
  constexpr float kBlot = 2.0f;  // compactness
  const POLY_STEP* outline = group.outlines.front();
  return outline && outline->get_tag() != kUnevenEdges && group_compactness(group) >= kBlot;
}

}  // namespace

bool is_clear_label(const DLIST<CHAR_GROUP>& groups) {
  constexpr int kFewestLetters = 3;
  int height = 0, letters = 0, foot = 0;
  for (const CHAR_GROUP* group : groups) height = std::max<int>(height, group->box.height());
  for (const CHAR_GROUP* group : groups) {
    if (2 * group->box.height() < height) continue;  // points, hyphens
    if (letters == 0) foot = group->box.bottom;
    // Bottoms may lie two fifths of the greatest height from the first letter's: 8 pixels at
    // height 20.
    const bool is_level = 5 * std::abs(group->box.bottom - foot) <= 2 * height;
    if (!is_level || !is_cleanly_printed(*group)) return false;
    ++letters;
  }
  // An empty list ends here with no letters and fails.
  return letters >= kFewestLetters;
}

}  // namespace tevk
