#pragma once
// The classifier that finds out, while zones are located, what is text.
namespace tevk {

class CLASSIFIER_SLOT;
struct PPARSE_CONTEXT;

/// Prepares a classifier for the languages of the context's page.
void choose_page_classifier_slot(PPARSE_CONTEXT& context);
/// Null for a page that is judged by shapes alone.
CLASSIFIER_SLOT* context_classifier_slot(const PPARSE_CONTEXT& context);

}  // namespace tevk
