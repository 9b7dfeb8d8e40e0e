#pragma once
// Which data files a language needs.
#include <cstdint>
#include <span>

#include "host/text/code_pages.h"

namespace tevk {

/// Languages whose letters stand in one code page.
struct FWX_FAMILY {
  const char* shapes;  // the shape file
  CodePage code_page;
};
std::span<const FWX_FAMILY> fwx_families();

struct FWX_LANGUAGE {
  uint32_t language;  // as the host numbers them
  const char* file;   // null: the table of letters may tell which it has
  int family;
  int number;  // in that table and the files
};
/// In the order in which their files are read.
std::span<const FWX_LANGUAGE> fwx_languages();
/// In place of the first language's file, beside letters of another family.
constexpr const char* kFwxBasicLetters = "asciieng.lng";

}  // namespace tevk
