// Reads pages: a plain host of the library.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string>
#include <utility>

#include "engine/face/exports.h"
#include "host/base/errors.h"
#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/page/page_layout.h"
#include "host/page/pdf_text.h"
#include "host/text/dictionary.h"
#include "tools/tevk/large_pages.h"
#include "tools/tevk/layer_files.h"
#include "tools/tevk/layout.h"
#include "tools/tevk/options.h"
#include "tools/tevk/page_source.h"
#include "tools/tevk/page_zones.h"
#include "tools/tevk/small_blocks.h"
#include "tools/tevk/text/printed_text.h"

namespace tevk {
namespace {

/// Shows on a terminal how far a page is.
class ProgressLine {
 public:
  explicit ProgressLine(std::string name) : name_(std::move(name)) {}
  ~ProgressLine() { clear(); }

  void clear() {
    if (shown_) std::fputs("\r\033[K", stderr);
    shown_ = false;
  }

  static int32_t report(PROGRESS_RECORD* record, void* line) {
    static_cast<ProgressLine*>(line)->show(*record);
    return 0;
  }

 private:
  void show(const PROGRESS_RECORD& record) {
    const bool is_new = record.kind != last_.kind || record.percent != last_.percent;
    last_ = record;
    if (!is_new || !is_watched_) return;
    const char* step = record.kind == kLocatingZones ? "finding text" : "reading";
    std::fprintf(stderr, "\r%s: %s %u %%\033[K", name_.c_str(), step, record.percent);
    shown_ = true;
  }

  std::string name_;
  bool is_watched_ = isatty(STDERR_FILENO);
  bool shown_ = false;
  PROGRESS_RECORD last_{};
};

/// Hands on what was printed. When nobody can take it, the program ends.
void write_output() {
  if (std::fflush(stdout) == 0 && !std::ferror(stdout)) return;
  std::perror("tevk: the output can't be written");
  std::_Exit(1);
}

/// Whoever stops the program keeps the pages before this one. A form feed parts their texts; a page that can't be read
/// has its place among them, too.
void begin_page(const Options& options) {
  static bool is_first = true;
  write_output();
  if (!is_first && options.output == Output::text) std::putchar('\f');
  is_first = false;
}

/// Dictionaries are loaded while the page's image is prepared and its zones are found. Pages whose file may tell their
/// text don't always need them.
void prepare_dictionaries(const CPage& page) {
  std::vector<int> languages;
  for (int language = 0; language < kLanguageCount; ++language) {
    if (page.GetEnabledLanguages()[language]) languages.push_back(language);
  }
  if (languages.empty()) languages = {0};
  share_large_pages();
  dict_mgr().set_folder(data_file({}));
  dict_mgr().load_ahead(languages);
}

/// Those that the file tells, with their looks, or those that are read.
RECERR find_letters(CPage& page, const Options& options, ProgressLine& progress) {
  if (page.isTextualPdf()) {
    take_pdf_letters(page);
    return 0;
  }
  CLetterCont* const letters = &page.GetLetters();
  if (RECERR error = VornaRecognize(&page, ProgressLine::report, &progress, nullptr, letters, nullptr)) return error;
  return options.output == Output::layout ? VornaPCON1(kGetSID(), &page) : 0;
}

/// `text` is what the file tells of the page's text; null for none.
RECERR read_page(CPage& page, std::unique_ptr<PdfPageInfo> text, const Options& options, ProgressLine& progress) {
  if (RECERR error = locate_page_zones(page, std::move(text), {ProgressLine::report, &progress})) return error;
  if (options.output == Output::zones) {
    progress.clear();
    print_zones(page);
    return FreeVornaData(&page, 1);
  }
  if (options.output == Output::layers) return write_layers(page, options.layers_folder);
  if (RECERR error = find_letters(page, options, progress)) return error;
  if (RECERR error = VornaPostProcess(kGetSID(), &page, 0, 0)) return error;
  progress.clear();
  if (options.output == Output::layout) {
    print_layout(page);
  } else {
    std::fputs(printed_text(page).c_str(), stdout);
  }
  return 0;
}

/// What the engine told of an error; empty when it told nothing.
std::string reason_of(RECERR error) {
  if (error == kErrOutOfMemory) return "it needs more memory than there is";
  return last_error().code == error ? last_error().message : std::string();
}

/// Reads every page of a file; false, with a message, when one can't be read.
bool read_file(const std::string& path, const Options& options) {
  const PageSource load_page = open_pages(path);
  bool is_read = true;
  for (int number = 0, pages = 1; number < pages; ++number) {
    begin_page(options);
    SourcePage loaded = load_page(number);
    pages = loaded.pages;
    if (!loaded) {
      std::fprintf(stderr, "tevk: %s\n", loaded.error.c_str());
      is_read = false;
    }
    if (loaded.image.is_empty()) continue;
    std::string name = spoken_name(path);
    if (pages > 1) name = "page " + std::to_string(number + 1) + " of " + name;
    CPage page;
    page.SetPathName(path);
    page.SetPageNumber(number);
    for (const int language : options.languages) page.GetEnabledLanguages().set(language);
    page.SetPageDescriptor(page_layout_flags(page));
    ProgressLine progress(name);
    const auto read = [&] {
      const bool wants_text = options.output == Output::text || options.output == Output::layout;
      if (wants_text && !loaded.text) prepare_dictionaries(page);
      page.load(std::move(loaded.image), loaded.size);
      return read_page(page, loaded.text ? loaded.text(page) : nullptr, options, progress);
    };
    if (RECERR error = run_guarded("tevk", __LINE__, read)) {
      progress.clear();
      const std::string reason = reason_of(error);
      std::fprintf(stderr, "tevk: %s can't be read%s%s (error 0x%08X)\n", name.c_str(), reason.empty() ? "" : ": ",
                   reason.c_str(), static_cast<unsigned>(error));
      is_read = false;
    }
  }
  return is_read;
}

}  // namespace
}  // namespace tevk

int main(int argc, char** argv) {
  tevk::use_large_pages();
  tevk::use_small_blocks();
  tevk::set_parameter("runSetSmallcaps", "1");
  tevk::set_parameter("fcon_attrib_flag", "183");  // whatever is better than what recognition tells
  int exit_status = 0;
  const auto options = tevk::read_options(argc, argv, exit_status);
  if (options) {
    for (const std::string& image : options->images) {
      if (!tevk::read_file(image, *options)) exit_status = 1;
    }
    tevk::ShutdownRecognition();
  }
  tevk::write_output();
  return exit_status;
}
