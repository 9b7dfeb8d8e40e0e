/*
 * Takes records through two steps: `fx_record` adds features to glyphs by the tables of the zone's
 * language, and `cs_record` recognises them. A glyph must pass the first step before the second,
 * which also checks that zones begin and end in turn.
 */
#include "engine/csel/record_stream.h"

#include "engine/csel/csel_engine.h"
#include "host/base/errors.h"

namespace tevk {

void CselStream::fx_record(CSEL_RECORD& record) {
  if (record.code == kCselBeginZone) features_of_ = &csem_init(record.language);
  if (record.code >= kCselGlyph && features_of_) record.features = csel_extract_features(record.glyph, *features_of_);
}

void CselStream::cs_record(CSEL_RECORD& record) {
  constexpr int kWrongCommand = 734, kNoZone = 735;
  const bool is_glyph = record.code >= kCselGlyph;
  if (is_glyph && !in_zone_) s_halt(kNoZone, "cs: data gft after EOP before NPG");
  if (is_glyph) {
    record.list = csel_recognise_glyph(record.glyph, record.features, nullptr, state_);
  } else if (record.code == (in_zone_ ? kCselBeginZone : kCselEndPage)) {
    // A zone begun inside another, or a page ended outside a zone, stops here.
    s_halt(kWrongCommand, "cs: abnormal msg");
  } else {
    in_zone_ = record.code == kCselBeginZone;
    if (in_zone_) csel_zone_setup(state_, record.language, record.resolution, record.content);
  }
}

}  // namespace tevk
