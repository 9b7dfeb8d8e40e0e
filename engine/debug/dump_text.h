#pragma once
// What page dumps and the viewer write with.
#include <string>

#include "host/page/colour_word.h"
#include "host/page/frame.h"
#include "host/page/page_line.h"
#include "host/page/zone.h"

namespace tevk {

// In the manner of printf.
[[gnu::format(printf, 1, 2)]] std::string formatted(const char* format, ...);
[[gnu::format(printf, 2, 3)]] void append_text(std::string& to, const char* format, ...);

const char* line_style_name(PageLineStyle style);
const char* line_kind_name(PageLineKind kind);
/// A side of a frame or cell in the names of line styles.
inline const char* side_style_name(SideStyle style) { return line_style_name(static_cast<PageLineStyle>(style)); }
/// "UNDEF", "DEFAULT" or the shares of red, green and blue.
std::string color_to_text(Colour colour);

/// The number of the colour in which debug windows show a zone.
int zone_pen(ZONETYPE type);

}  // namespace tevk
