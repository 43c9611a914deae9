// Memory that notices when a byte outside it is touched. An unmapped page stands at one end, so that a stray read or
// write there crashes at once; the bytes on both sides hold a pattern that must still be there when it is released.
#pragma once

#include <gtest/gtest.h>
#include <sys/mman.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <cstring>

enum class Guard { After, Before };  // the end at which the unmapped page stands

class GuardedMemory {
 public:
  static constexpr std::uint8_t kPattern = 0xA5;
  static constexpr int kTouching = -1;

  // `size` bytes that start `misalignment` bytes after a multiple of 16, as near to the unmapped page as that allows.
  // With kTouching they touch the page, and their alignment follows from the size.
  explicit GuardedMemory(std::size_t size, int misalignment = kTouching, Guard guard = Guard::After) : size_(size) {
    const std::size_t usable = (size + kPage - 1) / kPage * kPage + kPage;
    mapped_ = usable + kPage;
    void* const map = mmap(nullptr, mapped_, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (map == MAP_FAILED) std::abort();
    map_ = static_cast<std::uint8_t*>(map);

    const bool after = guard == Guard::After;
    std::uint8_t* const first = after ? map_ : map_ + kPage;
    mprotect(after ? map_ + usable : map_, kPage, PROT_NONE);

    data_ = after ? first + usable - size : first;
    if (misalignment != kTouching) {
      const std::size_t excess = (reinterpret_cast<std::uintptr_t>(data_) - misalignment) % 16;
      data_ += after ? -static_cast<std::ptrdiff_t>(excess) : static_cast<std::ptrdiff_t>((16 - excess) % 16);
    }
    watchedBefore_ = std::min<std::size_t>(data_ - first, kPage);
    watchedAfter_ = std::min<std::size_t>(first + usable - (data_ + size), kPage);
    std::memset(data_ - watchedBefore_, kPattern, watchedBefore_);
    std::memset(data_ + size, kPattern, watchedAfter_);
  }
  GuardedMemory(const GuardedMemory&) = delete;
  GuardedMemory& operator=(const GuardedMemory&) = delete;

  ~GuardedMemory() {
    ExpectPattern(data_ - watchedBefore_, watchedBefore_, "before the start");
    ExpectPattern(data_ + size_, watchedAfter_, "after the end");
    munmap(map_, mapped_);
  }

  std::uint8_t* data() const { return data_; }
  std::size_t size() const { return size_; }

 private:
  static constexpr std::size_t kPage = 4096;

  void ExpectPattern(const std::uint8_t* bytes, std::size_t count, const char* where) const {
    const auto* const stray = std::find_if(bytes, bytes + count, [](std::uint8_t byte) { return byte != kPattern; });
    if (stray != bytes + count)
      ADD_FAILURE() << "a byte was written " << where << " of a run of " << size_ << " bytes, at offset "
                    << stray - data_;
  }

  std::size_t size_, mapped_, watchedBefore_, watchedAfter_;
  std::uint8_t *map_, *data_;
};

// A work buffer or record of exactly the size that a query answered, at an odd address.
class WorkBuffer : public GuardedMemory {
 public:
  explicit WorkBuffer(int size) : GuardedMemory(size, 1) { std::memset(data(), 0xCD, size); }
};
