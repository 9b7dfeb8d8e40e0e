#pragma once

namespace tevk {

class CPage;

/// Puts what the file tells of the text in place of what was read there, on a page that is mostly a picture of text: a
/// scan with a stamp, a letter with a screenshot. What else was read stays.
void correct_by_pdf_letters(CPage& page);

}  // namespace tevk
