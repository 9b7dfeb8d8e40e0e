#include "engine/face/locate/locate_zones.h"

#include <vector>

#include "engine/face/locate/pdf_page_parse.h"
#include "engine/face/locate/text_overlap.h"
#include "engine/face/locate/turned/page_direction.h"
#include "engine/face/locate/user_zones.h"
#include "engine/face/locate/zone_pass.h"
#include "engine/lines/voting/vote_lines.h"
#include "engine/model/page_options.h"
#include "engine/tables/find_tables.h"
#include "host/base/host_settings.h"

namespace tevk {
namespace {

/// With sure text, tables aren't searched.
uint32_t without_needless_tables(uint32_t descriptor) {
  const bool only_text = (descriptor & kSureText) && !(descriptor & kNoBlockZones);
  return only_text ? with_table_search(descriptor, kNotSearched) : descriptor;
}

/// The page has this descriptor until the end of the scope.
class PageDescriptorScope {
 public:
  PageDescriptorScope(CPage& page, uint32_t descriptor) : page_(page), before_(page.GetPageDescriptor()) {
    page.SetPageDescriptor(descriptor);
  }
  ~PageDescriptorScope() { page_.SetPageDescriptor(before_); }
  PageDescriptorScope(const PageDescriptorScope&) = delete;
  PageDescriptorScope& operator=(const PageDescriptorScope&) = delete;

 private:
  CPage& page_;
  uint32_t before_;
};

/// A PDF page that is nothing but text, where the host wants no analysis of it.
bool is_taken_as_one_zone(const CPage& page, uint32_t descriptor) {
  const bool host_wants_it = sts_PdfProcMode == 3 || sts_PdfProcMode == 4;
  return host_wants_it && page.GetPdfInfo() && searched_content(descriptor) == kAutomaticDescriptor &&
         !page.GetImage(kOriginalImage) && page.GetImage(kBilevelImage);
}

void add_whole_page_zone(CPage& page) {
  const CImage& image = *page.GetImage(kBilevelImage);
  CZone zone;
  zone.was_located = true;
  zone.SetRect({0, 0, image.x_size(), image.y_size()});
  zone.Zflags.set(ZoneFlag::WholeParagraph);
  page.InsertOCRZone(0, zone);
}

/// Whether the zones found on the images of a PDF page are to be replaced by those of its own contents.
bool is_better_parsed(const CPage& page) {
  const bool lies_straight = page.GetRotation() == 0 && page.GetActSlope() == 0;
  return page.GetPdfGraphicsMode() >= 0 && lies_straight && !text_covers_graphics(page);
}

RECERR locate_by_road(CPage& page, uint32_t descriptor, uint32_t options, ProgressListener progress) {
  const int graphics = page.GetPdfGraphicsMode();
  if (graphics < 0 || (descriptor & kNoBlockZones)) return pparse_locate_zones(page, descriptor, options, progress);
  if (graphics > 0) {
    const RECERR result = pparse_locate_zones(page, descriptor, options, progress);
    const bool is_told_by_tags = page.GetPreprocFlags().has(PreprocFlag::Tagged);
    if (result != 0 || is_told_by_tags || !is_better_parsed(page)) return result;
    page.FreeOCRZoneBuffer();
  }
  const RECERR result = pparse_page(page, progress);
  if (result != kErrTaggedPdf || !page.GetPreprocFlags().has(PreprocFlag::Tagged)) return result;
  page.SetPreprocFlags(PreprocFlag::ZonePassForced, true);
  return pparse_locate_zones(page, descriptor, options, progress);
}

/// The page has the lines that it has now again at the end of the scope.
class KeepPageLines {
 public:
  explicit KeepPageLines(CPage& page) : page_(page), lines_(page.Lines()) {}
  ~KeepPageLines() { page_.SetLines(std::move(lines_)); }
  KeepPageLines(const KeepPageLines&) = delete;
  KeepPageLines& operator=(const KeepPageLines&) = delete;

 private:
  CPage& page_;
  std::vector<RLINE> lines_;
};

/// Tables get their cells by the rule lines that the engine found, not by those of the page.
void parse_tables(CPage& page) {
  KeepPageLines lines(page);
  if (const PPARSE_CONTEXT* context = page.GetEngineContext()) {
    VoteLines(page, context->tree, context->other_regions, nullptr);
  }
  TableParse(page);
}

}  // namespace

RECERR locate_zones(CPage& page, uint32_t descriptor, uint32_t options, ProgressListener progress) {
  if (RECERR error = check_user_zones(page)) return error;
  if (options & page_option::no_progress) progress = {};
  if (!(options & page_option::keep_zones)) page.DeleteLocatedZones();
  if (is_taken_as_one_zone(page, descriptor)) {
    add_whole_page_zone(page);
    return 0;
  }
  settle_page_direction(page);
  descriptor = without_needless_tables(descriptor);
  {
    PageDescriptorScope scope(page, descriptor);
    if (RECERR error = locate_by_road(page, descriptor, options, progress)) return error;
  }
  if (sts_DecompTableFlags & kParseTables) parse_tables(page);
  return 0;
}

}  // namespace tevk
