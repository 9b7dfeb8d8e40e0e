#pragma once
#include "engine/decomp/decompose.h"
#include "engine/model/page_options.h"
#include "host/image/image.h"

namespace tevk {

/// What the stages of one decomposition share.
struct DecompositionRun : DecompositionInput {
  const DLIST<POLY_BASE>* tree = nullptr;
  bool sure_text = false;    // whatever looks like text is text
  bool textual_pdf = false;  // the page's own letters take the place of shape tests
  CellMap pdf_letters{};     // over the whole page: both low bits set where a letter of the PDF lies

  bool finds_rotated_text() const { return (options & page_option::rotated_text) != 0; }
};

}  // namespace tevk
