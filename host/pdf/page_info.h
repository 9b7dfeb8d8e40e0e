#pragma once
#include <memory>

#include "host/page/pdf_info.h"

namespace tevk {

class CPage;
struct PageText;

/// What a file tells of a page that was loaded, on the page's images, which are turned upright by the letters first.
/// Null when the page is to be read from its picture.
std::unique_ptr<PdfPageInfo> page_info(const PageText& text, CPage& page);

}  // namespace tevk
