#include "engine/face/post_process.h"

namespace tevk {

RECERR post_process_page(CPage& page, bool) {
  page.SetEngineContext(nullptr);
  return 0;
}

}  // namespace tevk
