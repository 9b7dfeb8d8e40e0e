#pragma once
#include <functional>
#include <memory>
#include <string>

#include "host/image/files.h"
#include "host/page/page.h"

namespace tevk {

/// A page that has an error may have an image, too: what is left of it.
struct SourcePage : LoadedImage {
  /// What the file tells of the text, once the image was loaded into the page; none for images.
  std::function<std::unique_ptr<PdfPageInfo>(CPage& page)> text;
};

/// Gives the pages of one file, counted from 0.
using PageSource = std::function<SourcePage(int number)>;

/// Opens an image or PDF file, or standard input for "-"; its first bytes tell which it is. What is wrong with the file
/// is told with its page 0.
PageSource open_pages(const std::string& path);

/// What messages call it.
std::string spoken_name(const std::string& path);

}  // namespace tevk
