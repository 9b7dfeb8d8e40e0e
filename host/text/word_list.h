#pragma once
// The words of one or more languages as a tree of letters.
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/text/packed_words.h"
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
  bool is_empty() const { return next_kinds(kRoot) == 0; }

  /// The place that a small letter, or another character of a word, leads to; the root when there is none.
  Node child(Node node, char16_t letter) const;
  /// The last character on the way to a place.
  char16_t letter(Node node) const { return at(node).letter; }
  /// All characters that can follow.
  void add_next_letters(Node node, std::u16string& letters) const;
  /// The kinds of all characters that can follow.
  uint32_t next_kinds(Node node) const { return at(node).next_kinds; }
  /// Whether a word ends here, and how it is written.
  WordForm form(Node node) const { return at(node).form; }
  /// The language of the word that ends here, else of some word that goes on from here.
  int language(Node node) const { return at(node).language; }

 private:
  struct TreeNode {
    char16_t letter = 0;
    WordForm form = WordForm::no_word;
    uint8_t language = 0;
    uint32_t next_kinds = 0;
    uint32_t first_child = 0;  // its place among the nodes of the next depth
  };
  /// Nodes by depth, in the order of their words: so siblings lie side by side, and to look for one takes but one place
  /// in memory.
  using Tree = std::array<std::vector<TreeNode>, WordReader::kLongestWord + 2>;
  class Growth;
  class Union;
  static void add_node(Tree& tree, TreeNode node, std::size_t depth);
  static std::span<const TreeNode> children(const Tree& tree, std::span<const TreeNode> nodes, std::size_t depth);
  static bool grow(std::string_view list, int language, Tree& tree, bool (*is_cancelled)());

  // A `Node` is its place among those of its depth, below the depth. No list has more than 33 million of a depth.
  static constexpr int kPlaceBits = 25;
  static constexpr Node kPlaceMask = (Node{1} << kPlaceBits) - 1;
  static Node node_at(std::size_t depth, std::size_t place) {
    return static_cast<Node>(depth << kPlaceBits | (place & kPlaceMask));
  }
  static std::size_t depth_of(Node node) { return node >> kPlaceBits; }
  const TreeNode& at(Node node) const { return tree_[depth_of(node)][node & kPlaceMask]; }

  Tree tree_{{{TreeNode{}}}};
};

}  // namespace tevk
