#pragma once
#include <iterator>
#include <string_view>

#include "tools/cgtest/err_count.h"

namespace tevk {

/// What is counted of words besides the common counters. Errors and what refining changed count up, all others count
/// down from 0.
enum WordCounter {
  // Why a word is wrong
  kNotFirst = kSegmentationCounters,  // it is among the readings, but another one is taken
  kNotSearched,                       // its characters are all there, but no search put them together
  kOnlyCase,
  kAmbiguous,  // its characters are there only as look-alikes
  kPruned,     // its characters are there, but not among those that searches use
  kLostSpace,  // it can be read by leaving out what may be a space, a small mark or anything
  kLostMark,
  kLostCharacter,
  kResegmented,  // it can be read when the groups are cut anew
  kAbsent,
  kReferenceErrors,

  // Spaces: added in words of the reference, dropped between them, kept behind right words, and gaps in these
  kAddedThin,
  kAddedThick,
  kAddedReal,
  kDroppedThick,
  kDroppedThin,
  kDroppedNone,
  kKeptThick,
  kKeptThin,
  kInnerThick,
  kInnerThin,
  kAddedFixedPitch,
  kAddedProportional,
  kDroppedFixedPitch,
  kDroppedProportional,

  // By the search that found a reading, and whether that was its first one
  kWrongReadings,
  kRightReadings = kWrongReadings + 8,

  kLostByRefining = kRightReadings + 8,
  kFoundByRefining,
  kDictionaryPairs,  // whether the right reading, and the one taken, are words of the dictionary

  kWidthsUnknown = kDictionaryPairs + 4,  // by the widths of characters in their fonts
  kWidthsWorse,
  kWidthsBetter,
  kDroppedAtNoise,
  kAddedAtNoise,

  // Why another reading is taken
  kStrokeConfusion,
  kByClassifiers,
  kBySegmentation,
  kByWordScore,
  kTicks,
};

constexpr std::string_view kWordCounterNames[] = {
    "wcherr",     "gnoexp",      "case",      "ambig",      "pruned",    "rejnoise", "junk",      "chnoise",
    "cfsok",      "absent",      "gterr",     "asp_thin",   "asp_thick", "asp_real", "dsp_thick", "dsp_thin",
    "dsp_none",   "oksp_thick",  "oksp_thin", "nosp_thick", "nosp_thin", "asp_fp",   "asp_prop",  "dsp_fp",
    "dsp_prop",   "xchd1",       "xchd2",     "xchv1",      "xchv2",     "xcht1",    "xcht2",     "xcha",
    "xchc",       "oked1",       "oked2",     "okev1",      "okev2",     "oket1",    "oket2",     "okea",
    "okec",       "rn_worse",    "rn_better", "dnd_d_d",    "dnd_n_d",   "dnd_d_n",  "dnd_n_n",   "fmsa_undef",
    "fmsa_worse", "fmsa_better", "dsp_noise", "asp_noise",  "wci",       "wccls",    "wcseg",     "wcexp",
    "time",
};
static_assert(kSegmentationCounters + std::size(kWordCounterNames) == kTicks + 1);

}  // namespace tevk
