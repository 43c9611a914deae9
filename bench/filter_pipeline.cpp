// Row and column filters.
#include "ryxcv/filter_pipeline.h"

#include <type_traits>

#include "workload.h"

// Runs the one-dimensional halves of separable filters. Row filters read an ordinary image and
// write through an array of row pointers; column filters read through such an array and write an
// ordinary image, and RowsOf builds the array for both. Rows and Columns deduce element types and
// trailing parameters from the filter pointer, then choose at compile time which arguments to
// pass, so one table serves integer and float filters with one or three channels.
template <class T>
static std::vector<T*> RowsOf(std::vector<T>& pixels, int channels = 1) {
  std::vector<T*> rows;
  for (int y = 0; y < kFrame.height; ++y) rows.push_back(pixels.data() + std::size_t(y) * kFrame.width * channels);
  return rows;
}

// Filters with three channels take a pointer to the border's value.
template <class Source, class Result, class Value, class... Rest>
static auto Rows(Status(RYXCV_CALL* filter)(const Source*, int, Result* const*, ImageSize, const Result*, int, int,
                                            BorderType, Value, Rest...),
                 std::vector<std::type_identity_t<Result>> taps, int divisor) {
  return [=] {
    // The type of the border value gives the number of channels, so table entries need not state
    // it; images, steps and row pointers all follow from this constant.
    constexpr int kChannels = std::is_pointer_v<Value> ? 3 : 1;
    return [=, source = Pixels<Source>(kChannels), result = Pixels<Result>(kChannels),
            buffer = std::vector<std::uint8_t>(4096)]() mutable {
      // Three zeros serve both kinds of filter: one with three channels gets the array, one with a
      // single channel its first element.
      static const Source black[3] = {};
      // The step counts bytes, so channels and element size both enter: three channels of 16s make
      // 6 * kFrame.width. The result needs no step, as its rows are given by pointers.
      const int size = static_cast<int>(taps.size()), step = kFrame.width * kChannels * int(sizeof(Source));
      // Built on each call because the pointers lead into this lambda's own result. Captured ones
      // would still lead to the old pixels if the lambda were copied.
      const std::vector<Result*> rows = RowsOf(result, kChannels);
      // Holds the arguments common to all row filters. The anchor size / 2 is the middle tap, such
      // as 2 of 0 to 4 for five taps.
      const auto run = [&](auto value, auto... rest) {
        filter(source.data(), step, rows.data(), kFrame, taps.data(), size, size / 2, BorderReplicate, value, rest...);
      };
      // The choice must be made at compile time, since a filter taking a pointer would not compile
      // with a single value, nor the other way round.
      const auto runWith = [&](auto... rest) {
        if constexpr (kChannels == 3)
          run(black, rest...);
        else
          run(black[0], rest...);
      };
      // Float filters have no divisor parameter, so the 1 in their table entries is ignored;
      // integer filters take it before the buffer.
      if constexpr (std::is_same_v<Source, float>)
        runWith(buffer.data());
      else
        runWith(divisor, buffer.data());
    };
  };
}

// The parameters after the step vary with the filter and land in Rest, which lets integer filters
// with a divisor and float ones without it share this function.
template <class Source, class Result, class... Rest>
static auto Columns(Status(RYXCV_CALL* filter)(const Source* const*, Result*, int, Rest...),
                    std::vector<std::type_identity_t<Source>> taps, int divisor) {
  return [=] {
    return
        [=, source = Pixels<Source>(), result = Pixels<Result>(), buffer = std::vector<std::uint8_t>(65536)]() mutable {
          std::vector<Source*> rows = RowsOf(source);
          // Each output row combines taps.size() input rows, so a frame of n rows needs n +
          // taps.size() - 1 pointers. The extra ones repeat the last row: three taps add two
          // pointers and no pixels. Without them the filter would read past the end of the array.
          rows.resize(rows.size() + taps.size() - 1, rows.back());
          const auto run = [&](auto... rest) {
            filter(rows.data(), result.data(), kFrame.width * int(sizeof(Result)), kFrame, taps.data(),
                   int(taps.size()), rest...);
          };
          // As in Rows, the divisor is passed on only where the filter has a parameter for it.
          if constexpr (std::is_same_v<Source, float>)
            run(buffer.data());
          else
            run(divisor, buffer.data());
        };
  };
}

// Taps such as {1, 4, 6, 4, 1} with divisor 16 keep the brightness, as do the large ones: {256,
// 1536, ...} adds up to 16384. A sum of 65536 is the tight case: 32767 * 65536 = 2147418112 just
// fits a signed 32-bit integer, while 16u pixels reach 65535 * 65536 and need an unsigned one.
// Divisors such as 3, 9, 25 and 49 cannot be done by a shift. {1, 4, 6, 4, 2} is not symmetric, so
// equal taps cannot be paired.
static const Workload kWorkloads[] = {
    {"pipeline_row_8u16s_3", Rows(ryxiFilterRowBorderPipeline_8u16s_C1R, {1, 2, 1}, 1)},
    {"pipeline_row_8u16s_3_div4", Rows(ryxiFilterRowBorderPipeline_8u16s_C1R, {1, 2, 1}, 4)},
    {"pipeline_row_8u16s_5", Rows(ryxiFilterRowBorderPipeline_8u16s_C1R, {1, 4, 6, 4, 1}, 1)},
    {"pipeline_row_8u16s_7", Rows(ryxiFilterRowBorderPipeline_8u16s_C1R, {1, 6, 15, 20, 15, 6, 1}, 1)},
    {"pipeline_row_8u16s_7_div64", Rows(ryxiFilterRowBorderPipeline_8u16s_C1R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_row_16s_3", Rows(ryxiFilterRowBorderPipeline_16s_C1R, {1, 2, 1}, 4)},
    {"pipeline_row_16s_5", Rows(ryxiFilterRowBorderPipeline_16s_C1R, {1, 4, 6, 4, 1}, 16)},
    {"pipeline_row_16s_7", Rows(ryxiFilterRowBorderPipeline_16s_C1R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_row_16s_7_large",
     Rows(ryxiFilterRowBorderPipeline_16s_C1R, {256, 1536, 3840, 5120, 3840, 1536, 256}, 16384)},
    {"pipeline_row_16s_5_larger", Rows(ryxiFilterRowBorderPipeline_16s_C1R, {4096, 16384, 24576, 16384, 4096}, 65536)},
    {"pipeline_row_16s_C3_3", Rows(ryxiFilterRowBorderPipeline_16s_C3R, {1, 2, 1}, 4)},
    {"pipeline_row_16s_C3_3_div3", Rows(ryxiFilterRowBorderPipeline_16s_C3R, {1, 1, 1}, 3)},
    {"pipeline_row_16s_C3_7", Rows(ryxiFilterRowBorderPipeline_16s_C3R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_row_16u_3", Rows(ryxiFilterRowBorderPipeline_16u_C1R, {1, 2, 1}, 4)},
    {"pipeline_row_16u_5", Rows(ryxiFilterRowBorderPipeline_16u_C1R, {1, 4, 6, 4, 1}, 16)},
    {"pipeline_row_16u_7", Rows(ryxiFilterRowBorderPipeline_16u_C1R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_row_16u_7_large",
     Rows(ryxiFilterRowBorderPipeline_16u_C1R, {1024, 6144, 15360, 20480, 15360, 6144, 1024}, 65536)},
    {"pipeline_row_16u_5_large", Rows(ryxiFilterRowBorderPipeline_16u_C1R, {4096, 16384, 24576, 16384, 4096}, 65536)},
    {"pipeline_row_16u_C3_3", Rows(ryxiFilterRowBorderPipeline_16u_C3R, {1, 2, 1}, 4)},
    {"pipeline_row_16u_C3_7", Rows(ryxiFilterRowBorderPipeline_16u_C3R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_column_16s8u_3_div4", Columns(ryxiFilterColumnPipeline_16s8u_C1R, {1, 2, 1}, 4)},
    {"pipeline_column_16s8u_3_div9", Columns(ryxiFilterColumnPipeline_16s8u_C1R, {1, 1, 1}, 9)},
    {"pipeline_column_16s8u_5_div16", Columns(ryxiFilterColumnPipeline_16s8u_C1R, {1, 4, 6, 4, 1}, 16)},
    {"pipeline_column_16s8u_5_div25", Columns(ryxiFilterColumnPipeline_16s8u_C1R, {1, 1, 1, 1, 1}, 25)},
    {"pipeline_column_16s8u_7_div64", Columns(ryxiFilterColumnPipeline_16s8u_C1R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_column_16s8u_7_div49", Columns(ryxiFilterColumnPipeline_16s8u_C1R, {1, 1, 1, 1, 1, 1, 1}, 49)},
    {"pipeline_column_16s_3", Columns(ryxiFilterColumnPipeline_16s_C1R, {1, 2, 1}, 1)},
    {"pipeline_row_Low_16s_3", Rows(ryxiFilterRowBorderPipeline_Low_16s_C1R, {1, 2, 1}, 4)},
    {"pipeline_row_Low_16s_5", Rows(ryxiFilterRowBorderPipeline_Low_16s_C1R, {1, 4, 6, 4, 1}, 16)},
    {"pipeline_row_Low_16s_7", Rows(ryxiFilterRowBorderPipeline_Low_16s_C1R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_column_Low_16s_3", Columns(ryxiFilterColumnPipeline_Low_16s_C1R, {1, 2, 1}, 4)},
    {"pipeline_column_Low_16s_5", Columns(ryxiFilterColumnPipeline_Low_16s_C1R, {1, 4, 6, 4, 1}, 16)},
    {"pipeline_column_Low_16s_5_div25", Columns(ryxiFilterColumnPipeline_Low_16s_C1R, {1, 1, 1, 1, 1}, 25)},
    {"pipeline_column_Low_16s_7", Columns(ryxiFilterColumnPipeline_Low_16s_C1R, {1, 6, 15, 20, 15, 6, 1}, 64)},
    {"pipeline_row_32f_3", Rows(ryxiFilterRowBorderPipeline_32f_C1R, {1, 2, 1}, 1)},
    {"pipeline_row_32f_5", Rows(ryxiFilterRowBorderPipeline_32f_C1R, {1, 4, 6, 4, 1}, 1)},
    {"pipeline_row_32f_7", Rows(ryxiFilterRowBorderPipeline_32f_C1R, {1, 6, 15, 20, 15, 6, 1}, 1)},
    {"pipeline_column_16u_5", Columns(ryxiFilterColumnPipeline_16u_C1R, {1, 4, 6, 4, 1}, 16)},
    {"pipeline_column_32f_3", Columns(ryxiFilterColumnPipeline_32f_C1R, {1, 2, 1}, 1)},
    {"pipeline_column_32f_5", Columns(ryxiFilterColumnPipeline_32f_C1R, {1, 4, 6, 4, 1}, 1)},
    {"pipeline_column_32f_5_skew", Columns(ryxiFilterColumnPipeline_32f_C1R, {1, 4, 6, 4, 2}, 1)},
    {"pipeline_column_32f_7", Columns(ryxiFilterColumnPipeline_32f_C1R, {1, 6, 15, 20, 15, 6, 1}, 1)},
};
