/*
 * Links spans of two pages, ranks the links of one span by weight, and copies a page pair without
 * leaving links into the original.
 */
#include "tools/cgtest/links/diff_span.h"

#include <algorithm>
#include <unordered_map>

namespace tevk {

void link_spans(DIFF_SPAN& a, DIFF_SPAN& b) {
  a.links.push_back({&a, &b, a.range, b.range});
  b.links.push_back({&b, &a, b.range, a.range});
}

void span_insert_link_ranked(DIFF_SPAN& span, const DIFF_LINK& link, int limit) {
  std::vector<DIFF_LINK>& links = span.links;
  const auto place =
      std::ranges::find_if(links, [&link](const DIFF_LINK& other) { return other.weight < link.weight; });
  if (link.weight < limit && !links.empty() && place == links.end()) return;
  links.insert(place, link);
  // The first link stays even below the limit. With a limit of 30, a link of 28 replaces one of
  // 25, and one of 40 then replaces it.
  links.erase(
      std::remove_if(links.begin() + 1, links.end(), [limit](const DIFF_LINK& other) { return other.weight < limit; }),
      links.end());
}

PAGE_PAIR copy_spans(const PAGE_PAIR& pair) {
  PAGE_PAIR copy = pair;
  std::unordered_map<const DIFF_SPAN*, DIFF_SPAN*> copies;
  for (const auto side : {&PAGE_PAIR::reference_spans, &PAGE_PAIR::result_spans}) {
    auto to = (copy.*side).begin();
    for (const DIFF_SPAN& span : pair.*side) copies[&span] = &*to++;
  }
  // Links cross between the sides, so both must be in the map by now.
  for (auto& [source, span] : copies) {
    for (DIFF_LINK& link : span->links) {
      link.owner = span;
      link.other = copies.at(link.other);
    }
  }
  return copy;
}

}  // namespace tevk
