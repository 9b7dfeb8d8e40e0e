#pragma once
// Reads glyphs that come as a stream of records: commands, and glyphs between them.
#include "engine/csel/csel_state.h"

namespace tevk {

enum CselCommand : int16_t {
  kCselEndZone = -32767,
  kCselBeginZone = -32766,
  kCselEndPage = -32765,
  kCselGlyph = -32512,  // and all above
};

struct CSEL_RECORD {
  int16_t code = kCselGlyph;
  // To begin a zone
  int language = 0;
  int resolution = 300;
  CselContent content = CselContent::general;
  // A glyph, and what is found for it
  CSEL_GLYPH glyph{};
  CSEL_FEATURES features{};
  CSEL_LIST list{};
};

/// Both take each record, `fx_record` first. They halt when one comes at the wrong time.
class CselStream {
 public:
  /// Gives a glyph its features.
  void fx_record(CSEL_RECORD& record);
  /// Gives it its characters.
  void cs_record(CSEL_RECORD& record);

 private:
  const CselLanguage* features_of_ = nullptr;
  CSEL_ENGINE_STATE state_;
  bool in_zone_ = false;
};

}  // namespace tevk
