// Reads pages: a plain host of the library.
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "engine/face/exports.h"
#include "host/base/errors.h"
#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/page/page_layout.h"
#include "host/page/pdf_corrections.h"
#include "host/page/pdf_text.h"
#include "host/text/dictionary.h"
#include "tools/tevk/large_pages.h"
#include "tools/tevk/layer_files.h"
#include "tools/tevk/layout.h"
#include "tools/tevk/options.h"
#include "tools/tevk/page_processes.h"
#include "tools/tevk/page_source.h"
#include "tools/tevk/page_zones.h"
#include "tools/tevk/progress_line.h"
#include "tools/tevk/text/printed_text.h"

namespace tevk {
namespace {

struct PageName {
  std::string name;   // in messages
  std::string place;  // on a terminal
};

PageName name_of(const std::string& path, int number, int pages) {
  const std::string file = spoken_name(path), page = "page " + std::to_string(number + 1);
  if (pages <= 1) return {file, file};
  return {page + " of " + file, page + "/" + std::to_string(pages) + " of " + file};
}

/// `place` is a std::string.
int32_t report(PROGRESS_RECORD* record, void* place) {
  static const bool is_watched = isatty(STDERR_FILENO);  // steps are told by the thousand
  if (!is_watched) return 0;
  const char* const step = record->kind == kLocatingZones ? "finding text " : "reading ";
  show_progress(step + std::to_string(record->percent) + " %: " + *static_cast<const std::string*>(place));
  return 0;
}

/// A form feed parts the texts of pages; one that can't be read has its place among them, too.
void begin_page(const Options& options) {
  static bool is_first = true;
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

/// Those that the file tells, with their looks, or those that are read, put right where the file tells some of them.
RECERR find_letters(CPage& page, const Options& options, std::string& place) {
  if (page.isTextualPdf()) {
    take_pdf_letters(page);
    return 0;
  }
  CLetterCont* const letters = &page.GetLetters();
  if (RECERR error = VornaRecognize(&page, report, &place, nullptr, letters, nullptr)) return error;
  if (RECERR error = options.output == Output::layout ? VornaPCON1(kGetSID(), &page) : 0) return error;
  if (page.GetPdfInfo()) correct_by_pdf_letters(page);
  return 0;
}

/// `text` is what the file tells of the page's text; null for none.
RECERR read_page(CPage& page, std::unique_ptr<PdfPageInfo> text, const Options& options, std::string& place) {
  if (RECERR error = locate_page_zones(page, std::move(text), {report, &place})) return error;
  if (options.output == Output::zones) {
    clear_progress();
    print_zones(page);
    return FreeVornaData(&page, 1);
  }
  if (options.output == Output::layers) return write_layers(page, options.layers_folder);
  if (RECERR error = find_letters(page, options, place)) return error;
  if (RECERR error = VornaPostProcess(kGetSID(), &page, 0, 0)) return error;
  clear_progress();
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

/// Reads what was loaded of a page, which stays in `place`; false, with a message, when some of it can't be read.
bool read_loaded(SourcePage& loaded, const std::string& path, int number, const Options& options,
                 std::optional<CPage>& place) {
  if (!loaded) std::fprintf(stderr, "tevk: %s\n", loaded.error.c_str());
  if (loaded.image.is_empty()) return static_cast<bool>(loaded);
  CPage& page = place.emplace();
  page.SetPathName(path);
  page.SetPageNumber(number);
  for (const int language : options.languages) page.GetEnabledLanguages().set(language);
  page.SetPageDescriptor(page_layout_flags(page));
  PageName name = name_of(path, number, loaded.pages);
  const auto read = [&] {
    const bool wants_text = options.output == Output::text || options.output == Output::layout;
    if (wants_text && !loaded.text) prepare_dictionaries(page);
    page.load(std::move(loaded.image), loaded.size);
    return read_page(page, loaded.text ? loaded.text(page) : nullptr, options, name.place);
  };
  const RECERR error = run_guarded("tevk", __LINE__, read);
  clear_progress();
  if (error == 0) return static_cast<bool>(loaded);
  const std::string reason = reason_of(error);
  std::fprintf(stderr, "tevk: %s can't be read%s%s (error 0x%08X)\n", name.name.c_str(), reason.empty() ? "" : ": ",
               reason.c_str(), static_cast<unsigned>(error));
  return false;
}

/// Pages would write the same files, or ask who watches at the same time.
bool must_come_one_by_one(const Options& options) {
  return options.output == Output::layers || debug_file("") ||
         std::ranges::any_of(all_parameters(), [](const THRESHOLD* parameter) {
           return dynamic_cast<const ARRAY_THRESHOLD*>(parameter) &&
                  parameter->value_text() != parameter->default_text();
         });
}

/// Reads every page of every file, and leaves the last one in `page`; false when some of it can't be read.
bool read_files(const Options& options, std::optional<CPage>& page) {
  PageProcesses processes([&options] { begin_page(options); });
  bool is_first = true;  // what it loads, the processes of others have at once
  for (const std::string& path : options.images) {
    PageSource load_page = open_pages(path);
    for (int number = 0, pages = 1; number < pages; ++number) {
      page.reset();  // makes room for the next one
      const auto loaded = std::make_shared<SourcePage>(load_page(number));
      pages = loaded->pages;
      if (number + 1 >= pages) load_page = {};  // the file's bytes go with it
      const PageName name = name_of(path, number, pages);
      const auto read = [=, &options, &page] { return read_loaded(*loaded, path, number, options, page); };
      if (is_first || must_come_one_by_one(options)) {
        processes.read_here(read);
      } else {
        dict_mgr().finish_loading();
        processes.add({name.name, name.place, read});
      }
      is_first = false;
    }
  }
  return processes.finish();
}

}  // namespace
}  // namespace tevk

int main(int argc, char** argv) {
  std::optional<tevk::CPage> page;
  tevk::use_large_pages();
  tevk::set_parameter("runSetSmallcaps", "1");
  tevk::set_parameter("fcon_attrib_flag", "183");          // whatever is better than what recognition tells
  tevk::set_parameter("zconv_donotdeletevornadata", "1");  // it goes with the page
  int exit_status = 0;
  const auto options = tevk::read_options(argc, argv, exit_status);
  if (options) {
    if (options->output == tevk::Output::layers) tevk::set_parameter("straighten_pages", "0");  // they replace the scan
    if (!tevk::read_files(*options, page)) exit_status = 1;
    tevk::ShutdownRecognition();
  }
  tevk::write_output();
  std::exit(exit_status);  // the page's memory goes with the process, not piece by piece
}
