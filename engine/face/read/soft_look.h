#pragma once
// Reads words of poor scans by the grey of their lines: their ink has run together or is torn.
#include <span>
#include <vector>

#include "engine/face/read/reading_match.h"
#include "host/page/page.h"

namespace tevk {

/// Whether the page is a grey or colour scan, in languages that can be read so.
bool has_soft_print(const CPage& page);

/// What stands in the lines of words. Nothing when the file that tells what letters look like is missing or damaged.
/// The host is asked at each line whether to go on; a cancelled run throws `RunCancelled`.
CLetterCont read_soft_words(CPage& page, std::span<const ReadWord> words);

}  // namespace tevk
