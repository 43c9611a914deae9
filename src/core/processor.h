// What the processor offers, and its floating-point settings. The settings belong to the calling thread.
//
//   const MxcsrScope flush(kMxcsrFlushToZero, kMxcsrFlushToZero);  // until the end of the block
#pragma once

#include <immintrin.h>

#include <bit>
#include <cstdint>

namespace ryxcv {

// --- Features: 1 or 0 ---

std::uint32_t CpuidAvailable();
std::uint32_t CpuHasTsc();
std::uint32_t CpuHasMmx();
std::uint32_t CpuHasSse();
std::uint32_t CpuHasSse2();
std::uint32_t CpuHasSse3();
std::uint32_t CpuHasSsse3();
std::uint32_t CpuHasSse41();
std::uint32_t CpuHasSse42();
std::uint32_t CpuHasMovbe();
std::uint32_t CpuHas64BitMode();
std::uint32_t CpuHasMultipleLogical();
std::uint32_t CpuHasDenormalsAreZero();
std::uint32_t CpuAvxUsable();  // the operating system saves the registers, too
std::uint32_t CpuAvx512StateEnabled();

// Whether this is a processor of the vendor that the library was built for (RYXCV_PROCESSOR_VENDOR; empty: any).
std::uint32_t CpuVendorMatches();

std::uint32_t CpuCoresPerPackage();

struct ProcessorInfo {
  std::uint32_t family, stepping, model, type;
  std::uint32_t features;                              // leaf 1, EDX
  std::uint32_t cacheDescriptors1, cacheDescriptors2;  // leaf 2, EAX and EDX
  std::uint32_t mmx;
  std::uint32_t reserved;  // not written
  std::uint32_t sse, sse2, multipleLogical, sse3, mode64Bit, ssse3, coresPerPackage, sse41, sse42;
  std::uint32_t extendedFamily, extendedModel;
  std::uint32_t movbe, avx, osxsave;
};
void ReadProcessorInfo(ProcessorInfo* pInfo);

// --- Cache sizes from the processor's one-byte cache descriptors. The library itself asks the system: see cache.h. ---

inline constexpr std::uint32_t kNoDescriptor = 0xFFFFFFFF;

struct CacheDescriptor {
  std::uint32_t descriptor, value;
};
struct DescriptorRegisters {
  std::uint32_t eax, ebx, ecx, edx;
};

// The value of the first entry that the registers of leaf 2 name. A descriptor of 0 ends the table.
std::uint32_t FindCacheDescriptor(const CacheDescriptor* pTable, DescriptorRegisters leaf2);
std::uint32_t CacheDescriptorLookup(const CacheDescriptor* pTable);

// Sizes in bytes, from the largest cache to the smallest.
extern const CacheDescriptor CacheDescriptorTable[44];

// The size of the largest cache, or -1 where the descriptors don't tell.
std::int32_t CacheSizeFromDescriptors();

// --- The time-stamp counter ---

std::uint64_t ReadTsc();
std::uint64_t SerializeReadTsc();  // after all instructions before it
std::uint64_t ReadTscSerialize();  // before all instructions after it
std::uint64_t SerializeReadTscp();
std::uint64_t ReadTscpSerialize();

// --- MXCSR, the control and status register of SSE ---

inline constexpr std::uint32_t kMxcsrDenormalSeen = 0x2, kMxcsrDenormalsAreZero = 0x40, kMxcsrDenormalMask = 0x100,
                               kMxcsrRounding = 0x6000, kMxcsrFlushToZero = 0x8000;
inline constexpr std::uint32_t kMxcsrReset = 0x1F80;  // all exceptions masked, to nearest, no flags

inline std::uint32_t GetMxcsr() { return _mm_getcsr(); }
inline void LoadMxcsr(std::uint32_t value) { _mm_setcsr(value); }

// These return the register as it was.
std::uint32_t ResetMxcsr();
std::uint32_t SetMxcsrMasked(std::uint32_t bits, std::uint32_t mask);
std::uint32_t SetMxcsrRounding(std::uint32_t bits);  // takes a whole saved register, too

// Masks the exceptions of invalid and denormal operands, clears the flag of the first, and takes denormals as they are.
// Returns the register as it was, but without denormals-are-zero. If that alone would change, the register stays.
std::uint32_t MaskMxcsrInvalidDenormal();

// Changes the bits of `mask` for the length of a scope. Then the register is as it was, its flags included.
class MxcsrScope {
 public:
  MxcsrScope(std::uint32_t bits, std::uint32_t mask) : saved_(SetMxcsrMasked(bits, mask)) {}
  ~MxcsrScope() { LoadMxcsr(saved_); }
  MxcsrScope(const MxcsrScope&) = delete;
  MxcsrScope& operator=(const MxcsrScope&) = delete;

 private:
  std::uint32_t saved_;
};

// --- The x87 unit ---

std::uint32_t GetX87ControlWord();
void LoadX87ControlWord(std::uint32_t controlWord);
std::uint32_t SetX87ControlWordMasked(std::uint32_t bits, std::uint32_t mask);  // returns the word as it was
std::uint32_t SetX87ControlBits(std::uint32_t bits, std::uint32_t mask);        // loads only what differs
std::uint32_t GetX87StatusWord();
std::uint32_t GetAndClearX87StatusWord();

// All settings as they are at the start of a program, for the length of a scope. Then the unit is as it was, its flags
// included.
class X87Scope {
 public:
  X87Scope() { __asm__ volatile("fnstenv %0\n\tfninit" : "=m"(saved_)); }
  ~X87Scope() { __asm__ volatile("fldenv %0" : : "m"(saved_)); }
  X87Scope(const X87Scope&) = delete;
  X87Scope& operator=(const X87Scope&) = delete;

 private:
  std::uint32_t saved_[7];
};

// The same with flags in the portable order: inexact 1, underflow 2, overflow 4, division by zero 8, invalid 0x10,
// denormal 0x80000; rounding in 0x300; precision in 0x30000; affine infinity 0x40000.
std::uint32_t ControlX87Portable(std::uint32_t bits, std::uint32_t mask);  // returns the new word
std::uint32_t StatusX87Portable();
std::uint32_t ClearStatusX87Portable();

// --- Doubles ---

constexpr std::uint32_t IsNaN64f(double x) { return std::bit_cast<std::uint64_t>(x) << 1 > 0x7FFull << 53; }
constexpr std::uint32_t IsFinite64f(double x) { return std::bit_cast<std::uint64_t>(x) << 1 < 0x7FFull << 53; }

}  // namespace ryxcv
