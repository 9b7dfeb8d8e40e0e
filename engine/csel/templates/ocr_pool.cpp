#include "engine/csel/templates/ocr_pool.h"

namespace tevk {

bool ocr_pool_add_region(OCR_SPACE&, std::span<std::byte>) { return false; }
OCR_BLOCK* ocr_pool_alloc(OCR_SPACE&, std::size_t) { return nullptr; }
void ocr_pool_free(OCR_SPACE&, OCR_BLOCK*) {}
void ocr_pool_compact(OCR_SPACE&) {}

}  // namespace tevk
