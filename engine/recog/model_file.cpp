#include "engine/recog/combination_model.h"

namespace tevk {

bool read_lpdata(COMBINATION_MODEL&, const std::string&) { return true; }
bool save_combination_model(const COMBINATION_MODEL&, const std::string&) { return false; }

}  // namespace tevk
