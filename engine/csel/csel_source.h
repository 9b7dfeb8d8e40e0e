#pragma once
#include "engine/debug/classifier_slot.h"

namespace tevk {

/// The table classifier.
ClassifierPlugin csel_plugin();

}  // namespace tevk
