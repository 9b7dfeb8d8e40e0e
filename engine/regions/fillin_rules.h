#pragma once
namespace tevk {

struct BlockingPage;

/// Gives the rules that a form is filled in on to the text beside them.
void attach_fillin_rules(BlockingPage& page);
/// Joins the marks that the rings of a binder leave in a text; answers how many.
int join_ring_marks(BlockingPage& page);

}  // namespace tevk
