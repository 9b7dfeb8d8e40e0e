#pragma once
// What the classifier may answer in each language.
#include "engine/fwx/files/character_section.h"
#include "engine/fwx/files/charset_table.h"
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// The model of the language that was loaded last.
const FWX_MODEL& fwx_current_model();
/// Windows' number of the shape file's code page, as 1252 for Western letters; 0 when there is none.
int fwx_code_page();

/// The group that a code is the key of; null for none.
const FWX_GROUP* fwx_group(uint8_t key);
/// Whether a member of a group is left out in this language.
bool fwx_excluded_member(uint8_t code);

/// Makes the characters of the shape file the current model, which those of languages build on.
void fwx_set_base_model(FWX_CHARACTERS characters, int code_page);
/// Makes the characters of a language the current model.
void fwx_set_language_model(FWX_CHARACTERS characters, int language);
/// The same for a language without a file: of the accented letters it has only those told.
void fwx_set_language_model(const FWX_CHARSET& letters);
/// Makes all characters of the shape file current again.
void fwx_forget_languages();
void fwx_free_models();

}  // namespace tevk
