#pragma once
#include "engine/debug/classifier_slot.h"

namespace tevk {

/// The table classifier.
ClassifierPlugin csel_plugin();
/// Templates of the characters on the page.
ClassifierPlugin stpm_plugin();

}  // namespace tevk
