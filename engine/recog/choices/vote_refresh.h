#pragma once
namespace tevk {

class CHAR_RESULT;

/// Rejects the choices that may not stand beside the first one of their source, as the model's sequence lists tell.
void refresh_source_votes(CHAR_RESULT& result);

}  // namespace tevk
