#pragma once
// Classifiers that are plugged into the engine from here.
#include <span>

#include "engine/slots/classifier_slot.h"

namespace tevk {

struct LETTER;

/// The cell classifier.
ClassifierPlugin fwx_plugin();

/// A classifier from outside, where there is one.
ClassifierPlugin pcc_plugin();
/// Joins the pieces of broken strokes in the image; whether there were any.
bool pcc_join_bitmap(PIXELS& image, const CHAR_RESULT& result);

/// The letters that a page brings along.
ClassifierPlugin pdf_plugin();
/// They must outlive their use here; an empty span forgets them.
void pdf_set_letter_source(std::span<const LETTER> letters);

}  // namespace tevk
