#pragma once
namespace tevk {

class CPage;

/// Cuts lines back to the line that they cross where they run on into a word of the page's text. Only horizontal and
/// vertical lines stay on the page, the vertical ones first.
void trim_page_lines(CPage& page);

}  // namespace tevk
