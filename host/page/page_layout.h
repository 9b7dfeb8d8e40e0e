#pragma once
#include <cstdint>

namespace tevk {

class CPage;

/// The descriptor of what is to be searched on a page, as the program that uses the engine set it. On a page without
/// user zones that limit the search, everything is.
uint32_t page_layout_flags(const CPage& page);

}  // namespace tevk
