#pragma once
// The file of the combination model, which holds the table of cuts as well.
#include <string>

#include "engine/chop/class_table.h"
#include "engine/recog/combination_model.h"

namespace tevk {

struct RecognitionModel {
  COMBINATION_MODEL combination;
  CLASS_LOOKUP_TABLE cuts;
};

/// False, and an empty model, when the file can't be read or is damaged.
bool read_lpdata(RecognitionModel& model, const std::string& path);
bool save_combination_model(const RecognitionModel& model, const std::string& path);

}  // namespace tevk
