#pragma once
#include "engine/recog/combination_model.h"

namespace tevk {

/// Tells the model which letters fonts set closer to each other or further apart than their sides tell, such as 'T' and
/// 'o'. Call it when the sides are set.
void set_kerned_pairs(COMBINATION_MODEL& model);

}  // namespace tevk
