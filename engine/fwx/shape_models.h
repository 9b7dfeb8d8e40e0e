#pragma once
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// The model of the language that was loaded last.
const FWX_MODEL& fwx_current_model();
/// Windows' number of the shape file's code page, as 1252 for Western letters.
int fwx_code_page();

/// The group that a code is the key of; null for none.
const FWX_GROUP* fwx_group(uint8_t key);
/// Whether a member of a group is left out in this language.
bool fwx_excluded_member(uint8_t code);

/// Makes models for the languages that have lists of characters of their own.
void fwx_prepare_derived_models();

}  // namespace tevk
