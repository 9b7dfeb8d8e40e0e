/*
 * Sets up a control block and a mutex that two programs share, each in a memory file of its own.
 * One side creates and initialises both; the other opens them by their file numbers and finds them
 * ready. A file that couldn't be made travels on as -1 and ends in map() as a null pointer.
 */
#include "engine/debug/control_block.h"

#include <pthread.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <new>
#include <utility>

namespace tevk {

struct SharedControl::Lock {
  pthread_mutex_t mutex;
};

namespace {

template <class T>
T* mapped(int file) {
  void* memory = file < 0 ? MAP_FAILED : mmap(nullptr, sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
  return memory == MAP_FAILED ? nullptr : static_cast<T*>(memory);
}

/// Started programs inherit it.
int new_memory(const char* name, std::size_t size) {
  const int file = memfd_create(name, 0);
  // A new memory file is empty, and touching a mapped page beyond its end would kill the process.
  if (file >= 0 && ftruncate(file, static_cast<off_t>(size)) == 0) return file;
  if (file >= 0) close(file);
  return -1;
}

}  // namespace

std::unique_ptr<SharedControl> SharedControl::create() {
  std::unique_ptr<SharedControl> control(
      new SharedControl(new_memory("tevk control", sizeof(CONTROL_BLOCK)), new_memory("tevk lock", sizeof(Lock))));
  if (!control->map()) return nullptr;
  new (control->block_) CONTROL_BLOCK;
  pthread_mutexattr_t kind;
  pthread_mutexattr_init(&kind);
  pthread_mutexattr_setpshared(&kind, PTHREAD_PROCESS_SHARED);
  pthread_mutexattr_setrobust(&kind, PTHREAD_MUTEX_ROBUST);
  const bool made = pthread_mutex_init(&control->lock_->mutex, &kind) == 0;
  pthread_mutexattr_destroy(&kind);
  return made ? std::move(control) : nullptr;
}

// Takes over both files: they are closed with the object, even when mapping fails.
std::unique_ptr<SharedControl> SharedControl::open(int block_file, int lock_file) {
  std::unique_ptr<SharedControl> control(new SharedControl(block_file, lock_file));
  return control->map() ? std::move(control) : nullptr;
}

SharedControl::~SharedControl() {
  if (block_) munmap(block_, sizeof(CONTROL_BLOCK));
  if (lock_) munmap(lock_, sizeof(Lock));
  for (const int file : {block_file_, lock_file_}) {
    if (file >= 0) close(file);
  }
}

bool SharedControl::map() {
  block_ = mapped<CONTROL_BLOCK>(block_file_);
  lock_ = mapped<Lock>(lock_file_);
  return block_ && lock_;
}

void SharedControl::lock() {
  // EOWNERDEAD still grants the lock, but unless the mutex is marked consistent, the next unlock
  // makes it unusable for good.
  if (pthread_mutex_lock(&lock_->mutex) == EOWNERDEAD) pthread_mutex_consistent(&lock_->mutex);
}

void SharedControl::unlock() { pthread_mutex_unlock(&lock_->mutex); }

}  // namespace tevk
