#include "host/text/word_list.h"

#include <algorithm>
#include <array>
#include <bit>

#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr std::size_t kLongestWord = WordReader::kLongestWord;

char16_t small_letter(char16_t letter) {
  if (letter >= 128) return ChrUConv2Lower(letter);
  return letter >= u'A' && letter <= u'Z' ? static_cast<char16_t>(letter + (u'a' - u'A')) : letter;
}

/// What no page has: halves of characters beyond 16 bits, and what stands for bytes that aren't UTF-8.
bool is_unreadable(char16_t letter) { return (letter & 0xF800) == 0xD800 || letter == 0xFFFD; }

/// Without words that the tree couldn't keep in order.
std::string sorted_by_small_letters(std::string_view list) {
  std::vector<std::pair<std::u16string, std::string>> words;
  for (WordReader reader(list); reader.read();) {
    std::u16string letters = utf16_from_utf8(reader.word());
    if (std::ranges::any_of(letters, is_unreadable)) continue;
    std::ranges::transform(letters, letters.begin(), small_letter);
    words.emplace_back(std::move(letters), reader.word());
  }
  std::ranges::sort(words);
  std::string lines;
  for (const auto& [letters, word] : words) (lines += word) += '\n';
  return lines;
}

}  // namespace

/// Puts a node behind the others of its depth. Its children are still to come.
void WordList::add_node(Tree& tree, TreeNode node, std::size_t depth) {
  node.first_child = static_cast<uint32_t>(tree[depth + 1].size());
  tree[depth].push_back(node);
}

/// Those of one or more nodes that stand side by side.
std::span<const WordList::TreeNode> WordList::children(const Tree& tree, std::span<const TreeNode> nodes,
                                                       std::size_t depth) {
  const TreeNode* const behind = nodes.data() + nodes.size();
  const std::vector<TreeNode>& below = tree[depth + 1];
  const bool are_last = behind == tree[depth].data() + tree[depth].size();
  return {below.data() + nodes.front().first_child, below.data() + (are_last ? below.size() : behind->first_child)};
}

/// Makes a tree of words that come in order. What they share with the last one is known already.
class WordList::Growth {
 public:
  Growth(Tree& tree, int language) : tree_(tree), language_(static_cast<uint8_t>(language)) { add_node(tree_, {}, 0); }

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
        const char16_t last = tree_[depth + 1].back().letter;
        if (last == letter) continue;
        if (last > letter) return false;
      }
      is_known = false;
      tree_[depth].back().next_kinds |= code_kind(letter);
      add_node(tree_, {.letter = letter, .language = language_}, depth + 1);
    }
    if (is_known && depth < depth_) return false;
    depth_ = depth;
    WordForm& form = tree_[depth].back().form;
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

  Tree& tree_;  // the last word's nodes stand behind the others of their depth
  uint8_t language_;
  // Of the last word:
  std::size_t depth_ = 0;
  std::size_t first_accent_ = kLongestWord;  // by byte
  std::size_t next_capital_ = kLongestWord;  // behind the first letter
  bool has_capital_ = false;                 // as the first letter
};

/// False when the list isn't sorted.
bool WordList::grow(std::string_view list, int language, Tree& tree, bool (*is_cancelled)()) {
  constexpr unsigned kWordsBetweenLooks = 4096;
  tree = {};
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
    join(first[0].front(), second[0].front(), 0);
  }
  Tree take() { return std::move(result_); }

 private:
  using Siblings = std::span<const TreeNode>;

  void join(const TreeNode& a, const TreeNode& b, std::size_t depth) {
    TreeNode node = a;
    if (b.form < a.form) node.form = b.form, node.language = b.language;
    node.next_kinds |= b.next_kinds;
    add_node(result_, node, depth);
    Siblings from_a = children(first_, {&a, 1}, depth), from_b = children(second_, {&b, 1}, depth);
    ++depth;
    while (!from_a.empty() && !from_b.empty()) {
      if (from_a.front().letter == from_b.front().letter) {
        join(from_a.front(), from_b.front(), depth);
        from_a = from_a.subspan(1);
        from_b = from_b.subspan(1);
      } else if (from_a.front().letter < from_b.front().letter) {
        copy(first_, take_before(from_b.front().letter, from_a), depth);
      } else {
        copy(second_, take_before(from_a.front().letter, from_b), depth);
      }
    }
    copy(first_, from_a, depth);
    copy(second_, from_b, depth);
  }

  static Siblings take_before(char16_t letter, Siblings& siblings) {
    std::size_t count = 1;
    while (count < siblings.size() && siblings[count].letter < letter) ++count;
    const Siblings taken = siblings.first(count);
    siblings = siblings.subspan(count);
    return taken;
  }

  /// With all that hangs below them.
  void copy(const Tree& from, Siblings nodes, std::size_t depth) {
    for (; !nodes.empty(); nodes = children(from, nodes, depth++)) {
      const auto moved = static_cast<uint32_t>(result_[depth + 1].size()) - nodes.front().first_child;
      const auto copies = result_[depth].insert(result_[depth].end(), nodes.begin(), nodes.end());
      for (TreeNode& node : std::span(copies, result_[depth].end())) node.first_child += moved;
    }
  }

  const Tree &first_, &second_;
  Tree result_;
};

void WordList::add(std::string_view list, int language, bool (*is_cancelled)()) {
  Tree tree;
  if (!grow(list, language, tree, is_cancelled)) {
    grow(sorted_by_small_letters(list), language, tree, is_cancelled);
  }
  tree_ = is_empty() ? std::move(tree) : Union(tree_, tree).take();
}

void WordList::set_language(std::u16string_view word, int language) {
  Node node = kRoot;
  for (const char16_t letter : word) {
    node = child(node, letter);
    if (node == kRoot) return;
  }
  if (form(node) != WordForm::no_word) {
    tree_[depth_of(node)][node & kPlaceMask].language = static_cast<uint8_t>(language);
  }
}

WordList::Node WordList::child(Node node, char16_t letter) const {
  const TreeNode& parent = at(node);
  const uint32_t kind = code_kind(letter);
  if (!(parent.next_kinds & kind)) return kRoot;
  const std::size_t depth = depth_of(node);
  const std::span<const TreeNode> siblings = children(tree_, {&parent, 1}, depth);
  // Each letter from a to z has but one node, so those before this one needn't be looked at.
  std::size_t i = letter > u'a' ? std::popcount(parent.next_kinds & kLatinLetters & (kind - 1)) : 0;
  while (i < siblings.size() && siblings[i].letter != letter) ++i;
  return i == siblings.size() ? kRoot : node_at(depth + 1, parent.first_child + i);
}

void WordList::add_next_letters(Node node, std::u16string& letters) const {
  for (const TreeNode& child : children(tree_, {&at(node), 1}, depth_of(node))) letters += child.letter;
}

}  // namespace tevk
