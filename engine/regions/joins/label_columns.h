#pragma once
namespace tevk {

struct BlockingPage;

/// Parts narrow columns of labels, such as the numbers of a form's entries, among the texts on their right.
void join_labels_to_entries(BlockingPage& page);

}  // namespace tevk
