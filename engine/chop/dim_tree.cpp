#include "engine/chop/dim_tree.h"

namespace tevk {

DIM_TREE::DIM_TREE() = default;
DIM_TREE::~DIM_TREE() = default;
DIM_TREE::DIM_TREE(DIM_TREE&&) noexcept = default;
DIM_TREE& DIM_TREE::operator=(DIM_TREE&&) noexcept = default;

int dimtree_lookup(const DIM_TREE&, int, int, int) { return 0; }
bool dimtree_read(DIM_TREE&, BIT_SERIAL&) { return false; }
bool dimtree_write(const DIM_TREE&, BIT_SERIAL&) { return false; }

}  // namespace tevk
