#pragma once
// Drawn pages whose outlines all stand as character groups.
#include <stdexcept>

#include "engine/decomp/alignment/group_grid.h"
#include "engine/model/groups/char_group.h"
#include "tests/engine/decomp/traced_page.h"
#include "tools/typeset/face.h"

namespace tevk {

class ClumpPage : public TracedPage {
 public:
  using TracedPage::TracedPage;
  ~ClumpPage() { group_list_clear(clumps); }

  void find_clumps() {
    region = &trace();
    for (POLY_BASE* node : region->children) {
      node->set_flag(NodeFlag::clump, true);
      clumps.append_at_end(group_init_from_outline(as_chain(node)));
    }
  }

  I2BOX box() const { return {0, 0, image.x_size(), image.y_size()}; }

  /// The group of the list whose box has this corner; null when it is gone.
  CHAR_GROUP* find(int left, int top) const {
    for (CHAR_GROUP* clump : clumps) {
      if (clump->box.top_left() == I2COORD(left, top)) return clump;
    }
    return nullptr;
  }
  CHAR_GROUP& clump(int left, int top) const {
    if (CHAR_GROUP* found = find(left, top)) return *found;
    throw std::logic_error("no group starts there");
  }

  POLY_REGN* region = nullptr;
  DLIST<CHAR_GROUP> clumps;
};

inline Face serif(int pixels) { return Face(kFontFolder + "dejavu/DejaVuSerif.ttf", pixels); }

}  // namespace tevk
