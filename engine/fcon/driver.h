#pragma once
#include "engine/fcon/letter_stream.h"
#include "engine/fcon/write_back.h"

namespace tevk {

/// Finds the font attributes of the stream's letters, batch by batch, and writes them to the page's letters. They are
/// measured on `ink`.
void fconForLETTER(CPage& page, const CImage& ink, const LETTER_STREAM& stream, Flags<FontAttribute> attributes);

}  // namespace tevk
