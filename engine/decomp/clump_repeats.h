#pragma once
namespace tevk {

class CLUMP_BUCKETS;

/// Marks groups that repeat in even steps along a row or a column, with nothing beside them: leaders, dotted rules.
void find_bucket_repeats(const CLUMP_BUCKETS& grid);

}  // namespace tevk
