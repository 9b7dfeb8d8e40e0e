#pragma once
// A region for tests of words: one line of text as if it had been read.
#include <string>
#include <vector>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {

/// Each character is a group, 10 wide, with its result. ' ' is a real space, '_' a thick and '|' a thin one. A real
/// space ends the line.
class ReadLine : public POLY_REGN {
 public:
  explicit ReadLine(std::u16string text) {
    WORD_GRAPH_NODE* node = add_node();
    for (char16_t code : text + u' ') {
      CHAR_GROUP* group = add_group(code);
      if (!node->first_group) node->first_group = group;
      if (group->space_kind == BreakKind::none) {
        node->box |= group->box;
        ++node->group_count;
        continue;
      }
      node->end_group = group;
      node->break_kind = group->space_kind;
      WORD_GRAPH_NODE* next = add_node();
      wordgraph_add_arc(*node, *node, *next, node->box, 1);
      node = next;
    }
  }

  CHAR_GROUP& group(int i) { return *DLIST_ITERATOR<CHAR_GROUP>(groups)[i + 1]; }
  CHAR_RESULT& result(int i) { return *group(i).starting_results.front(); }
  WORD_GRAPH_NODE& node(int i) { return *DLIST_ITERATOR<WORD_GRAPH_NODE>(graph_nodes)[i + 1]; }
  WORD_ARC& word(int i) { return *node(i).outgoing.front(); }

 private:
  WORD_GRAPH_NODE* add_node() {
    auto* node = new WORD_GRAPH_NODE;
    graph_nodes.append_at_end(node);
    return node;
  }

  CHAR_GROUP* add_group(char16_t code) {
    CHAR_GROUP* group = group_init();
    const int left = 10 * static_cast<int>(groups.size());
    group->box = {left, 80, left + 10, 100};
    group->rows = {.base = 100, .second = 106, .mean = 86, .top = 80};
    if (CHAR_GROUP* previous = groups.back()) result_set_end(*previous->starting_results.front(), group);
    groups.append_at_end(group);
    CHAR_RESULT* result = result_init_span(group, nullptr, group->box, 1, 40);
    group->starting_results.append_at_end(result);

    const std::size_t kind = std::u16string_view(u"|_ ").find(code);
    if (kind == std::u16string_view::npos) {
      add_choice(*result, code);
    } else {
      group->space_kind = static_cast<BreakKind>(kind + 1);
      add_choice(*result, kSpaceChoice);
      if (group->space_kind != BreakKind::real) add_choice(*result, kNoSpaceChoice);
    }
    return group;
  }
  void add_choice(CHAR_RESULT& result, char16_t code) {
    CHOICE* choice = choice_new(choice_init_single(CHOICE_SOURCE::SYSTEM, 0, code));
    choice_list_insert(choice, result.choices);
    if (!result.current_choice) result.current_choice = choice;
  }
};

/// The entries of a word that takes the first choices of the line's groups from `first` up to `end`.
inline std::vector<WORD_ENTRY> entries_of(ReadLine& line, int first, int end) {
  std::vector<WORD_ENTRY> entries;
  for (int i = first; i < end; ++i) entries.push_back({&line.result(i), line.result(i).choices.front()});
  return entries;
}

}  // namespace tevk
