#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "host/page/pdf_info.h"
#include "host/pdf/page_contents.h"

namespace tevk {

/// Of letters that belong together. Its elements are known by numbers from 1 on; 0 is none.
struct PdfTag {
  uint64_t element = 0;
  uint64_t section = 0;
  uint64_t item = 0;  // of the list or table
  PdfTagKind kind = PdfTagKind::text;
  uint8_t is_underlined = 0;
  PdfBox box{};  // empty when the document doesn't tell it
};

struct StructureTags {
  std::vector<PdfTag> tags;
  std::vector<int32_t> numbers;  // for each letter the place of its tag plus 1; 0 for none
};

/// What the structure says of the letters of a page: paragraphs, items of lists, cells of tables, figures. Brings the
/// letters into the order of the structure. No tags for a page without any, whose letters stay as they are.
StructureTags tag_letters(PageContents& contents, std::span<const StructureElement> structure);

}  // namespace tevk
