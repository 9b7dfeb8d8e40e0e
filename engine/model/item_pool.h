#pragma once
// Storage in chunks for many small records.
#include <cassert>
#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace tevk {

/// Chunks of raw places for records of one type; places are handed out in order and never move.
template <class T>
class RecordChunks {
 public:
  static constexpr std::size_t kRecordsPerChunk = 256;

  void* next_place() {
    if (used_ == chunks_.size() * kRecordsPerChunk) chunks_.push_back(std::make_unique_for_overwrite<Chunk>());
    return place(used_++);
  }
  std::size_t used() const { return used_; }
  T* record(std::size_t i) { return std::launder(static_cast<T*>(place(i))); }
  void clear() {
    chunks_.clear();
    used_ = 0;
  }

 private:
  struct Chunk {
    alignas(T) std::byte places[kRecordsPerChunk][sizeof(T)];
  };
  void* place(std::size_t i) { return chunks_[i / kRecordsPerChunk]->places[i % kRecordsPerChunk]; }

  std::vector<std::unique_ptr<Chunk>> chunks_;
  std::size_t used_ = 0;
};

/// Short-lived records of one operation: returned ones are handed out again, and all go at once.
template <class T>
class ITEM_POOL {
  static_assert(std::is_trivially_destructible_v<T>, "records are dropped without being destroyed");

 public:
  template <class... Args>
  T* alloc(Args&&... args) {
    void* place;
    if (free_.empty()) {
      place = chunks_.next_place();
    } else {
      place = free_.back();
      free_.pop_back();
    }
    return new (place) T(std::forward<Args>(args)...);
  }
  void release(T* item) { free_.push_back(item); }
  void free_all() {
    free_.clear();
    chunks_.clear();
  }

 private:
  RecordChunks<T> chunks_;
  std::vector<T*> free_;
};

/// Marks a record that was taken out of use. Copying a record doesn't copy the mark.
class RetiredMark {
 public:
  RetiredMark() = default;
  RetiredMark(const RetiredMark&) {}
  RetiredMark& operator=(const RetiredMark&) { return *this; }
  explicit operator bool() const { return set_; }
  void set() { set_ = true; }

 private:
  bool set_ = false;
};

/// Records that point at one another. A retired one is out of use, but whoever still points at it can read it: the
/// storage is given back for all at once. T has a member `RetiredMark retired`.
template <class T>
class RecordPool {
 public:
  RecordPool() = default;
  RecordPool(const RecordPool&) = delete;
  RecordPool& operator=(const RecordPool&) = delete;
  ~RecordPool() { clear(); }

  template <class... Args>
  T* make(Args&&... args) {
    return new (chunks_.next_place()) T(std::forward<Args>(args)...);
  }
  void retire(T* record) {
    assert(!record->retired && "the record was retired before");
    record->retired.set();
    ++retired_;
  }
  std::size_t in_use() const { return chunks_.used() - retired_; }
  void clear() {
    if constexpr (!std::is_trivially_destructible_v<T>) {
      for (std::size_t i = 0; i < chunks_.used(); ++i) chunks_.record(i)->~T();
    }
    chunks_.clear();
    retired_ = 0;
  }

 private:
  RecordChunks<T> chunks_;
  std::size_t retired_ = 0;
};

}  // namespace tevk
