#include "host/text/word_list.h"

#include <algorithm>
#include <array>

#include "host/text/characters.h"
#include "host/text/packed_words.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr std::size_t kLongestWord = WordReader::kLongestWord;

char16_t small_letter(char16_t letter) {
  if (letter >= 128) return ChrUConv2Lower(letter);
  return letter >= u'A' && letter <= u'Z' ? static_cast<char16_t>(letter + (u'a' - u'A')) : letter;
}

std::string sorted_by_small_letters(std::string_view list) {
  std::vector<std::pair<std::u16string, std::string>> words;
  for (WordReader reader(list); reader.read();) {
    std::u16string letters = utf16_from_utf8(reader.word());
    std::ranges::transform(letters, letters.begin(), small_letter);
    words.emplace_back(std::move(letters), reader.word());
  }
  std::ranges::sort(words);
  std::string lines;
  for (const auto& [letters, word] : words) (lines += word) += '\n';
  return lines;
}

}  // namespace

/// Makes a tree of words that come in order. What they share with the last one is known already.
class WordList::Growth {
 public:
  Growth(Tree& tree, int language) : tree_(tree), language_(static_cast<uint8_t>(language)) {
    tree_.assign(1, TreeNode{});
  }

  /// False when the word belongs before the last one. `shared` tells how many bytes at its front are those of that.
  bool add(std::string_view word, std::size_t shared) {
    while (shared > 0 && shared < word.size() && goes_on(word[shared])) --shared;
    std::size_t depth = shared;
    if (shared > first_accent_) depth -= std::ranges::count_if(word.substr(0, shared), goes_on);
    if (depth == 0) has_capital_ = false;
    first_accent_ = shared > first_accent_ ? first_accent_ : kLongestWord;
    next_capital_ = depth > next_capital_ ? next_capital_ : kLongestWord;
    bool is_known = true;  // letters may still be those of the last word, which differ by their case alone
    for (std::size_t place = shared; place < word.size(); ++depth) {
      const char16_t letter = take_small_letter(word, place, depth);
      if (is_known && depth < depth_) {
        TreeNode& last = tree_[path_[depth + 1]];
        if (last.letter == letter) continue;
        if (last.letter > letter) return false;
        last.to_sibling = size_ - path_[depth + 1];
      }
      is_known = false;
      tree_[path_[depth]].next_kinds |= code_kind(letter);
      path_[depth + 1] = size_++;
      tree_.push_back({.letter = letter, .language = language_});
    }
    if (is_known && depth < depth_) return false;
    depth_ = depth;
    WordForm& form = tree_[path_[depth]].form;
    form = std::min(form, next_capital_ < depth ? WordForm::capitals
                          : has_capital_        ? WordForm::capitalised
                                                : WordForm::small);
    return true;
  }

 private:
  /// Whether a character began before this byte.
  static bool goes_on(char byte) { return (byte & 0xC0) == 0x80; }

  char16_t take_small_letter(std::string_view word, std::size_t& place, std::size_t depth) {
    const std::size_t first = place++;
    char16_t letter = static_cast<uint8_t>(word[first]);
    if (letter >= 0x80) {
      first_accent_ = std::min(first_accent_, first);
      while (place < word.size() && goes_on(word[place])) ++place;
      letter = utf16_from_utf8(word.substr(first, place - first)).front();
    }
    const char16_t small = small_letter(letter);
    if (small != letter && depth == 0) has_capital_ = true;
    if (small != letter && depth > 0) next_capital_ = std::min(next_capital_, depth);
    return small;
  }

  Tree& tree_;
  Node size_ = 1;
  uint8_t language_;
  // Of the last word:
  std::array<Node, kLongestWord + 1> path_{kRoot};
  std::size_t depth_ = 0;
  std::size_t first_accent_ = kLongestWord;  // by byte
  std::size_t next_capital_ = kLongestWord;  // behind the first letter
  bool has_capital_ = false;                 // as the first letter
};

/// False when the list isn't sorted.
bool WordList::grow(std::string_view list, int language, Tree& tree, bool (*is_cancelled)()) {
  constexpr unsigned kWordsBetweenLooks = 4096;
  tree.reserve(list.size() / 3);
  Growth growth(tree, language);
  WordReader reader(list);
  for (unsigned count = 1; reader.read(); ++count) {
    if (is_cancelled && count % kWordsBetweenLooks == 0 && is_cancelled()) return true;
    if (!growth.add(reader.word(), reader.shared())) return false;
  }
  return true;
}

/// Joins two trees node by node.
class WordList::Union {
 public:
  Union(const Tree& first, const Tree& second) : first_(first), second_(second) {
    result_.reserve(first.size() + second.size());
    join({kRoot, static_cast<Node>(first.size())}, {kRoot, static_cast<Node>(second.size())});
  }
  Tree take() { return std::move(result_); }

 private:
  /// A node with all that hangs below it, up to `end`.
  struct Branch {
    Node node, end;
  };

  /// The children of a node, from first to last.
  class Children {
   public:
    Children(const Tree& tree, Branch parent) : tree_(tree), child_(parent.node + 1), end_(parent.end) {}
    bool is_done() const { return child_ >= end_; }
    char16_t letter() const { return tree_[child_].letter; }
    Branch take() {
      const Node way = tree_[child_].to_sibling;
      const Branch branch{child_, way == 0 ? end_ : child_ + way};
      child_ = branch.end;
      return branch;
    }

   private:
    const Tree& tree_;
    Node child_, end_;
  };

  void join(Branch a, Branch b) {
    TreeNode node = first_[a.node];
    const TreeNode& other = second_[b.node];
    if (other.form < node.form) node.form = other.form, node.language = other.language;
    node.next_kinds |= other.next_kinds;
    node.to_sibling = 0;
    result_.push_back(node);
    Children from_a(first_, a), from_b(second_, b);
    Node last = kRoot;
    while (!from_a.is_done() || !from_b.is_done()) {
      const auto place = static_cast<Node>(result_.size());
      if (last != kRoot) result_[last].to_sibling = place - last;
      last = place;
      if (from_b.is_done() || (!from_a.is_done() && from_a.letter() < from_b.letter())) {
        copy(first_, from_a.take());
      } else if (from_a.is_done() || from_b.letter() < from_a.letter()) {
        copy(second_, from_b.take());
      } else {
        join(from_a.take(), from_b.take());
      }
    }
  }

  void copy(const Tree& tree, Branch branch) {
    const std::size_t place = result_.size();
    result_.insert(result_.end(), tree.begin() + branch.node, tree.begin() + branch.end);
    result_[place].to_sibling = 0;
  }

  const Tree &first_, &second_;
  Tree result_;
};

void WordList::add(std::string_view list, int language, bool (*is_cancelled)()) {
  Tree tree;
  if (!grow(list, language, tree, is_cancelled)) {
    grow(sorted_by_small_letters(list), language, tree, is_cancelled);
  }
  nodes_ = is_empty() ? std::move(tree) : Union(nodes_, tree).take();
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
  Node found = kRoot;
  if (next_kinds(node) & code_kind(letter)) {
    for_children(node, [&](Node child) {
      if (nodes_[child].letter == letter) found = child;
      return found == kRoot;
    });
  }
  return found;
}

void WordList::add_next_letters(Node node, std::u16string& letters) const {
  for_children(node, [&](Node child) {
    letters += nodes_[child].letter;
    return true;
  });
}

}  // namespace tevk
