#pragma once
// Running text that language is learnt from.
#include <string>
#include <string_view>
#include <vector>

namespace tevk {

/// Paragraphs without line breaks, each once.
using Prose = std::vector<std::u16string>;

/// The lines that are sentences, not headings, code or figures.
Prose find_prose(std::u16string_view lines);
/// Those of a UTF-8 file. None when it isn't there.
Prose read_prose(const std::string& path);

/// Drops the paragraphs that stand in several of the texts: nobody has translated them.
void drop_shared_paragraphs(std::vector<Prose>& texts);

}  // namespace tevk
