#pragma once
namespace tevk {

class CPage;

/// Whether much of what a PDF page draws as graphics was found to be text or tables. Also true when it draws none.
bool text_covers_graphics(const CPage& page);

}  // namespace tevk
