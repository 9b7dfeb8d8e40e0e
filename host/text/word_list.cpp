#include "host/text/word_list.h"

#include <algorithm>

#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr std::size_t kLongestWord = 100;

WordForm form_of(std::u16string_view word) {
  const auto capitals = std::ranges::count_if(word, ChrUIsUpper);
  if (capitals == 0) return WordForm::small;
  return capitals == 1 && ChrUIsUpper(word.front()) ? WordForm::capitalised : WordForm::capitals;
}

}  // namespace

void WordList::add(std::string_view lines, int language) {
  while (!lines.empty()) {
    const std::size_t end = std::min(lines.find('\n'), lines.size());
    std::string_view line = lines.substr(0, end);
    lines.remove_prefix(std::min(end + 1, lines.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line.empty() || line.size() > kLongestWord) continue;

    const std::u16string word = utf16_from_utf8(line);
    words_.push_back({static_cast<uint32_t>(text_.size()), static_cast<uint16_t>(word.size()), form_of(word),
                      static_cast<uint8_t>(language)});
    std::ranges::transform(word, std::back_inserter(text_), ChrUConv2Lower);
  }
}

void WordList::finish() {
  const auto by_letters = [this](const Word& word) { return letters(word); };
  if (!std::ranges::is_sorted(words_, {}, by_letters)) std::ranges::stable_sort(words_, {}, by_letters);

  // Level by level: the words that share the letters of a node lie side by side.
  struct Range {
    std::size_t from, to;
  };
  nodes_.assign(1, TreeNode{});
  std::vector<Range> ranges{{0, words_.size()}};
  std::vector<std::size_t> depths{0};
  for (std::size_t node = 0; node < nodes_.size(); ++node) {
    auto [at, to] = ranges[node];
    const std::size_t depth = depths[node];
    for (; at < to && words_[at].length == depth; ++at) {
      TreeNode& end = nodes_[node];
      if (words_[at].form >= end.form) continue;
      end.form = words_[at].form;
      end.language = words_[at].language;
    }
    nodes_[node].first_child = static_cast<uint32_t>(nodes_.size());
    while (at < to) {
      const char16_t letter = letters(words_[at])[depth];
      const std::size_t from = at;
      while (at < to && letters(words_[at])[depth] == letter) ++at;
      nodes_.push_back({.letter = letter, .language = words_[from].language});
      ranges.push_back({from, at});
      depths.push_back(depth + 1);
    }
    nodes_[node].last_child = static_cast<uint32_t>(nodes_.size());
  }
  text_ = {};
  words_ = {};
}

WordList::Node WordList::child(Node node, char16_t letter) const {
  const auto [first, last] = children(node);
  for (Node child = first; child < last; ++child)
    if (nodes_[child].letter == letter) return child;
  return kRoot;
}

void WordList::add_next_letters(Node node, std::u16string& letters) const {
  const auto [first, last] = children(node);
  for (Node child = first; child < last; ++child) letters += nodes_[child].letter;
}

}  // namespace tevk
