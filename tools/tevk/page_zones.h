#pragma once
#include <memory>

#include "engine/face/exports.h"
#include "host/page/pdf_info.h"

namespace tevk {

struct Progress {
  ProgressCallback callback;
  void* context;
};

/// Locates the zones of a page. `text` is what its file tells of it, null for none: afterwards the page has it, unless
/// it is a scan whose text stands in a picture.
RECERR locate_page_zones(CPage& page, std::unique_ptr<PdfPageInfo> text, Progress progress);

}  // namespace tevk
