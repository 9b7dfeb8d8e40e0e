/*
 * Gives a page a new engine context, runs the caller's function on it and undoes the change on
 * failure. The image check and the loading of language data come before the old engine data are
 * freed, so a failure there leaves those in place.
 */
#include "engine/face/locate/context_run.h"

#include "engine/face/classifier_plugins.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/language_setup.h"
#include "engine/run/stage.h"

namespace tevk {
namespace {

constexpr char source[] = "pparseface";

void drop_working_image(PPARSE_CONTEXT& context) {
  // The debug view points into the context, so it is let go before the image there is dropped.
  set_debug_image(nullptr);
  context.image = PIXELS();
  context.working_image = CImage();
}

}  // namespace

RECERR run_with_new_context(CPage& page, const ContextSetup& setup,
                            const std::function<RECERR(PPARSE_CONTEXT&)>& locate) {
  if (!page.GetImage(kBilevelImage)) return _kRecSetError(kErrNoImage, source, __LINE__);
  plug_in_classifiers();
  if (RECERR error = load_language_data(page)) return error;
  free_engine_data(page);

  // Copies just the zone part of the page; the failure path assigns the same part back.
  const CZoneContainer zones_before = page;
  const auto context = std::make_shared<PPARSE_CONTEXT>(page, setup.descriptor, setup.options, setup.progress);
  page.SetEngineContext(context);
  const RECERR result = run_guarded(source, __LINE__, [&] {
    PageInWork records(context->records);
    set_debug_image(&context->image);
    return locate(*context);
  });
  drop_working_image(*context);
  classifier_set_shutdown_pdf();
  if (result == 0) return 0;
  free_engine_data(page);
  static_cast<CZoneContainer&>(page) = zones_before;
  page.ForgetRegions();
  return result;
}

}  // namespace tevk
