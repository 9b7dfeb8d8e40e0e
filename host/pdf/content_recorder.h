#pragma once
// Inside of pdf_reader.h: what the contents of a page draw.
#include <mupdf/fitz.h>
#include <mupdf/pdf.h>

#include "host/pdf/page_contents.h"

namespace tevk {

class DocumentStructure;

struct RecordedPage {
  pdf_page* page;
  float zoom;  // pixels to a point
  I2COORD size;
};

/// What a damaged page draws up to its fault counts. Of a page with more than 200,000 letters or shapes nothing is
/// told.
PageContents record_contents(fz_context* context, const RecordedPage& page, const DocumentStructure& structure);

}  // namespace tevk
