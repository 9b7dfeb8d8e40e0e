#pragma once
// Letters as they come out of poor scans.
#include <string>
#include <vector>

#include "tools/models/printing/printed_letter.h"
#include "tools/models/printing/scanned_page.h"

namespace tevk {

struct ScannedLetter {
  char16_t character = 0;  // 0 for several that touch
  PrintedLetter print;
};

/// What enough is left of on some pages of text in a font, each of them scanned in another way. Frequent letters come
/// more often. `characters`: see specimen_text.
std::vector<ScannedLetter> scanned_letters(const std::string& font, int pages, PoorScans kinds, uint64_t seed,
                                           std::u16string_view characters = {});

}  // namespace tevk
