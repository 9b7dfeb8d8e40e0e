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

/// Drops the paragraphs that stand in several of the texts: nobody has translated them.
void drop_shared_paragraphs(std::vector<Prose>& texts);

}  // namespace tevk
