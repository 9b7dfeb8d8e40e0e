#pragma once
// PDF files, whose pages come as a viewer shows them. Their scripts don't run, and nothing that they name is opened.
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "host/image/files.h"
#include "host/pdf/told_text.h"

namespace tevk {

class HelperProcess;

struct PdfPage : LoadedImage {
  PageText text;
};

/// Draws the pages of a file in other processes, which take turns: they are some pages ahead of those that are asked
/// for.
class PdfPages {
 public:
  /// Looks at `file` until its own end; `name` stands for it in errors.
  PdfPages(std::span<const uint8_t> file, std::string name);
  ~PdfPages();

  /// A page, counted from 0, at 300 dpi; a huge one is smaller. What is left of a damaged page comes with an error.
  PdfPage load_page(int number);

 private:
  /// A process that draws each page whose turn is its own.
  struct Drawing {
    std::unique_ptr<HelperProcess> process;
    int next = 0;          // the page that comes next from there
    bool is_open = false;  // it has told what the file is like
  };

  /// The one that draws a page, which it begins with unless it comes there anyway.
  Drawing& drawing_of(int number);
  /// Returns what is wrong with the file.
  std::string open(Drawing& drawing);

  std::span<const uint8_t> file_;
  std::string name_;
  std::array<Drawing, 4> drawings_;
  int pages_ = 0;
  bool may_lack_pages_ = false;
  int failures_ = 0;
};

}  // namespace tevk
