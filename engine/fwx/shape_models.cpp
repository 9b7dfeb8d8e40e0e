/*
 * Keeps track of which characters can be read at present. The base model comes from the shape
 * file, and a language model built over it takes its place in fwx_current_model while there is
 * one. fwx_set_base_model has to run first, because language models use its code page, groups and
 * classes. Active codes are those switched on themselves, while usable ones also include what
 * these lead to by alias. Each further language model takes in the active characters of the one
 * before, until fwx_forget_languages.
 */
#include "engine/fwx/shape_models.h"

#include <algorithm>
#include <optional>

#include "engine/fwx/fwx_engine.h"

namespace tevk {
namespace {

constexpr int kWestern = 1252;
constexpr int kYen = 165;
constexpr int kBasicLetters = 47;  // the language of Latin letters beside Greek and Cyrillic ones
constexpr int kFirstCharacter = 6;
constexpr uint16_t kUnavailable = 0x1000;

struct Models {
  int code_page = 0;
  FWX_MODEL base;
  std::optional<FWX_MODEL> of_language;
};
Models& models() {
  static Models all;
  return all;
}

/// Greek and Cyrillic shape files know Latin letters too.
bool has_two_scripts() { return models().code_page == 1251 || models().code_page == 1253; }

bool is_active(const FWX_CLASS& known) {
  if ((known.attributes & kFwxAlwaysActive) != 0) return true;
  // The yen sign needs page 1252 and a run parameter, unless its attributes switch it on anyway.
  return known.code == kYen && models().code_page == kWestern && fwx_get_run_parameter(kFwxReadsYen) != 0;
}

uint8_t position_in_group(const FWX_CLASS& known, const std::vector<FWX_GROUP>& groups) {
  const auto group = std::ranges::find(groups, known.group, &FWX_GROUP::key);
  if (known.group == 0 || group == groups.end()) return 0;
  const auto member = std::ranges::find(group->members, known.code);
  // Positions count from 1, since 0 means no group: in a group of c, e and o, the e gets 2.
  return member == group->members.end() ? 0 : static_cast<uint8_t>(member - group->members.begin() + 1);
}

void enter_class(FWX_MODEL& model, FWX_CLASS known, const std::vector<FWX_GROUP>& groups) {
  const uint16_t code = known.code;
  known.position = position_in_group(known, groups);
  model.active[code] = is_active(known);
  if (model.active[code] && known.position > 0) model.usable_positions[known.position] = true;
  // Latin letters of a two-script file take over the alias that the base gives them. The base
  // itself is built with language 0 and so never looks itself up here.
  if (const FWX_CLASS* base = models().base.classes[code].get();
      model.active[code] && model.language == kBasicLetters && has_two_scripts() && base && base->alias != 0) {
    known.alias = base->alias;
  }
  // known is given away last, when its position and alias are settled. A later class with the same
  // code replaces an earlier one.
  model.classes[code] = std::make_unique<FWX_CLASS>(std::move(known));
}

/// Marks the codes that an active one leads to.
void mark_usable(FWX_MODEL& model, int code) {
  std::array<bool, kFwxCodes> visited{};
  // visited ends the walk when aliases run in a circle, such as a to b and back to a.
  while (!visited[code]) {
    visited[code] = model.usable[code] = true;
    const FWX_CLASS* known = model.classes[code].get();
    if (known == nullptr || known->alias == 0) return;
    code = known->alias;
  }
}

/// Codes that aren't in the language file but stood for by its characters.
void borrow_classes(FWX_MODEL& model) {
  for (int code = 0; code < kFwxCodes; ++code) {
    if (!model.usable[code] || model.classes[code]) continue;
    const FWX_CLASS* base = models().base.classes[code].get();
    if (base != nullptr) model.classes[code] = std::make_unique<FWX_CLASS>(*base);
    // A usable code that has no class in the base either is given up again. Borrowing a class
    // doesn't make its code active.
    model.usable[code] = base != nullptr;
  }
}

FWX_MODEL model_of(FWX_CHARACTERS characters, int language, const std::vector<FWX_GROUP>& groups) {
  constexpr int kAlwaysActive[] = {1, 2};
  FWX_MODEL model{.language = language};
  for (FWX_CLASS& known : characters.classes) enter_class(model, std::move(known), groups);
  // Code 2 is the networks' answer for no letter, and best_outputs passes over codes that aren't
  // usable.
  for (const int code : kAlwaysActive) model.active[code] = true;
  // Waits until all classes are entered, as an alias may lead to one that comes later in the file.
  for (int code = 0; code < kFwxCodes; ++code) {
    if (model.active[code]) mark_usable(model, code);
  }
  return model;
}

/// Pages may be written in several languages: what an earlier one has, stays.
void keep_characters_of(const FWX_MODEL& earlier, FWX_MODEL& model) {
  for (int code = 0; code < kFwxCodes; ++code) {
    // Where both models have a character active, the newer one's class stays.
    if (!earlier.active[code] || model.active[code]) continue;
    if (earlier.classes[code]) model.classes[code] = std::make_unique<FWX_CLASS>(*earlier.classes[code]);
    model.active[code] = true;
    // Follows the alias of the class just copied, so it has to come after the copy.
    mark_usable(model, code);
  }
  for (std::size_t i = 0; i < model.usable_positions.size(); ++i)
    model.usable_positions[i] |= earlier.usable_positions[i];
}

/// A variant needs every one of its letters.
void mark_unavailable_variants(FWX_MODEL& model) {
  // char may be signed: without the cast a code such as 228 would become a negative index.
  const auto is_missing = [&](char code) { return !model.active[static_cast<uint8_t>(code)]; };
  for (int code = kFirstCharacter; code < 256; ++code) {
    if (!model.classes[code]) continue;
    for (FWX_CLASS::Variant& variant : model.classes[code]->variants) {
      if (std::ranges::any_of(variant.codes, is_missing)) variant.flags |= kUnavailable;
    }
  }
}

}  // namespace

const FWX_MODEL& fwx_current_model() { return models().of_language ? *models().of_language : models().base; }
int fwx_code_page() { return models().code_page; }

const FWX_GROUP* fwx_group(uint8_t key) {
  // A group's key is also the code of a class, and the group is found only while that class is
  // active.
  if (!fwx_current_model().active[key]) return nullptr;
  // Language models carry no groups of their own. The pointer returned holds until the base is
  // replaced or freed.
  const std::vector<FWX_GROUP>& groups = models().base.groups;
  const auto group = std::ranges::find(groups, key, &FWX_GROUP::key);
  return group == groups.end() ? nullptr : &*group;
}

bool fwx_excluded_member(uint8_t code) {
  const FWX_MODEL& model = fwx_current_model();
  const FWX_CLASS* known = model.classes[code].get();
  if (known == nullptr) return false;
  if (model.active[code] && (known->attributes & kFwxRestricted) != 0) return true;
  return has_two_scripts() && code < 128 && (known->attributes & kFwxAccents) != 0;
}

void fwx_set_base_model(FWX_CHARACTERS characters, int code_page) {
  fwx_free_models();
  // model_of reads the code page through is_active, so it has to be set first.
  models().code_page = code_page;
  // Taken out before characters is moved from, and put into the base after the assignment, which
  // would otherwise replace them with an empty list.
  std::vector<FWX_GROUP> groups = std::move(characters.groups);
  models().base = model_of(std::move(characters), 0, groups);
  models().base.groups = std::move(groups);
}

void fwx_set_language_model(FWX_CHARACTERS characters, int language) {
  FWX_MODEL model = model_of(std::move(characters), language, models().base.groups);
  if (language == kBasicLetters && has_two_scripts()) borrow_classes(model);
  // The old language model is still read here, so the new one is built apart and replaces it at
  // the very end.
  if (models().of_language) keep_characters_of(*models().of_language, model);
  // Comes after the merge so that is_missing sees the letters of earlier languages too.
  mark_unavailable_variants(model);
  models().of_language = std::move(model);
}

void fwx_set_language_model(const FWX_CHARSET& letters) {
  constexpr int kOpeningExclamation = 161, kOpeningQuestion = 191;
  const auto is_among = [](int code, const std::vector<uint8_t>& codes) {
    return std::ranges::find(codes, code) != codes.end();
  };
  FWX_CHARACTERS characters;
  for (const std::unique_ptr<FWX_CLASS>& known : models().base.classes) {
    if (!known) continue;
    const int code = known->code;
    const bool is_spanish = models().code_page == kWestern && (code == kOpeningExclamation || code == kOpeningQuestion);
    const bool is_rare = is_among(code, letters.rare_letters);
    // Accented letters and, on page 1252, the two opening marks must be in one of the lists; other
    // classes stay without being asked for. Code 191 in neither list is left out there.
    if (((known->attributes & kFwxAccents) != 0 || is_spanish) && !is_rare && !is_among(code, letters.letters))
      continue;
    FWX_CLASS& own = characters.classes.emplace_back(*known);
    // Set anew from the lists, whatever the base says; for active codes it makes
    // fwx_excluded_member answer true. own is a copy, so the base keeps its attributes.
    own.attributes = is_rare ? own.attributes | kFwxRestricted : own.attributes & ~kFwxRestricted;
    own.attributes &= ~kFwxAccents;  // low cells would lose these letters
  }
  fwx_set_language_model(std::move(characters), letters.number);
}

void fwx_forget_languages() { models().of_language.reset(); }
// Puts the code page back to 0 and drops the language model as well.
void fwx_free_models() { models() = {}; }

}  // namespace tevk
