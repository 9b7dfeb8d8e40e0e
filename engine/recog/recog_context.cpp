#include "engine/recog/recog_context.h"

namespace tevk {

RECOG_CONTEXT& recog_context() {
  static RECOG_CONTEXT context;
  return context;
}

int class_index_of_choice(const CHOICE&) { return -1; }

}  // namespace tevk
