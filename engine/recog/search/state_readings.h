#pragma once
#include <memory>

#include "engine/recog/search/search_queue.h"
#include "engine/recog/search/word_span.h"

namespace tevk {

/// The reading that leads to a state. Where it was guessed, the image is cut so that it can be read there; null when
/// that fails.
std::unique_ptr<WORD_CHOICE> reading_of_state(const SEG_STATE& last, const WordSpan& span, int font_id);

}  // namespace tevk
