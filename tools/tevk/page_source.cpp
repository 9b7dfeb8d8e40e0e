/*
 * Makes a function that gives the pages of a file, whose kind is judged by its bytes. open_pages()
 * picks an image loader, the PDF library or failure(), whose source answers every page number with
 * the same message, so callers meet errors in one place. The sources for images and PDF files
 * share ownership of the bytes, which stay in memory as long as the source does.
 */
#include "tools/tevk/page_source.h"

#include <dlfcn.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <string_view>
#include <utility>

#include "host/base/file_bytes.h"
#include "host/base/settings.h"
#include "tools/tevk/pdf/pdf_library.h"

namespace tevk {
namespace {

/// Some files have a few lines of something else in front of their mark.
bool is_pdf(std::span<const uint8_t> beginning) {
  constexpr std::string_view kMark = "%PDF-";
  constexpr std::size_t kWithin = 1024;
  const auto searched = beginning.first(std::min(beginning.size(), kWithin));
  // An image stays an image even if the PDF mark occurs in its first 1024 bytes.
  return !is_image(beginning) && !std::ranges::search(searched, kMark).empty();
}

bool is_known(std::span<const uint8_t> beginning) { return is_image(beginning) || is_pdf(beginning); }

PageSource failure(const std::string& error) {
  return [error](int) { return SourcePage{{{}, {}, 0, error}, {}}; };
}

/// They are read by a library of their own, which needs many others: it is loaded when a PDF file comes.
PageSource pdf_pages(std::shared_ptr<const FileBytes> file, const std::string& name) {
  const std::string path = helper_program("libtevk_pdf.so");
  if (!std::filesystem::exists(path)) return failure(name + " is a PDF file, which this tevk was built without");
  // Never closed, because the returned source runs code of the library. RTLD_NOW lets missing
  // symbols show here and not in the middle of a page.
  void* const library = dlopen(path.c_str(), RTLD_NOW);
  void* const open = library ? dlsym(library, "open_pdf_pages") : nullptr;
  if (!open) return failure(name + " is a PDF file, and what reads those can't be loaded: " + dlerror());
  PageSource pages;
  reinterpret_cast<decltype(&open_pdf_pages)>(open)(std::move(file), name, pages);
  return pages;
}

constexpr char kStandardInput[] = "-";

}  // namespace

PageSource open_pages(const std::string& path) {
  const std::string name = spoken_name(path);
  const auto file = std::make_shared<const FileBytes>(path == kStandardInput ? read_bytes(stdin, is_known)
                                                                             : read_bytes(path, is_known));
  if (!file->error.empty()) return failure(name + " " + file->error);
  if (file->bytes.empty()) return failure(name + " is empty");
  // Whatever passes this and isn't a PDF file must be an image, which the last line relies on.
  if (!is_known(file->bytes)) return failure(name + " is neither a PDF file nor an image of a known kind");
  if (is_pdf(file->bytes)) return pdf_pages(file, name);
  return [file, name](int number) { return SourcePage{load_image(file->bytes, name, number), {}}; };
}

std::string spoken_name(const std::string& path) {
  return path == kStandardInput ? "standard input" : path.empty() ? "''" : path;
}

}  // namespace tevk
