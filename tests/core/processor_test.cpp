/*
 * Checks the processor queries, the search for cache descriptors and the control registers of the
 * SSE and x87 units. Answers that depend on the machine are compared with a second source, while
 * the descriptor search also gets made-up registers. The register tests change the state of the
 * running thread, so they save the old word first and load it again at the end.
 */
#include "core/processor.h"

#include <cpuid.h>
#include <gtest/gtest.h>

#include <limits>

#include "core/cache.h"

using namespace ryxcv;

TEST(Processor, TellsTheFeaturesThatTheBuildNeeds) {
  ProcessorInfo info;
  // ReadProcessorInfo must leave this field alone, so the 77 has to survive.
  info.reserved = 77;
  ReadProcessorInfo(&info);
  EXPECT_TRUE(CpuidAvailable() && CpuHasTsc() && CpuHasMmx() && CpuHasSse() && CpuHasSse2() && CpuHasSse3());
  EXPECT_TRUE(CpuHasSsse3() && CpuHasSse41() && CpuHasSse42() && CpuHasDenormalsAreZero());
  EXPECT_TRUE(info.mmx && info.sse && info.sse2 && info.sse3 && info.ssse3 && info.sse41 && info.sse42);
  EXPECT_EQ(info.reserved, 77u);
  EXPECT_EQ(info.movbe, CpuHasMovbe());
  EXPECT_EQ(info.coresPerPackage, CpuCoresPerPackage());
  EXPECT_EQ(info.multipleLogical, CpuHasMultipleLogical());
  EXPECT_EQ(info.mode64Bit, CpuHas64BitMode());
  EXPECT_EQ(CpuAvxUsable(), __builtin_cpu_supports("avx") ? 1u : 0u);
  EXPECT_TRUE(CpuAvxUsable() || !CpuAvx512StateEnabled());
  const std::uint64_t start = ReadTsc();
  EXPECT_LT(start, SerializeReadTsc());
  EXPECT_LT(start, ReadTscSerialize());
}

TEST(Processor, FindsTheLargestCache) {
  // CPUID leaf 2 packs one-byte descriptors into four registers. The lowest byte of eax is the
  // number of reads instead, hence the 1 there.
  const auto find = [](DescriptorRegisters leaf2) { return FindCacheDescriptor(CacheDescriptorTable, leaf2); };
  // edx holds 0x43 and 0x44. The first alone gives 512 KiB, as the next case shows, so the larger
  // size wins.
  EXPECT_EQ(find({0x00000001, 0, 0, 0x00004443}), 1u << 20);
  EXPECT_EQ(find({0x43000001, 0, 0, 0}), 512u << 10);
  EXPECT_EQ(find({0x00000001, 0x00EC0000, 0x43, 0}), 24u << 20);
  EXPECT_EQ(find({0x00000001, 0x80EC0000, 0x43, 0}), 512u << 10);  // a register without descriptors
  EXPECT_EQ(find({0x00000002, 0, 0, 0x43}), kNoDescriptor);        // more than one read
  EXPECT_EQ(find({0x00000001, 0, 0, 0x01}), kNoDescriptor);
  const CacheDescriptor empty[] = {{0, 0}};
  EXPECT_EQ(CacheDescriptorLookup(empty), kNoDescriptor);
  DescriptorRegisters leaf2;
  __cpuid(2, leaf2.eax, leaf2.ebx, leaf2.ecx, leaf2.edx);
  EXPECT_EQ(CacheSizeFromDescriptors(), static_cast<std::int32_t>(find(leaf2)));

  int bytes = 0;
  EXPECT_EQ(ryxGetMaxCacheSizeB(nullptr), ErrNullPtr);
  if (ryxGetMaxCacheSizeB(&bytes) == StatusOk) {
    EXPECT_GE(bytes, 1 << 14);
  }
}

TEST(Processor, ChangesMxcsr) {
  const std::uint32_t before = ResetMxcsr();
  // The setter returns the old word: first the reset value, then 0x7F80, in which the rounding
  // field 0x6000 is set.
  EXPECT_EQ(SetMxcsrRounding(0x6000), kMxcsrReset);
  EXPECT_EQ(SetMxcsrRounding(0x6000), 0x7F80u);
  LoadMxcsr(0x7F81);
  EXPECT_EQ(SetMxcsrRounding(kMxcsrReset), 0x7F81u);  // puts a saved rounding back and keeps new flags
  EXPECT_EQ(GetMxcsr(), 0x1F81u);
  {
    const MxcsrScope flush(kMxcsrFlushToZero, kMxcsrFlushToZero);
    EXPECT_EQ(GetMxcsr(), 0x9F81u);
    // Flags raised inside the scope are lost: leaving it brings back the earlier word, 0x1F81.
    LoadMxcsr(0x9F8F);
  }
  EXPECT_EQ(GetMxcsr(), 0x1F81u);
  // The result is the old word without bit 6. The new word has the two masks 0x180 set and bits 6
  // and 0 cleared, while bit 1 stays.
  LoadMxcsr(0x1E43);
  EXPECT_EQ(MaskMxcsrInvalidDenormal(), 0x1E03u);
  EXPECT_EQ(GetMxcsr(), 0x1F82u);
  LoadMxcsr(0x1FC0);
  EXPECT_EQ(MaskMxcsrInvalidDenormal(), 0x1F80u);
  EXPECT_EQ(GetMxcsr(), 0x1FC0u);  // nothing else to change
  LoadMxcsr(before);
}

TEST(Processor, ChangesTheX87Unit) {
  const std::uint32_t before = GetX87ControlWord();
  LoadX87ControlWord(0x037F);
  EXPECT_EQ(ControlX87Portable(0, 0), 0x0008001Fu);
  EXPECT_EQ(GetX87ControlWord() & 0xFFBF, 0x033Fu);  // bit 6 is reserved
  EXPECT_EQ(ControlX87Portable(0x00050201, 0x00070301), 0x000D021Fu);
  EXPECT_EQ(GetX87ControlWord() & 0xFFBF, 0x1A3Fu);  // rounds up, to 53 bits
  // Both setters return the word from before their change. This one sets 0x300, giving 0x1B3F; the
  // next clears the rounding field 0xC00, giving 0x133F.
  EXPECT_EQ(SetX87ControlWordMasked(0x300, 0x300) & 0xFFBF, 0x1A3Fu);
  EXPECT_EQ(SetX87ControlBits(0x000, 0xC00) & 0xFFBF, 0x1B3Fu);
  EXPECT_EQ(GetX87ControlWord() & 0xFFBF, 0x133Fu);

  GetAndClearX87StatusWord();
  // volatile keeps the division at run time, and long double brings it to the x87 unit. A third is
  // inexact and raises flag 0x20, which is 1 in the portable form.
  volatile long double one = 1, three = 3;
  one = one / three;
  EXPECT_EQ(StatusX87Portable(), 1u);
  EXPECT_EQ(GetX87StatusWord() & 0x3F, 0x20u);
  EXPECT_EQ(ClearStatusX87Portable(), 1u);
  EXPECT_EQ(StatusX87Portable(), 0u);
  LoadX87ControlWord(before);
}

TEST(Processor, ClassifiesDoubles) {
  using Limits = std::numeric_limits<double>;
  const double signalling = std::bit_cast<double>(0x7FF0000000000001ull);
  for (double x : {0.0, -0.0, Limits::max(), Limits::denorm_min()}) EXPECT_TRUE(IsFinite64f(x) && !IsNaN64f(x));
  for (double x : {Limits::infinity(), -Limits::infinity()}) EXPECT_TRUE(!IsFinite64f(x) && !IsNaN64f(x));
  for (double x : {Limits::quiet_NaN(), -Limits::quiet_NaN()}) EXPECT_TRUE(!IsFinite64f(x) && IsNaN64f(x));
  EXPECT_TRUE(IsNaN64f(signalling));
}
