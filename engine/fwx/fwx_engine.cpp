#include "engine/fwx/fwx_engine.h"

namespace tevk {

int fwx_init(std::span<const FWX_PARAMETER>) { return kFwxRefused; }
int fwx_set_parameters(std::span<const FWX_PARAMETER>) { return kFwxRefused; }
int fwx_get_run_parameter(uint32_t) { return 0; }
int fwx_get_state_word(uint32_t) { return 0; }
uint32_t fwx_define_language_set(std::span<const uint32_t>) { return 0; }
int fwx_begin_recognition(int) { return 0; }
void fwx_unload_all() {}
int fwx_shutdown() { return kFwxRefused; }

}  // namespace tevk
