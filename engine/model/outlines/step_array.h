#pragma once
// The growable array of the recognition's tables: it grows in whole steps and by writing past its end.
#include <cstddef>
#include <new>
#include <type_traits>
#include <vector>

namespace tevk {

/// Grows in steps of 2^(N+1) elements.
template <class T, int N>
class array {
  static_assert(std::is_trivially_copyable_v<T>);

 public:
  std::size_t size() const { return elements_.size(); }
  T* data() { return elements_.data(); }
  const T* data() const { return elements_.data(); }

  /// Appends n zeroed elements and returns the first of them.
  T* grow(std::size_t n) {
    std::size_t old_size = size();
    if (n > elements_.max_size() - old_size) throw std::bad_alloc();
    reserve_steps(old_size + n);
    elements_.resize(old_size + n);
    return data() + old_size;
  }
  /// Makes room for n elements at index i and returns the first of them.
  T* insert(std::size_t i, std::size_t n) {
    reserve_steps(size() + n);
    return &*elements_.insert(elements_.begin() + static_cast<std::ptrdiff_t>(i), n, T{});
  }
  T* resize(std::size_t n) {
    reserve_steps(n);
    elements_.resize(n);
    return data();
  }
  /// Grows the array when i lies past its end.
  T& operator[](std::size_t i) {
    if (i >= size()) grow(i - size() + 1);
    return elements_[i];
  }

 private:
  void reserve_steps(std::size_t n) {
    constexpr std::size_t kStep = std::size_t{2} << N;
    if (n > elements_.capacity()) elements_.reserve((n + kStep - 1) / kStep * kStep);
  }
  std::vector<T> elements_;
};

}  // namespace tevk
