/*
 * Keeps one record, `current`, of the page being worked on and what the last scan found out about
 * its languages. A scan rebuilds the record from the page's enabled flags and sorts each code into
 * the Latin, Greek or Cyrillic group; the getters merely read the result. Setting a page changes
 * nothing but the pointer, so the getters still answer for the previous page until the next scan.
 * The two constant tables translate between languages and script classes and don't depend on the
 * scan.
 */
#include "engine/model/codes/page_languages.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "engine/run/run_state.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// clang-format off
constexpr std::array<uint8_t, kLanguageCount> class_of_language = {
     0,  2,  1,  6,  9,  8, 13, 10, 10, 12,  4, 12, 12,  5, 12, 18, 12, 12, 12, 12, 12, 12, 12, 12, 12,
    12, 12, 12,  4, 12, 11, 11, 11, 11, 11, 11, 11, 12, 12,  6, 12,  4, 12, 12, 12, 15, 12, 12, 12,  5,
    12, 12,  0, 12, 12, 12,  0,  0, 12, 12, 12,  0, 12, 12, 12, 12, 12, 12, 12, 12, 12,  0, 12,  1, 12,
    12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12,  0,  1, 12, 12,  0, 12, 12, 12, 12, 12, 12,  9,  9,
     9,  9, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12,  0, 12, 12, 12, 12, 12,  0,  0,  0,  0,  0,  0,
};
// clang-format on
constexpr std::array<uint8_t, 19> language_of_class = {0, 2, 1, 0, 10, 13, 3, 2, 5, 4, 7, 36, 9, 6, 11, 45, 30, 33, 15};

struct EnabledLanguages {
  CPage* page = nullptr;
  std::vector<uint32_t> codes;
  bool has_nonlatin = false;
  int nonlatin_code = 0;
  uint8_t groups = 0;
};
EnabledLanguages current;

void note_language(uint32_t code) {
  constexpr uint32_t kGreek = 15, kFirstCyrillic = 30, kLastCyrillic = 38, kRussian = 36;
  const bool is_cyrillic = code >= kFirstCyrillic && code <= kLastCyrillic;
  if (code != kGreek && !is_cyrillic) {
    current.groups |= kLatinLanguages;
    return;
  }
  current.has_nonlatin = true;
  // Codes arrive in ascending order, so the last one wins: with 15, 31 and 38 enabled, the result
  // is 36, since 38 is capped.
  current.nonlatin_code = static_cast<int>(std::min(code, kRussian));  // Russian stands for those behind it
  current.groups |= is_cyrillic ? kCyrillicLanguages : kGreekLanguage;
}

}  // namespace

void set_current_page(CPage* page) { current.page = page; }

bool scan_enabled_languages() {
  // Taken out before the reset below, which would otherwise wipe the list that the result is
  // compared with.
  std::vector<uint32_t> before = std::move(current.codes);
  // Fields not named here return to their defaults, so groups and the special code don't pile up
  // over scans.
  current = {.page = CPage::CheckHandle(current.page), .codes = {}};
  for (uint32_t code = 0; current.page && code < kLanguageCount; ++code) {
    if (!current.page->GetEnabledLanguages()[code]) continue;
    current.codes.push_back(code);
    note_language(code);
  }
  // Without a page or an enabled language the list is {0}, but `groups` stays 0 because
  // `note_language` never ran.
  if (current.codes.empty()) current.codes = {0};
  return current.codes != before;
}

// The view points into `current.codes`, so it must not be held across a scan or a release.
std::span<const uint32_t> enabled_languages() { return current.codes; }
bool special_language_enabled() { return current.has_nonlatin; }
int special_language_code() { return current.nonlatin_code; }
uint8_t language_group_flags() { return current.groups; }

int language_script_class(uint32_t language) {
  return language < class_of_language.size() ? class_of_language[language] : 0;
}
// Several languages share a class, so going to a class and back may give another language.
uint32_t script_class_language(int script_class) {
  bool is_class = script_class >= 0 && script_class < static_cast<int>(language_of_class.size());
  return is_class ? language_of_class[script_class] : 0;
}

void forget_dying_region(const POLY_REGN* region) {
  if (CPage* page = CPage::CheckHandle(current.page)) page->ForgetRegion(region);
}

void release_engine_state() {
  current = {};
  set_image_name(nullptr);
}

}  // namespace tevk
