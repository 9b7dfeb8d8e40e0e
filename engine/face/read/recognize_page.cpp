/*
 * Takes a page from its image to letters: it provides engine data, opens the classifiers, runs the
 * core stages and writes the letters. The page's context carries the zones' data between calls,
 * and its was_read flag decides whether that data can still be used. Errors come back as codes.
 */
#include "engine/face/read/recognize_page.h"

#include "engine/face/locate/locate_zones.h"
#include "engine/face/read/core_stages.h"
#include "engine/face/read/letter_writer.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/language_setup.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/page/page_layout.h"

namespace tevk {
namespace {

constexpr char source[] = "Vorna";

/// Sees to it that the page has engine data that weren't read yet.
RECERR provide_engine_data(CPage& page, ProgressListener progress) {
  const PPARSE_CONTEXT* context = page.GetEngineContext();
  // Fresh data only need their language loaded. Data that were read before are located anew with
  // the same descriptor and options; a page without a context gets its descriptor from the layout.
  if (context && !context->was_read) return load_language_data(page);
  const uint32_t descriptor = context ? context->descriptor : page_layout_flags(page);
  const uint32_t options = context ? context->options : 0;
  return locate_zones(page, descriptor, options, progress);
}

/// Opens the classifiers. The first one that is on must have its data, and has recorded which file is missing; the
/// others only help.
RECERR prepare_classifiers(int resolution, CPage& page) {
  prepare_page_recognition(resolution, page);
  for (const CHOICE_SOURCE source : {CHOICE_SOURCE::CSEL, CHOICE_SOURCE::FWX}) {
    const CLASSIFIER_SLOT& slot = class_mgr()[source];
    // Returns at the first slot that is on, so FWX is checked only when CSEL is off. With both off
    // the result is 0.
    if (slot.is_on()) return slot.status == CHOICE_SOURCE::UNKNOWN ? kErrNoLanguageData : 0;
  }
  return 0;
}

RECERR read_text(PPARSE_CONTEXT& context, const CLetterCont* known_letters, CLetterCont& letters,
                 ProgressListener progress) {
  const PageInWork records(context.records);
  const PIXELS image(context.page.GetImage(kBilevelImage));
  set_debug_image(&image);
  const RECERR result = run_guarded(source, __LINE__, [&]() -> RECERR {
    try {
      run_core_stages(context, known_letters ? known_letters->GetText() : std::span<const LETTER>(), progress);
    } catch (const RunCancelled&) {
      // Caught inside the guard to give its own error code. The letters are written only after all
      // stages, so a cancelled run adds none.
      return kErrCoreStopped;
    }
    write_page_letters(context.text_regions, context.page, letters);
    return 0;
  });
  // The debug image points to a local object and has to be reset before that goes away.
  set_debug_image(nullptr);
  return result;
}

}  // namespace

RECERR recognize_page(CPage& page, const CLetterCont* known_letters, CLetterCont& letters, ProgressListener progress) {
  const CImage* image = page.GetImage(kOcrImage);
  if (!image) return _kRecSetError(kErrNoImage, source, __LINE__);
  const RECERR error = provide_engine_data(page, progress);
  // Fetched after the data were provided, as the page may have had no context before.
  PPARSE_CONTEXT* context = page.GetEngineContext();
  if (error != 0 || !context) return error;

  RECERR result = prepare_classifiers(image->x_resolution(), page);
  if (result == 0) {
    // Set before reading, so that a run that fails or is cancelled also makes the next call locate
    // the zones again.
    context->was_read = true;
    result = read_text(*context, known_letters, letters, progress);
  }
  // Runs after a failed preparation too.
  shutdown_recognizer();
  context->classifier_slot.reset();
  return result;
}

}  // namespace tevk
