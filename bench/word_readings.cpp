// Tells how words of a page came to be read as they are:
// bench_word_readings [--cells] [--search] [--language NAME] PAGE READING...
// With --cells it also lists all cells of the word; with --search it looks each word up again, and prints the steps.
#include <cstdio>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "bench/read_page.h"
#include "engine/debug/channel.h"
#include "engine/face/engine_context.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/search/state_search.h"
#include "host/base/log.h"
#include "host/image/files.h"
#include "host/page/page.h"
#include "host/text/dictionary.h"
#include "host/text/languages.h"
#include "host/text/utf8.h"
#include "tools/run_tool.h"

namespace {

using namespace tevk;

// Reads a page, searches the chosen reading of each word for the texts asked for, and prints how
// every match came about. First come the word with its other readings and the characters of the
// chosen one; the cells and a repeated search follow if asked for. All this is taken from the
// records that the engine left with the page, so the page has to live until the printing is over.
void print_character(const WORD_ENTRY& entry) {
  const CHAR_RESULT& result = *entry.result;
  const LineRows& rows = result.first_group->rows;
  std::printf("  %s  at %d %d %d %d, lines %d %d %d %d, among its neighbours %d %d%s\n",
              utf8_from_utf16(choice_codes(*entry.choice)).c_str(), result.box.left, result.box.top, result.box.right,
              result.box.bottom, rows.top, rows.mean, rows.base, rows.second, result.context_cost,
              result.second_context_cost, result.flags.has(ResultFlag::held) ? ", held" : "");
  for (const CHOICE* choice : result.choices) std::printf("    %s", utf8_from_utf16(choice_dump(*choice)).c_str());
}

void print_word(const WORD_POSITION& position) {
  const WORD_ARC& word = *position.word;
  std::printf("%s  font %u, level %d%s\n", utf8_from_utf16(position.choice->text).c_str(), word.start->font,
              word.state.level, word.flags.has(ArcFlag::done) ? ", done" : "");
  // These are all the readings kept with the word, while the line above and the characters below
  // belong to the chosen one.
  for (const WORD_CHOICE* reading : word.words) {
    std::printf("  %-20s kind %d, class %d, characters %d, word %d\n", utf8_from_utf16(reading->text).c_str(),
                static_cast<int>(reading->kind), static_cast<int>(reading->dictionary_class), reading->cls,
                reading->pri);
  }
  // print_character needs the result of an entry, so entries without one are left out.
  for (const WORD_ENTRY& entry : position.choice->entries)
    if (entry.result) print_character(entry);
}

/// All cells of the word's groups: how it might have been parted, and what the parts were taken for.
void print_cells(const WORD_ARC& word, POLY_REGN& region) {
  const WordSpan span = span_of(word, region);
  for (const CHAR_GROUP* group : GroupRun(span.first, span.end, region.groups)) {
    for (const CHAR_RESULT* result : group->starting_results) {
      std::printf("  cell %d %d %d %d, %d groups, cuts tried %d:", result->box.left, result->box.top, result->box.right,
                  result->box.bottom, result->group_count, result->chop_tries);
      // Only scored choices are shown, so a line may end right after its colon.
      for (const CHOICE* choice : result->choices)
        if (choice->flags.has(ChoiceFlag::scored))
          std::printf(" %s %d", utf8_from_utf16(choice_codes(*choice)).c_str(), choice->CLP);
      std::puts("");
    }
  }
}

/// The search for words of the dictionaries, step by step.
void print_search(const WORD_ARC& word, POLY_REGN& region) {
  // The former sink is kept and put back at the end, so that later messages go where they went
  // before.
  const LogSink sink =
      set_log_sink([](const LogEntry& entry) { std::fwrite(entry.text.data(), 1, entry.text.size(), stdout); });
  // The languages have to be set before the search looks words up; clear() drops them again below.
  dict_mgr().set_langs(std::vector<int>(enabled_languages().begin(), enabled_languages().end()));
  debug_channel(ChannelId::dictionary).control = CDM_DISPLAY;
  debug_focus_box = word.start->first_group->box;
  // Nobody reads these words: the search is run for what it prints on the way. The list is emptied
  // by hand afterwards.
  SLIST<WORD_CHOICE> words;
  run_state_search(span_of(word, region), {}, words);
  word_list_clear(words);
  dict_mgr().clear();
  set_log_sink(sink);
}

}  // namespace

int main(int count, char** arguments) {
  // Takes an option only if it is the very next argument, so options must be given in the order in
  // which they are asked for below. A taken one moves both variables by one, and arguments[1] is
  // the next argument again.
  const auto take_option = [&](std::string_view name) {
    const bool is_given = count > 1 && arguments[1] == name;
    arguments += is_given;
    count -= is_given;
    return is_given;
  };
  const bool with_cells = take_option("--cells");
  const bool with_search = take_option("--search");
  const LanguageInfo* language = find_language("en");
  // The count is checked again, as the name may be missing after the option. A name that isn't
  // found leaves no language, and the call is then not usable.
  if (take_option("--language") && count > 1) {
    language = find_language(arguments[1]);
    ++arguments;
    --count;
  }
  // The program, the page and at least one reading make 3.
  const bool is_usable = language && count >= 3;
  return run_tool("bench_word_readings [--cells] [--search] [--language NAME] PAGE READING...", is_usable, [=] {
    LoadedImage loaded = load_image(arguments[1]);
    if (!loaded) throw std::runtime_error(loaded.error);
    CPage page;
    page.load(std::move(loaded.image), loaded.size);
    // Has to come before read_page, which reads with the languages of the page.
    page.GetEnabledLanguages().set(static_cast<std::size_t>(language->number));
    CLetterCont letters;
    if (!read_page(page, letters)) throw std::runtime_error("the page has no text");
    const PPARSE_CONTEXT& context = *page.GetEngineContext();
    // Made after the reading, as in PageRead, and kept until all words are printed.
    const PageInWork records(page.GetEngineContext()->records);
    bool is_found = false;
    for (POLY_REGN* region : context.text_regions)
      for (const WORD_POSITION& position : region->word_positions)
        for (int i = 2; i < count; ++i) {
          // A part of the word is enough: "ing" finds "reading". A word that fits two of the given
          // readings is printed twice.
          if (utf8_from_utf16(position.choice->text).find(arguments[i]) == std::string::npos) continue;
          is_found = true;
          print_word(position);
          if (with_cells) print_cells(*position.word, *region);
          if (with_search) print_search(*position.word, *region);
        }
    if (!is_found)
      throw std::runtime_error("no word was read so; ask for a part of it, as it may have been read in two");
  });
}
