#include "engine/csel/csel_state.h"

namespace tevk {
namespace {

CSEL_ENGINE_STATE engine_state;

}  // namespace

CSEL_ENGINE_STATE& csel_state() { return engine_state; }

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
