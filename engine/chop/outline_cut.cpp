#include "engine/chop/outline_cut.h"

#include "engine/model/chain_outline.h"

namespace tevk {

void cut_outline_along_line(std::unique_ptr<POLY_STEP> outline, const OutlineCut&, CutSides& sides) {
  sides.left.append_at_end(outline.release());
}
bool cut_outline_at_chops(std::unique_ptr<POLY_STEP> outline, DLIST<CHOP>&, I2COORD, CutSides& sides) {
  sides.left.append_at_end(outline.release());
  return false;
}

}  // namespace tevk
