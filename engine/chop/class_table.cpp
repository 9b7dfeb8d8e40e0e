#include "engine/chop/class_table.h"

namespace tevk {
namespace {

/// Classes that are added later have no roots of their own: those behind the last class would be read as theirs.
void drop_roots_without_class(DIM_TREE& tree, int class_count) {
  if (static_cast<int>(tree.roots.size()) <= class_count) return;
  const uint32_t default_root = tree.roots[tree.default_root];
  tree.roots.resize(class_count);
  if (tree.default_root < class_count) return;
  tree.default_root = class_count;
  tree.roots.push_back(default_root);
}

}  // namespace

CLASS_LOOKUP_TABLE& class_lookup_table() {
  static CLASS_LOOKUP_TABLE table;
  return table;
}

void classind_table_clear(CLASS_LOOKUP_TABLE& table) { table = {}; }

bool classind_table_read(CLASS_LOOKUP_TABLE& table, BIT_SERIAL& file) {
  classind_table_clear(table);
  if (!classind_read(table.classes, file) || !dimtree_read(table.tree, file)) return false;
  drop_roots_without_class(table.tree, table.classes.count());
  table.ready = true;
  return true;
}

void classind_table_write(const CLASS_LOOKUP_TABLE& table, BIT_SERIAL& file) {
  classind_write(table.classes, file);
  dimtree_write(table.tree, file);
}

}  // namespace tevk
