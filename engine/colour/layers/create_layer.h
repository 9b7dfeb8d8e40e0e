#pragma once
// The two colour layers of a page: small images of what lies around its text, and of the text's ink.
#include <span>

#include "engine/colour/layers/colour_objects.h"
#include "host/image/image.h"

namespace tevk {

/// Both take a grey or 24-bit image and a mask of the same area, which may differ in size. Where a layer is covered or
/// not seen, it goes on as its surroundings, so that it packs well.

/// What lies outside of `covered`.
CImage create_background(const CImage& colours, const CImage& covered, I2COORD size);

/// The ink of `selector`, as dark or light as the core of its strokes, not as their blurred edges. Where `plain`
/// objects lie, it has their colour alone.
CImage create_foreground(const CImage& colours, const CImage& selector, const CImage& background, I2COORD size,
                         std::span<const ColourObject> plain = {});

/// The page in the layer's size, without a look at which pixels are ink: strokes and paper mix where they meet. `shown`
/// is what the layer is seen through.
CImage create_plain_layer(const CImage& colours, const CImage& shown, I2COORD size);

}  // namespace tevk
