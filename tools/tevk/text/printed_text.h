#pragma once
#include <string>

namespace tevk {

class CPage;

/// The page's letters as UTF-8: the lines as they are printed, with an empty line between paragraphs. Tables keep their
/// rows and columns. Small capitals become small letters.
std::string printed_text(CPage& page);

}  // namespace tevk
