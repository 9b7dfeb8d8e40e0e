#include "engine/face/exports.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/fonts/font_record.h"
#include "engine/recog/classifier_set.h"
#include "engine/run/run_state.h"
#include "host/base/log.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

constexpr char source[] = "vornafaceB";
constexpr StepLog log_step{LogModule::engine, source};

}  // namespace

// Everything that lives as long as the process is made when it is first used.
RECERR InitVorna() { return 0; }
RECERR QuitVorna() { return 0; }
RECERR InitRecognition() { return 0; }

RECERR ShutdownRecognition() {
  const auto turn = take_turn();
  return run_guarded(source, __LINE__, [] {
    log_step("class_mgr.shutdown...\n");
    fonttab_clear(page_fonts());
    classifier_set_shutdown();
    log_step("dict_mgr.clear...\n");
    dict_mgr().clear();
    release_engine_state();
  });
}

}  // namespace tevk
