#pragma once
#include "engine/slots/classifier_slot.h"

namespace tevk {

/// Knows letters again that look the same as one that was read on the page.
ClassifierPlugin stpm_plugin();

}  // namespace tevk
