/*
 * Answers questions about the processor and reads or changes the calling thread's floating-point
 * registers. The feature functions load a CPUID leaf into a Cpuid and cut bits out with Bit and
 * Field; nothing is cached, so every call executes the instruction again. The cache size comes
 * from matching the descriptor bytes of leaf 2 against a table sorted by size. The setters read a
 * register, merge the new bits and load it, and several return the old word so that the caller can
 * restore it. The portable x87 functions translate through PortableControl and X87Control.
 */
#include "core/processor.h"

#include <cpuid.h>
#include <x86intrin.h>

#include <cstring>

namespace ryxcv {
namespace {

struct Cpuid {
  std::uint32_t eax = 0, ebx = 0, ecx = 0, edx = 0;
  // All zero for a leaf that the processor doesn't have.
  explicit Cpuid(std::uint32_t leaf) { __get_cpuid_count(leaf, 0, &eax, &ebx, &ecx, &edx); }
};

constexpr std::uint32_t Bit(std::uint32_t word, int position) { return word >> position & 1; }
constexpr std::uint32_t Field(std::uint32_t word, int first, int last) {
  // The mask is built from 2u so that a field of all 32 bits works, too: 2u << 31 wraps to 0, and
  // 0 - 1 is all ones. Field(0x306A9, 4, 7) shifts to 0x306A and masks with 15, which gives 0xA.
  return word >> first & ((2u << (last - first)) - 1);
}

// Bit 28 says whether the count in EBX means anything, so it is tested first.
std::uint32_t MultipleLogical(const Cpuid& leaf1) { return Bit(leaf1.edx, 28) && Field(leaf1.ebx, 16, 23) > 1; }

// Whether the operating system saves all registers of these bits.
std::uint32_t StateEnabled(std::uint32_t bits) {
  // xgetbv is an invalid instruction until the operating system has enabled it, which this bit
  // tells. The test must stay in front.
  if (!Bit(Cpuid(1).ecx, 27)) return 0;
  std::uint32_t low, high;
  __asm__ volatile("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
  // All requested bits must be set: for 0x6, a register with only 0x2 gives 0.
  return (low & bits) == bits;
}

}  // namespace

std::uint32_t CpuidAvailable() { return __get_cpuid_max(0, nullptr) != 0; }
std::uint32_t CpuHasTsc() { return Bit(Cpuid(1).edx, 4); }
std::uint32_t CpuHasMmx() { return Bit(Cpuid(1).edx, 23); }
std::uint32_t CpuHasSse() { return Bit(Cpuid(1).edx, 25); }
std::uint32_t CpuHasSse2() { return Bit(Cpuid(1).edx, 26); }
std::uint32_t CpuHasSse3() { return Bit(Cpuid(1).ecx, 0); }
std::uint32_t CpuHasSsse3() { return Bit(Cpuid(1).ecx, 9); }
std::uint32_t CpuHasSse41() { return Bit(Cpuid(1).ecx, 19); }
std::uint32_t CpuHasSse42() { return Bit(Cpuid(1).ecx, 20); }
std::uint32_t CpuHasMovbe() { return Bit(Cpuid(1).ecx, 22); }
std::uint32_t CpuHas64BitMode() { return Bit(Cpuid(0x80000001).edx, 29); }
std::uint32_t CpuHasMultipleLogical() { return MultipleLogical(Cpuid(1)); }
std::uint32_t CpuAvxUsable() { return Bit(Cpuid(1).ecx, 28) && StateEnabled(0x6); }
std::uint32_t CpuAvx512StateEnabled() { return StateEnabled(0xE0); }
// The field holds the count minus one. Without leaf 4 it is 0, and the answer is 1.
std::uint32_t CpuCoresPerPackage() { return Field(Cpuid(4).eax, 26, 31) + 1; }

std::uint32_t CpuHasDenormalsAreZero() {
  // fxsave writes 512 bytes and faults if the area isn't aligned to 16. A processor that reports
  // no mask leaves 0 at byte 28, which rightly reads as no support.
  alignas(16) std::uint8_t area[512] = {};
  __asm__ volatile("fxsave %0" : "=m"(area));
  std::uint32_t mxcsrMask;
  std::memcpy(&mxcsrMask, area + 28, sizeof(mxcsrMask));
  return (mxcsrMask & kMxcsrDenormalsAreZero) != 0;
}

std::uint32_t CpuVendorMatches() {
  constexpr char kConfigured[] = RYXCV_PROCESSOR_VENDOR;
  static_assert(sizeof(kConfigured) == 1 || sizeof(kConfigured) == 13, "a vendor identification has 12 characters");
  const Cpuid leaf0(0);
  // The identification is spread over EBX, EDX and ECX in this order. The comparison covers its 12
  // bytes and leaves out the terminator.
  const std::uint32_t vendor[] = {leaf0.ebx, leaf0.edx, leaf0.ecx};
  return sizeof(kConfigured) == 1 || std::memcmp(vendor, kConfigured, sizeof(vendor)) == 0;
}

// Family and model are stored raw, and the caller combines them with the extended fields: EAX =
// 0x306A9 gives family 6, model 0xA, stepping 9 and extendedModel 3.
void ReadProcessorInfo(ProcessorInfo* pInfo) {
  const Cpuid leaf1(1), leaf2(2);
  pInfo->family = Field(leaf1.eax, 8, 11);
  pInfo->stepping = Field(leaf1.eax, 0, 3);
  pInfo->model = Field(leaf1.eax, 4, 7);
  pInfo->type = Field(leaf1.eax, 12, 13);
  pInfo->features = leaf1.edx;
  pInfo->cacheDescriptors1 = leaf2.eax;
  pInfo->cacheDescriptors2 = leaf2.edx;
  pInfo->mmx = Bit(leaf1.edx, 23);
  pInfo->sse = Bit(leaf1.edx, 25);
  pInfo->sse2 = Bit(leaf1.edx, 26);
  pInfo->multipleLogical = MultipleLogical(leaf1);
  pInfo->sse3 = Bit(leaf1.ecx, 0);
  pInfo->mode64Bit = CpuHas64BitMode();
  pInfo->ssse3 = Bit(leaf1.ecx, 9);
  pInfo->coresPerPackage = CpuCoresPerPackage();
  pInfo->sse41 = Bit(leaf1.ecx, 19);
  pInfo->sse42 = Bit(leaf1.ecx, 20);
  pInfo->extendedFamily = Field(leaf1.eax, 20, 27);
  pInfo->extendedModel = Field(leaf1.eax, 16, 19);
  pInfo->movbe = Bit(leaf1.ecx, 22);
  // The bare feature bit. Unlike CpuAvxUsable, it doesn't say that the operating system saves the
  // registers.
  pInfo->avx = Bit(leaf1.ecx, 28);
  pInfo->osxsave = Bit(leaf1.ecx, 27);
}

constexpr std::uint32_t kKiB = 1024, kMiB = 1024 * kKiB;
// The search stops at the first match, so the order makes it find the largest cache. A new entry
// belongs at the place of its size, before the closing {0, 0}.
const CacheDescriptor CacheDescriptorTable[] = {
    {0xEC, 24 * kMiB},  {0xEB, 18 * kMiB},  {0x4D, 16 * kMiB},  {0xEA, 12 * kMiB},
    {0x4C, 12 * kMiB},  {0xE4, 8 * kMiB},   {0xDE, 8 * kMiB},   {0x4B, 8 * kMiB},
    {0x47, 8 * kMiB},   {0x4E, 6 * kMiB},   {0x4A, 6 * kMiB},   {0xE3, 4 * kMiB},
    {0xDD, 4 * kMiB},   {0xD8, 4 * kMiB},   {0x49, 4 * kMiB},   {0x29, 4 * kMiB},
    {0x46, 4 * kMiB},   {0x48, 3 * kMiB},   {0xE2, 2 * kMiB},   {0xDC, 2 * kMiB},
    {0xD7, 2 * kMiB},   {0xD2, 2 * kMiB},   {0x25, 2 * kMiB},   {0x7D, 2 * kMiB},
    {0x85, 2 * kMiB},   {0x45, 2 * kMiB},   {0xD6, 1 * kMiB},   {0xD1, 1 * kMiB},
    {0x23, 1 * kMiB},   {0x87, 1 * kMiB},   {0x7C, 1 * kMiB},   {0x78, 1 * kMiB},
    {0x84, 1 * kMiB},   {0x44, 1 * kMiB},   {0xD0, 512 * kKiB}, {0x22, 512 * kKiB},
    {0x7B, 512 * kKiB}, {0x80, 512 * kKiB}, {0x86, 512 * kKiB}, {0x3E, 512 * kKiB},
    {0x7F, 512 * kKiB}, {0x83, 512 * kKiB}, {0x43, 512 * kKiB}, {0, 0}};

std::uint32_t FindCacheDescriptor(const CacheDescriptor* pTable, DescriptorRegisters leaf2) {
  if ((leaf2.eax & 0xFF) != 1) return kNoDescriptor;  // the leaf would have to be read more than once
  // The lowest byte is no descriptor. Neither is anything in a register whose top bit is set.
  std::uint32_t words[] = {leaf2.eax & ~0xFFu, leaf2.ebx, leaf2.ecx, leaf2.edx};
  for (std::uint32_t& word : words)
    if (Bit(word, 31)) word = 0;
  // The table is the outer loop, so its order decides, not that of the registers: EDX = 0x437D
  // names 512 KiB and 2 MiB, and 0x7D wins with 2 MiB. The inner loop shifts a copy, which leaves
  // the words whole for the next entry.
  for (; pTable->descriptor != 0; ++pTable)
    for (std::uint32_t word : words)
      for (; word != 0; word >>= 8)
        if ((word & 0xFF) == (pTable->descriptor & 0xFF)) return pTable->value;
  return kNoDescriptor;
}

std::uint32_t CacheDescriptorLookup(const CacheDescriptor* pTable) {
  const Cpuid leaf2(2);
  return FindCacheDescriptor(pTable, {leaf2.eax, leaf2.ebx, leaf2.ecx, leaf2.edx});
}

std::int32_t CacheSizeFromDescriptors() {
  // kNoDescriptor turns into -1 in the cast, the same answer as for another vendor.
  return CpuVendorMatches() ? static_cast<std::int32_t>(CacheDescriptorLookup(CacheDescriptorTable)) : -1;
}

std::uint64_t ReadTsc() { return __rdtsc(); }
// CPUID serializes. Here it finishes before the counter is read, and in the Serialize-last
// variants it runs after, so its own time stays outside an interval measured from one to the
// other.
std::uint64_t SerializeReadTsc() {
  Cpuid(0);
  return __rdtsc();
}
std::uint64_t ReadTscSerialize() {
  const std::uint64_t time = __rdtsc();
  Cpuid(0);
  return time;
}
std::uint64_t SerializeReadTscp() {
  Cpuid(0);
  unsigned processor;
  return __rdtscp(&processor);
}
std::uint64_t ReadTscpSerialize() {
  unsigned processor;
  const std::uint64_t time = __rdtscp(&processor);
  Cpuid(0);
  return time;
}

std::uint32_t ResetMxcsr() { return SetMxcsrMasked(kMxcsrReset, 0xFFFFFFFF); }
// Bits outside `mask` keep their state: 0x1F80 with bits and mask 0x8000 becomes 0x9F80.
std::uint32_t SetMxcsrMasked(std::uint32_t bits, std::uint32_t mask) {
  const std::uint32_t old = GetMxcsr();
  LoadMxcsr((old & ~mask) | (bits & mask));
  return old;
}
std::uint32_t SetMxcsrRounding(std::uint32_t bits) {
  const std::uint32_t old = GetMxcsr();
  if ((old & kMxcsrRounding) != bits) LoadMxcsr((old & ~kMxcsrRounding) | bits);
  return old;
}

std::uint32_t MaskMxcsrInvalidDenormal() {
  // Bit 0 is the invalid flag, 0x180 the two masks. 0x1FC1 is returned as 0x1F81 and loaded as
  // 0x1F80; 0x1FC0 compares equal and isn't loaded.
  const std::uint32_t saved = GetMxcsr() & ~kMxcsrDenormalsAreZero, masked = (saved & ~1u) | 0x180;
  if (masked != saved) LoadMxcsr(masked);
  return saved;
}

std::uint32_t GetX87ControlWord() {
  std::uint16_t word;
  __asm__ volatile("fnstcw %0" : "=m"(word));
  return word;
}
void LoadX87ControlWord(std::uint32_t controlWord) {
  const std::uint16_t word = static_cast<std::uint16_t>(controlWord);
  __asm__ volatile("fldcw %0" : : "m"(word));
}
std::uint32_t SetX87ControlWordMasked(std::uint32_t bits, std::uint32_t mask) {
  const std::uint32_t old = GetX87ControlWord();
  LoadX87ControlWord((old & ~mask) | (bits & mask));
  return old;
}
// `bits` must lie within `mask`. It isn't masked here, so a stray bit would be set in the
// register.
std::uint32_t SetX87ControlBits(std::uint32_t bits, std::uint32_t mask) {
  __asm__ volatile("fwait");
  const std::uint32_t old = GetX87ControlWord();
  if ((old & mask) != bits) LoadX87ControlWord((old & ~mask) | bits);
  return old;
}
std::uint32_t GetX87StatusWord() {
  std::uint16_t word;
  __asm__ volatile("fnstsw %0" : "=m"(word));
  return word;
}
std::uint32_t GetAndClearX87StatusWord() {
  const std::uint32_t word = GetX87StatusWord();
  // fnclex doesn't wait: a pending unmasked exception is dropped, not raised. The word must be
  // read before it.
  __asm__ volatile("fnclex");
  return word;
}

namespace {

// The exceptions, from bit 0 of an x87 word up, in the portable word.
constexpr std::uint32_t kPortableExceptions[] = {0x10, 0x80000, 0x08, 0x04, 0x02, 0x01};

// Serves status and control words alike, as flags and masks share bits 0 to 5. 0x21 gives 0x10 |
// 0x01 = 0x11.
std::uint32_t PortableStatus(std::uint32_t x87) {
  std::uint32_t portable = 0;
  for (int i = 0; i < 6; ++i)
    if (Bit(x87, i)) portable |= kPortableExceptions[i];
  return portable;
}

std::uint32_t PortableControl(std::uint32_t x87) {
  constexpr std::uint32_t kPrecisions[] = {0x20000, 0, 0x10000, 0};  // of 24, reserved, 53 and 64 bits
  return PortableStatus(x87) | Field(x87, 10, 11) << 8 | kPrecisions[Field(x87, 8, 9)] | Bit(x87, 12) << 18;
}

// The reverse of PortableControl, for the bits that the portable word has: 0x37F becomes 0x8001F
// and returns as 0x33F. The reserved precision comes back as 64 bits.
std::uint32_t X87Control(std::uint32_t portable) {
  constexpr std::uint32_t kPrecisions[] = {0x300, 0x200, 0, 0};
  std::uint32_t x87 = Field(portable, 8, 9) << 10 | kPrecisions[Field(portable, 16, 17)] | Bit(portable, 18) << 12;
  for (int i = 0; i < 6; ++i)
    if (portable & kPortableExceptions[i]) x87 |= 1u << i;
  return x87;
}

}  // namespace

std::uint32_t ControlX87Portable(std::uint32_t bits, std::uint32_t mask) {
  // Lets a pending exception surface under the old settings, before they change.
  __asm__ volatile("fwait");
  const std::uint32_t portable = (bits & mask) | (PortableControl(GetX87ControlWord()) & ~mask);
  LoadX87ControlWord(X87Control(portable));
  return portable;
}
std::uint32_t StatusX87Portable() {
  __asm__ volatile("fwait");
  return PortableStatus(GetX87StatusWord());
}
std::uint32_t ClearStatusX87Portable() { return PortableStatus(GetAndClearX87StatusWord()); }

}  // namespace ryxcv
