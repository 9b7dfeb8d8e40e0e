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

  /// UTF-8, one word a line, or packed; quickest when it is sorted by its small letters. Words that are there already
  /// keep their language. What is there once somebody has cancelled it is of no use.
  void add(std::string_view list, int language, bool (*is_cancelled)() = nullptr);
  /// Gives a word that is listed another language.
  void set_language(std::u16string_view word, int language);
  bool is_empty() const { return nodes_.size() <= 1; }

  /// The place that a small letter, or another character of a word, leads to; the root when there is none.
  Node child(Node node, char16_t letter) const;
  /// All characters that can follow.
  void add_next_letters(Node node, std::u16string& letters) const;
  /// The kinds of all characters that can follow.
  uint32_t next_kinds(Node node) const { return nodes_[node].next_kinds; }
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
    uint32_t next_kinds = 0;
    Node to_sibling = 0;  // how many nodes further the next one stands; 0 for none
  };
  using Tree = std::vector<TreeNode>;
  class Growth;
  class Union;
  static bool grow(std::string_view list, int language, Tree& tree, bool (*is_cancelled)());

  template <class Visit>
  void for_children(Node node, Visit visit) const {
    if (nodes_[node].next_kinds == 0) return;
    Node child = node + 1;
    while (visit(child) && nodes_[child].to_sibling != 0) child += nodes_[child].to_sibling;
  }

  Tree nodes_{TreeNode{}};
};

}  // namespace tevk
