/*
 * Frees the engine's data of the page, whatever the flag says.
 */
#include "engine/face/post_process.h"

#include "engine/face/engine_context.h"

namespace tevk {

RECERR post_process_page(CPage& page, bool) {
  free_engine_data(page);
  return 0;
}

}  // namespace tevk
