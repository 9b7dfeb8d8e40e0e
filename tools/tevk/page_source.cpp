#include "tools/tevk/page_source.h"

#include <algorithm>
#include <memory>
#include <string_view>

#include "host/base/file_bytes.h"
#ifdef TEVK_PDF
#include "host/pdf/page_info.h"
#include "host/pdf/pdf_pages.h"
#endif

namespace tevk {
namespace {

/// Some files have a few lines of something else in front of their mark.
bool is_pdf(std::span<const uint8_t> beginning) {
  constexpr std::string_view kMark = "%PDF-";
  constexpr std::size_t kWithin = 1024;
  const auto searched = beginning.first(std::min(beginning.size(), kWithin));
  return !is_image(beginning) && !std::ranges::search(searched, kMark).empty();
}

bool is_known(std::span<const uint8_t> beginning) { return is_image(beginning) || is_pdf(beginning); }

PageSource failure(const std::string& error) {
  return [error](int) { return SourcePage{{{}, {}, 0, error}, {}}; };
}

#ifdef TEVK_PDF
PageSource pdf_pages(std::shared_ptr<const FileBytes> file, const std::string& path) {
  const auto pages = std::make_shared<PdfPages>(file->bytes, path);
  return [file, pages](int number) {
    PdfPage page = pages->load_page(number);
    const auto text = [text = std::move(page.text)](CPage& loaded) { return page_info(text, loaded); };
    return SourcePage{std::move(page), text};
  };
}
#else
PageSource pdf_pages(const std::shared_ptr<const FileBytes>&, const std::string& path) {
  return failure(path + " is a PDF file, which this tevk was built without.");
}
#endif

constexpr char kStandardInput[] = "-";

}  // namespace

PageSource open_pages(const std::string& path) {
  const std::string name = spoken_name(path);
  const auto file = std::make_shared<const FileBytes>(path == kStandardInput ? read_bytes(stdin, is_known)
                                                                             : read_bytes(path, is_known));
  if (!file->error.empty()) return failure(name + " " + file->error + ".");
  if (!is_known(file->bytes)) return failure(name + " is neither a PDF file nor an image of a known kind.");
  if (is_pdf(file->bytes)) return pdf_pages(file, name);
  return [file, name](int number) { return SourcePage{load_image(file->bytes, name, number), {}}; };
}

std::string spoken_name(const std::string& path) { return path == kStandardInput ? "standard input" : path; }

}  // namespace tevk
