#include "host/text/word_list.h"

#include <algorithm>
#include <span>

#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr std::size_t kLongestWord = 100;

constexpr char16_t ascii_lower(char16_t letter) {
  return letter >= u'A' && letter <= u'Z' ? static_cast<char16_t>(letter + (u'a' - u'A')) : letter;
}

/// Turns a word into small letters and tells how it was written.
WordForm take_form(std::span<char16_t> word) {
  int capitals = 0;
  for (char16_t& letter : word) {
    const char16_t small = letter < 128 ? ascii_lower(letter) : ChrUConv2Lower(letter);
    if (small != letter) capitals += &letter == word.data() ? 1 : 2;
    letter = small;
  }
  return capitals == 0 ? WordForm::small : capitals == 1 ? WordForm::capitalised : WordForm::capitals;
}

}  // namespace

void WordList::add(std::string_view lines, int language) {
  std::size_t start = text_.size();
  text_ += utf16_from_utf8(lines);
  while (start < text_.size()) {
    const std::size_t end = std::min(text_.find(u'\n', start), text_.size());
    std::size_t length = end - start;
    if (length > 0 && text_[end - 1] == u'\r') --length;
    if (length > 0 && length <= kLongestWord) {
      const WordForm form = take_form({text_.data() + start, length});
      words_.push_back(
          {static_cast<uint32_t>(start), static_cast<uint16_t>(length), form, static_cast<uint8_t>(language)});
    }
    start = end + 1;
  }
}

void WordList::finish() {
  const auto by_letters = [this](const Word& word) { return letters(word); };
  if (!std::ranges::is_sorted(words_, {}, by_letters)) std::ranges::stable_sort(words_, {}, by_letters);

  nodes_.assign(1, TreeNode{});
  std::vector<Node> path{kRoot};  // the nodes of the word before
  std::u16string_view previous;
  for (const Word& word : words_) {
    const std::u16string_view text = letters(word);
    const auto shared = static_cast<std::size_t>(std::ranges::mismatch(text, previous).in1 - text.begin());
    const Node elder = shared + 1 < path.size() ? path[shared + 1] : kRoot;
    path.resize(shared + 1);
    for (const char16_t letter : text.substr(shared)) {
      nodes_[path.back()].has_children = true;
      path.push_back(static_cast<Node>(nodes_.size()));
      nodes_.push_back({.letter = letter, .language = word.language});
    }
    if (elder != kRoot) nodes_[elder].next_sibling = path[shared + 1];
    if (TreeNode& end = nodes_[path.back()]; word.form < end.form) {
      end.form = word.form;
      end.language = word.language;
    }
    previous = text;
  }
  text_ = {};
  words_ = {};
}

void WordList::set_language(std::u16string_view word, int language) {
  Node node = kRoot;
  for (const char16_t letter : word) {
    node = child(node, letter);
    if (node == kRoot) return;
  }
  if (form(node) != WordForm::no_word) nodes_[node].language = static_cast<uint8_t>(language);
}

WordList::Node WordList::child(Node node, char16_t letter) const {
  for (Node child = first_child(node); child != kRoot; child = nodes_[child].next_sibling)
    if (nodes_[child].letter == letter) return child;
  return kRoot;
}

void WordList::add_next_letters(Node node, std::u16string& letters) const {
  for (Node child = first_child(node); child != kRoot; child = nodes_[child].next_sibling)
    letters += nodes_[child].letter;
}

}  // namespace tevk
