#include "engine/fcon/write_back.h"

namespace tevk {

int write_back_batch(const FCON_STATE&, CPage&, Flags<FontAttribute>, int next) { return next; }

}  // namespace tevk
