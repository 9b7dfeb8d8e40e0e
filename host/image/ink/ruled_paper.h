#pragma once
// The ruling of writing and squared paper.
#include "host/image/image.h"

namespace tevk {

/// Takes rules away that run through the text all over the page. Those of tables and forms stay: letters keep clear of
/// them.
void remove_ruling(CImage& ink);

}  // namespace tevk
