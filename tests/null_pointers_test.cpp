// Calls every exported function once for each of its pointers, with null for that one: it must answer ErrNullPtr. The
// other arguments suit an image of 4x4 pixels in memory of zeros, so that nothing else is refused first:
//
//   ryxiAdd_8u32f_C1IR(nullptr, 64, memory[2], 64, {4, 4})
//   ryxiAdd_8u32f_C1IR(memory[0], 64, nullptr, 64, {4, 4})
//
// CMake lists the functions, and their types tell which arguments are pointers.
#include <fnmatch.h>
#include <gtest/gtest.h>

#include <csetjmp>
#include <csignal>
#include <cstring>
#include <string_view>
#include <type_traits>
#include <utility>

#include "ryxcv.h"

namespace {

// The pointers that may be null here, and what the function answers instead.
struct Exemption {
  const char *functions, *argument;  // may hold wildcards
  Status answer;
  bool applies = false;
} exemptions[] = {
    // Results that a caller may not want.
    {"ryxiMean_StdDev_*", "pMean", StatusOk},
    {"ryxiMean_StdDev_*", "pStdDev", StatusOk},
    {"ryxiMinMaxIndx_*", "p*Val", StatusOk},
    {"ryxiMinMaxIndx_*", "p*Index", StatusOk},
    // What a function can do without.
    {"ryxiUndistortRadial_*", "pBuffer", StatusOk},
    {"ryxiCreateMapCameraUndistort_*", "pBuffer", StatusOk},
    {"ryxiFGMMForeground_*", "pModel", ErrSize},  // the state holds no pixels
    // What the record may ask for. One of zeros is refused first; the tests of these functions have real ones.
    {"ryxiFastN*", "pScore", ErrContextMismatch},
    {"ryxiFilterGaussian*R", "pBorderValue", ErrBadArg},
    {"ryxiInpaint_*", "pBuffer", ErrSize},
};

Status ExpectedAnswer(const char* function, const char* argument) {
  for (Exemption& exemption : exemptions)
    if (fnmatch(exemption.functions, function, 0) == 0 && fnmatch(exemption.argument, argument, 0) == 0) {
      exemption.applies = true;
      return exemption.answer;
    }
  return ErrNullPtr;
}

// The numbers that take a call past its other checks, by the ends of their names. All others are 2.
constexpr std::pair<std::string_view, int> kNumbers[] = {
    {"Step", 64}, {"borderType", BorderConstant}, {"dataType", DataType8u}, {"kernelSize", 3}, {"mask", MaskSize3x3}};

// For each argument, and for those that list rows: 4 of an image, and 2 more under 3 taps.
char memory[16][4096];
void* rows[] = {memory, memory, memory, memory, memory, memory};

template <class T>
T Argument(std::string_view name, std::size_t index) {
  if constexpr (std::is_pointer_v<T>) {
    if (std::is_pointer_v<std::remove_pointer_t<T>>) return reinterpret_cast<T>(rows);
    std::memset(memory[index], 0, sizeof(memory[index]));
    memory[index][0] = name == "pMask";  // marks one pixel
    return reinterpret_cast<T>(memory[index]);
  } else if constexpr (std::is_arithmetic_v<T>) {
    for (const auto& [end, number] : kNumbers)
      if (name.ends_with(end)) return static_cast<T>(number);
    return 2;
  } else if constexpr (std::is_same_v<T, ImageRect>) {
    return {0, 0, 4, 4};
  } else {
    return {4, 4};
  }
}

// The status of a call. Where it uses the null pointer and crashes, the number of the signal.
sigjmp_buf beforeCall;
template <class Call>
int Answer(Call call) {
  if (const int signal = sigsetjmp(beforeCall, 1)) return signal;
  return call();
}

template <class... Arguments>
void PassNulls(const char* name, Status(RYXCV_CALL* function)(Arguments...),
               const char* const (&arguments)[sizeof...(Arguments)]) {
  const auto callWithout = [&]<std::size_t... kIndex>(std::size_t missing, std::index_sequence<kIndex...>) {
    return function((kIndex == missing ? Arguments{} : Argument<Arguments>(arguments[kIndex], kIndex))...);
  };
  constexpr bool kIsPointer[] = {std::is_pointer_v<Arguments>...};
  for (std::size_t i = 0; i < sizeof...(Arguments); ++i)
    if (kIsPointer[i]) {
      const int answer = Answer([&] { return callWithout(i, std::index_sequence_for<Arguments...>()); });
      EXPECT_EQ(answer, ExpectedAnswer(name, arguments[i])) << name << " with null for " << arguments[i];
    }
}

}  // namespace

TEST(NullPointers, AreRefused) {
  const auto previous = std::signal(SIGSEGV, [](int signal) { siglongjmp(beforeCall, signal); });
#define EXPORT(function, ...) PassNulls(#function, function, {__VA_ARGS__});
#include "exports.inc"
  std::signal(SIGSEGV, previous);
  for (const Exemption& exemption : exemptions) EXPECT_TRUE(exemption.applies) << exemption.functions;
}
