#pragma once
// A tree of strings of 16-bit codes, each with a list of strings attached.
#include <deque>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tevk {

class TRIE_NODE {
 public:
  /// The node that one more code leads to, or null.
  const TRIE_NODE* try_find_it(char16_t code) const;
  bool ends_word() const { return ends_word_; }
  /// In the order they were added.
  const std::vector<std::u16string>& sublists() const { return sublists_; }
  void add_sublist(std::u16string_view codes) { sublists_.emplace_back(codes); }

 private:
  friend class TRIE;
  std::vector<std::pair<char16_t, TRIE_NODE*>> children_;
  std::vector<std::u16string> sublists_;
  bool ends_word_ = false;
};

class TRIE {
 public:
  TRIE() { clear(); }
  TRIE(const TRIE&) = delete;
  TRIE& operator=(const TRIE&) = delete;

  void clear();
  /// The node that ends the word; the same one when the word is there already. It stays until `clear`.
  TRIE_NODE& add_word(std::u16string_view codes);
  const TRIE_NODE* get_head() const { return &nodes_.front(); }

 private:
  std::deque<TRIE_NODE> nodes_;
};

}  // namespace tevk
