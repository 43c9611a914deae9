/*
 * Checks the separable filters against a slow scalar model that reproduces the rounding of their
 * float sums. FilterPlainly runs the row pass into a table of floats and then the column pass over
 * that table, while RowSum and ColumnSum choose the order of addition by type, kernel length and
 * position. Compare feeds random kernels, images and borders to both a filter and the model and
 * expects equal results. A Prepared must be built for the same kernels, size and channels before a
 * filter is called, as it owns the specification and the work buffer. The remaining tests pin
 * single results, sizes and the order in which arguments are refused.
 */
#include "ryxcv/filter_separable.h"

#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <cstring>
#include <random>
#include <vector>

#include "border/border_index.h"
#include "filter/separable/spec.h"
#include "support/image.h"

using namespace ryxcv;

namespace {

using Floats = std::vector<float>;

// Sums of float products, spelled out. `p` holds the products in the order of the taps.

float Up(float sum, const Floats& p, int from) {
  for (int i = from; i < int(p.size()); ++i) sum += p[i];
  return sum;
}
float Down(float sum, const Floats& p, int from) {
  for (int i = int(p.size()) - 1; i >= from; --i) sum += p[i];
  return sum;
}
// Rounds once, at the end. It is called for three or five products of a byte and a 16-bit tap,
// which float holds exactly and double adds exactly.
float Exact(const Floats& p) {
  double sum = 0;
  for (float product : p) sum += product;
  return float(sum);
}
// The number of lanes must be a power of two, because the sums are folded by halves. Ten products
// in 8 lanes put p[0] to p[7] in lanes of their own, fold 8 to 4 to 2 to 1, and then add p[8] and
// p[9].
float InLanes(const Floats& p, int lanes) {
  Floats sum(lanes);
  const int whole = int(p.size()) / lanes * lanes;
  for (int i = 0; i < whole; ++i) sum[i % lanes] += p[i];
  for (int half = lanes / 2; half > 0; half /= 2)
    for (int i = 0; i < half; ++i) sum[i] += sum[i + half];
  return Up(sum[0], p, whole);
}
// For the third channel a group of four is summed by itself before it joins s; otherwise p[i]
// joins s first. The rest is added from the back: seven products make one group, then p[6], p[5],
// p[4].
float InGroups(const Floats& p, bool thirdChannel) {
  float s = 0;
  int i = 0;
  for (; i + 4 <= int(p.size()); i += 4)
    s = thirdChannel ? s + ((p[i] + p[i + 2]) + (p[i + 1] + p[i + 3]))
                     : ((s + p[i]) + (p[i + 1] + p[i + 2])) + p[i + 3];
  return Down(s, p, i);
}

// The row sum of pixel x, channel c of a row of w pixels, by source type and number of channels.
float RowSum(std::uint8_t, int channels, const Floats& p, int, int, int) {
  const int taps = int(p.size());
  if (taps == 3 || taps == 5) return Exact(p);
  // Fewer than eight products would fill no block of lanes, so they are added in the order of the
  // taps.
  if (channels == 1) return taps < 8 ? Up(0, p, 0) : InLanes(p, 8);
  return channels == 3 ? InGroups(p, false) : Up(0, p, 0);
}
// The unnamed first parameter serves only to select the overload by source type.
float RowSum(std::int16_t, int channels, const Floats& p, int w, int x, int c) {
  const int taps = int(p.size()), anchor = (taps - 1) / 2;
  if (channels == 4) return Up(0, p, 0);
  if (taps == 3) return channels == 3 && x == 0 && c == 2 ? (p[0] + p[2]) + p[1] : (p[0] + p[1]) + p[2];
  if (taps == 5) {
    const float paired = ((p[0] + p[1]) + (p[2] + p[3])) + p[4], crossed = ((p[0] + p[2]) + (p[1] + p[3])) + p[4];
    // In a row of 10 pixels the last two are crossed. The maximum keeps the first two paired in
    // short rows, so that with w = 3 only pixel 2 is crossed.
    if (channels == 1) return x < std::max(2, w - 2) ? paired : crossed;
    // From here on positions count elements, not pixels. The body is the 3 * (w - 4) elements
    // without the two pixels at either end.
    const int e = 3 * x + c, body = std::max(0, 3 * w - 12);
    if (w == 1) return crossed;
    if (e <= 3) return ((p[1] + p[2]) + p[0]) + (p[3] + p[4]);
    if (e <= 5) return crossed;
    if (e >= std::max(6, 3 * w - 6)) return paired;
    // With w = 10 the body has 18 elements: elements 6 to 21 fill two blocks of eight and are
    // paired, 22 and 23 are crossed, and the last six were handled above.
    return e - 6 < body / 8 * 8 ? paired : crossed;
  }
  if (channels == 1) return taps < 8 ? Up(0, p, 0) : InLanes(p, 8);
  // The windows of the first `left` pixels begin before the row. `body` counts the windows that
  // lie wholly inside, and is zero or negative when the row is shorter than the kernel.
  const int left = std::min(anchor, w), body = w - taps + 1;
  // Both stretches are cut into blocks of eight pixels on their own. With 21 taps and w = 40, left
  // is 10 and body 20, so pixels 0 to 7 and 10 to 25 are in blocks, while 8, 9 and everything from
  // 26 on are not.
  const bool inBlock = x < left ? x < left / 8 * 8 : body > 0 && x - anchor < body / 8 * 8;
  return !inBlock ? InGroups(p, false) : taps < 16 ? Up(0, p, 0) : InLanes(p, 16);
}
float RowSum(std::uint16_t, int channels, const Floats& p, int w, int x, int c) {
  const int taps = int(p.size());
  if (channels == 4) return Up(0, p, 0);
  if (taps == 3) return (p[0] + p[1]) + p[2];
  if (taps == 5) {
    // The pixels between the two at either end, cut to a multiple of four: for w = 10 this is 4,
    // so pixels 2 to 5 are paired and 6 to 9 crossed.
    const int n = w >= 5 ? (w - 4) / 4 * 4 : 0;
    if (channels == 1 && w >= 2 && x < 2) return (p[0] + (p[1] + p[2])) + (p[3] + p[4]);
    if (channels == 3 || (x >= 2 && x < n + 2)) return ((p[0] + p[1]) + (p[2] + p[3])) + p[4];
    return ((p[0] + p[2]) + (p[1] + p[3])) + p[4];
  }
  return channels == 1 ? InLanes(p, 8) : InGroups(p, c == 2);
}
float RowSum(float, int channels, const Floats& p, int w, int x, int c) {
  const int taps = int(p.size());
  if (channels == 4) return Up(0, p, 0);
  if (taps == 3) return (p[0] + p[1]) + p[2];
  if (taps == 5) {
    const float rotated = ((p[1] + p[3]) + (p[2] + p[4])) + p[0];
    if (channels == 3) return ((p[0] + p[1]) + (p[2] + p[3])) + p[4];
    // Must come before the test for x < 2, which would also catch the single pixel of such a row.
    if (w == 1) return rotated;
    if (x < 2) return (p[0] + (p[1] + p[2])) + (p[3] + p[4]);
    if (x >= w - 2) return ((p[0] + p[2]) + (p[1] + p[3])) + p[4];
    // With w = 11, seven pixels lie between the ends: 2 to 5 are paired, 6 to 8 rotated.
    return x - 2 < (w - 4) / 4 * 4 ? ((p[0] + p[1]) + (p[2] + p[3])) + p[4] : rotated;
  }
  return channels == 1 ? InLanes(p, 4) : InGroups(p, c == 2);
}

// The column sum of element e of a row of `length`, when the topmost of the rows in the window stands in ring row f.
template <class Dst>
float ColumnSum(Dst, const Floats& p, int f, int length, int e) {
  // The split falls where the ring wraps round. With five rows and f = 2, p[0] to p[2] come from
  // ring rows 2 to 4, and p[3] and p[4] from ring rows 0 and 1.
  const int rows = int(p.size());
  const auto parts = [&](auto add) {  // the window in the order of the ring: its upper part stands last
    return add(add(0.0f, Floats(p.begin(), p.end() - f)), Floats(p.end() - f, p.end()));
  };
  // Each part is added from its back, the upper part first: with five rows and f = 2 the order is
  // p[2], p[1], p[0], p[4], p[3].
  const auto down = [&] { return Down(Down(0, Floats(p.begin(), p.end() - f), 0), Floats(p.end() - f, p.end()), 0); };
  const auto blocked = [&] {
    return parts([](float sum, const Floats& q) {
      int i = 0;
      // Blocks of eight start afresh in each part, so f changes the grouping. Nine rows with f = 1
      // make a block and a single product, but with f = 4 parts of five and four, which have no
      // block.
      for (; i + 8 <= int(q.size()); i += 8)
        sum += ((q[i] + q[i + 4]) + (q[i + 2] + q[i + 6])) + ((q[i + 1] + q[i + 5]) + (q[i + 3] + q[i + 7]));
      return Down(sum, q, i);
    });
  };
  const bool fixed = rows == 3 || rows == 5;
  if constexpr (std::is_same_v<Dst, float>) {
    // From here on there are three or five rows, and f alone selects the order.
    if (!fixed) return blocked();
    if (f == 0) return down();
    return rows == 5 && f == 1 ? ((p[0] + p[2]) + (p[1] + p[3])) + p[4] : Up(0, p, 0);
  } else if constexpr (std::is_same_v<Dst, std::uint16_t>) {
    if (rows == 5 && f == 1) return ((p[0] + p[1]) + (p[2] + p[3])) + p[4];
    // In a row of 20 elements the first 16 are added in the order of the taps, wherever the ring
    // wraps. The last four follow that order only for three or five rows with f > 0.
    if (e < length / 8 * 8 || (fixed && f > 0)) return Up(0, p, 0);
    return fixed ? down() : blocked();
  } else {
    return fixed ? down() : blocked();
  }
}

template <class Dst>
Dst Convert(float value) {
  if constexpr (std::is_same_v<Dst, float>) return value;
  // The negated comparison also sends NaN to the minimum, which keeps it away from the cast below.
  // Values in range are truncated toward zero, so -3.7 becomes -3.
  if (!(value > std::numeric_limits<Dst>::min())) return std::numeric_limits<Dst>::min();
  return value > std::numeric_limits<Dst>::max() ? std::numeric_limits<Dst>::max() : Dst(value);
}

template <class Tap>
struct Kernels {
  // The divisor is applied in both passes, so a result is divided by its square.
  std::vector<Tap> row, column;
  int divisor = 1;
  ImageSize size() const { return {int(row.size()), int(column.size())}; }
};

template <class Src, class Dst, class Tap>
void FilterPlainly(const Src* source, int step, Image<Dst>& result, const Kernels<Tap>& kernels, Border border,
                   const Src* borderPixel) {
  const int w = result.width(), h = result.height(), channels = result.channels();
  const auto [kW, kH] = kernels.size();
  // An even kernel reaches one pixel further to the right and down: four taps have their anchor at
  // index 1, with one pixel before it and two after.
  const int aX = (kW - 1) / 2, aY = (kH - 1) / 2;
  const float reciprocal = 1.0f / float(kernels.divisor);

  std::vector<Floats> rows;  // from row -aY on
  // Covers the h + kH - 1 rows that the column windows touch. As the table starts at row -aY, the
  // window of output row y begins at rows[y].
  for (int y = -aY; y < h + kH - 1 - aY; ++y) {
    Floats& filtered = rows.emplace_back(w * channels);
    // Rows outside the image are read from memory where the border flags say that they exist.
    // Otherwise BorderIndex names the row that stands in for them.
    const bool inMemory = y < 0 ? border.above : y >= h && border.below;
    const int from = inMemory ? y : int(BorderIndex(y, h, border.kind, false, false));
    for (int e = 0; e < w * channels; ++e) {
      const int x = e / channels, c = e % channels;
      // A row made of the border value alone has no products to order: the taps are summed first
      // and multiplied once. One channel then divides, while several multiply by the reciprocal,
      // which may round differently.
      if (from == kBorderConstant) {
        const float sum = Up(0, Floats(kernels.row.begin(), kernels.row.end()), 0) * float(borderPixel[c]);
        filtered[e] = channels == 1 ? sum / float(kernels.divisor) : sum * reciprocal;
        continue;
      }
      // The step is in bytes, hence the cast to char. `from` is negative for rows that lie in
      // memory above the image.
      const auto* const row = reinterpret_cast<const Src*>(reinterpret_cast<const char*>(source) + from * step);
      Floats products;
      for (int i = 0; i < kW; ++i) {
        // With pixels in memory at the left or right, the index may point outside 0 to w - 1, into
        // the margin of the source.
        const int column = int(BorderIndex(x - aX + i, w, border.kind, border.left, border.right));
        products.push_back(float(kernels.row[i]) *
                           float(column == kBorderConstant ? borderPixel[c] : row[column * channels + c]));
      }
      filtered[e] = RowSum(Src(), channels, products, w, x, c) * reciprocal;
    }
  }
  Fill(result, [&](int x, int y, int c) {
    // Ring row y % kH holds the top of the window for output row y, since the window moves down
    // one row at a time and overwrites the oldest. With three rows, output row 4 has its top in
    // ring row 1.
    const int e = x * channels + c;
    Floats products;
    for (int i = 0; i < kH; ++i) products.push_back(float(kernels.column[i]) * rows[y + i][e]);
    return Convert<Dst>(ColumnSum(Dst(), products, y % kH, w * channels, e) * reciprocal);
  });
}

// A specification and a work buffer of the sizes that the queries answer.
template <class Tap>
struct Prepared {
  static constexpr bool kIsFloat = std::is_same_v<Tap, float>;
  // The query names one channel whatever the caller uses, so the tests rely on a size that does
  // not depend on the number of channels.
  static int SpecSize(ImageSize kernelSize) {
    int size = 0;
    EXPECT_EQ(ryxiFilterSeparableGetSpecSize(kernelSize, kIsFloat ? DataType32f : DataType16s, 1, &size), StatusOk);
    return size;
  }
  // Asks for byte sources even when the filter reads 16-bit integers or floats, so the same size
  // has to serve them too.
  static int BufferSize(ImageSize roiSize, ImageSize kernelSize, int channels) {
    int size = 0;
    EXPECT_EQ(ryxiFilterSeparableGetBufferSize(roiSize, kernelSize, DataType8u, kIsFloat ? DataType32f : DataType16s,
                                               channels, &size),
              StatusOk);
    return size;
  }

  // The record has to exist before Init fills it, which the member initialisers ensure. Float
  // kernels pass no divisor, so theirs must stay 1 for the model to agree.
  Prepared(const Kernels<Tap>& kernels, ImageSize roiSize, int channels)
      : record(SpecSize(kernels.size())), work(BufferSize(roiSize, kernels.size(), channels)) {
    if constexpr (kIsFloat) {
      EXPECT_EQ(ryxiFilterSeparableInit_32f(kernels.row.data(), kernels.column.data(), kernels.size(), DataType32f,
                                            channels, spec()),
                StatusOk);
    } else {
      EXPECT_EQ(ryxiFilterSeparableInit_16s(kernels.row.data(), kernels.column.data(), kernels.size(), kernels.divisor,
                                            0, DataType8u, channels, spec()),
                StatusOk);
    }
  }
  // Points into the record, so it is valid only as long as this object lives.
  FilterSeparableSpec* spec() const { return reinterpret_cast<FilterSeparableSpec*>(record.data()); }

  WorkBuffer record, work;
};

// Large taps that cancel out, so that each order of addition rounds to a sum of its own.
template <class Tap>
std::vector<Tap> Cancelling(int count, std::mt19937& random) {
  // An odd count leaves one tap at 1, so the taps sum to 1, or to 0 for an even count. On a
  // constant image the large products thus cancel and a small result remains.
  std::vector<Tap> taps(count, Tap(1));
  for (int i = 0; i + 1 < count; i += 2) {
    // The range is -32767 to 32767, so that the negated partner also fits in 16 bits. Dividing
    // floats by 7 gives products that mostly need rounding.
    taps[i] = Tap(int(random() % 65535) - 32767) / Tap(std::is_same_v<Tap, float> ? 7 : 1);
    taps[i + 1] = -taps[i];
  }
  std::shuffle(taps.begin(), taps.end(), random);
  return taps;
}
template <class Tap>
std::vector<Tap> Small(int count, std::mt19937& random) {
  // Taps run from -15 to 25, so their sum tends to be positive and fewer results end at the lower
  // limit of unsigned types.
  std::vector<Tap> taps(count);
  for (Tap& tap : taps) tap = Tap(int(random() % 41) - 15) / Tap(std::is_same_v<Tap, float> ? 11 : 1);
  return taps;
}
template <class Tap>
std::vector<Tap> CopyOnly(int count) {
  std::vector<Tap> taps(count);
  // The single 1 stands at the index that FilterPlainly takes as the anchor. The pass only scales
  // its input by the divisor, which leaves the other pass to be tested on its own.
  taps[(count - 1) / 2] = 1;
  return taps;
}

// Compares a filter with the formula on random sizes, kernels, borders and alignments.
template <class Src, class Dst, class Tap, class Filter>
void Compare(int channels, Filter filter) {
  // Lengths 3 and 5 are repeated to be drawn more often, as they have orders of addition of their
  // own.
  static constexpr int kLengths[] = {1, 2, 3, 3, 3, 4, 5, 5, 5, 5, 6, 7, 8, 9, 12, 17, 21, 35};
  static constexpr int kBorders[] = {0x01, 0x03, 0x06, 0xF0, 0x43, 0x83, 0x13, 0x26, 0x56, 0xA1, 0xF3};
  static constexpr int kDivisors[] = {1, 1, 2, -4, 16, 7, 61};
  // A fixed seed makes the rounds repeat from run to run.
  std::mt19937 random(channels);
  const auto pick = [&](const auto& values) { return values[random() % std::size(values)]; };
  // HasFailure covers the whole current test, so a mismatch for one channel also skips the rounds
  // for three and four.
  for (int round = 0; round < 600 && !testing::Test::HasFailure(); ++round) {
    Kernels<Tap> kernels;
    const int kW = pick(kLengths), kH = pick(kLengths);
    switch (round % 4) {
      case 0:
        kernels = {Small<Tap>(kW, random), Small<Tap>(kH, random)};
        break;
      case 1:
        kernels = {Cancelling<Tap>(kW, random), CopyOnly<Tap>(kH)};
        break;
      case 2:
        kernels = {CopyOnly<Tap>(kW), Cancelling<Tap>(kH, random)};
        break;
      case 3:
        kernels = {Cancelling<Tap>(kW, random), Small<Tap>(kH, random)};
        break;
    }
    // Init for float kernels takes no divisor.
    if (!std::is_same_v<Tap, float>) kernels.divisor = pick(kDivisors);
    // Every third round has a width of 1 to 4, which makes rows narrower than most kernels. The
    // others go up to 40, enough for whole blocks even behind wide borders.
    const ImageSize size = {int(random() % (round % 3 == 0 ? 4 : 40)) + 1, int(random() % 12) + 1};
    const Border border(pick(kBorders));
    // The source gets margins on the sides whose pixels are to be read from memory. Four taps need
    // one pixel at the left and two at the right, and kW / 2 = 2 covers both.
    const int left = border.left ? kW / 2 : 0, right = border.right ? kW / 2 : 0;
    const int above = border.above ? (kH - 1) / 2 : 0, below = border.below ? kH / 2 : 0;

    // Nearly constant images keep the cancelling sums within the range of integer results.
    Image<Src> source(left + size.width + right, above + size.height + below, channels,
                      {.slack = int(random() % 3 * sizeof(Src))});
    // Integer images range over the two highest values, except in every fourth round, whose small
    // taps allow the full range of the type.
    const Src high = std::is_integral_v<Src> ? std::numeric_limits<Src>::max() : Src(round % 16 != 0);
    const Src low = std::is_integral_v<Src> && round % 4 != 0 ? high - 1 : std::numeric_limits<Src>::min();
    FillRandom(source, low, high, round);
    // The model needs this separate copy, because the one given to the filter lies in the result
    // and is overwritten.
    const Src borderPixel[4] = {source(0, 0), Src(high / 2), 3, high};

    Image<Dst> result(size.width, size.height, channels, {.slack = int(random() % 3 * sizeof(Dst))});
    Image<Dst> expected(size.width, size.height, channels);
    const Prepared<Tap> prepared(kernels, size, channels);
    // Puts the border back into one number: the kind, plus 16, 32, 64 and 128 for the sides in
    // memory. Kind 0 with all four sides gives 240, or 0xF0.
    const BorderType word = (border.kind == BorderKind(0) ? 0 : int(border.kind)) + 16 * border.above +
                            32 * border.below + 64 * border.left + 128 * border.right;
    SCOPED_TRACE(testing::Message() << channels << " channels, " << size.width << "x" << size.height << ", kernels "
                                    << kW << "x" << kH << ", divisor " << kernels.divisor << ", border " << std::hex
                                    << word << ", round " << std::dec << round);
    // The first pixel of the region itself. Margins lie at smaller addresses, so the source must
    // stay alive and whole while both filters run.
    const Src* const pixels = &source(left, above);
    std::memcpy(result.data(), borderPixel, channels * sizeof(Src));  // it may lie where it is overwritten
    ASSERT_EQ(filter(pixels, source.step(), result.data(), result.step(), size, word,
                     reinterpret_cast<const Src*>(result.data()), prepared.spec(), prepared.work.data()),
              StatusOk);
    FilterPlainly(pixels, source.step(), expected, kernels, border, borderPixel);
    ExpectSame(result, expected);
  }
}

// Turns a filter for one channel, which takes the border value itself, into one that takes a pointer.
#define BY_POINTER(filter)                                                                   \
  [](auto... a) {                                                                            \
    auto [src, srcStep, dst, dstStep, size, border, value, spec, buffer] = std::tuple(a...); \
    return filter(src, srcStep, dst, dstStep, size, border, *value, spec, buffer);           \
  }
#define SAME(filter) [](auto... a) { return filter(a...); }

using std::int16_t, std::uint16_t, std::uint8_t;

TEST(FilterSeparable, FollowsTheFormula8u) {
  Compare<uint8_t, uint8_t, int16_t>(1, BY_POINTER(ryxiFilterSeparable_8u_C1R));
  Compare<uint8_t, uint8_t, int16_t>(3, SAME(ryxiFilterSeparable_8u_C3R));
  Compare<uint8_t, uint8_t, int16_t>(4, SAME(ryxiFilterSeparable_8u_C4R));
}
// The model differs from the 8u test in its last step alone: row and column sums take the same
// paths, but Convert clamps to -32768 and 32767.
TEST(FilterSeparable, FollowsTheFormula8u16s) {
  Compare<uint8_t, int16_t, int16_t>(1, BY_POINTER(ryxiFilterSeparable_8u16s_C1R));
  Compare<uint8_t, int16_t, int16_t>(3, SAME(ryxiFilterSeparable_8u16s_C3R));
  Compare<uint8_t, int16_t, int16_t>(4, SAME(ryxiFilterSeparable_8u16s_C4R));
}
TEST(FilterSeparable, FollowsTheFormula16s) {
  Compare<int16_t, int16_t, int16_t>(1, BY_POINTER(ryxiFilterSeparable_16s_C1R));
  Compare<int16_t, int16_t, int16_t>(3, SAME(ryxiFilterSeparable_16s_C3R));
  Compare<int16_t, int16_t, int16_t>(4, SAME(ryxiFilterSeparable_16s_C4R));
}
// Here 16-bit pixels meet float taps, so the divisor stays 1, and ColumnSum takes its branch that
// depends on the element's place in the row.
TEST(FilterSeparable, FollowsTheFormula16u) {
  Compare<uint16_t, uint16_t, float>(1, BY_POINTER(ryxiFilterSeparable_16u_C1R));
  Compare<uint16_t, uint16_t, float>(3, SAME(ryxiFilterSeparable_16u_C3R));
  Compare<uint16_t, uint16_t, float>(4, SAME(ryxiFilterSeparable_16u_C4R));
}
TEST(FilterSeparable, FollowsTheFormula32f) {
  Compare<float, float, float>(1, BY_POINTER(ryxiFilterSeparable_32f_C1R));
  Compare<float, float, float>(3, SAME(ryxiFilterSeparable_32f_C3R));
  Compare<float, float, float>(4, SAME(ryxiFilterSeparable_32f_C4R));
}

// Filters one column of pixels.
template <class Dst, class Src, class Tap, class Filter>
std::vector<Dst> FilterColumn(Filter filter, const Kernels<Tap>& kernels, const std::vector<Src>& source) {
  // The image is one pixel wide and its step is one element, so the vector's elements are its
  // rows. With the border replicated, a longer row kernel multiplies a pixel by the sum of its
  // taps.
  const ImageSize size = {1, int(source.size())};
  const Prepared<Tap> prepared(kernels, size, 1);
  std::vector<Dst> result(source.size());
  EXPECT_EQ(filter(source.data(), sizeof(Src), result.data(), sizeof(Dst), size, BorderReplicate, Src(0),
                   prepared.spec(), prepared.work.data()),
            StatusOk);
  return result;
}

TEST(FilterSeparable, GivesKnownResults) {
  // The ring row that holds the topmost row decides in which order 2^24, 1 and 1 are added.
  const Floats sums = FilterColumn<float>(ryxiFilterSeparable_32f_C1R, Kernels<float>{{1}, {1, 1, 1}},
                                          Floats{16777216, 1, 1, 1, 1, 16777216, 1, 1, 1});
  // Output row 1 has f = 1 and adds from the top: 2^24 + 1 rounds back to 2^24, twice.
  EXPECT_EQ(sums[1], 16777216);
  // Output row 6 has f = 0 and adds from the bottom: 1 + 1 = 2 comes first, and 2^24 + 2 is exact.
  EXPECT_EQ(sums[6], 16777218);
  using Bytes = std::vector<uint8_t>;
  using Kernels = Kernels<int16_t>;
  // Both passes multiply by the rounded 1/61, and the result is truncated.
  EXPECT_EQ(FilterColumn<uint8_t>(ryxiFilterSeparable_8u_C1R, Kernels{{15, 31, 15}, {15, 31, 15}, 61}, Bytes{100, 100}),
            (Bytes{99, 99}));
  // Five taps on bytes: 25067265 is rounded once, to 25067264. Float by float it would become 25067268.
  EXPECT_EQ(FilterColumn<int16_t>(ryxiFilterSeparable_8u16s_C1R, Kernels{{32767, 32767, 32767, 1, 1}, {1, -1}, 2},
                                  Bytes{255, 254})[0],
            (25067264 - 254 * 98303) / 4);
  // Row sums of bytes that need 17 bits.
  EXPECT_EQ(FilterColumn<uint8_t>(ryxiFilterSeparable_8u_C1R, Kernels{{100, 58, 100}, {1}, 16}, Bytes{255}),
            Bytes{255});
  // Sums of up to 2^24 are exact. This one would be 1020, but passes it on its way.
  EXPECT_EQ(FilterColumn<int16_t>(ryxiFilterSeparable_8u16s_C1R,
                                  Kernels{{1}, {-32767, -32767, -257, 261, 32767, 32767}}, Bytes(6, 255))[0],
            1019);
  // Both passes divide by 2^16.
  EXPECT_EQ(FilterColumn<int16_t>(ryxiFilterSeparable_8u16s_C1R, Kernels{{-1}, {1}, 65536}, Bytes{255})[0], 0);
}

TEST(FilterSeparable, MasksTheDenormalException) {
  // The low six bits of the control register are the sticky exception flags, cleared here so that
  // a flag left behind shows up. Bit 0x100 masks the denormal exception; with it cleared, a
  // denormal operand would trap.
  const unsigned control = _mm_getcsr(), masked = control & ~0x3Fu, unmasked = control & ~0x13Fu;
  for (const unsigned before : {masked, unmasked}) {
    _mm_setcsr(before);
    const Floats result = FilterColumn<float>(ryxiFilterSeparable_32f_C1R, Kernels<float>{{1}, {1, 1, 1}},
                                              Floats{1e-44f, 1e-44f, 1e-44f});
    const unsigned afterwards = _mm_getcsr();
    // The test's own setting returns before the checks, which compute with a denormal themselves.
    _mm_setcsr(control);
    EXPECT_EQ(afterwards, before);
    // Denormals must count in full: a filter that flushed them to zero would give 0 here.
    EXPECT_EQ(result[1], 3 * 1e-44f);
  }
}

TEST(FilterSeparable, AnswersSizes) {
  struct {
    ImageSize roi, kernel;
    DataType kernelType;
    int channels, specSize, bufferSize;
  } const cases[] = {{{100, 100}, {3, 3}, DataType16s, 1, 139, 1644},
                     {{100, 1}, {3, 3}, DataType32f, 1, 151, 1668},
                     {{640, 480}, {5, 5}, DataType32f, 3, 167, 39540},
                     {{1, 1}, {1, 1}, DataType16s, 1, 131, 144}};
  // The expected specification sizes are 127 bytes plus the taps: 3 + 3 taps of 2 bytes give 139,
  // and 5 + 5 taps of 4 bytes give 167.
  for (const auto& c : cases) {
    int specSize = 0, bufferSize = 0;
    EXPECT_EQ(ryxiFilterSeparableGetSpecSize(c.kernel, c.kernelType, c.channels, &specSize), StatusOk);
    EXPECT_EQ(ryxiFilterSeparableGetBufferSize(c.roi, c.kernel, DataType8u, c.kernelType, c.channels, &bufferSize),
              StatusOk);
    EXPECT_EQ(specSize, c.specSize);
    EXPECT_EQ(bufferSize, c.bufferSize);
  }

  // The 7 must survive the refused queries below, which shows that they do not write an answer.
  int size = 7;
  const auto specSize = ryxiFilterSeparableGetSpecSize, specSizeL = ryxiFilterSeparableGetSpecSize_L;
  // With a null pointer and a bad size together, the plain query reports the pointer, and the _L
  // query the size.
  EXPECT_EQ(specSize({0, 1}, DataType16s, 1, nullptr), ErrNullPtr);
  EXPECT_EQ(specSizeL({0, 1}, DataType16s, 1, nullptr), ErrSize);
  EXPECT_EQ(specSizeL({1, 1}, DataType8u, 2, nullptr), ErrNullPtr);
  EXPECT_EQ(specSize({1, 1}, DataType8u, 2, &size), ErrDataType);
  EXPECT_EQ(specSize({1, 1}, DataType16s, 2, &size), ErrChannelCount);
  // 2^30 float taps take 2^32 bytes, which wraps to 0 in 32 bits and would leave a small,
  // plausible size.
  EXPECT_EQ(specSize({1 << 30, 1}, DataType32f, 1, &size), ErrSizeTooLarge);  // 131 in 32 bits

  const auto bufferSize = ryxiFilterSeparableGetBufferSize, bufferSizeL = ryxiFilterSeparableGetBufferSize_L;
  EXPECT_EQ(bufferSize({0, 1}, {1, 1}, DataType8u, DataType16s, 1, nullptr), ErrNullPtr);
  EXPECT_EQ(bufferSizeL({0, 1}, {1, 1}, DataType8u, DataType16s, 1, nullptr), ErrSize);
  // The wrong data type and the wrong channel count in these calls show the order of the checks:
  // size, then type, then channels.
  EXPECT_EQ(bufferSize({1, 1}, {1, 0}, DataType1u, DataType16s, 1, &size), ErrSize);
  EXPECT_EQ(bufferSize({1, 1}, {1, 1}, DataType32s, DataType16s, 2, &size), ErrDataType);
  EXPECT_EQ(bufferSize({1, 1}, {1, 1}, DataType8u, DataType8u, 2, &size), ErrDataType);
  EXPECT_EQ(bufferSize({1, 1}, {1, 1}, DataType8u, DataType16s, 2, &size), ErrChannelCount);
  // 65536 floats in each of 16384 rows make 2^32 bytes, which wraps to 0 as well.
  EXPECT_EQ(bufferSize({65536, 1}, {1, 16384}, DataType32f, DataType32f, 1, &size), ErrSizeTooLarge);  // 65680
  EXPECT_EQ(size, 7);
}

TEST(FilterSeparable, RefillsARecordFromItsOwnKernels) {
  // The kernels are temporaries that are gone after this statement, so the call below can take the
  // taps from the record alone.
  const Prepared<int16_t> prepared({{1, 2, 3}, {4, 5}, 6}, {1, 1}, 1);
  const uint8_t* const record = prepared.record.data();
  const std::vector<uint8_t> before(record, record + prepared.record.size());
  // Init reads its taps from the record that it writes. Clearing or moving anything before the
  // taps are read would change the bytes compared below.
  EXPECT_EQ(ryxiFilterSeparableInit_16s(prepared.spec()->RowKernel<int16_t>(), prepared.spec()->ColumnKernel<int16_t>(),
                                        {3, 2}, 6, 0, DataType8u, 1, prepared.spec()),
            StatusOk);
  EXPECT_EQ(std::vector<uint8_t>(record, record + prepared.record.size()), before);
}

TEST(FilterSeparable, RefusesKernels) {
  const int16_t taps[3] = {1, 2, 1};
  const float floatTaps[3] = {1, 2, 1};
  // The size that the query answers for 3 + 3 taps of 16 bits.
  WorkBuffer record(139);
  auto* const spec = reinterpret_cast<FilterSeparableSpec*>(record.data());
  const auto init16s = ryxiFilterSeparableInit_16s;
  const auto init32f = ryxiFilterSeparableInit_32f;
  // Several arguments are wrong at once, and from call to call the one reported before is put
  // right. This fixes the order: pointers, size, data type, channels, divisor.
  EXPECT_EQ(init16s(nullptr, taps, {0, 0}, 0, 0, 0, 2, spec), ErrNullPtr);
  EXPECT_EQ(init16s(taps, nullptr, {0, 0}, 0, 0, 0, 2, spec), ErrNullPtr);
  EXPECT_EQ(init16s(taps, taps, {3, 0}, 0, 0, 0, 2, spec), ErrSize);
  EXPECT_EQ(init16s(taps, taps, {3, 3}, 0, 0, DataType16u, 2, spec), ErrDataType);
  EXPECT_EQ(init16s(taps, taps, {3, 3}, 0, 0, DataType16s, 2, spec), ErrChannelCount);
  EXPECT_EQ(init16s(taps, taps, {3, 3}, 0, 0, DataType16s, 1, spec), ErrDivisor);
  EXPECT_EQ(init32f(floatTaps, floatTaps, {3, 3}, DataType16s, 2, spec), ErrDataType);
  EXPECT_EQ(init32f(floatTaps, floatTaps, {3, 3}, DataType32f, 2, spec), ErrChannelCount);
  // A refused Init must leave the record as WorkBuffer set it up.
  for (std::size_t i = 0; i < record.size(); ++i) ASSERT_EQ(record.data()[i], 0xCD);
}

TEST(FilterSeparable, RefusesArguments) {
  const Prepared<int16_t> prepared({{1, 2, 1}, {1, 2, 1}, 4}, {5, 4}, 3);
  // A specification for float taps, which the filter for 16-bit taps has to recognise and refuse.
  const Prepared<float> floats({{1}, {1}}, {5, 4}, 3);
  Image<uint8_t> source(5, 4, 3);
  Image<int16_t> result(5, 4, 3);
  const uint8_t border[3] = {};
  struct Arguments {
    const uint8_t* src;
    int srcStep;
    int16_t* dst;
    int dstStep;
    ImageSize size;
    BorderType borderType;
    const uint8_t* borderValue;
    const FilterSeparableSpec* spec;
    uint8_t* buffer;
  };
  // Each change adds to those before it, and its failure comes first.
  struct {
    void (*change)(Arguments&);
    Status status;
  } const cases[] = {{[](Arguments&) {}, ErrContextMismatch},
                     {[](Arguments& a) { a.borderType = 0x05; }, ErrBorder},
                     {[](Arguments& a) { a.dstStep = 31; }, ErrStepMultiple},
                     {[](Arguments& a) { a.dstStep = 28; }, ErrStep},
                     {[](Arguments& a) { a.dstStep = 30, a.srcStep = -15; }, ErrStep},
                     {[](Arguments& a) { a.borderValue = nullptr; }, ErrNullPtr},
                     {[](Arguments& a) { a.size.height = 0; }, ErrSize},
                     {[](Arguments& a) { a.spec = nullptr; }, ErrNullPtr}};
  // At the start everything fits except the specification.
  Arguments a = {source.data(),       15, result.data(), 30, {5, 4}, BorderReplicate, border, floats.spec(),
                 prepared.work.data()};
  for (const auto& c : cases) {
    c.change(a);
    EXPECT_EQ(ryxiFilterSeparable_8u16s_C3R(a.src, a.srcStep, a.dst, a.dstStep, a.size, a.borderType, a.borderValue,
                                            a.spec, a.buffer),
              c.status);
  }
  // Rows of 8-bit elements may begin anywhere.
  EXPECT_EQ(ryxiFilterSeparable_8u16s_C3R(source.data(), 15, result.data(), 30, {5, 4}, BorderReplicate, border,
                                          prepared.spec(), prepared.work.data()),
            StatusOk);
}

}  // namespace
