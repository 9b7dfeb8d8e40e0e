#pragma once
// The one door between the classifiers and the choices of a result.
#include "engine/model/groups/cell_images.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class CHOICE;
class CLASSIFIER_SLOT;

struct SlotRun {
  CHAR_RESULT* result = nullptr;
  int font_id = 0;                      // in the page's font table; 0 for none
  DLIST<CHAR_GROUP>* groups = nullptr;  // the region's
  SLIST<CHOICE>* choices = nullptr;     // where the slot's choices are merged in, mostly the result's own
  CHOICE* expected = nullptr;           // score this one in place of a free classification

  /// The result's ink. The first slot that reads images draws it, others that get the same run find it here.
  mutable CellImage image{};
};

/// Lets a classifier work on a result, corrects its new choices by their position in the text line and ranks them
/// among the others. Answers how many choices the slot contributed; 0 when its channel doesn't let it run.
int classify_with_slot(CLASSIFIER_SLOT& slot, const SlotRun& run);

}  // namespace tevk
