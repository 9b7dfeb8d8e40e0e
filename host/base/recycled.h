#pragma once
#include <cstddef>
#include <new>

namespace tevk {

/// For small records that come and go by the thousands: the memory of those deleted is kept for the next ones of the
/// type, `class X : public Recycled<X>`. Each thread has its own, and gives it back when it ends.
template <class T>
class Recycled {
#ifndef __SANITIZE_ADDRESS__  // else who still uses memory that was given back is to be found out
 public:
  static void* operator new(std::size_t size) {
    FreePlace*& first = free_places().first;
    if (size != sizeof(T) || !first) return ::operator new(size);
    FreePlace* const place = first;
    first = place->next;
    return place;
  }
  static void operator delete(void* memory, std::size_t size) noexcept {
    if (size != sizeof(T) || !memory) return ::operator delete(memory, size);
    FreePlace*& first = free_places().first;
    first = new (memory) FreePlace{first};
  }

 private:
  struct FreePlace {
    FreePlace* next;
  };
  struct FreePlaces {
    FreePlace* first = nullptr;

    ~FreePlaces() {
      while (FreePlace* const place = first) {
        first = place->next;
        ::operator delete(place, sizeof(T));
      }
    }
  };
  static FreePlaces& free_places() {
    static thread_local FreePlaces places;
    return places;
  }
#endif
};

}  // namespace tevk
