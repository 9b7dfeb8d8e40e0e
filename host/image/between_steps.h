#pragma once

namespace tevk {

/// Called between steps that take up to some hundredths of a second. It may throw to end the work.
using BetweenSteps = void (*)();
inline void go_on() {}

}  // namespace tevk
