#include "engine/fcon/font_attributes.h"

#include <algorithm>

#include "engine/fcon/driver.h"
#include "engine/fcon/glyph_store.h"
#include "engine/fcon/letter_stream.h"
#include "engine/params/fcon.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"

namespace tevk {
namespace {

/// Turns white text on black over while it lives.
class BlackOnWhite {
 public:
  explicit BlackOnWhite(const CPage& page) : page_(page) { turn_over(); }
  ~BlackOnWhite() { turn_over(); }
  BlackOnWhite(const BlackOnWhite&) = delete;
  BlackOnWhite& operator=(const BlackOnWhite&) = delete;

 private:
  void turn_over() const {
    for (int i = 0; i < page_.OCRZoneCount(); ++i) {
      const CZone& zone = page_.OCRZone(i);
      if (!zone.Zflags.has(ZoneFlag::Inverse)) continue;
      for (const tagRECT& part : zone.rects()) page_.GetImage(kOcrImage)->InvertRect(part);
    }
  }

  const CPage& page_;
};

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
    log("Letter2CPS...\n");
    LETTER_STREAM stream = Letter2CPS(page);
    log("Ok Letter2CPS:1\n");
    const BlackOnWhite black_on_white(page);
    log("setTemplIdx2CPS...\n");
    setTemplIdx2CPS(*page.GetImage(kOcrImage), stream);
    log("Ok setTemplIdx2CPS\n");
    log("fconForLETTER...\n");
    fconForLETTER(page, stream, wanted_attributes(letters));
    log("Ok fconForLETTER\n");
    return 0;
  } catch (...) {
    log_text(log.module, 1, log.source, __LINE__, "pcon1 exception catched!\n");
    return kErrUnexpected;
  }
}

}  // namespace tevk
