/* Unicode strings: UTF-16 code units ("units" below), which may include zero units.
 *
 * Functions that make a string write a new handle to their last parameter; the caller owns it and frees it with
 * QOX_UStringDestroy. A string that is only passed in stays the caller's. A null string is an error, except for
 * QOX_UStringDestroy.
 */
#ifndef QOX_USTRING_H
#define QOX_USTRING_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* How 8-bit text is read. Any other number gives an empty string. */
enum {
  QOX_UStringAscii = 0,        /* a byte is a unit */
  QOX_UStringPDFDoc = 1,       /* PDFDocEncoding */
  QOX_UStringCp1252 = 2,       /* Windows-1252 */
  QOX_UStringPDFText = 3,      /* a PDF text string: a byte-order mark decides, else PDFDocEncoding */
  QOX_UStringUtf16BE = 4,      /* with or without a byte-order mark */
  QOX_UStringUtf8 = 5,         /* fails when it is malformed */
  QOX_UStringEscapedBytes = 6, /* any bytes, kept losslessly: those that are no UTF-8 are written as \xHH */
  QOX_UStringDefault = 7       /* as 0: it is not UTF-8 */
};

/* Making strings */

/* An empty string. */
QOX_Exception QOX_UStringCreate(QOX_UString* result);
QOX_Exception QOX_UStringCopy(QOX_UString source, QOX_UString* result);
QOX_Exception QOX_UStringCreateFromCharacter(QOX_Unicode unit, QOX_UString* result);
/* The units before the first zero. */
QOX_Exception QOX_UStringCreateFromString(const QOX_Unicode* text, QOX_UString* result);
/* Exactly count units, zeros included. */
QOX_Exception QOX_UStringCreateFromSubstring(const QOX_Unicode* text, int32_t count, QOX_UString* result);
/* UTF-32; a negative count means up to the first zero. */
QOX_Exception QOX_UStringCreateFromUtf32String(const uint32_t* text, int32_t count, QOX_UString* result);
/* 8-bit text in one of the encodings above; a negative length means up to the first zero byte. */
QOX_Exception QOX_UStringCreateFromCharString(const char* text, int32_t length, int32_t encoding,
                                              QOX_UString* result);
/* At most count units from offset on; a negative count means to the end. Fails when offset lies beyond the end. */
QOX_Exception QOX_UStringSubStr(QOX_UString source, int32_t offset, int32_t count, QOX_UString* result);

/* Frees a string; null is allowed. */
QOX_Exception QOX_UStringDestroy(QOX_UString string);

/* Changing the string that is passed first */

/* A negative length means up to the first zero unit. */
QOX_Exception QOX_UStringAssignString(QOX_UString target, const QOX_Unicode* text, int32_t length);
QOX_Exception QOX_UStringAssignUString(QOX_UString target, QOX_UString source);
/* As QOX_UStringCreateFromCharString. */
QOX_Exception QOX_UStringAssignAscii(QOX_UString target, const char* text, int32_t length, int32_t encoding);
/* Appends the other string, which may be the target itself. */
QOX_Exception QOX_UStringAssignConcat(QOX_UString target, QOX_UString other);
QOX_Exception QOX_UStringPushBack(QOX_UString target, QOX_Unicode unit);
/* The length becomes count; units that are new get the fill value. */
QOX_Exception QOX_UStringResize(QOX_UString target, int32_t count, QOX_Unicode fill);
/* Makes room for count units in all, so that appending them needs no more memory. */
QOX_Exception QOX_UStringReserve(QOX_UString target, int32_t count);
QOX_Exception QOX_UStringToLower(QOX_UString target);
QOX_Exception QOX_UStringToUpper(QOX_UString target);

/* Unlike its neighbours this changes its last string: result, which the caller made, becomes first and second. */
QOX_Exception QOX_UStringConcat(QOX_UString first, QOX_UString second, QOX_UString result);

/* Asking */

/* The number of units. */
QOX_Exception QOX_UStringGetLength(QOX_UString string, uint32_t* result);
QOX_Exception QOX_UStringIsEmpty(QOX_UString string, bool* result);
/* The units with a zero behind them, valid until the string is changed or freed. Both functions are the same. */
QOX_Exception QOX_UStringGetBuffer(QOX_UString string, const QOX_Unicode** result);
QOX_Exception QOX_UStringCStr(QOX_UString string, const QOX_Unicode** result);
/* Fails when index is not below the length. */
QOX_Exception QOX_UStringGetAt(QOX_UString string, int32_t index, QOX_Unicode* result);
/* True when every unit is below 128. */
QOX_Exception QOX_UStringIsInAscii(QOX_UString string, bool* result);
/* -1, 0 or 1, by the values of the units. A count above 0 takes only that many units of the first string. */
QOX_Exception QOX_UStringCompare(QOX_UString first, QOX_UString second, int32_t count, int32_t* result);

/* Converting
 *
 * Each writes what fits into size elements at buffer and gives the number written. With a null buffer it gives the
 * number needed, so call it twice. With terminate, a zero follows the text and is counted. */

/* Units above 127 become \U and four hexadecimal digits. */
QOX_Exception QOX_UStringConvertToAscii(QOX_UString string, char* buffer, uint32_t size, bool terminate,
                                        uint32_t* result);
/* Half of a surrogate pair becomes U+FFFD. */
QOX_Exception QOX_UStringConvertToUtf8(QOX_UString string, char* buffer, uint32_t size, bool terminate,
                                       uint32_t* result);
/* Gives the number needed even when the buffer is too small. A broken surrogate pair becomes 0x81. */
QOX_Exception QOX_UStringConvertToUtf32(QOX_UString string, uint32_t* buffer, uint32_t size, bool terminate,
                                        uint32_t* result);
/* A PDF text string: PDFDocEncoding when that has all units and force_unicode is false, else UTF-16 with a mark. */
QOX_Exception QOX_UStringConvertToPDFText(QOX_UString string, char* buffer, uint32_t size, bool force_unicode,
                                          uint32_t* result);

#ifdef __cplusplus
}
#endif

#endif
