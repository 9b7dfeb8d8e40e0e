/*
 * Writes a table of letters for languages without a file, then makes the files of each language
 * family in parallel. A family starts from the alphabet of its code page, which decides what is
 * printed and which letters each language may use. Printed and scanned cells are then split by
 * height, as low cells have templates and a network of their own. Templates and networks are
 * learnt side by side and end up in one shapes file per family.
 */
#include "tools/models/fwx/cell_files.h"

#include <algorithm>
#include <fstream>

#include "engine/fwx/files/language_table.h"
#include "engine/fwx/files/model_files.h"
#include "host/base/task.h"
#include "tools/models/fwx/network_learning.h"
#include "tools/models/fwx/template_learning.h"

namespace tevk {
namespace {

constexpr int kLowCell = 12;      // rows; lower ones have templates of their own
constexpr int kScannedPages = 2;  // of text in each font

// Exceptions are switched on before opening, so that a failure to open or write throws. Binary
// mode keeps the bytes as written.
std::ofstream create(const std::filesystem::path& path) {
  std::ofstream file;
  file.exceptions(std::ios::failbit | std::ios::badbit);
  file.open(path, std::ios::binary);
  return file;
}

// Templates

/// Small print, which has less to blur.
CellPrinting small_print() {
  // From 18 pixels, and one doubling up to 36.
  return {.least_em = 18 * 64,
          .em_doublings = 1,
          .most_blur = 45,
          .least_threshold = 77,
          .most_threshold = 178,
          .most_noise = 20,
          .seed = 1};
}

std::vector<CellCharacter> low_marks(const CellAlphabet& alphabet) {
  constexpr std::u32string_view kMarks = U".,-_'`\"~*^=:;‘’“”–—";
  std::vector<CellCharacter> marks;
  std::ranges::copy_if(alphabet.characters(), std::back_inserter(marks),
                       [&](const CellCharacter& known) { return kMarks.find(known.character) != kMarks.npos; });
  return marks;
}

/// Takes the low cells out.
std::vector<CellSample> split_off_low(std::vector<CellSample>& samples) {
  // The tall cells move to the front and the low ones are returned as the rest. Being stable, this
  // keeps both in the order of printing, so learners get them in the same order each time.
  const auto low = std::ranges::stable_partition(samples, [](const CellSample& cell) { return cell.rows >= kLowCell; });
  std::vector<CellSample> taken(low.begin(), low.end());
  samples.erase(low.begin(), low.end());
  return taken;
}

// The place in groups is fixed: common cells, low cells, small print. The seeds here and in
// learn_networks all differ, so that their sets of prints aren't the same.
FWX_TEMPLATE_GROUPS learn_groups(const CellAlphabet& alphabet) {
  std::vector<CellSample> common = print_cells(alphabet.characters(), {});
  std::ranges::copy(scan_cells(alphabet.characters(), kScannedPages, {.seed = 5}), std::back_inserter(common));
  // The result is dropped on purpose of the grouping: low templates come from small print and from
  // the marks below, not from common cells.
  split_off_low(common);
  std::vector<CellSample> small = print_cells(alphabet.characters(), small_print());
  std::vector<CellSample> low = split_off_low(small);
  std::vector<CellSample> marks =
      print_cells(low_marks(alphabet), {.least_em = 36 * 64, .em_doublings = 1.61, .seed = 2});
  std::ranges::copy(split_off_low(marks), std::back_inserter(low));

  FWX_TEMPLATE_GROUPS groups;
  groups[0].prototypes = learn_templates(common, 2000, alphabet);
  groups[1].prototypes = learn_templates(low, 1500, alphabet);
  groups[2].prototypes = learn_templates(small, 1000, alphabet);
  return groups;
}

// Networks

FWX_NETS learn_networks(const CellAlphabet& alphabet) {
  constexpr double kPrints = 10;
  constexpr int kWrongCells = 200;  // a seventh of the letters
  // From 22 pixels, 2.32 doublings reach about 110.
  const CellPrinting style{
      .least_em = 22 * 64, .em_doublings = 2.32, .prints = kPrints, .seed = 3, .for_networks = true};
  std::vector<CellSample> samples = print_cells(alphabet.characters(), style);
  std::vector<CellSample> low = split_off_low(samples);
  std::vector<CellSample> marks = print_cells(low_marks(alphabet), {.prints = 40, .seed = 4, .for_networks = true});
  std::ranges::copy(split_off_low(marks), std::back_inserter(low));
  std::ranges::copy(print_wrong_cells(kWrongCells, style), std::back_inserter(samples));
  std::ranges::copy(scan_cells(alphabet.characters(), kScannedPages, {.seed = 6, .for_networks = true}),
                    std::back_inserter(samples));
  // Wrong and scanned cells were added after the first split, so their low ones are still here.
  // They are dropped, not moved: the network for small cells learns from printed characters only.
  split_off_low(samples);
  FWX_NETS nets;
  // Just the second verification network is learnt; the first stays empty.
  nets.verification = {{}, learn_network(samples, {.hidden_units = 255, .passes = 10})};
  nets.small_cells = learn_network(low, {.hidden_units = 120, .passes = 30});
  return nets;
}

// Languages

/// Calls use(language, its name and letters) for all languages of a family that have a name.
template <class Use>
void for_each_language(int family, const Use& use) {
  for (const FWX_LANGUAGE& language : fwx_languages()) {
    const LanguageInfo* info = ChrGetLanguageInfo(static_cast<int>(language.language));
    if (language.family == family && info) use(language, *info);
  }
}

/// With the letters of earlier families that share its code page: their words may stand among its own.
CellAlphabet alphabet_of(int family) {
  const CodePage page = fwx_families()[family].code_page;
  std::u16string others;
  // Only earlier families are added. Where two share a page, as the first and the last do by the
  // numbers in make_family, the later one gets the letters of both and the earlier one its own.
  for (int i = 0; i <= family; ++i) {
    if (fwx_families()[i].code_page != page) continue;
    for_each_language(i, [&](const FWX_LANGUAGE&, const LanguageInfo& info) { others += info.characters; });
  }
  return {page, others};
}

/// Tells the letters of languages that have no file.
void write_charset_table(const std::filesystem::path& path) {
  std::ofstream file = create(path);
  file << "CHARSETS=S, TABLE={\"\n";
  for (int family = 0; family < std::ssize(fwx_families()); ++family) {
    const CellAlphabet alphabet = alphabet_of(family);
    for_each_language(family, [&](const FWX_LANGUAGE& language, const LanguageInfo& info) {
      if (language.file) return;
      // Numbers are decimal and codes hexadecimal. The stream keeps its base, so it must be set
      // back for each language.
      file << std::dec << info.name << "\" 0, " << language.number << ", 0,\n" << std::hex;
      for (const FWX_CLASS& known : alphabet.of_language(info).classes) {
        // Leaves out ligatures and the plain stroke, whose codes are above a byte, and letters
        // that aren't active in this language.
        if (known.code < 256 && known.attributes != 0) file << known.code << ",\n";
      }
      file << "\",\"\n\"";
    });
  }
}

void write_language(const CellAlphabet& alphabet, int code_page, int number, const LanguageInfo& info,
                    const std::filesystem::path& path) {
  std::ofstream file = create(path);
  fwx_write_language(file, {.code_page = code_page, .number = number, .characters = alphabet.of_language(info)});
}

void make_family(int family, const std::filesystem::path& folder) {
  // Indexed by family, so it must have the order of fwx_families() and a number for each.
  constexpr int kWindowsNumbers[] = {1252, 1250, 1254, 1253, 1257, 1251, 1252};
  const int code_page = kWindowsNumbers[family];
  const CellAlphabet alphabet = alphabet_of(family);
  for_each_language(family, [&](const FWX_LANGUAGE& language, const LanguageInfo& info) {
    if (language.file) write_language(alphabet, code_page, language.number, info, folder / language.file);
  });
  constexpr int kCentralEuropean = 1;
  if (family == kCentralEuropean) write_language(alphabet, code_page, 1, {}, folder / kFwxBasicLetters);
  // The task reads the alphabet by reference while this thread learns the templates; get() below
  // waits for it before the alphabet goes.
  auto nets = fork_task([&] { return learn_networks(alphabet); });
  FWX_TEMPLATE_GROUPS templates = learn_groups(alphabet);
  std::ofstream file = create(folder / fwx_families()[family].shapes);
  fwx_write_shapes(
      file,
      {.code_page = code_page, .characters = alphabet.all(), .templates = std::move(templates), .nets = nets.get()});
}

}  // namespace

void make_cell_files(const std::filesystem::path& folder) {
  write_charset_table(folder / "charsettable.chr");
  run_parallel(static_cast<int>(fwx_families().size()), [&](int family) { make_family(family, folder); });
}

}  // namespace tevk
