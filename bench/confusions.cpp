// Reads pages that have their true text beside them, PAGE.txt to PAGE.png, and tells what was read in place of what,
// the commonest first, and which step of the engine lost the right words: bench_confusions PAGE...
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "bench/read_page.h"
#include "engine/debug/ground_truth.h"
#include "engine/model/words/word.h"
#include "host/base/host_parameters.h"
#include "host/image/files.h"
#include "host/text/utf8.h"
#include "tools/cgtest/diff_session.h"
#include "tools/cgtest/links/char_chain.h"
#include "tools/cgtest/result_page.h"

namespace {

using namespace tevk;

// Lines up each page's reading with its true text, narrows wrong words down to the characters that
// differ, and counts each pair of true and read text over all pages. main registers compare, which
// gets the regions of a page that measure has read; measure must set arg_t and page_name first,
// since compare takes the truth file and the name from them. The totals gather in confusions and
// counters and are printed after the last page.
struct Confusion {
  int count = 0;
  int outdone = 0;  // the right word was among the readings, but not the first
  std::vector<std::string> examples;
};

// The key is the true text and what was read for it. Either may be empty: characters that were
// lost, or that were added.
std::map<std::pair<std::u16string, std::u16string>, Confusion> confusions;
std::map<std::string, int> counters;  // of all pages
std::string page_name;

/// Quotation marks are read as typewriters have them.
char16_t plain(char16_t code) {
  // Both sides pass through here by way of text_of, so a curly quote read as a straight one is no
  // mistake, and separators all count as a space.
  constexpr std::u16string_view kDouble = u"“”„", kSingle = u"‘’‚";
  if (is_separator(code)) return u' ';
  return kDouble.find(code) != kDouble.npos ? u'"' : kSingle.find(code) != kSingle.npos ? u'\'' : code;
}

std::u16string text_of(const TEST_PAGE& page, CharRange range) {
  std::u16string text;
  for (int i = range.start; i < range.end; ++i) text += plain(page.chars[i].code);
  return text;
}

/// Words that hang together by their links.
struct WordCluster {
  CharRange reference;
  CharRange result;
};

void widen(CharRange& range, const CharRange& by) {
  range = {std::min(range.start, by.start), std::max(range.end, by.end)};
}

// Needs a word with at least one link. Goes to the linked words and back once: if "to day" was
// read as "today", the link from "to" leads to "today", and its links back widen the reference to
// both words.
WordCluster cluster_of(const DIFF_SPAN& word) {
  WordCluster cluster{word.range, word.links.front().other->range};
  for (const DIFF_LINK& link : word.links) {
    widen(cluster.result, link.other->range);
    for (const DIFF_LINK& back : link.other->links) widen(cluster.reference, back.other->range);
  }
  return cluster;
}

bool has_right_reading(const PAGE_PAIR& pages, const WordCluster& cluster) {
  // Looks at the readings of one arc only, that of the cluster's first character.
  const WORD_ARC& arc = *pages.result->chars[cluster.result.start].arc;
  const std::u16string truth = text_of(*pages.reference, cluster.reference);
  for (const WORD_CHOICE* reading : arc.words)
    if (reading->text == truth) return true;
  return false;
}

void count_confusion(const PAGE_PAIR& pages, const WordCluster& cluster, CharRange reference, CharRange result) {
  const std::u16string truth = text_of(*pages.reference, reference), read = text_of(*pages.result, result);
  // Also ends the call for the empty stretches between two matches that follow each other
  // directly.
  if (truth == read) return;
  Confusion& confusion = confusions[{truth, read}];
  ++confusion.count;
  confusion.outdone += has_right_reading(pages, cluster);
  confusion.examples.push_back(page_name + ": " + utf8_from_utf16(text_of(*pages.reference, cluster.reference)) +
                               " -> " + utf8_from_utf16(text_of(*pages.result, cluster.result)));
}

/// What lies between characters that are the same on both sides. Words that have little in common tell nothing.
void count_confusions(const PAGE_PAIR& pages, const WordCluster& cluster) {
  if (text_of(*pages.reference, cluster.reference) == text_of(*pages.result, cluster.result)) return;
  constexpr int kScoreOfHalfRight = 5;
  const CHAR_CHAIN chain = align_chars(pages, cluster.reference, cluster.result);
  // Asks for 5 points for each character of the longer side: six characters against five need a
  // score of 30.
  if (chain.score < kScoreOfHalfRight * std::max(cluster.reference.length(), cluster.result.length())) return;
  // Both mark the end of the last match. With "modern" read as "modem", they stand behind "mode"
  // when the links end, and the last call counts 'rn' -> 'm'.
  int reference = cluster.reference.start, result = cluster.result.start;
  for (const DIFF_LINK& link : chain.links) {
    // A link between different texts is passed over without moving the marks, so that the mistake
    // stretches to the next match and is counted whole.
    if (text_of(*pages.reference, link.owner_range) != text_of(*pages.result, link.other_range)) continue;
    count_confusion(pages, cluster, {reference, link.owner_range.start}, {result, link.other_range.start});
    reference = link.owner_range.end;
    result = link.other_range.end;
  }
  count_confusion(pages, cluster, {reference, cluster.reference.end}, {result, cluster.result.end});
}

// Some values are kept as negative numbers, as the words right and the total are, so the sizes are
// added. A name that occurs in both comparisons gets one common sum.
void add_counters(ERR_COUNT& comparison) {
  for (std::size_t i = 0; i < comparison.names().size(); ++i)
    counters[comparison.names()[i]] += std::abs(comparison.values()[i]);
}

void compare(DLIST<POLY_BASE>&, ISLIST<POLY_REGN>& regions) {
  TEST_PAGE reference, result;
  // A page whose truth cannot be loaded is read, but adds nothing to the results.
  if (!load_ground_truth(reference, arg_t.text(), NoiseWords::skipped)) return;
  test_page_from_regions(result, regions, NoiseWords::skipped);
  DIFF_SESSION session;
  session.run_timed_diff(reference, result);
  add_counters(session.words());
  add_counters(session.comparison(DiffMode::reading_order));
  const std::span<const int> words = session.words().values();
  std::printf("%-16s %5d words, %5d right, %4d missed, %4d added\n", page_name.c_str(), -words[kReferenceTotal],
              -words[kCorrect], words[kDropped], words[kAdded]);

  // Keeps a cluster from being counted once for each of its words: after "to" has covered "to
  // day", "day" starts before this mark and is skipped. This relies on the words coming in reading
  // order.
  int counted_up_to = 0;
  for (const DIFF_SPAN& word : session.pages().reference_spans) {
    if (word.links.empty()) continue;
    const WordCluster cluster = cluster_of(word);
    if (cluster.reference.start >= counted_up_to) count_confusions(session.pages(), cluster);
    counted_up_to = std::max(counted_up_to, cluster.reference.end);
  }
}

void measure(const char* path, LoadedImage loaded) {
  const std::filesystem::path truth = std::filesystem::path(path).replace_extension(".txt");
  page_name = truth.stem();
  arg_t = truth.string();
  CPage page;
  page.load(std::move(loaded.image), loaded.size);
  CLetterCont letters;
  read_page(page, letters);
}

void print_commonest() {
  constexpr std::size_t kMost = 50;
  constexpr std::size_t kExamples = 3;
  std::vector<std::pair<std::pair<std::u16string, std::u16string>, Confusion>> sorted(confusions.begin(),
                                                                                      confusions.end());
  // Equal counts keep the order of the map, by true text and then by what was read, so the list
  // comes out the same each time.
  std::ranges::stable_sort(sorted, std::greater(), [](const auto& entry) { return entry.second.count; });
  std::puts("times, of these with the right word among the readings");
  for (std::size_t i = 0; i < std::min(kMost, sorted.size()); ++i) {
    const auto& [texts, confusion] = sorted[i];
    std::printf("%5d  %3d  '%s' -> '%s'\n", confusion.count, confusion.outdone, utf8_from_utf16(texts.first).c_str(),
                utf8_from_utf16(texts.second).c_str());
    // The examples are taken at even distances, not just from the first pages: of ten, numbers 0,
    // 3 and 6 are shown.
    const std::size_t shown = std::min(kExamples, confusion.examples.size());
    for (std::size_t k = 0; k < shown; ++k)
      std::printf("         %s\n", confusion.examples[k * confusion.examples.size() / shown].c_str());
  }
}

}  // namespace

int main(int count, char** paths) {
  set_ground_truth_run(compare);
  for (int i = 1; i < count; ++i) {
    LoadedImage loaded = load_image(paths[i]);
    // A page that cannot be loaded ends the program at once, without the summary of the pages
    // before it.
    if (!loaded) {
      std::fprintf(stderr, "%s\n", loaded.error.c_str());
      return 1;
    }
    measure(paths[i], std::move(loaded));
  }
  print_commonest();
  for (const auto& [name, count] : counters)
    if (count != 0) std::printf("%7d  %s\n", count, name.c_str());
}
