#include "engine/fcon/font_attributes.h"

#include <algorithm>

#include "engine/fcon/driver.h"
#include "engine/fcon/glyph_store.h"
#include "engine/fcon/letter_stream.h"
#include "engine/params/fcon.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

/// What letters are measured on: black text on white, whatever the page has, at less than 600 dots per inch. For finer
/// letters there are no limits.
CImage ink_of(const CPage& page) {
  constexpr int kTooFine = 600;
  CImage ink = *page.GetImage(kOcrImage);
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (!zone.Zflags.has(ZoneFlag::Inverse)) continue;
    for (const tagRECT& part : zone.rects()) ink.InvertRect(part);
  }
  while (ink.x_resolution() >= kTooFine) ink = halved(ink);
  return ink;
}

/// Letters of other recognisers come without a style of their own.
Flags<FontAttribute> wanted_attributes(std::span<const LETTER> letters) {
  constexpr int kThisEngine = 15;
  constexpr uint8_t kAllButCorrections = 235;
  const bool reads_here = std::ranges::find(letters, kThisEngine, &LETTER::origin) != letters.end();
  return Flags<FontAttribute>(reads_here ? static_cast<uint8_t>(fcon_attrib_flag) : kAllButCorrections);
}

}  // namespace

RECERR pcon1(CPage& page) {
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  const bool has_free_letters = std::ranges::find(letters, 0, &LETTER::style_lock) != letters.end();
  if (!enable_font_attributes || !has_free_letters || !page.GetImage(kOcrImage)) return 0;
  constexpr StepLog log{LogModule::core, "pconmain"};
  try {
    const CImage ink = ink_of(page);
    log("Letter2CPS...\n");
    LETTER_STREAM stream = Letter2CPS(page, ink);
    log("Ok Letter2CPS:1\n");
    log("setTemplIdx2CPS...\n");
    setTemplIdx2CPS(ink, stream);
    log("Ok setTemplIdx2CPS\n");
    log("fconForLETTER...\n");
    fconForLETTER(page, ink, stream, wanted_attributes(letters));
    log("Ok fconForLETTER\n");
    return 0;
  } catch (...) {
    log_text(log.module, 1, log.source, __LINE__, "pcon1 exception catched!\n");
    return kErrUnexpected;
  }
}

}  // namespace tevk
