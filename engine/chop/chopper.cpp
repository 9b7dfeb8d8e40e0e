/*
 * Holds the process-wide table of choppers, one for each stage, which callers get by reference and
 * may change, and compares a cell's tries with its size.
 */
#include "engine/chop/chopper.h"

#include "engine/chop/cut_path_chopper.h"
#include "engine/chop/separator_chopper.h"
#include "engine/chop/stem_chopper.h"
#include "engine/chop/vector/vector_chopper.h"
#include "engine/debug/channel.h"
#include "engine/model/groups/char_result.h"

namespace tevk {

std::array<CHOPPER, kChopStageCount>& chopper_registry() {
  // Stages are matched by position alone, so the entries must keep the order of ChopStage.
  static std::array<CHOPPER, kChopStageCount> registry{{
      {.name = "pchop", .channel = &debug_channel(ChannelId::pchop), .flags = kCutsAnywhere},
      {.name = "stemchop", .channel = &debug_channel(ChannelId::vpchop), .image_cut = stemchop_chop_blob},
      {.name = "sepchop",
       .channel = &debug_channel(ChannelId::sepchop),
       .find_cut = sepchop_find_cut,
       .split = sepchop_split},
      {.name = "vecchop",
       .channel = &debug_channel(ChannelId::vecchop),
       .has_more = true,
       .find_cut = vecchop_find_cut,
       .split = vecchop_split},
      {.name = "vpchop", .channel = &debug_channel(ChannelId::vpchop), .image_cut = vpchop_chop_blob},
  }};
  return registry;
}

void chopper_record_set_arg(CHOPPER& chopper, uint32_t flags) {
  // Stored first, so that a callback which reads the entry finds the new flags.
  chopper.flags = flags;
  if (chopper.option_callback) chopper.option_callback(flags);
}

// With five stages, 4 tries leave one chopper and 5 leave none.
bool chopper_may_retry(const CHAR_RESULT& cell) { return cell.chop_tries < kChopStageCount; }

}  // namespace tevk
