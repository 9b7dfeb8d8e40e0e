/*
 * Runs pcon1 on a page within a session, one call at a time across all threads.
 */
#include "engine/face/font_attributes_run.h"

#include <mutex>

#include "engine/face/session_scope.h"
#include "engine/fcon/font_attributes.h"
#include "host/base/host_parameters.h"
#include "host/base/log.h"
#include "host/base/task.h"

namespace tevk {

RECERR run_pcon(int session, CPage& page) {
  static CriticalSection one_at_a_time;
  SessionScope scope(session);
  // Taken after the session scope and so released before it ends; a waiting thread is already
  // inside its session.
  std::scoped_lock lock(one_at_a_time);
  log_text(LogModule::engine, 6, "Vorna", __LINE__, "pcon...\n");
  RECERR code = pcon1(page);
  if (code != 0 && force_fail) force_fail_engine = "pcon";
  log_text(LogModule::engine, 6, "Vorna", __LINE__, "Ok(%d) pcon\n", code);
  return code;
}

}  // namespace tevk
