/*
 * Finds or grows paths in a tree whose nodes all live in one deque: its `emplace_back` moves no
 * node, so child pointers hold until `clear`, which puts back the head that `add_word` starts
 * from.
 */
#include "host/text/trie.h"

#include <algorithm>

namespace tevk {

const TRIE_NODE* TRIE_NODE::try_find_it(char16_t code) const {
  const auto child = std::ranges::find(children_, code, &std::pair<char16_t, TRIE_NODE*>::first);
  return child == children_.end() ? nullptr : child->second;
}

void TRIE::clear() {
  nodes_.clear();
  nodes_.emplace_back();
}

TRIE_NODE& TRIE::add_word(std::u16string_view codes) {
  TRIE_NODE* node = &nodes_.front();
  for (const char16_t code : codes) {
    auto* next = const_cast<TRIE_NODE*>(node->try_find_it(code));
    if (!next) {
      next = &nodes_.emplace_back();
      node->children_.emplace_back(code, next);
    }
    node = next;
  }
  node->ends_word_ = true;
  return *node;
}

}  // namespace tevk
