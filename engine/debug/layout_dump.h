#pragma once
#include <string>

namespace tevk {

class CPage;

/// The zones, cells, frames and lines of a page, sorted by their place, and which zones overlap: a text to compare runs
/// by.
std::string dump_page_layout(const CPage& page, const std::string& header);

}  // namespace tevk
