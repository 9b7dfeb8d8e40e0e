#pragma once
#include <optional>

#include "host/base/geometry.h"
#include "host/page/shape.h"

namespace tevk {

/// Two lines of a paragraph that follow each other, widened where that was needed, and the room that joins them.
struct ConnectedLines {
  I2BOX first;
  I2BOX second;
  tagRECT room;
};

/// Joins two lines by the room between them, or along a margin of the paragraph; nothing when obstacles lie there.
std::optional<ConnectedLines> connect_lines(const I2BOX& first, const I2BOX& second, const I2BOX& paragraph,
                                            const TRGV_Shape& obstacles);

}  // namespace tevk
