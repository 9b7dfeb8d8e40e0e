#include "engine/csel/csel_engine.h"

namespace tevk {

CSEL_ENGINE_STATE& csel_state() {
  static CSEL_ENGINE_STATE state;
  return state;
}

bool csel_zone_setup(CSEL_ENGINE_STATE&, int, int, CselContent) { return false; }
void csel_state_free(CSEL_ENGINE_STATE& state) { state = {}; }

}  // namespace tevk
