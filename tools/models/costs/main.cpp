// Makes the model that weighs the classifiers against each other, by reading printed pages of known text with the
// engine.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>

#include "engine/params/pipeline.h"
#include "engine/recog/language_setup.h"
#include "engine/recog/model_file.h"
#include "engine/recog/plain_model.h"
#include "engine/recog/recog_context.h"
#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/page/page.h"
#include "tools/models/costs/cost_tree.h"
#include "tools/models/costs/counting_run.h"
#include "tools/models/costs/kerned_pairs.h"
#include "tools/models/costs/note_numbers.h"
#include "tools/models/costs/page_counting.h"
#include "tools/models/costs/side_bearings.h"
#include "tools/models/language/figures.h"
#include "tools/models/language/prose.h"
#include "tools/models/printing/scanned_page.h"
#include "tools/models/printing/text_fonts.h"
#include "tools/run_tool.h"

namespace tevk {
namespace {

/// What is counted changes which characters get cut, joined and learnt, and so what there is to count. Each pass has
/// pages of its own: on those that the costs were counted on, they are right more often than on others. What the first
/// passes count is soon outdated; the last ones are counted together.
constexpr int kPagesOfPass[] = {84, 84, 84, 1176, 1176, 1176};
constexpr int kFirstPages = 84 + 84 + 84 + 1176;
/// Where fewer readings are right, print has broken or run together until nobody can read it. Such a page has many
/// times the cells of others, most of them pieces: they would make up for what other pages tell. The first passes leave
/// out only the worst, so that the last ones are cut by a model that knows broken print.
constexpr double kFewestRightAtFirst = 0.02, kFewestRight = 0.08;
/// So many have each a text of their own. The others print these texts again, in another font.
constexpr int kTexts = 420;
/// A pass of fewer pages can't tell readings apart by their size as well.
constexpr int kPagesForSize = 500;
constexpr int kDigitsOfSize = 2;
constexpr int64_t kFewestWidths = 10;

constexpr TreePrior kReading{.chance = 0.5};
constexpr TreePrior kResult{.chance = 0.3};
/// A word counts in each step that reads it.
constexpr TreePrior kWord{.chance = 0.5, .weight = 100};

/// As many of the first paragraphs as a receipt or a slide has.
std::span<const std::u16string> shortened(std::span<const std::u16string> prose, std::size_t length) {
  std::size_t count = 0;
  for (std::size_t sum = 0; count < prose.size() && sum < length; ++count) sum += prose[count].size();
  return prose.first(count);
}

/// Each page in another font, at another size and with other flaws; every sixth is light, every third is tight,
/// every third is short, and half of all are poorly scanned, the tight ones among them.
PrintedPage print(int number, const Prose& prose) {
  static const std::vector<std::string> fonts = text_fonts();
  constexpr int kFontStep = 37;
  Random random(number);
  PagePrinting printing{.font = fonts[number * kFontStep % fonts.size()], .em = random.between(38, 61)};
  printing.tightness = random.between(0, 100) / 100.0 * printing.em / 36;
  // There letters touch everywhere.
  if (number % 6 == 2 || number % 6 == 4) printing.tightness = random.between(100, 250) / 100.0 * printing.em / 36;
  printing.blur = random.between(50, 86) / 100.0;
  printing.noise = random.between(20, 110) / 1000.0;
  printing.ink_level = random.between(26, 40) / 100.0;
  if (number % 6 == 5) {
    printing.blur = 0.75;
    printing.ink_level = 0.43;
  }
  printing.curly_quotes = random.between(0, 1);
  printing.ligatures = random.between(0, 1);
  const std::size_t start = prose.size() * (number % kTexts) / kTexts;
  const std::size_t end = prose.size() * (number % kTexts + 1) / kTexts;
  std::span text = std::span(prose).subspan(start, end - start);
  // On short pages most letters haven't been seen before.
  if (number % 3 == 1) text = shortened(text, random.between(200, 1200));
  const Prose with_numbers = with_note_numbers(with_figures(text, random), random);
  if (number % 2 == 0) return scan_poorly(set_page(with_numbers, printing), PoorScans::soft, random);
  return print_page(with_numbers, printing, random);
}

/// Means and spreads, and the classes that occur most.
void set_widths(COMBINATION_MODEL& model, const CostCounts& counts) {
  std::vector<std::pair<int64_t, int32_t>> by_frequency;
  for (const auto& [class_id, width] : counts.widths()) {
    if (width.count < kFewestWidths) continue;
    const auto count = static_cast<double>(width.count);
    const double mean = static_cast<double>(width.sum) / count;
    const double variance = static_cast<double>(width.squares) / count - mean * mean;
    model.widths[class_id + 1] = {static_cast<float>(mean / kWidthUnit),
                                  static_cast<float>(std::sqrt(std::max(variance, 0.0)) / kWidthUnit)};
    by_frequency.emplace_back(-width.count, class_id);
  }
  std::ranges::sort(by_frequency);
  for (std::size_t i = 0; i < std::min(by_frequency.size(), model.frequent_classes.size()); ++i)
    model.frequent_classes[i] = by_frequency[i].second;
}

void set_tree(DIM_TREE& tree, const TreeCounts* counts, const TreePrior& prior, int ignored_digits = 0) {
  if (counts) tree = make_cost_tree(*counts, prior, ignored_digits);
}

void set_trees(COMBINATION_MODEL& model, const CostCounts& counts, int ignored_digits) {
  for (int i = 0; i < static_cast<int>(model.class_trees_1.size()); ++i)
    set_tree(model.class_trees_1[i], counts.tree(TreeGroup::readings, i), kReading, ignored_digits);
  for (int i = 0; i < static_cast<int>(model.class_trees_2.size()); ++i)
    set_tree(model.class_trees_2[i], counts.tree(TreeGroup::lone_strokes, i), kReading);
  for (int i = 0; i < static_cast<int>(model.context_trees.size()); ++i)
    set_tree(model.context_trees[i], counts.tree(TreeGroup::context, i), kResult);
}

void set_word_trees(COMBINATION_MODEL& model, const CostCounts& counts) {
  for (int i = 0; i < static_cast<int>(model.word_trees.size()); ++i)
    set_tree(model.word_trees[i], counts.tree(TreeGroup::words, i), kWord);
}

void save(const RecognitionModel& model, const std::string& path) {
  if (!save_combination_model(model, path)) throw std::runtime_error("can't write " + path);
}

void change_parameter(const std::string& assignment) {
  const std::size_t equals = assignment.find('=');
  if (equals == assignment.npos || !set_parameter(assignment.substr(0, equals), assignment.substr(equals + 1)))
    throw std::runtime_error("there is no such parameter, or it doesn't take the value: " + assignment);
}

void make_model(const std::string& folder, const std::string& texts) {
  const std::string path = folder + "/lpdata.bin";
  const Prose prose = read_prose(texts + "/en.txt");
  set_setting("data_folder", folder);
  second_look = 0;  // only the first one is counted
  save(plain_model(), path);
  CPage page;
  if (load_language_data(page) != 0) throw std::runtime_error(last_error().message);

  COMBINATION_MODEL& model = recog_context().model;
  set_side_bearings(model, prose);
  set_kerned_pairs(model);
  int first = 0;
  CostCounts counts;
  for (const int pages : kPagesOfPass) {
    if (first <= kFirstPages) counts = {};
    const double fewest_right = first < kFirstPages ? kFewestRightAtFirst : kFewestRight;
    counts.add(count_pages(pages, [&](int number) { return count_page(print(first + number, prose), fewest_right); }));
    set_widths(model, counts);
    set_trees(model, counts, pages < kPagesForSize ? kDigitsOfSize : 0);
    if (first > 0) set_word_trees(model, counts);
    first += pages;
  }
  save({std::move(model), std::move(class_lookup_table())}, path);
}

}  // namespace
}  // namespace tevk

int main(int count, char** arguments) {
  constexpr std::string_view kUsage =
      "make_costs FOLDER TEXTS [NAME=VALUE]...\n"
      "With other parameters it counts for these, such as fwx_debug_control=0 for the table classifier alone.";
  return tevk::run_tool(kUsage, count >= 3, [=] {
    for (int i = 3; i < count; ++i) tevk::change_parameter(arguments[i]);
    tevk::make_model(arguments[1], arguments[2]);
  });
}
