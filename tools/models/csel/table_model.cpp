/*
 * Makes one norm file for all languages, then three files for each language. The classes of all
 * languages are gathered first and their codes pooled, so that letters are printed in one go with
 * the new norm tables. Each language then picks the samples of its own classes, learns prototypes
 * from their shapes and writes its candidates and selections from the same letters. Languages run
 * in parallel: they share the samples without changing them, and write to paths that contain their
 * own name.
 */
#include "tools/models/csel/table_model.h"

#include <algorithm>
#include <stdexcept>

#include "engine/model/codes/engine_codes.h"
#include "host/base/task.h"
#include "tools/models/csel/language_files.h"
#include "tools/models/csel/norm_tables.h"

namespace tevk {
namespace {

std::vector<LearnedClass> classes_of(std::string_view language) {
  for (int i = 0; i < kEngineLanguageCount; ++i)
    if (engine_language_name(i) == language) return learned_classes(i);
  throw std::runtime_error("unknown language " + std::string(language));
}

std::vector<uint16_t> printed_codes(std::span<const std::vector<LearnedClass>> languages) {
  std::vector<uint16_t> codes;
  for (const auto& classes : languages)
    for (const LearnedClass& shape_class : classes)
      std::ranges::copy_if(shape_class, std::back_inserter(codes), printed_character);
  // Sorting brings equal codes together, which unique needs to drop those that several languages
  // share.
  std::ranges::sort(codes);
  codes.erase(std::ranges::unique(codes).begin(), codes.end());
  return codes;
}

std::vector<ClassedSample> samples_of(std::span<const LearnedClass> classes, std::span<const LetterSample> samples) {
  std::array<int, kEngineCodeCount> class_of_code;
  class_of_code.fill(-1);
  // Codes outside these classes keep -1 and their samples are left out; a code in two classes goes
  // to the later one.
  for (std::size_t i = 0; i < classes.size(); ++i)
    for (const uint16_t code : classes[i]) class_of_code[code] = static_cast<int>(i);
  std::vector<ClassedSample> chosen;
  // The entries point into samples, which must outlive them.
  for (const LetterSample& sample : samples)
    if (const int shape_class = class_of_code[sample.code]; shape_class >= 0) chosen.push_back({&sample, shape_class});
  return chosen;
}

void make_language(const std::filesystem::path& folder, std::string_view language,
                   std::span<const LearnedClass> classes, std::span<const LetterSample> samples) {
  const std::vector<ClassedSample> letters = samples_of(classes, samples);
  std::vector<ClassedShape> shapes;
  shapes.reserve(letters.size());
  for (const auto& [sample, shape_class] : letters) shapes.push_back({sample->shape, shape_class});
  const auto path = [&](char kind) { return folder / ("tv" + std::string(language) + kind + ".bin"); };
  write_prototype_file(path('b'), learn_prototypes(shapes, classes), classes);
  write_candidate_file(path('p'), letters, classes);
  write_selection_file(path('z'), letters, classes);
}

}  // namespace

void make_csel_files(const std::filesystem::path& folder, std::span<const std::string_view> languages,
                     std::span<const std::string> fonts) {
  const CSEL_NORM_TABLES norm_tables = make_norm_tables();
  write_norm_file(folder / "tvengf.bin", norm_tables);
  std::vector<std::vector<LearnedClass>> classes;
  // An unknown name throws here, before any letter is printed.
  std::ranges::transform(languages, std::back_inserter(classes), classes_of);
  const std::vector<LetterSample> samples = print_samples(printed_codes(classes), fonts, norm_tables);
  run_parallel(static_cast<int>(languages.size()),
               [&](int i) { make_language(folder, languages[i], classes[i], samples); });
}

}  // namespace tevk
