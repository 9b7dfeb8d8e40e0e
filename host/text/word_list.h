#pragma once
// The words of one or more languages as a tree of letters.
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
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
  void add(std::string lines, int language) { lists_.push_back({std::move(lines), language}); }
  /// Quickest with lists that are sorted by their small letters. What is there once somebody has cancelled it is of no
  /// use.
  void finish(bool (*is_cancelled)() = nullptr);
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
  struct List {
    std::string lines;
    int language;
  };
  class Growth;
  Node first_child(Node node) const { return nodes_[node].has_children ? node + 1 : kRoot; }
  bool grow_from_sorted(bool (*is_cancelled)());
  void grow_from_all();

  std::vector<TreeNode> nodes_{TreeNode{}};
  std::vector<List> lists_;  // only until `finish`
};

}  // namespace tevk
