#pragma once
#include "engine/slots/classifier_slot.h"

namespace tevk {

/// The shape classifier: rules for each letter, without a data file.
ClassifierPlugin sisits_plugin();

}  // namespace tevk
