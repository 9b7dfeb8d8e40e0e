#pragma once
#include "engine/slots/classifier_slot.h"

namespace tevk {

/// The table classifier.
ClassifierPlugin csel_plugin();

}  // namespace tevk
