#pragma once
// What every character classifier of the engine is plugged in by.
#include <cstdint>
#include <span>
#include <string>

#include "engine/debug/channel.h"
#include "engine/model/groups/choice.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class PIXELS;
struct CellNotes;
class POLY_STEP;
struct LETTER;

/// What a classifier is opened with. It keeps what isn't given.
struct ClassifierSetup {
  std::string data_path{};                // of its files
  int resolution = 0;                     // dots per inch
  std::span<const uint32_t> languages{};  // codes of the enabled ones
  std::span<const LETTER> letters{};      // that the page brings along; they outlive its recognition
  const void* extra = nullptr;            // what one classifier alone understands
  bool new_page = false;                  // forget what was learnt
};

/// A result as a classifier sees it.
struct ClassifierInput {
  CHAR_RESULT& result;
  const DLIST<CHAR_GROUP>& groups;  // of the region
  int font_id = 0;                  // in the page's font table; 0 for none

  // One that reads images gets the outlines too when the result is a single group.
  const PIXELS* image = nullptr;  // the result's ink alone; others read it too
  const ISLIST<POLY_STEP>* outlines = nullptr;

  /// What was found so far, when a free classification adds to it.
  const SLIST<CHOICE>* others = nullptr;

  /// What is known of the image's pixels; null when that isn't kept.
  CellNotes* notes = nullptr;
};

/// A classifier: null for what it hasn't got. It gives its choices their source, and takes every call after a failed
/// `open` without harm.
struct ClassifierPlugin {
  /// Answers the classifier's own source, or UNKNOWN when it can't work.
  CHOICE_SOURCE (*open)(const ClassifierSetup& setup) = nullptr;
  void (*set_flags)(uint32_t flags) = nullptr;
  /// Called after each round of learning.
  void (*update_groups)() = nullptr;
  void (*learn)(const ClassifierInput& input, const CHOICE& choice) = nullptr;

  // On images
  void (*classify)(const ClassifierInput& input, SLIST<CHOICE>& choices) = nullptr;
  /// Tells how well the result suits an expected choice. May add choices of its own.
  void (*score_code)(const ClassifierInput& input, CHOICE& expected, SLIST<CHOICE>& choices) = nullptr;
  // On outlines; used in place of the two above
  void (*classify_outlines)(const ClassifierInput& input, SLIST<CHOICE>& choices) = nullptr;
  void (*score_code_outlines)(const ClassifierInput& input, CHOICE& expected, SLIST<CHOICE>& choices) = nullptr;

  /// Joins the pieces of broken strokes in an image of the result; whether there were any.
  bool (*join_strokes)(PIXELS& image, const CHAR_RESULT& result) = nullptr;

  void (*close)() = nullptr;

  /// Whether the dot has run into the stroke in most characters that its choice of 'i' is drawn from; gets the choice's
  /// `t`.
  bool (*is_joined_i)(int t) = nullptr;

  /// Whether several threads may ask it at once, while nobody teaches it.
  bool takes_threads = false;
};

/// The classifier is to show its work. Of its flags this one alone counts outside the debug focus box.
constexpr uint32_t kWatchFlag = 0x80000000;

class CLASSIFIER_SLOT {
 public:
  /// Also after a failed `open`.
  bool loaded() const { return plugin.open != nullptr; }
  bool is_on() const { return loaded() && channel->lets_run(); }

  /// Goes before each piece of work.
  void tell_flags(const I2BOX& place) const {
    if (plugin.set_flags) plugin.set_flags(debug_focus_box.contains(place) ? flags : flags & kWatchFlag);
  }

  std::string name;
  ClassifierPlugin plugin;
  CHOICE_SOURCE status = CHOICE_SOURCE::UNKNOWN;  // what `open` answered
  uint32_t flags = 0;                             // the classifier's own; kWatchFlag comes from the engine
  const DEBUG_CHANNEL* channel = &debug_channel(ChannelId::unnamed);
};

}  // namespace tevk
