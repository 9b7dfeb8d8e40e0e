// Makes what word recognition knows of languages: which letters follow each other, and which words there are.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>
#include <iterator>
#include <stdexcept>

#include "host/text/languages.h"
#include "host/text/packed_words.h"
#include "host/text/utf8.h"
#include "tools/models/language/figures.h"
#include "tools/models/language/spellings.h"
#include "tools/models/language/trigram_counts.h"
#include "tools/run_tool.h"

namespace tevk {
namespace {

namespace fs = std::filesystem;

constexpr int kEnglish = 0;
/// One model serves all languages, and most pages are English.
constexpr double kWeightOfOthers = 0.05;
/// The languages that it is made of: more would only blur it.
constexpr std::string_view kCounted[] = {"en", "de", "fr", "nl", "no", "sv",    "fi", "da",
                                         "pt", "es", "it", "pl", "cs", "pt-BR", "hu", "tr"};

/// Roman ones, of chapters, kings and centuries.
constexpr std::u16string_view kNumerals[] = {u"II",   u"III", u"IV", u"VI",  u"VII",  u"VIII",  u"IX",  u"XI", u"XII",
                                             u"XIII", u"XIV", u"XV", u"XVI", u"XVII", u"XVIII", u"XIX", u"XX", u"XXI"};

bool is_counted(const LanguageInfo& language) {
  return std::ranges::find(kCounted, language.code) != std::end(kCounted);
}

/// Drops what several texts have. Those that are counted don't depend on the others: their files stay as they are when
/// a language comes.
void drop_untranslated(std::span<const LanguageInfo> languages, std::vector<Prose>& prose) {
  std::vector<Prose> all = prose;
  drop_shared_paragraphs(all);
  for (std::size_t i = 0; i < languages.size(); ++i)
    if (!is_counted(languages[i])) prose[i].clear();
  drop_shared_paragraphs(prose);
  for (std::size_t i = 0; i < languages.size(); ++i)
    if (!is_counted(languages[i])) prose[i] = std::move(all[i]);
}

void check(bool written, const fs::path& path) {
  if (!written) throw std::runtime_error("can't write " + path.string());
}

/// Empty for a file that isn't there.
std::u16string read_text(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  return utf16_from_utf8(std::string(std::istreambuf_iterator<char>(file), {}));
}

void write_file(const fs::path& path, std::string_view bytes) {
  std::ofstream file(path, std::ios::binary);
  file << bytes;
  check(static_cast<bool>(file.flush()), path);
}

/// Those that the folder has something of.
std::vector<LanguageInfo> languages_in(const fs::path& texts) {
  std::vector<LanguageInfo> languages;
  for (int number = 0; number < kLanguageCount; ++number) {
    const LanguageInfo* language = ChrGetLanguageInfo(number);
    if (!language) continue;
    const fs::path path = texts / language->code;
    if (fs::exists(path.string() + ".txt") || fs::exists(path.string() + ".list")) languages.push_back(*language);
  }
  return languages;
}

/// Works on all languages at once; the results stand in their order.
template <class Work>
auto for_each_language(std::span<const LanguageInfo> languages, Work work) {
  std::vector<std::future<std::invoke_result_t<Work, std::size_t>>> running;
  for (std::size_t i = 0; i < languages.size(); ++i) running.push_back(std::async(std::launch::async, work, i));
  return running;
}

void make_files(const fs::path& folder, const fs::path& texts) {
  const std::vector<LanguageInfo> languages = languages_in(texts);
  const auto file_of = [&](std::size_t i, const char* ending) { return std::string(languages[i].code) + ending; };

  std::vector<Prose> prose;
  auto reading =
      for_each_language(languages, [&](std::size_t i) { return find_prose(read_text(texts / file_of(i, ".txt"))); });
  for (auto& text : reading) prose.push_back(text.get());
  drop_untranslated(languages, prose);

  auto spelling = for_each_language(languages, [&](std::size_t i) {
    const std::u16string list = read_text(texts / file_of(i, ".list"));
    const bool is_english = languages[i].number == kEnglish;
    const std::string words = utf8_from_utf16(make_spellings({.list = list,
                                                              .prose = prose[i],
                                                              .numerals = kNumerals,
                                                              .add_from_prose = !is_english,
                                                              .drop_rare_short = is_english}));
    // Most pages need English alone: that is ready to read.
    write_file(folder / file_of(i, ".words"), is_english ? words : pack_words(words));
  });
  TrigramCounts trigrams;
  int counted = 0;
  for (std::size_t i = 0; i < languages.size(); ++i) {
    if (!is_counted(languages[i])) continue;
    const double weight = languages[i].number == kEnglish ? 1 : kWeightOfOthers;
    Random random(counted++);
    for (const std::u16string& paragraph : with_figures(prose[i], random)) trigrams.add(paragraph + u' ', weight);
  }
  check(trigrams.write(folder / "vtdata.bin"), folder / "vtdata.bin");
  for (auto& list : spelling) list.get();
}

}  // namespace
}  // namespace tevk

int main(int count, char** arguments) {
  return tevk::run_tool("make_language FOLDER TEXTS", count == 3,
                        [=] { tevk::make_files(arguments[1], arguments[2]); });
}
