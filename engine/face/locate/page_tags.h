#pragma once
namespace tevk {

struct PPARSE_CONTEXT;

/// Sorts the letters of a tagged PDF page by its tags, and notes on the page whether that helps to find zones.
bool find_page_tags(PPARSE_CONTEXT& context);

}  // namespace tevk
