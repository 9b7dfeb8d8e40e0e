/*
 * Keeps the parameters of the process in a linked list and turns texts into their values. Each
 * constructor enters its object at the head under a mutex; a lookup copies the list into a sorted
 * vector and searches that. `set_parameter` finds a parameter by name and leaves the parsing to
 * its `set_value`. For integers this leads to `parse_typed_value`, which may look up a second
 * parameter that defines the type.
 */
#include "host/base/parameter.h"

#include <algorithm>
#include <charconv>
#include <mutex>
#include <type_traits>

namespace tevk {
namespace {

// Ready before any object is built, so that parameters of all libraries can enter themselves while these are loaded.
constinit std::mutex registry_mutex;
constinit THRESHOLD* first_parameter = nullptr;

constexpr std::string_view kEnumeration = "enum:";
constexpr std::string_view kBitSet = "bits:";

template <class Number>
std::optional<Number> parse_number(std::string_view text) {
  Number number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole text must be used up: "12" is a number, "12x" and an empty text are not.
  if (error != std::errc{} || end != text.data() + text.size()) return {};
  return number;
}

/// Takes the next name off a list with commas.
std::string_view next_name(std::string_view& list) {
  // Without a comma the minimum takes the rest as the name, and the list ends up empty.
  const std::size_t comma = std::min(list.find(','), list.size());
  const std::string_view name = list.substr(0, comma);
  list.remove_prefix(std::min(comma + 1, list.size()));
  return name;
}

std::optional<int> place_in_list(std::string_view list, std::string_view name) {
  for (int place = 0; !list.empty(); ++place) {
    if (next_name(list) == name) return place;
  }
  return {};
}

}  // namespace

THRESHOLD::THRESHOLD(const char* name, const char* type, const char* description)
    : name_(name), type_(type), description_(description) {
  const std::lock_guard lock(registry_mutex);
  next_ = first_parameter;
  first_parameter = this;
}

THRESHOLD::~THRESHOLD() {
  if (name().empty()) return;
  const std::lock_guard lock(registry_mutex);
  // `link` points at the pointer that leads to this object, so the head needs no case of its own.
  THRESHOLD** link = &first_parameter;
  while (*link != this) link = &(*link)->next_;
  *link = next_;
}

std::vector<THRESHOLD*> all_parameters() {
  std::vector<THRESHOLD*> all;
  {
    const std::lock_guard lock(registry_mutex);
    for (THRESHOLD* parameter = first_parameter; parameter; parameter = parameter->next_) all.push_back(parameter);
  }
  // The list runs from the newest to the oldest, so without sorting the order of construction
  // would show.
  std::ranges::sort(all, {}, &THRESHOLD::name);
  return all;
}

THRESHOLD* find_parameter(std::string_view name) {
  const std::vector<THRESHOLD*> all = all_parameters();
  const auto found = std::ranges::find(all, name, &THRESHOLD::name);
  return found == all.end() ? nullptr : *found;
}

bool set_parameter(std::string_view name, std::string_view text) {
  THRESHOLD* parameter = find_parameter(name);
  return parameter && parameter->set_value(text);
}

std::optional<int32_t> parse_typed_value(std::string_view type, std::string_view text) {
  // A plain number is taken for every type, even where names are defined.
  if (const auto number = parse_number<int32_t>(text)) return number;
  std::string definition(type);
  // The type is either a definition itself or the name of a parameter that holds one. The cast
  // gives null when nothing was found, and the type's own text then stays.
  if (const auto* named = dynamic_cast<const THRESHOLD_TYPE*>(find_parameter(type))) definition = named->value_text();
  // Both prefixes have five characters, so one cut serves both; the minimum keeps substr from
  // throwing on a shorter definition.
  const std::string_view names = std::string_view(definition).substr(std::min(kBitSet.size(), definition.size()));
  if (definition.starts_with(kEnumeration)) return place_in_list(names, text);
  if (!definition.starts_with(kBitSet) || text.empty()) return {};
  uint32_t mask = 0;
  while (!text.empty()) {
    // One unknown name rejects the whole text. With "bits:a,b,c" the text "a,c" sets bits 0 and 2,
    // which makes 5.
    const std::optional<int> bit = place_in_list(names, next_name(text));
    if (!bit) return {};
    mask |= uint32_t{1} << *bit;
  }
  return static_cast<int32_t>(mask);
}

int32_t INT_THRESHOLD::operator=(int32_t value) {
  value_.store(value, std::memory_order_relaxed);
  // The callbacks run after the store, so they read the new value, and they run even if it equals
  // the old one.
  for (std::size_t i = 0; i < callbacks_.size(); ++i) callbacks_[i](*this);
  return value;
}

std::string INT_THRESHOLD::value_text() const { return std::to_string(*this); }

std::string INT_THRESHOLD::default_text() const { return std::to_string(default_); }

bool INT_THRESHOLD::set_value(std::string_view text) {
  const std::optional<int32_t> value = parse_typed_value(type(), text);
  if (value) *this = *value;
  return value.has_value();
}

namespace {

/// The shortest text that reads back as the same number.
template <class Real>
std::string real_text(Real value) {
  char text[64];
  // The shortest form of a double takes at most 24 characters, so the buffer suffices and the
  // error code needs no look.
  return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

}  // namespace

template <class Real>
std::string REAL_THRESHOLD<Real>::value_text() const {
  return real_text<Real>(*this);
}

template <class Real>
std::string REAL_THRESHOLD<Real>::default_text() const {
  return real_text(default_);
}

template <class Real>
bool REAL_THRESHOLD<Real>::set_value(std::string_view text) {
  const std::optional<Real> value = parse_number<Real>(text);
  if (value) *this = *value;
  return value.has_value();
}

template class REAL_THRESHOLD<double>;
template class REAL_THRESHOLD<float>;

ARRAY_THRESHOLD::ARRAY_THRESHOLD(const char* name, const char* text, std::size_t capacity, const char* description)
    : THRESHOLD(name, "", description), capacity_(capacity) {
  *this = text;
  // Taken from `text_`, so that the default is cut to the capacity as well.
  default_ = text_;
}

ARRAY_THRESHOLD& ARRAY_THRESHOLD::operator=(std::string_view text) {
  // With a capacity of 4, "abcdef" is kept as "abcd", and `set_value` still answers true.
  text_ = text.substr(0, capacity_);
  return *this;
}

bool ARRAY_THRESHOLD::set_value(std::string_view text) {
  *this = text;
  return true;
}

}  // namespace tevk
