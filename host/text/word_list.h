#pragma once
// The words of one or more languages as a tree of letters.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "host/text/word_characters.h"

namespace tevk {

/// How a word must be written at least. One that is listed in small letters may have capitals as well.
enum class WordForm : uint8_t { small, capitalised, capitals, no_word };

class WordList {
 public:
  /// A place in the tree: what the letters so far lead to.
  using Node = uint32_t;
  static constexpr Node kRoot = 0;

  /// UTF-8, one word a line. Call `finish` after the last list.
  void add(std::string_view lines, int language);
  /// Lists that are sorted by their small letters take no time to sort.
  void finish();
  /// Gives a word that is listed another language.
  void set_language(std::u16string_view word, int language);
  bool is_empty() const { return nodes_.size() <= 1; }

  /// The place that a small letter, or another character of a word, leads to; the root when there is none.
  Node child(Node node, char16_t letter) const;
  /// All characters that can follow.
  void add_next_letters(Node node, std::u16string& letters) const;
  /// The kinds of all characters that can follow.
  uint32_t next_kinds(Node node) const;
  /// Whether a word ends here, and how it is written.
  WordForm form(Node node) const { return nodes_[node].form; }
  /// The language of the word that ends here, else of some word that goes on from here.
  int language(Node node) const { return nodes_[node].language; }

 private:
  // A node's first child stands right behind it.
  struct TreeNode {
    char16_t letter = 0;
    WordForm form = WordForm::no_word;
    uint8_t language = 0;
    Node next_sibling : 31 = kRoot;
    Node has_children : 1 = false;
  };
  struct Word {
    uint32_t start;
    uint8_t length;
    uint8_t shared;  // letters at the front that the word before it has as well
    WordForm form;
    uint8_t language;
  };
  Node first_child(Node node) const { return nodes_[node].has_children ? node + 1 : kRoot; }
  std::u16string_view letters(const Word& word) const { return {text_.data() + word.start, word.length}; }
  void compare_with_previous(std::size_t word);

  std::vector<TreeNode> nodes_{TreeNode{}};
  std::u16string text_;  // all words in small letters, and their places; only until `finish`
  std::vector<Word> words_;
  bool is_sorted_ = true;
};

}  // namespace tevk
