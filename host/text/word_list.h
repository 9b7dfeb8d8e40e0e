#pragma once
// The words of one or more languages as a tree of letters.
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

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
  bool is_empty() const { return nodes_.size() <= 1; }

  /// The place that a small letter, or another character of a word, leads to; the root when there is none.
  Node child(Node node, char16_t letter) const;
  /// All characters that can follow.
  void add_next_letters(Node node, std::u16string& letters) const;
  /// Whether a word ends here, and how it is written.
  WordForm form(Node node) const { return nodes_[node].form; }
  /// The language of the word that ends here, else of some word that goes on from here.
  int language(Node node) const { return nodes_[node].language; }

 private:
  // Children of one parent lie side by side, in the order of their letters.
  struct TreeNode {
    char16_t letter = 0;
    WordForm form = WordForm::no_word;
    uint8_t language = 0;
    Node first_child = 0;
    Node last_child = 0;  // one past it
  };
  struct Word {
    uint32_t start;
    uint16_t length;
    WordForm form;
    uint8_t language;
  };
  std::pair<Node, Node> children(Node node) const { return {nodes_[node].first_child, nodes_[node].last_child}; }
  std::u16string_view letters(const Word& word) const { return {text_.data() + word.start, word.length}; }

  std::vector<TreeNode> nodes_{TreeNode{}};
  std::u16string text_;  // all words in small letters, and their places; only until `finish`
  std::vector<Word> words_;
};

}  // namespace tevk
