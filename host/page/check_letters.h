#pragma once
#include "host/page/page.h"

namespace tevk {

/// Writes check boxes before text as letters: U+2610, with a tick U+2611, with a cross U+2612. They take the place of
/// what their lines were read as.
void write_check_boxes(CPage& page);
bool is_check_box(char16_t code);

}  // namespace tevk
