#pragma once

namespace tevk {

/// -499..499 for any value, in an S: what a unit of a network hands on.
int fwx_squash(int value);

}  // namespace tevk
