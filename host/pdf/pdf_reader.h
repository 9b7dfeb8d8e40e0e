#pragma once
// Inside of pdf_pages.h: what the reading library tells.
#include <cstdint>
#include <memory>
#include <span>

#include "host/image/image.h"
#include "host/pdf/told_text.h"

namespace tevk {

enum class PdfState { readable, locked, damaged };

struct DrawnPage {
  CImage image;   // 8 bits of grey or 24 bits of colour a pixel; empty when nothing can be drawn
  I2COORD size;   // at 300 dpi; the image is smaller where the page is huge
  bool is_whole;  // false when something on it can't be drawn
};

class PdfReader {
 public:
  /// Looks at `file` until its own end.
  explicit PdfReader(std::span<const uint8_t> file);
  ~PdfReader();

  PdfState state() const { return state_; }
  int pages() const { return pages_; }
  /// The file's end is missing, or some of the pages that it tells.
  bool may_lack_pages() const { return may_lack_pages_; }

  /// The number counts from 0.
  DrawnPage draw(int number);
  /// What the file tells of its text.
  PageText text(int number);

 private:
  struct Document;
  std::unique_ptr<Document> document_;
  PdfState state_ = PdfState::damaged;
  int pages_ = 0;
  bool may_lack_pages_ = false;
};

}  // namespace tevk
