#pragma once
// The model that nothing was counted for.
#include "engine/recog/model_file.h"

namespace tevk {

/// Knows the engine's characters and leaves the readings in the order of the classifiers. It cuts no characters in
/// advance.
RecognitionModel plain_model();

}  // namespace tevk
