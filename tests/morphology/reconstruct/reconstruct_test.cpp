/*
 * Runs morphological reconstruction, which spreads a marker image as far as a mask image allows,
 * and compares it with a slow reference and with results written out by hand. A table entry for a
 * pixel type joins the dilating and the eroding function, so the same templates serve bytes,
 * words, floats and doubles. Apply asks for the buffer size, makes the buffer and lets the
 * function overwrite the marker, which is then compared. The remaining tests look at argument
 * checks, buffer sizes and the row filter that takes extremes under a window.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <vector>

#include "core/extreme.h"
#include "morphology/reconstruct/window_row.h"
#include "ryxcv/morph_reconstruct.h"
#include "support/image.h"

namespace {

template <class T>
using Reconstruct = Status(RYXCV_CALL*)(const T*, int, T*, int, ImageSize, std::uint8_t*, NormCode);

template <class T>
struct Member {
  // Goes to the size query, so it has to match T, or the buffer would be measured for another
  // type.
  DataType dataType;
  Reconstruct<T> dilate, erode;
};
const Member<std::uint8_t> k8u = {DataType8u, ryxiMorphReconstructDilate_8u_C1IR, ryxiMorphReconstructErode_8u_C1IR};
const Member<std::uint16_t> k16u = {DataType16u, ryxiMorphReconstructDilate_16u_C1IR,
                                    ryxiMorphReconstructErode_16u_C1IR};
const Member<float> k32f = {DataType32f, ryxiMorphReconstructDilate_32f_C1IR, ryxiMorphReconstructErode_32f_C1IR};
const Member<double> k64f = {DataType64f, ryxiMorphReconstructDilate_64f_C1IR, ryxiMorphReconstructErode_64f_C1IR};

// Works in place: the marker is both input and result. A failed ASSERT leaves just this function,
// so a caller that loops has to look for failures itself.
template <class T>
void Apply(const Member<T>& member, bool dilate, const Image<T>& mask, Image<T>& marker, NormCode norm) {
  int size = 0;
  ASSERT_EQ(ryxiMorphReconstructGetBufferSize(mask.size(), member.dataType, 1, &size), StatusOk);
  const WorkBuffer buffer(size);
  ASSERT_EQ((dilate ? member.dilate : member.erode)(mask.data(), mask.step(), marker.data(), marker.step(), mask.size(),
                                                    buffer.data(), norm),
            StatusOk);
}

// Takes the largest neighbour, bounded by the mask, until nothing changes. Erosion turns all signs.
template <class T>
void SpreadSlowly(const Image<T>& mask, Image<T>& marker, bool dilate, NormCode norm) {
  // Strict on purpose: an equal value is no change, and without that the loop below would not end.
  const auto above = [dilate](T a, T b) { return dilate ? a > b : a < b; };
  // Cuts a value off at the mask's: the smaller of the two for dilation, the larger for erosion.
  const auto bound = [&](T value, int x, int y) { return above(value, mask(x, y)) ? mask(x, y) : value; };
  // The marker may start beyond the mask, so it is bounded once before anything spreads from it.
  Fill(marker, [&](int x, int y, int) { return bound(marker(x, y), x, y); });
  // A sweep sees the values it has just written, which saves sweeps but does not change where they
  // end. It does end, since a pixel moves in one direction and stops at the mask.
  for (bool changed = true; changed;) {
    changed = false;
    for (int y = 0; y < mask.height(); ++y)
      for (int x = 0; x < mask.width(); ++x)
        for (int i = 0; i < 9; ++i) {
          // Counts through the 3 x 3 neighbourhood: i = 0 is (-1, -1), i = 5 is (+1, 0). At i = 4
          // it is the pixel itself, which is bounded already and changes nothing.
          const int column = x + i % 3 - 1, row = y + i / 3 - 1;
          if (column < 0 || row < 0 || column >= mask.width() || row >= mask.height()) continue;
          // Under the L1 norm diagonal neighbours do not touch, which leaves four.
          if (norm == NormCodeL1 && column != x && row != y) continue;
          const T value = bound(marker(column, row), x, y);
          if (!above(value, marker(x, y))) continue;
          marker(x, y) = value;
          changed = true;
        }
  }
}

template <class T>
void CompareWithSlowSpreading(const Member<T>& member) {
  unsigned seed = 0;
  for (const int width : {1, 2, 3, 4, 15, 16, 17, 37})
    for (const int height : {1, 2, 9, 23})
      for (const bool dilate : {true, false})
        for (const NormCode norm : {NormCodeInf, NormCodeL1}) {
          // The slack runs through 1, 2 and 0 elements as the seed grows, so sizes and modes meet
          // different row starts.
          const int unaligned = ++seed % 3 * static_cast<int>(sizeof(T));
          Image<T> mask(width, height, 1, {.slack = unaligned});
          Image<T> marker(width, height, 1, {.slack = unaligned}), expected(width, height);
          FillRandom(mask, 10, 200, seed);
          // A few seeds, some of them beyond the mask.
          Fill(marker, [&](int x, int y, int) {
            // The background of 0 lies below the mask's least value, 10, and 250 above its
            // greatest, 200, so it gives way to whatever spreads. The seeds run from 60 to 149,
            // inside the mask's range.
            return (x * 7 + y * 5 + seed) % 11 == 0 ? 60 + (x * 31 + y * 17) % 90 : dilate ? 0 : 250;
          });
          // The marker is about to be overwritten, so the reference needs its own copy of the
          // start.
          Fill(expected, [&](int x, int y, int) { return marker(x, y); });
          SpreadSlowly(mask, expected, dilate, norm);
          Apply(member, dilate, mask, marker, norm);
          ExpectSame(marker, expected);
          if (testing::Test::HasFailure()) return;
        }
}

// Takes the pixels row by row and tests dilation. They are copied in one run, which counts on rows
// without gaps between them.
template <class T>
void ExpectResult(const Member<T>& member, ImageSize size, NormCode norm, std::vector<T> mask, std::vector<T> marker,
                  std::vector<T> result) {
  Image<T> maskImage(size.width, size.height), markerImage(size.width, size.height), expected(size.width, size.height);
  std::copy(mask.begin(), mask.end(), maskImage.data());
  std::copy(marker.begin(), marker.end(), markerImage.data());
  std::copy(result.begin(), result.end(), expected.data());
  Apply(member, true, maskImage, markerImage, norm);
  ExpectSame(markerImage, expected);
}

}  // namespace

TEST(MorphReconstruct, SpreadsAsFarAsTheMaskAllows) {
  CompareWithSlowSpreading(k8u);
  CompareWithSlowSpreading(k16u);
  CompareWithSlowSpreading(k32f);
  CompareWithSlowSpreading(k64f);
}

// The order of the passes decides which of two zeros spreads.
TEST(MorphReconstruct, KeepsTheSignOfZeros) {
  // The one seed is the 0 at (0, 1). It ends as -0, the zero that the mask has there, and (2, 1)
  // ends as -0 too, though the mask has 0.
  ExpectResult<float>(k32f, {4, 2}, NormCodeInf, {-0.f, 0.f, -1, -0.f, -0.f, -1, 0.f, -0.f},
                      {-1, -1, -1, -1, 0.f, -1, -1, -1}, {-0.f, 0.f, -1, -0.f, -0.f, -1, -0.f, -0.f});
  ExpectResult<float>(k32f, {3, 2}, NormCodeInf, {-0.f, -1, 0.f, 0.f, 1, -1}, {0.f, -0.f, 0.f, 0.f, -1, 0.f},
                      {-0.f, -1, 0.f, 0.f, 0.f, -1});
  // The same mask and marker as for the floats above. At (1, 1) the mask is 1 and leaves room for
  // either zero: floats end with 0 there, doubles with -0.
  ExpectResult<double>(k64f, {3, 2}, NormCodeInf, {-0., -1, 0., 0., 1, -1}, {0., -0., 0., 0., -1, 0.},
                       {-0., -1, 0., 0., -0., -1});
}

TEST(MorphReconstruct, EndsWithNans) {
  const float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
  // A NaN in the marker ends as the mask's value, 5, and spreads on: the next pixel takes 5 under
  // its 9, the third is held at 3, and the last keeps its own 4.
  ExpectResult<float>(k32f, {4, 1}, NormCodeInf, {5, 9, 3, 9}, {nan, 0, 0, 4}, {5, 5, 3, 4});
  // A NaN in the mask gives -infinity and lets nothing through: the 2 at the bottom does not reach
  // the top, where the mask would allow 5.
  ExpectResult<float>(k32f, {1, 3}, NormCodeInf, {5, nan, 5}, {1, 1, 2}, {1, -infinity, 2});
}

TEST(MorphReconstruct, LeavesAnImageThatIsItsOwnMask) {
  Image<std::uint8_t> image(21, 7), before(21, 7);
  FillRandom(image, 0, 255);
  // Filled like the first image, with the same default seed, so that it can stand for its state
  // before the call.
  FillRandom(before, 0, 255);
  Apply(k8u, true, image, image, NormCodeInf);
  ExpectSame(image, before);
}

TEST(MorphReconstruct, ChecksArgumentsInOrder) {
  std::uint16_t image[16] = {};
  std::uint8_t buffer[400];
  const auto call = [&](std::uint16_t* marker, int maskStep, int markerStep, int width, NormCode norm) {
    return ryxiMorphReconstructErode_16u_C1IR(image, maskStep, marker, markerStep, {width, 2}, buffer, norm);
  };
  // The calls hold several faults at once, and the status tells which is looked at first. The norm
  // 2 is wrong in all of them and is reported last.
  EXPECT_EQ(call(nullptr, 8, 8, 0, 2), ErrNullPtr);
  EXPECT_EQ(call(image, 6, 9, 0, 2), ErrSize);
  // Four elements take 8 bytes. A step of 6 is too short, and that comes before the complaint that
  // 9 is no multiple of the element size.
  EXPECT_EQ(call(image, 6, 9, 4, 2), ErrStep);
  EXPECT_EQ(call(image, 9, 7, 4, 2), ErrStep);
  EXPECT_EQ(call(image, 8, 9, 4, 2), ErrStepMultiple);
  EXPECT_EQ(call(image, 8, 8, 4, 2), ErrBadArg);

  // The failing queries below must leave this 7 alone.
  int size = 7;
  EXPECT_EQ(ryxiMorphReconstructGetBufferSize({0, 1}, 2, 3, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiMorphReconstructGetBufferSize({0, 1}, 2, 3, &size), ErrSize);
  EXPECT_EQ(ryxiMorphReconstructGetBufferSize({1, 1}, DataType16s, 3, &size), ErrDataType);
  EXPECT_EQ(ryxiMorphReconstructGetBufferSize({1, 1}, DataType8u, 3, &size), ErrChannels);
  // A row of 2^27 doubles takes 2^30 bytes, which an int could still hold, but the whole buffer is
  // refused.
  EXPECT_EQ(ryxiMorphReconstructGetBufferSize({134217728, 1}, DataType64f, 1, &size), ErrSizeTooLarge);
  EXPECT_EQ(size, 7);
  const DataType types[] = {DataType8u, DataType16u, DataType32f, DataType64f};
  // For 10 x 5 pixels, in the order of the types. They do not simply grow with the element: floats
  // need less than 16-bit words.
  const int sizes[] = {206, 412, 329, 493};
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(ryxiMorphReconstructGetBufferSize({10, 5}, types[i], 1, &size), StatusOk);
    EXPECT_EQ(size, sizes[i]);
  }
}

TEST(MorphReconstruct, TakesExtremesUnderAnyWindow) {
  for (const int width : {1, 2, 5, 64, 300})
    for (const int window : {2, 3, 7, 63, 65, 200})
      for (const int anchor : {0, window / 3, window - 1}) {
        std::vector<float> row(width), result(width), expected;
        // As 37 and 101 share no factor, any 101 neighbours in the row differ, which helps a
        // misplaced window to show.
        for (int x = 0; x < width; ++x) row[x] = static_cast<float>(x * 37 % 101);
        for (int x = 0; x < width; ++x) {
          // The window covers x - anchor up to x - anchor + window - 1, cut to the row. As the
          // anchor lies in the window, x itself stays covered and the range is not empty: x = 0
          // with window 200 and anchor 199 gives 0 to 1.
          const int begin = std::clamp(x - anchor, 0, width - 1), end = std::clamp(x - anchor + window, 1, width);
          expected.push_back(*std::max_element(row.begin() + begin, row.begin() + end));
        }
        ryxcv::WindowRowGeneral<ryxcv::Largest>(row.data(), result.data(), width, window, anchor);
        ASSERT_EQ(result, expected) << width << " elements, window " << window << ", anchor " << anchor;
      }
}
