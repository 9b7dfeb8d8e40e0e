/*
 * Builds and takes down what the engine holds for one page, and scales progress for the host. The
 * letters of known boxes live outside the context, so construction fills them and destruction
 * empties them.
 */
#include "engine/face/engine_context.h"

#include "engine/face/known_boxes.h"
#include "engine/model/groups/known_letters.h"
#include "engine/run/run_state.h"

namespace tevk {

PPARSE_CONTEXT::PPARSE_CONTEXT(CPage& of_page, uint32_t page_descriptor, uint32_t page_options,
                               ProgressListener listener)
    : page(of_page),
      descriptor(page_descriptor),
      options(page_options),
      progress(listener),
      working_image(*of_page.GetImage(kBilevelImage)),
      image(&working_image),
      known_boxes(load_known_boxes(of_page)) {
  known_letters_build(box_file_letters(), known_boxes);
}

PPARSE_CONTEXT::~PPARSE_CONTEXT() {
  if (!known_boxes.empty()) {
    // The letters are shared beyond this page, so they are changed only while holding the engine's
    // turn.
    const auto turn = take_turn();
    box_file_letters() = {};
  }
  // The page drops its references to regions before the trees that own them are deleted.
  page.ForgetRegions();
  PageInWork freeing(records);
  records.all_go = true;
  delete_poly_list(tree);
  delete_poly_list(margins);
  free_text_size_list(text_sizes);
  for (DLIST<SEGMENT_LINE>& lines : unused_lines) free_segment_line_list(lines);
}

int32_t PPARSE_CONTEXT::report_percent(int percent) const {
  if (!progress.callback) return 0;
  // Squeezes the step's percent into what is left above the base: base 20 and 50 percent give 20 +
  // 80 * 50 / 100 = 60.
  const int reached = progress_base + (100 - progress_base) * percent / 100;
  PROGRESS_RECORD record{kLocatingZones, static_cast<uint32_t>(reached)};
  return progress.callback(&record, progress.context);
}

void free_engine_data(CPage& page) {
  page.SetEngineContext(nullptr);
  page.ForgetRegions();
}

}  // namespace tevk
