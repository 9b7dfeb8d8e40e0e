#include "host/text/word_list.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <span>

#include "host/base/lanes.h"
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

/// Writes a word in small letters, eight at a time, and tells how it was written; nothing when it has characters beyond
/// ASCII. There must be room for eight on both sides.
std::optional<WordForm> take_ascii(std::string_view word, char16_t* to) {
  constexpr uint64_t kEach = 0x0101010101010101, kHighBits = 0x80 * kEach;
  uint64_t first = 0, others = 0;
  for (std::size_t i = 0; i < word.size(); i += kLaneCount) {
    uint64_t letters;
    std::memcpy(&letters, word.data() + i, sizeof letters);
    if (const std::size_t left = word.size() - i; left < kLaneCount) letters &= (uint64_t{1} << 8 * left) - 1;
    if (letters & kHighBits) return {};
    // A letter's high bit is set by what is missing to it.
    const uint64_t capitals = (letters + (0x80 - 'A') * kEach) & ~(letters + (0x7F - 'Z') * kEach) & kHighBits;
    const uint64_t first_letter = i == 0 ? 0xFF : 0;
    first |= capitals & first_letter;
    others |= capitals & ~first_letter;
    const Lanes small = lanes_of_bytes(letters | capitals >> 2);
    std::memcpy(to + i, &small, sizeof small);
  }
  return others ? WordForm::capitals : first ? WordForm::capitalised : WordForm::small;
}

/// Writes the characters of a line, which are at most as many as its bytes, and counts them.
std::size_t decode(std::string_view line, char16_t* to) {
  uint8_t bits = 0;
  for (std::size_t i = 0; i < line.size(); ++i) {
    to[i] = static_cast<uint8_t>(line[i]);
    bits |= static_cast<uint8_t>(line[i]);
  }
  if (bits < 128) return line.size();
  const std::u16string text = utf16_from_utf8(line);
  std::ranges::copy(text, to);
  return text.size();
}

}  // namespace

void WordList::add(std::string_view lines, int language) {
  std::size_t end = text_.size();
  text_.resize(end + lines.size() + kLaneCount);
  while (!lines.empty()) {
    std::string_view line = lines.substr(0, lines.find('\n'));
    lines.remove_prefix(std::min(line.size() + 1, lines.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    std::size_t length = line.size();
    std::optional<WordForm> form;
    if (lines.size() >= kLaneCount) form = take_ascii(line, &text_[end]);
    if (!form) length = decode(line, &text_[end]);
    if (length == 0 || length > kLongestWord) continue;
    if (!form) form = take_form({&text_[end], length});
    words_.push_back(
        {static_cast<uint32_t>(end), static_cast<uint8_t>(length), 0, *form, static_cast<uint8_t>(language)});
    compare_with_previous(words_.size() - 1);
    end += length;
  }
  text_.resize(end);
}

void WordList::compare_with_previous(std::size_t word) {
  if (word == 0) return;
  const std::u16string_view before = letters(words_[word - 1]), own = letters(words_[word]);
  std::size_t shared = 0;
  while (shared < before.size() && shared < own.size() && before[shared] == own[shared]) ++shared;
  words_[word].shared = static_cast<uint8_t>(shared);
  if (shared < before.size() && (shared == own.size() || own[shared] < before[shared])) is_sorted_ = false;
}

void WordList::finish() {
  if (!is_sorted_) {
    std::ranges::stable_sort(words_, {}, [this](const Word& word) { return letters(word); });
    words_.front().shared = 0;
    for (std::size_t i = 1; i < words_.size(); ++i) compare_with_previous(i);
  }
  nodes_.assign(1, TreeNode{});
  nodes_.reserve(text_.size() / 2);
  std::array<Node, kLongestWord + 1> path{kRoot};  // the nodes of the word before
  std::size_t previous_length = 0;
  for (const Word& word : words_) {
    std::size_t depth = word.shared;
    if (depth < previous_length) nodes_[path[depth + 1]].next_sibling = static_cast<Node>(nodes_.size());
    for (const char16_t letter : letters(word).substr(depth)) {
      nodes_[path[depth]].has_children = true;
      path[++depth] = static_cast<Node>(nodes_.size());
      nodes_.push_back({.letter = letter, .language = word.language});
    }
    if (TreeNode& end = nodes_[path[depth]]; word.form < end.form) {
      end.form = word.form;
      end.language = word.language;
    }
    previous_length = depth;
  }
  text_ = {};
  words_ = {};
  is_sorted_ = true;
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

uint32_t WordList::next_kinds(Node node) const {
  uint32_t kinds = 0;
  for (Node child = first_child(node); child != kRoot; child = nodes_[child].next_sibling)
    kinds |= code_kind(nodes_[child].letter);
  return kinds;
}

void WordList::add_next_letters(Node node, std::u16string& letters) const {
  for (Node child = first_child(node); child != kRoot; child = nodes_[child].next_sibling)
    letters += nodes_[child].letter;
}

}  // namespace tevk
