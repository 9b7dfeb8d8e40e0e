#pragma once

namespace tevk {

/// Enters the engine's classifiers into their set.
void plug_in_classifiers();

}  // namespace tevk
