#include "engine/fcon/bold/bold.h"

namespace tevk {

CBold::CBold(FCON_STATE& state) : state_(state), px_{state.image.x_resolution()} {}

void CBold::classify() {}

}  // namespace tevk
