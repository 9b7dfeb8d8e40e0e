/*
 * Hands each thread the classifier state that it works with: the shared one at first, or, while a
 * CselStateAside lives, a copy of the state in use, dropped at the end of the scope.
 */
#include "engine/csel/csel_state.h"

#include <utility>

namespace tevk {
namespace {

CSEL_ENGINE_STATE engine_state;
[[gnu::tls_model("initial-exec")]] thread_local CSEL_ENGINE_STATE* state_in_use = &engine_state;

}  // namespace

CSEL_ENGINE_STATE& csel_state() { return *state_in_use; }

CselStateAside::CselStateAside() : state_(csel_state()), before_(std::exchange(state_in_use, &state_)) {}
CselStateAside::~CselStateAside() { state_in_use = before_; }

void csel_zone_setup(CSEL_ENGINE_STATE& state, int language, int resolution, CselContent content) {
  state = {};
  state.tables = &csem_init(language);
  state.language = language;
  state.scale = 1200 / resolution;
  state.content = content;
}

void csel_state_free(CSEL_ENGINE_STATE& state) {
  // Drops the pointer into the tables before these go.
  state = {};
  csel_release_tables();
}

}  // namespace tevk
