#pragma once
namespace tevk {

class CLUMP_BUCKETS;

/// Scores every group by the neighbours of like height that share its text line.
void clump_alignment_pass(CLUMP_BUCKETS& grid);

}  // namespace tevk
