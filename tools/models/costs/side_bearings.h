#pragma once
#include "engine/recog/combination_model.h"
#include "tools/models/language/prose.h"

namespace tevk {

/// Tells the model how much more or less room than others fonts leave beside each character; what is usual depends on
/// the letters that the text is made of.
void set_side_bearings(COMBINATION_MODEL& model, const Prose& text);

}  // namespace tevk
