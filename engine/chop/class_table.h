#pragma once
// What is known of cuts through characters of each class.
#include "engine/chop/dim_tree.h"
#include "engine/model/codes/class_index.h"

namespace tevk {

class CLASS_LOOKUP_TABLE {
 public:
  CLASSIND classes;
  DIM_TREE tree;  // its first index is a class
  bool ready = false;
};

/// The one of the process; not ready until the combination model was read.
CLASS_LOOKUP_TABLE& class_lookup_table();

void classind_table_clear(CLASS_LOOKUP_TABLE& table);
inline int classind_table_lookup(const CLASS_LOOKUP_TABLE& table, int class_id, int cell) {
  return dimtree_lookup(table.tree, class_id, cell);
}
/// False, and a table that isn't ready, when the file ends too early or holds a tree that isn't sound.
bool classind_table_read(CLASS_LOOKUP_TABLE& table, BIT_SERIAL& file);
void classind_table_write(const CLASS_LOOKUP_TABLE& table, BIT_SERIAL& file);

}  // namespace tevk
