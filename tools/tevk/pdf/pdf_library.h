#pragma once
// What tevk asks of its library for PDF files.
#include <memory>
#include <string>

#include "host/base/file_bytes.h"
#include "tools/tevk/page_source.h"

namespace tevk {

/// Opens a file, which messages call `name`.
extern "C" void open_pdf_pages(std::shared_ptr<const FileBytes> file, const std::string& name, PageSource& source);

}  // namespace tevk
