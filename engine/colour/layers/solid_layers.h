#pragma once
#include <vector>

#include "engine/colour/layers/page_layers.h"

namespace tevk {

class CPage;

/// Splits a mask into layers of one colour each, whose boxes lie on the page. The mask keeps what lies in them.
std::vector<PageLayer> make_solid_layers(CImage& selector, const CImage& colours, const CPage& page);

}  // namespace tevk
