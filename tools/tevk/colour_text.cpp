/*
 * Turns a colour into text from its lowest byte up, so 0x0000FF becomes FF0000.
 */
#include "tools/tevk/colour_text.h"

#include <cstdio>

namespace tevk {

std::string colour_text(Colour colour) {
  if (!is_defined(colour)) return "-";
  char text[7];
  std::snprintf(text, sizeof text, "%02X%02X%02X", colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
  return text;
}

}  // namespace tevk
