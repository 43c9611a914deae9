/* Types, status values and codes that all families share. */
#ifndef RYXCV_TYPES_H
#define RYXCV_TYPES_H

#include <stdint.h>

/* RYXCV_API marks an exported function, RYXCV_CALL its calling convention. */
#define RYXCV_API __attribute__((visibility("default")))
#if defined(__i386__)
#define RYXCV_CALL __attribute__((stdcall))
#else
#define RYXCV_CALL
#endif

#ifdef __cplusplus
extern "C" {
#endif

/* The outcome of a call: 0 is success; a positive value is a warning (the call completed, with a reservation); a
 * negative value is an error (nothing was done). <X11/Xlib.h> has a macro of this name, for the same type. */
#undef Status
typedef int32_t Status;
enum {
  StatusOk = 0,
  WarnEmptyMask = 1,         /* the mask selects no pixel */
  WarnDivByZero = 2,         /* a reference norm is zero */
  WarnSqrtNegative = 3,      /* square root of a negative element; that element is NaN */
  WarnSizeOverflow = 12,     /* the estimated work buffer exceeds 2^31-1 bytes */
  WarnLinesTruncated = 33,   /* more lines were found than there is room for */
  WarnAsymmetricKernel = 38, /* a pyramid kernel is not symmetric; its left half and centre are used */
  WarnRegionTrimmed = 48,    /* the region was clipped to the image */
  ErrGeneric = -2,
  ErrBadArg = -5,           /* an argument outside its accepted set */
  ErrSize = -6,             /* a width, height, count or kernel size that is not accepted */
  ErrRange = -7,            /* an interval whose upper end lies below its lower end */
  ErrNullPtr = -8,          /* a required pointer is null */
  ErrDivByZero = -10,       /* division by the constant zero */
  ErrOutOfRange = -11,      /* a coordinate or parameter outside its range */
  ErrContextMismatch = -13, /* a specification that was built for something else */
  ErrMode = -14,            /* a mode value that is not accepted */
  ErrStep = -16,            /* a row step smaller than the row it must hold */
  ErrThreshold = -19,       /* a negative threshold */
  ErrMaskSize = -33,        /* a mask size code that is not accepted */
  ErrAnchor = -34,          /* an anchor outside the kernel or mask */
  ErrChannelCount = -47,    /* a channel count that a size query or Init does not accept */
  ErrDivisor = -51,         /* an integer kernel with divisor 0 */
  ErrChannelOfInterest = -52,
  ErrChannels = -53,      /* a channel count that the function does not handle */
  ErrMetric = -56,        /* a distance metric that is not positive */
  ErrDataType = -59,      /* a DataType code that the function does not handle */
  ErrStepMultiple = -108, /* a row step that is no multiple of the element size */
  ErrBorder = -225,       /* a border argument that is not accepted */
  ErrNormType = -229,     /* a norm code that is not accepted */
  ErrFilterType = -230,   /* a derivative filter type that is not accepted */
  ErrSizeTooLarge = -232, /* a size beyond 2^31-1 bytes */
  ErrInPlace = -9998      /* source and destination are the same image, which this function does not support */
};

typedef struct ImageSize {
  int32_t width, height;
} ImageSize;

typedef struct ImagePoint {
  int32_t x, y;
} ImagePoint;

typedef struct ImagePoint32f {
  float x, y;
} ImagePoint32f;

typedef struct ImageRect {
  int32_t x, y, width, height;
} ImageRect;

/* What stands outside the region: one kind, together with the flags of the sides where the image goes on in memory and
 * its pixels are read. BorderInMem alone means that all four sides are there. The FirstPass flags tell the same to the
 * first pass of an operation that takes two, such as an opening. */
typedef int32_t BorderType;
enum {
  BorderReplicate = 1, /* aaa|abcd|ddd */
  BorderMirror = 3,    /* dcb|abcd|cba */
  BorderDefault = 5,   /* morphology: the value that changes no result */
  BorderConstant = 6,  /* vvv|abcd|vvv, v given by the caller */
  BorderInMemTop = 0x10,
  BorderInMemBottom = 0x20,
  BorderInMemLeft = 0x40,
  BorderInMemRight = 0x80,
  BorderInMem = 0xF0,
  BorderFirstPassInMemTop = 0x100,
  BorderFirstPassInMemBottom = 0x200,
  BorderFirstPassInMemLeft = 0x400,
  BorderFirstPassInMemRight = 0x800
};

/* Element types, where a size query or an Init function takes one. */
typedef int32_t DataType;
enum {
  DataType1u = 0,
  DataType8u = 1,
  DataType16u = 5,
  DataType16s = 7,
  DataType32s = 11,
  DataType32f = 13,
  DataType64f = 19
};

typedef int32_t MaskSize;
enum { MaskSize3x3 = 33, MaskSize5x5 = 55 };

/* Norms. Canny edges take a NormFlag, all other functions a NormCode. NormCodeL2 and NormFlagL1 are the same number, so
 * nothing tells when they are mixed up. */
typedef int32_t NormCode;
enum { NormCodeInf = 0, NormCodeL1 = 1, NormCodeL2 = 2 };
typedef int32_t NormFlag;
enum { NormFlagL1 = 2, NormFlagL2 = 4 };

typedef int32_t DerivFilterType;
enum { DerivFilterSobel = 2, DerivFilterScharr = 5, DerivFilterCentral = 8 };

#ifdef __cplusplus
}
#endif

#endif
