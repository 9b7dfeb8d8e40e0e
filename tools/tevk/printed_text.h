#pragma once
#include <string>

namespace tevk {

class CLetterCont;

/// The letters as UTF-8: the lines as they are printed, with an empty line between zones, and between paragraphs that
/// stand apart.
std::string printed_text(const CLetterCont& letters);

}  // namespace tevk
