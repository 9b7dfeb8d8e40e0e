/*
 * Sets up the recognizer for a page and keeps the number of its classifier slot in the context,
 * from which the slot itself is looked up later. For rotated text just the resolution is set, and
 * the number stays empty.
 */
#include "engine/face/page_classifier.h"

#include "engine/face/engine_context.h"
#include "engine/model/page_options.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/language_setup.h"

namespace tevk {

void choose_page_classifier_slot(PPARSE_CONTEXT& context) {
  const int resolution = context.working_image.x_resolution();
  context.classifier_slot.reset();
  if (context.options & page_option::rotated_text) return set_recognizer_resolution(resolution);

  CLetterCont* letters = context.page.GetPdfLetters();
  std::span<const LETTER> known;
  if (letters) known = letters->GetText();
  const int slot = init_recognizer_context(resolution, known, context.page);
  // Known letters keep the slot even under `no_classifier`; the recognizer is initialised either
  // way.
  if (letters || !(context.options & page_option::no_classifier)) context.classifier_slot = slot;
}

CLASSIFIER_SLOT* context_classifier_slot(const PPARSE_CONTEXT& context) {
  return classifier_set_slot(context.classifier_slot);
}

}  // namespace tevk
