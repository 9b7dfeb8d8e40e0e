/*
 * Picks the sentences out of raw text and keeps them as paragraphs. A file is read whole and split
 * at line breaks; each line has its spaces tidied first, since the test for prose counts spaces to
 * tell words. Paragraphs common to several texts can be dropped once all texts are gathered.
 */
#include "tools/models/language/prose.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr int kFewestWords = 6;
constexpr double kLeastLetters = 0.85;  // of all that is no space

/// The words of a line between single spaces.
std::u16string with_single_spaces(std::u16string_view line) {
  std::u16string words;
  for (const char16_t unit : line) {
    // Tabs, carriage returns and no-break spaces end a word too; at the beginning of a line they
    // add nothing.
    if (unit > u' ' && unit != u'\u00A0') {
      words += unit;
    } else if (!words.empty() && words.back() != u' ') {
      words += u' ';
    }
  }
  if (words.ends_with(u' ')) words.pop_back();
  return words;
}

bool is_prose(std::u16string_view line) {
  const auto spaces = std::ranges::count(line, u' ');
  const auto letters = std::ranges::count_if(line, ChrUIsAlpha);
  // With 7 spaces among 40 units, 33 others remain and at least 29 must be letters.
  return spaces + 1 >= kFewestWords && letters >= kLeastLetters * static_cast<double>(line.size() - spaces);
}

}  // namespace

Prose find_prose(std::u16string_view lines) {
  Prose prose;
  std::unordered_set<std::u16string> seen;
  for (const auto line : std::views::split(lines, u'\n')) {
    std::u16string paragraph = with_single_spaces({line.begin(), line.end()});
    if (is_prose(paragraph) && seen.insert(paragraph).second) prose.push_back(std::move(paragraph));
  }
  return prose;
}

Prose read_prose(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return find_prose(utf16_from_utf8(std::string(std::istreambuf_iterator<char>(file), {})));
}

void drop_shared_paragraphs(std::vector<Prose>& texts) {
  std::unordered_map<std::u16string_view, int> uses;
  for (const Prose& text : texts)
    for (const std::u16string& paragraph : text) ++uses[paragraph];
  // Owns copies, because the erasing below moves and destroys the strings that the views in `uses`
  // point to.
  std::unordered_set<std::u16string> shared;
  for (const auto& [paragraph, count] : uses)
    if (count > 1) shared.emplace(paragraph);
  for (Prose& text : texts)
    std::erase_if(text, [&](const std::u16string& paragraph) { return shared.contains(paragraph); });
}

}  // namespace tevk
