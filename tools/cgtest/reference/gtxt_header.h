#pragma once
#include <cstdint>

#include "tools/cgtest/reference/gtxt_decode.h"
#include "tools/cgtest/reference/gtxt_log.h"

namespace tevk {

/// What a file may hold besides text: each kind has all that the ones before it have.
enum class GtxtKind : uint8_t { plain, unknown_header, missing_characters, fonts, fonts_of_result };

struct GtxtHeader {
  GtxtKind kind = GtxtKind::plain;
  int text_start = 0;  // a header that nobody knows belongs to the text
};
GtxtHeader read_gtxt_header(const GTXT_WORK& work, GTXT_LOG& log);

}  // namespace tevk
