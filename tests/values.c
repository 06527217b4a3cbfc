/* Errors, matrices and strings as a C programmer meets them. */
#include <stdio.h>
#include <string.h>

#include "check.h"
#include "lumosa/lumosa.h"

/* Checks exact results of matrix and string calls, and that null arguments come back as errors. A
   call returns null when it succeeds, so !call expects success and a bare call in CHECK expects an
   error. The three test functions share no state but the count of failures that main turns into
   the exit code. This macro compares doubles with ==, which works because the numbers used have
   exact binary forms, and it evaluates m six times. */
#define CHECK_MATRIX(m, a, b, c, d, h, v) \
  CHECK((m).m_a == (a) && (m).m_b == (b) && (m).m_c == (c) && (m).m_d == (d) && (m).m_h == (h) && (m).m_v == (v))

static void Matrices(void) {
  const QOX_Matrix2D flat = {1, 2, 2, 4, 0, 0};
  QOX_Matrix2D m = {2, 0, 0, 4, 6, 8};
  QOX_Matrix2D result;
  bool equal;

  CHECK(!QOX_Matrix2DInverse(&m, &result));
  /* x becomes 2x + 6, so the way back is 0.5x - 3; likewise 4y + 8 and 0.25y - 2. */
  CHECK_MATRIX(result, 0.5, 0, 0, 0.25, -3, -2);

  const QOX_Exception error = QOX_Matrix2DInverse(&flat, &result);
  CHECK(strcmp(QOX_GetMessage(error), "The given matrix is not invertible") == 0);
  CHECK(strcmp(QOX_GetFileName(error), "") == 0 && QOX_GetLineNum(error) == 0);
  /* 1 * 4 - 2 * 2 is 0, so there is no inverse. The identity replaces the earlier result, which
     doesn't survive the failure. */
  CHECK_MATRIX(result, 1, 0, 0, 1, 0, 0);
  CHECK(QOX_Matrix2DInverse(&flat, &result) == error);

  CHECK(!QOX_Matrix2DSet(&m, 1, 2, 3, 4, 5, 6) && !QOX_Matrix2DScale(&m, 10, 100));
  /* Scale turns 1 into 10 and 4 into 400; the other four numbers stay. */
  CHECK_MATRIX(m, 10, 2, 3, 400, 5, 6);
  CHECK(!QOX_Matrix2DSet(&m, 2, 0, 0, 2, 0, 0) && !QOX_Matrix2DPostTranslate(&m, 3, 4));
  /* PostTranslate puts the shift through the matrix, 2 * 3 and 2 * 4, whereas PreTranslate below
     adds 3 and 4 as they are. */
  CHECK_MATRIX(m, 2, 0, 0, 2, 6, 8);
  CHECK(!QOX_Matrix2DPreTranslate(&m, 3, 4));
  CHECK_MATRIX(m, 2, 0, 0, 2, 9, 12);
  CHECK(!QOX_Matrix2DConcat(&m, 1, 2, 3, 4, 5, 6));
  /* The argument applies first and the old matrix after it, so the shift is 2 * 5 + 9 = 19 and 2 *
     6 + 12 = 24. */
  CHECK_MATRIX(m, 2, 4, 6, 8, 19, 24);
  CHECK(!QOX_Matrix2DEquals(&m, &m, &equal) && equal);

  double x = 1, y = 0;
  CHECK(!QOX_Matrix2DSet(&m, 0, 1, -1, 0, 0, 0) && !QOX_Matrix2DMult(&m, &x, &y) && x == 0 && y == 1);
  CHECK(QOX_Matrix2DCopy(NULL, &result));

  const QOX_ByteRange range = {100, 50};
  uint64_t end;
  CHECK(!QOX_ByteRangeGetEndOffset(&range, &end) && end == 150);
}

static void Strings(void) {
  const QOX_Unicode with_zero[] = {'a', 0, 'b'};
  QOX_UString s, t, u = NULL;
  QOX_Unicode unit;
  uint32_t n;
  int32_t order;
  bool yes;
  char bytes[16];

  CHECK(!QOX_UStringCreateFromSubstring(with_zero, 3, &s));
  CHECK(!QOX_UStringGetLength(s, &n) && n == 3 && !QOX_UStringIsInAscii(s, &yes) && yes);
  CHECK(!QOX_UStringGetAt(s, 2, &unit) && unit == 'b');
  /* Both indexes are out of range, and unit keeps its value. */
  CHECK(QOX_UStringGetAt(s, 3, &unit) && QOX_UStringGetAt(s, -1, &unit) && unit == 'b');
  CHECK(QOX_UStringCreateFromSubstring(with_zero, -1, &u) && !u);
  CHECK(QOX_UStringSubStr(s, 4, 1, &u) && !u);
  CHECK(strcmp(QOX_GetMessage(QOX_UStringResize(s, -5, 'x')), "string too long") == 0);

  CHECK(!QOX_UStringAssignAscii(s, "ab", -1, QOX_UStringAscii) && !QOX_UStringAssignConcat(s, s));
  CHECK(!QOX_UStringResize(s, 5, 0xE9));
  /* Four letters, two bytes for 0xE9 and the closing zero make 7; a null buffer only asks for the
     size. */
  CHECK(!QOX_UStringConvertToUtf8(s, NULL, 0, true, &n) && n == 7);
  CHECK(!QOX_UStringConvertToUtf8(s, bytes, sizeof bytes, true, &n) && n == 7 && strcmp(bytes, "abab\xC3\xA9") == 0);
  CHECK(!QOX_UStringConvertToAscii(s, bytes, sizeof bytes, true, &n) && n == 11 && strcmp(bytes, "abab\\U00E9") == 0);
  CHECK(!QOX_UStringToUpper(s) && !QOX_UStringGetAt(s, 4, &unit) && unit == 0xC9);

  CHECK(!QOX_UStringCreateFromCharString("ABA", 3, QOX_UStringUtf8, &t));
  CHECK(!QOX_UStringCompare(s, t, 0, &order) && order == 1);
  /* The third argument limits the comparison to so many units, with 0 for no limit: the first
     three are ABA in both, but s goes on after them. */
  CHECK(!QOX_UStringCompare(s, t, 3, &order) && order == 0);
  CHECK(!QOX_UStringConcat(t, t, t) && !QOX_UStringGetLength(t, &n) && n == 6);
  CHECK(!QOX_UStringConvertToPDFText(t, NULL, 0, true, &n) && n == 14);

  CHECK(QOX_UStringCreateFromCharString("\xFF", 1, QOX_UStringUtf8, &u) && !u);
  CHECK(QOX_UStringGetLength(NULL, &n));
  CHECK(!QOX_UStringDestroy(s) && !QOX_UStringDestroy(t) && !QOX_UStringDestroy(NULL));
}

/* Records that callers keep may be null like any handle. */
static void NullRecords(void) {
  const char error[] = "The given handle is null";
  QOX_Field field = {NULL, NULL};
  QOX_FDFField fdf_field;
  QOX_GState state;
  QOX_Obj obj;
  QOX_ActionParameter parameter;
  QOX_TextExtractorStyle style;
  bool yes;
  FAILS(QOX_FieldAssign(&field, NULL), error);
  FAILS(QOX_FieldAssign(NULL, &field), error);
  FAILS(QOX_FieldGetDefaultAppearance(NULL, &state), error);
  FAILS(QOX_FDFFieldAssign(&fdf_field, NULL), error);
  FAILS(QOX_FDFFieldGetSDFObj(NULL, &obj), error);
  FAILS(QOX_ActionParameterCreateWithField(NULL, NULL, &parameter), error);
  FAILS(QOX_TextExtractorLineIsValid(NULL, &yes), error);
  FAILS(QOX_TextExtractorWordCompare(NULL, NULL, &yes), error);
  FAILS(QOX_TextExtractorStyleCopy(NULL, &style), error);
  QOX_RectSetX1(NULL, 1);
  /* These return a plain value and have no way to report an error, so null gives 0. */
  CHECK(QOX_RectGetX1(NULL) == 0 && QOX_DateGetYear(NULL) == 0 && QOX_DateGetUT(NULL) == 0);
}

int main(void) {
  Matrices();
  Strings();
  NullRecords();
  return failures != 0;
}
