#pragma once
// The languages that are enabled for the page that is being worked on, as codes 0 to 124.
#include <cstdint>
#include <span>

namespace tevk {

class CPage;
class POLY_REGN;

/// The page whose languages count from the next scan on.
void set_current_page(CPage* page);
/// Reads the page's languages; whether they differ from those of the last scan.
bool scan_enabled_languages();

/// In ascending order; never empty after a scan.
std::span<const uint32_t> enabled_languages();

/// Whether a language is enabled that is written in Greek or Cyrillic letters, and the last one of them.
bool special_language_enabled();
int special_language_code();

/// The letters that the enabled languages are written in.
enum LanguageGroup : uint8_t {
  kLatinLanguages = 1,
  kGreekLanguage = 2,
  kCyrillicLanguages = 4,
};
uint8_t language_group_flags();

/// The script class, 0 to 17, that a language belongs to, and a language that stands for a class.
int language_script_class(uint32_t language);
uint32_t script_class_language(int script_class);

/// To be called when a region dies: the page's zones must no longer point to it.
void forget_dying_region(const POLY_REGN* region);

/// Forgets page, languages and image name.
void release_engine_state();

}  // namespace tevk
