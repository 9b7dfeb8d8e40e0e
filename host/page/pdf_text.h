#pragma once
// The text of pages whose file tells their letters.

namespace tevk {

class CPage;

/// Puts the letters of the page's PDF information into its zones of text and tables, line by line, in place of reading
/// them. Letters that stand in none get zones of their own.
void take_pdf_letters(CPage& page);

}  // namespace tevk
