#pragma once
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/axis.h"

namespace tevk {

class CLUMP_BUCKETS;
struct FiledClump;

/// How groups are marked that repeat along an axis.
struct RepeatKind {
  Axis axis;
  GroupFlag repeat;
  GroupFlag sure_repeat;
};
constexpr RepeatKind kRowRepeat{Axis::horizontal, GroupFlag::row_repeat, GroupFlag::sure_row_repeat};
constexpr RepeatKind kColumnRepeat{Axis::vertical, GroupFlag::column_repeat, GroupFlag::sure_column_repeat};

/// Marks groups that repeat in even steps along a row or a column, with nothing beside them: leaders, dotted rules.
void find_bucket_repeats(const CLUMP_BUCKETS& grid);
/// The same for one group: marks it with the two on either side.
void find_repeat(const CLUMP_BUCKETS& grid, const FiledClump& clump, const RepeatKind& kind);

}  // namespace tevk
