#pragma once
// Titles that get zones of their own before the page is decomposed.
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class CPage;

/// Looks for large print. None of it has proven to need a zone of its own so far, so the answer is empty; a developer
/// can see what was found.
std::vector<tagRECT> detect_titles(const CPage& page);

/// Makes a zone of each title that lies apart from all others, or in one where anything is searched.
enum class TitlePlace { anywhere, in_zones };
void insert_title_zones(CPage& page, TitlePlace place, std::span<const tagRECT> titles);

}  // namespace tevk
