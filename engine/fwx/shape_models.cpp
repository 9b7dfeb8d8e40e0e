#include "engine/fwx/shape_models.h"

namespace tevk {

const FWX_MODEL& fwx_current_model() {
  static const FWX_MODEL none;
  return none;
}
int fwx_code_page() { return 0; }
const FWX_GROUP* fwx_group(uint8_t) { return nullptr; }
bool fwx_excluded_member(uint8_t) { return false; }

}  // namespace tevk
