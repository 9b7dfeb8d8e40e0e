#include "engine/recog/classifier_set.h"
#include "engine/recog/recog_context.h"

namespace tevk {

int init_recognizer_context(int resolution, std::span<const LETTER>, CPage&) {
  recog_context().resolution = resolution;
  return classifier_set_register_primary({.resolution = resolution});
}
void set_recognizer_resolution(int resolution, CPage&) { recog_context().resolution = resolution; }
RECERR load_language_data(CPage&) { return 0; }
void prepare_page_recognition(int, CPage&) {}
void shutdown_recognizer() {}
void set_recognition_language(int32_t language) { recog_context().current_language = language; }

}  // namespace tevk
