#include "engine/csel/csel_state.h"

namespace tevk {

CSEL_ENGINE_STATE& csel_state() {
  static CSEL_ENGINE_STATE state;
  return state;
}

void csel_zone_setup(CSEL_ENGINE_STATE& state, int language, int resolution, CselContent content) {
  state = {};
  state.tables = &csem_init(language);
  state.language = language;
  state.scale = 1200 / resolution;
  state.content = content;
}

void csel_state_free(CSEL_ENGINE_STATE& state) {
  state = {};
  csel_release_tables();
}

}  // namespace tevk
