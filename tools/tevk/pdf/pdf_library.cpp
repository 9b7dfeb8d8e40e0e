/*
 * Gives a PDF file's pages, each with a function that makes its text information later.
 */
#include "tools/tevk/pdf/pdf_library.h"

#include <utility>

#include "host/pdf/page_info.h"
#include "host/pdf/pdf_pages.h"

namespace tevk {

void open_pdf_pages(std::shared_ptr<const FileBytes> file, const std::string& name, PageSource& source) {
  const auto pages = std::make_shared<PdfPages>(file->bytes, name);
  source = [file, pages](int number) {
    PdfPage page = pages->load_page(number);
    // The text is taken out before the rest of the page is moved away.
    const auto text = [text = std::move(page.text)](CPage& loaded) { return page_info(text, loaded); };
    return SourcePage{std::move(page), text};
  };
}

}  // namespace tevk
