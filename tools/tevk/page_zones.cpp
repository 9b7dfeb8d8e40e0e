#include "tools/tevk/page_zones.h"

#include <algorithm>
#include <utility>

#include "host/base/host_settings.h"

namespace tevk {
namespace {

/// Half or more of the lines stand in zones where the file tells no letters: those are scanned, or drawn as curves,
/// even when somebody has stamped a line of real text on them.
bool is_scanned(CPage& page, const PdfPageInfo& text) {
  int lines = 0, scanned = 0;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (zone.type == WT_GRAPHIC) continue;
    const bool is_told = std::ranges::any_of(text.letters.GetText(), [&zone](const LETTER& letter) {
      const I2COORD centre = letter.box().centre();
      return zone.PntInZone(centre.x, centre.y).has_value();
    });
    const int count = std::max(1, GetLineNumber(&page, i));
    lines += count;
    if (!is_told) scanned += count;
  }
  return lines == 0 ? !text.placements.empty() : 2 * scanned >= lines;
}

RECERR locate_by_picture_or_text(CPage& page, std::unique_ptr<PdfPageInfo> text, Progress progress) {
  const auto locate = [&page, progress] {
    return LocateVornaZones(&page, page.GetPageDescriptor(), 0, progress.callback, progress.context);
  };
  if (text && text->tagged) {
    page.SetPdfInfo(std::move(text));
    const RECERR error = locate();
    if (error != 0 && error != kErrEngine) return error;
    // Where the tags don't agree with the page, its zones are found on the picture.
    const bool is_tagged = error == 0 && page.GetPreprocFlags().has(PreprocFlag::Tagged);
    if (is_tagged && !is_scanned(page, *page.GetPdfInfo())) return 0;
    text = page.TakePdfInfo();
  }
  if (text && text->graphics.empty() && parse_pdf_pages) {
    // Without pictures it is no scan, and its zones are made of what the file draws.
    page.Attach(kOriginalImage, std::make_unique<CImage>(*page.GetImage(kColourImage)));
    page.SetPdfInfo(std::move(text));
    return locate();
  }
  const int rotation = page.GetRotation();
  if (RECERR error = locate()) return error;
  if (!text || page.GetRotation() != rotation) return 0;
  text->textual = !is_scanned(page, *text);
  page.SetPdfInfo(std::move(text));
  return 0;
}

}  // namespace

RECERR locate_page_zones(CPage& page, std::unique_ptr<PdfPageInfo> text, Progress progress) {
  if (RECERR error = locate_by_picture_or_text(page, std::move(text), progress)) return error;
  // Lines that the file draws lie exactly where it tells.
  if (page.isTextualPdf()) page.SetLines(page.GetPdfInfo()->rules);
  return 0;
}

}  // namespace tevk
