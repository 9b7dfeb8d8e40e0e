#pragma once
#include "host/base/geometry.h"

namespace tevk {

struct BlockingPage;

/// Lets the box of the page's content take in the regions that surely belong to it, or that lie as its content does.
void grow_content_box(const BlockingPage& page, I2BOX& content);

}  // namespace tevk
