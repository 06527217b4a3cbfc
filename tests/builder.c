/* Elements as a C program makes them, and the graphics states that they are painted with. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <math.h>

#include "lumosa/QOX_ColorSpace.h"
#include "lumosa/QOX_ElementBuilder.h"
#include "lumosa/QOX_ElementReader.h"
#include "lumosa/QOX_Font.h"
#include "lumosa/QOX_GState.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PatternColor.h"
#include "lumosa/QOX_Shading.h"
#include "lumosa/QOX_ShapedText.h"
#include "sample.h"

/* Makes elements with one builder and reads them back through their getters, after filling a
   graphics state with values and asking for them again. The state comes from a group element that
   main creates first; Values, PlaceAndDashes, Colors and Objects change it in turn. A reset of the
   builder then separates that state from the paths, and another one separates the texts from the
   groups. PageForms goes furthest: it carries a page into another document and lets pdftotext tell
   where the words are. COUNT needs a real array, since a pointer would give a wrong size. */
#define COUNT(array) (sizeof(array) / sizeof *(array))

static void Values(QOX_GState state) {
  /* Each row pairs a setter with its getter, so a further property of the same type needs one more
     row and no new code. */
  static const struct {
    QOX_Exception (*set)(QOX_GState, double);
    QOX_Exception (*get)(QOX_GState, double*);
  } kNumbers[] = {{QOX_GStateSetLineWidth, QOX_GStateGetLineWidth},
                  {QOX_GStateSetMiterLimit, QOX_GStateGetMiterLimit},
                  {QOX_GStateSetCharSpacing, QOX_GStateGetCharSpacing},
                  {QOX_GStateSetWordSpacing, QOX_GStateGetWordSpacing},
                  {QOX_GStateSetHorizontalScale, QOX_GStateGetHorizontalScale},
                  {QOX_GStateSetLeading, QOX_GStateGetLeading},
                  {QOX_GStateSetTextRise, QOX_GStateGetTextRise},
                  {QOX_GStateSetFillOpacity, QOX_GStateGetFillOpacity},
                  {QOX_GStateSetStrokeOpacity, QOX_GStateGetStrokeOpacity},
                  {QOX_GStateSetFlatness, QOX_GStateGetFlatness},
                  {QOX_GStateSetSmoothnessTolerance, QOX_GStateGetSmoothnessTolerance}};
  static const struct {
    QOX_Exception (*set)(QOX_GState, int32_t);
    QOX_Exception (*get)(QOX_GState, int32_t*);
  } kCodes[] = {{QOX_GStateSetLineCap, QOX_GStateGetLineCap},
                {QOX_GStateSetLineJoin, QOX_GStateGetLineJoin},
                {QOX_GStateSetTextRenderMode, QOX_GStateGetTextRenderMode},
                {QOX_GStateSetBlendMode, QOX_GStateGetBlendMode},
                {QOX_GStateSetRenderingIntent, QOX_GStateGetRenderingIntent},
                {QOX_GStateSetOverprintMode, QOX_GStateGetOverprintMode}};
  static const struct {
    QOX_Exception (*set)(QOX_GState, bool);
    QOX_Exception (*get)(QOX_GState, bool*);
  } kFlags[] = {{QOX_GStateSetTextKnockout, QOX_GStateIsTextKnockout},
                {QOX_GStateSetAISFlag, QOX_GStateGetAISFlag},
                {QOX_GStateSetAutoStrokeAdjust, QOX_GStateGetAutoStrokeAdjust},
                {QOX_GStateSetStrokeOverprint, QOX_GStateGetStrokeOverprint},
                {QOX_GStateSetFillOverprint, QOX_GStateGetFillOverprint}};
  /* All are set before any is asked, so none may share its place with another one. */
  for (size_t i = 0; i < COUNT(kNumbers); ++i) OK(kNumbers[i].set(state, 0.25 + (double)i));
  /* The row number is the value, so the codes differ from row to row: the line cap gets 0 and the
     overprint mode 5. Moving a row changes what its property is given. */
  for (size_t i = 0; i < COUNT(kCodes); ++i) OK(kCodes[i].set(state, (int32_t)i));
  for (size_t i = 0; i < COUNT(kNumbers); ++i) {
    /* Starts at -1, which no row sets, so a getter that writes nothing is noticed. */
    double value = -1;
    OK(kNumbers[i].get(state, &value));
    /* Exact comparison works because 0.25 plus a small integer has no rounding error in binary.
       Nothing may be clamped either: the fill opacity is row 7 and has to come back as 7.25. */
    if (value != 0.25 + (double)i) fprintf(stderr, "number %zu: %g\n", i, value), ++failures;
  }
  for (size_t i = 0; i < COUNT(kCodes); ++i) {
    int32_t value = -1;
    OK(kCodes[i].get(state, &value));
    if (value != (int32_t)i) fprintf(stderr, "code %zu: %d\n", i, value), ++failures;
  }
  /* Two rounds for each flag: i / 2 is the row, and the flag is set to true when i is even and to
     false when it is odd. */
  for (size_t i = 0; i < 2 * COUNT(kFlags); ++i) {
    /* Holds the opposite of what is set next, so a getter that leaves it alone fails the test
       below. For i = 0 it starts false, true is set, and reading 0 would be the failure. */
    bool value = i % 2;
    OK(kFlags[i / 2].set(state, !value));
    OK(kFlags[i / 2].get(state, &value));
    if (value == i % 2) fprintf(stderr, "flag %zu\n", i / 2), ++failures;
  }
  int32_t intent = -1;
  OK(QOX_GStateGetRenderingIntentType("Perceptual", &intent));
  CHECK(intent == QOX_PerceptualIntent);
  /* The names are case-sensitive, and one that isn't known gives QOX_UnknownIntent and no error. */
  OK(QOX_GStateGetRenderingIntentType("perceptual", &intent));
  CHECK(intent == QOX_UnknownIntent);
}

static void PlaceAndDashes(QOX_GState state) {
  const double dashes[] = {3, 1}, bad[] = {3, -1};
  const QOX_Matrix2D moved = {1, 0, 0, 1, 5, 5};
  double read[2] = {0}, phase = 0;
  int32_t count = 0;
  QOX_Matrix2D matrix;
  OK(QOX_GStateSetTransform(state, 2, 0, 0, 2, 10, 20));
  /* The new matrix applies before the one already there, so its offset is scaled: 2 * 5 + 10 = 20
     across and 2 * 5 + 20 = 30 up. */
  OK(QOX_GStateConcat(state, 1, 0, 0, 1, 5, 5));
  OK(QOX_GStateGetTransform(state, &matrix));
  CHECK(matrix.m_a == 2 && matrix.m_h == 20 && matrix.m_v == 30);
  /* Setting replaces the matrix while concatenating adds to it: the scale is 1 again and the
     offset 5 + 5 = 10. */
  OK(QOX_GStateSetTransformMatrix(state, &moved));
  OK(QOX_GStateConcatMatrix(state, &moved));
  OK(QOX_GStateGetTransform(state, &matrix));
  CHECK(matrix.m_a == 1 && matrix.m_h == 10);

  OK(QOX_GStateSetDashPattern(state, dashes, 2, 0.5));
  /* A negative dash is ignored without an error, and the phase 7 is dropped with it: the earlier
     pattern and its phase 0.5 must both remain. */
  OK(QOX_GStateSetDashPattern(state, bad, 2, 7));
  /* Without a buffer just the count is given. The second call fills read, which has room for two
     dashes and no more. */
  OK(QOX_GStateGetDashes(state, NULL, &count));
  OK(QOX_GStateGetDashes(state, read, &count));
  OK(QOX_GStateGetPhase(state, &phase));
  CHECK(count == 2 && read[0] == 3 && read[1] == 1 && phase == 0.5);
  OK(QOX_GStateSetDashPattern(state, NULL, 0, 0));
  OK(QOX_GStateGetDashes(state, read, &count));
  CHECK(count == 0);
  /* A negative count is an error, unlike the negative dash length above. */
  FAILS(QOX_GStateSetDashPattern(state, dashes, -1, 0), "negative");
}

static void Colors(QOX_PDFDoc doc, QOX_GState state) {
  /* Fill and stroke have the same operations, so one loop tests both; the functions of a row must
     belong to the same side. */
  static const struct {
    QOX_Exception (*set_space)(QOX_GState, QOX_ColorSpace);
    QOX_Exception (*get_space)(QOX_GState, QOX_ColorSpace*);
    QOX_Exception (*set_color)(QOX_GState, const QOX_ColorPt*);
    QOX_Exception (*get_color)(QOX_GState, QOX_ColorPt*);
    QOX_Exception (*set_pattern)(QOX_GState, QOX_PatternColor);
    QOX_Exception (*set_both)(QOX_GState, QOX_PatternColor, const QOX_ColorPt*);
    QOX_Exception (*get_pattern)(QOX_GState, QOX_PatternColor*);
  } kSides[] = {
      {QOX_GStateSetFillColorSpace, QOX_GStateGetFillColorSpace, QOX_GStateSetFillColorWithColorPt,
       QOX_GStateGetFillColor, QOX_GStateSetFillColorWithPattern, QOX_GStateSetFillColor, QOX_GStateGetFillPattern},
      {QOX_GStateSetStrokeColorSpace, QOX_GStateGetStrokeColorSpace, QOX_GStateSetStrokeColorWithColorPt,
       QOX_GStateGetStrokeColor, QOX_GStateSetStrokeColorWithPattern, QOX_GStateSetStrokeColor,
       QOX_GStateGetStrokePattern}};
  QOX_ColorSpace cmyk = NULL, space = NULL;
  QOX_PatternColor pattern = NULL, read = NULL;
  QOX_Obj tile = NULL, object = NULL;
  QOX_ColorPt color, found;
  double part = 0;
  uint32_t count = 0;
  OK(QOX_ColorSpaceCreateDeviceCMYK(&cmyk));
  /* An empty dictionary is enough for the pattern, because the test looks just at which object
     comes back. */
  OK(QOX_SDFDocCreateIndirectDict(doc, &tile));
  OK(QOX_PatternColorCreate(tile, &pattern));
  OK(QOX_ColorPtInit(0.1, 0.2, 0.3, 0.4, &color));
  /* No component used here is 9, so a getter that writes nothing shows up. */
  OK(QOX_ColorPtInit(9, 9, 9, 9, &found));
  for (int i = 0; i < 2; ++i) {
    OK(kSides[i].set_space(state, cmyk));
    OK(kSides[i].get_space(state, &space));
    OK(QOX_ColorSpaceGetComponentNum(space, &count));
    CHECK(count == 4);
    OK(QOX_ColorSpaceDestroy(space));
    /* Setting a color space also resets the color. Black in CMYK is 0, 0, 0, 1, so the component
       with index 3 is 1. */
    OK(kSides[i].get_color(state, &found)); /* the initial one: black */
    OK(QOX_ColorPtGet(&found, 3, &part));
    CHECK(part == 1);
    OK(kSides[i].set_color(state, &color));
    OK(kSides[i].set_pattern(state, pattern));
    OK(kSides[i].get_pattern(state, &read));
    OK(QOX_PatternColorGetSDFObj(read, &object));
    /* The pattern that was read is a handle of its own, destroyed below, but it leads to the same
       dictionary. */
    CHECK(object == tile);
    OK(QOX_PatternColorDestroy(read));
    /* Sets the pattern along with a color beneath it; the color must still be readable, with 0.4
       as its last component. */
    OK(kSides[i].set_both(state, pattern, &color));
    OK(kSides[i].get_color(state, &found));
    OK(QOX_ColorPtGet(&found, 3, &part));
    CHECK(part == 0.4);
  }
  OK(QOX_PatternColorDestroy(pattern));
  OK(QOX_ColorSpaceDestroy(cmyk));
}

static void Objects(QOX_PDFDoc doc, QOX_GState state) {
  static const struct {
    QOX_Exception (*set)(QOX_GState, QOX_Obj);
    QOX_Exception (*get)(QOX_GState, QOX_Obj*);
  } kObjects[] = {{QOX_GStateSetTransferFunct, QOX_GStateGetTransferFunct},
                  {QOX_GStateSetBlackGenFunct, QOX_GStateGetBlackGenFunct},
                  {QOX_GStateSetUCRFunct, QOX_GStateGetUCRFunct},
                  {QOX_GStateSetHalftone, QOX_GStateGetHalftone}};
  /* Each entry gets a dictionary of its own, and the getters are asked after the last setter, so
     two entries that shared a place would be found out. */
  QOX_Obj objects[COUNT(kObjects)], mask = NULL, form = NULL, found = NULL;
  QOX_Matrix2D matrix;
  for (size_t i = 0; i < COUNT(kObjects); ++i) {
    OK(QOX_SDFDocCreateIndirectDict(doc, &objects[i]));
    OK(kObjects[i].set(state, objects[i]));
  }
  for (size_t i = 0; i < COUNT(kObjects); ++i) {
    OK(kObjects[i].get(state, &found));
    CHECK(found == objects[i]);
  }
  OK(QOX_SDFDocCreateIndirectDict(doc, &mask));
  OK(QOX_ObjPutName(mask, "S", "Alpha", &found));
  OK(QOX_GStateSetSoftMask(state, mask)); /* without a group it is none */
  OK(QOX_GStateGetSoftMask(state, &found));
  CHECK(!found);
  /* An empty stream with a Group dictionary is what the mask lacked; with it under G the same mask
     is accepted. */
  OK(QOX_PDFDocCreateIndirectStream(doc, (const uint8_t*)"", 0, NULL, &form));
  OK(QOX_ObjPutDict(form, "Group", &found));
  OK(QOX_ObjPut(mask, "G", form, &found));
  OK(QOX_GStateSetSoftMask(state, mask));
  OK(QOX_GStateGetSoftMask(state, &found));
  OK(QOX_GStateGetSoftMaskTransform(state, &matrix));
  /* The transform of the mask is not the state's own matrix, whose m_a PlaceAndDashes left at 1. */
  CHECK(found == mask && matrix.m_a == 0);
  /* Null takes the mask away again. */
  OK(QOX_GStateSetSoftMask(state, NULL));
  OK(QOX_GStateGetSoftMask(state, &found));
  CHECK(!found);
}

static int32_t Type(QOX_Element element) {
  int32_t type = -1;
  OK(QOX_ElementGetType(element, &type));
  return type;
}

/* Each character of expected is the code of one path segment: 1 moves, 2 draws a line, 3 a curve,
   5 is a rectangle and 6 closes. None is zero, so strlen gives their number, and the counts are
   compared first to keep memcmp within the codes. */
static bool HasCodes(QOX_Element path, const char* expected) {
  const uint8_t* codes = NULL;
  int32_t count = 0;
  OK(QOX_ElementGetPathTypes(path, &codes));
  OK(QOX_ElementGetPathTypesCount(path, &count));
  return Type(path) == QOX_ElementPath && (size_t)count == strlen(expected) &&
         !memcmp(codes, expected, strlen(expected));
}

static void Paths(QOX_ElementBuilder b) {
  const double triangle[] = {0, 0, 10, 0, 10, 10};
  const double* points = NULL;
  int32_t count = 0;
  QOX_Element path = NULL;
  /* Six numbers make three points for four codes, because closing takes no point. */
  OK(QOX_ElementBuilderCreatePath(b, triangle, 6, (const uint8_t*)"\1\2\2\6", 4, &path));
  CHECK(HasCodes(path, "\1\2\2\6"));
  OK(QOX_ElementBuilderCreateRect(b, 10, 20, 30, 40, &path));
  /* A rectangle stays a single code and is not broken into lines. */
  CHECK(HasCodes(path, "\5"));
  OK(QOX_ElementBuilderCreateEllipse(b, 10, 20, 3, 4, &path));
  CHECK(HasCodes(path, "\1\2\3\3\3\3\6"));

  OK(QOX_ElementBuilderPathBegin(b));
  OK(QOX_ElementBuilderMoveTo(b, 1, 2));
  OK(QOX_ElementBuilderLineTo(b, 3, 4));
  OK(QOX_ElementBuilderCurveTo(b, 1, 2, 3, 4, 5, 6));
  OK(QOX_ElementBuilderClosePath(b));
  /* Closing a closed path adds nothing: the expected codes have one 6 before the rectangle. */
  OK(QOX_ElementBuilderClosePath(b));
  OK(QOX_ElementBuilderRect(b, 1, 2, 3, 4));
  /* Within a path the ellipse goes from its move straight to four curves, whereas the one made on
     its own above has a line between them. */
  OK(QOX_ElementBuilderEllipse(b, 0, 0, 3, 4));
  OK(QOX_ElementBuilderPathEnd(b, &path));
  CHECK(HasCodes(path, "\1\2\3\6\5\1\3\3\3\3\6"));

  /* Both quarters of a circle go from the right to the top. */
  for (int i = 0; i < 2; ++i) {
    /* The first round uses the arc given by a box and angles, the second the one given by radii
       and an end point. */
    OK(QOX_ElementBuilderPathBegin(b));
    OK(QOX_ElementBuilderMoveTo(b, 10, 0));
    for (int again = 0; i && again < 2; ++again) /* from there to the same point, nothing is added */
      OK(QOX_ElementBuilderArcTo2(b, 10, 10, 0, false, true, 0, 10));
    /* The box from -10, -10 with sides of 20 has its center at the origin, so the arc from 0 to 90
       degrees has radius 10 and ends at 0, 10. */
    if (!i) OK(QOX_ElementBuilderArcTo(b, -10, -10, 20, 20, 0, 90));
    OK(QOX_ElementBuilderPathEnd(b, &path));
    OK(QOX_ElementGetPathPoints(path, &points));
    OK(QOX_ElementGetPathPointCount(path, &count));
    /* The count is of single numbers, not of points, so the last two are the x and y of the end
       point. */
    CHECK(fabs(points[count - 2]) < 1e-9 && fabs(points[count - 1] - 10) < 1e-9);
    /* The control point before the end: a quarter circle as one Bézier curve has it 0.55228 times
       the radius from the end point, here at 5.5228, 10. */
    CHECK(fabs(points[count - 4] - 5.5228) < 0.001 && fabs(points[count - 3] - 10) < 1e-9);
  }
}

/* The length is passed because a text may contain zero bytes, at which strlen would stop. Sizes
   are compared before the bytes. */
static bool HasText(QOX_Element run, const char* expected, int32_t length) {
  const uint8_t* bytes = NULL;
  int32_t size = 0;
  OK(QOX_ElementGetTextData(run, &bytes));
  OK(QOX_ElementGetTextDataSize(run, &size));
  return Type(run) == QOX_ElementText && size == length && !memcmp(bytes, expected, (size_t)length);
}

static void Texts(QOX_PDFDoc doc, QOX_ElementBuilder b) {
  const QOX_TextBytes bytes = {(const uint8_t*)"a\0b", 3};
  const QOX_Unicode units[] = {0x41, 0x4E2D};
  QOX_Font font = NULL, composite = NULL, read = NULL;
  QOX_ShapedText shaped = NULL;
  QOX_GState state = NULL;
  QOX_Element e = NULL;
  double size = 0, x = 0, y = 0;
  const char* name = "";
  OK(QOX_FontCreate(doc, QOX_FontHelvetica, &font));
  OK(QOX_ElementBuilderCreateTextBegin(b, &e));
  CHECK(Type(e) == QOX_ElementTextBegin);
  /* No font has been chosen since the builder was reset, so the run becomes a null element and no
     error. */
  OK(QOX_ElementBuilderCreateNewTextRun(b, "no font", &e));
  CHECK(Type(e) == QOX_ElementNull);
  /* From here on runs that name no font use this one at size 12. */
  OK(QOX_ElementBuilderCreateTextBeginWithFont(b, font, 12, &e));
  OK(QOX_ElementBuilderCreateNewTextRun(b, "plain", &e));
  CHECK(HasText(e, "plain", 5));
  OK(QOX_ElementBuilderCreateNewTextRunWithSize(b, "a\0b", 3, &e));
  CHECK(HasText(e, "a\0b", 3));
  OK(QOX_ElementBuilderCreateNewTextRunUnsigned(b, &bytes, &e));
  CHECK(HasText(e, "a\0b", 3));
  /* A null font leaves the current one in force, and the size 0 is not taken over: 12 is still
     found below. */
  OK(QOX_ElementBuilderCreateTextRunUnsigned(b, &bytes, NULL, 0, &e));
  CHECK(HasText(e, "a\0b", 3));
  OK(QOX_ElementGetGState(e, &state));
  OK(QOX_GStateGetFontSize(state, &size));
  CHECK(size == 12);
  OK(QOX_ElementBuilderCreateTextRunUnsigned(b, &bytes, font, 13, &e));
  OK(QOX_ElementBuilderCreateTextRunWithSize(b, "a\0b", 3, font, 14, &e));
  CHECK(HasText(e, "a\0b", 3));
  OK(QOX_ElementBuilderCreateTextRun(b, "big", font, 20, &e));
  /* The state is not fetched again: the handle from above follows the builder and already shows
     the size of the latest run. */
  OK(QOX_GStateGetFontSize(state, &size));
  CHECK(HasText(e, "big", 3) && size == 20);

  OK(QOX_GStateSetLeading(state, 12));
  /* Without an offset a new line goes down by the leading, so 12 gives an y of -12. */
  OK(QOX_ElementBuilderCreateTextNewLine(b, &e));
  OK(QOX_ElementGetNewTextLineOffset(e, &x, &y));
  CHECK(Type(e) == QOX_ElementTextNewLine && x == 0 && y == -12);
  OK(QOX_ElementBuilderCreateTextNewLineWithOffset(b, 3, 4, &e));
  OK(QOX_ElementGetNewTextLineOffset(e, &x, &y));
  CHECK(x == 3 && y == 4);

  const QOX_UString text = String("\xCE\xB1\xCE\xB2");
  OK(QOX_FontCreateFromName(doc, "Helvetica", text, &composite));
  /* The composite font is set in the state, since the Unicode run below has no parameter for a
     font. */
  OK(QOX_GStateSetFont(state, composite, 10));
  OK(QOX_ElementBuilderCreateUnicodeTextRun(b, units, 2, &e));
  /* Each unit becomes two bytes, the high one first: 0x41 gives 00 41 and 0x4E2D gives 4E 2D. In
     the literal the octal escape ends before the A, which is the byte 41. */
  CHECK(HasText(e, "\0A\x4E\x2D", 4));
  OK(QOX_FontGetShapedText(composite, text, &shaped));
  OK(QOX_ElementBuilderCreateShapedTextRun(b, shaped, &e));
  CHECK(Type(e) == QOX_ElementText);
  FAILS(QOX_ElementBuilderCreateShapedTextRun(b, NULL, &e), "Incoming shaped text is null");
  OK(QOX_ShapedTextDestroy(shaped));
  OK(QOX_FontDestroy(composite));
  OK(QOX_UStringDestroy(text));
  OK(QOX_ElementBuilderCreateTextEnd(b, &e));
  CHECK(Type(e) == QOX_ElementTextEnd);

  /* Back to the simple font, whose handle is destroyed next; the state must still be able to hand
     the font out afterwards. */
  OK(QOX_GStateSetFont(state, font, 10));
  OK(QOX_FontDestroy(font));
  OK(QOX_GStateGetFont(state, &read));
  OK(QOX_FontGetName(read, &name));
  /* The name is compared before the font that it was asked from is destroyed. */
  CHECK(!strcmp(name, "Helvetica"));
  OK(QOX_FontDestroy(read));
}

static void GroupsAndMarks(QOX_PDFDoc doc, QOX_ElementBuilder b) {
  QOX_Element e = NULL;
  QOX_GState state = NULL;
  QOX_Obj properties = NULL, found = NULL;
  double width = 0;
  /* Nothing is open after the reset in main, so an end without a beginning gives a null element
     and no error. */
  OK(QOX_ElementBuilderCreateGroupEnd(b, &e));
  CHECK(Type(e) == QOX_ElementNull);
  OK(QOX_ElementBuilderCreateGroupBegin(b, &e));
  CHECK(Type(e) == QOX_ElementGroupBegin);
  OK(QOX_ElementGetGState(e, &state));
  OK(QOX_GStateSetLineWidth(state, 5));
  OK(QOX_ElementBuilderCreateGroupEnd(b, &e));
  OK(QOX_ElementGetGState(e, &state));
  OK(QOX_GStateGetLineWidth(state, &width));
  /* The end of the group brings back the state from before it: the width 5 set inside is gone and
     the default 1 returns. */
  CHECK(Type(e) == QOX_ElementGroupEnd && width == 1);

  OK(QOX_SDFDocCreateIndirectDict(doc, &properties));
  /* Even rounds begin marked content and odd ones make a point. The first two pass a shared
     dictionary, which must come back as the same object; the last two get an inline one, which
     must be a different object. */
  for (int i = 0; i < 4; ++i) {
    if (i == 0) OK(QOX_ElementBuilderCreateMarkedContentBegin(b, "P", properties, &e));
    if (i == 1) OK(QOX_ElementBuilderCreateMarkedContentPoint(b, "P", properties, &e));
    if (i == 2) OK(QOX_ElementBuilderCreateMarkedContentBeginInlineProperties(b, "P", &e));
    if (i == 3) OK(QOX_ElementBuilderCreateMarkedContentPointInlineProperties(b, "P", &e));
    OK(QOX_ElementGetMCPropertyDict(e, &found));
    CHECK(Type(e) == (i % 2 ? QOX_ElementMarkedContentPoint : QOX_ElementMarkedContentBegin));
    CHECK(found && (found == properties) == (i < 2));
  }
  OK(QOX_ElementBuilderCreateMarkedContentEnd(b, &e));
  CHECK(Type(e) == QOX_ElementMarkedContentEnd);
}

static void Streams(QOX_PDFDoc doc, QOX_ElementBuilder b) {
  const QOX_Matrix2D place = {50, 0, 0, 80, 100, 200};
  QOX_Obj image = NULL, form = NULL, shade = NULL, found = NULL;
  QOX_Shading shading = NULL;
  QOX_Element e = NULL;
  QOX_Matrix2D matrix;
  /* One byte is no real picture, but the test looks just at the type and the placement of the
     element. */
  OK(QOX_PDFDocCreateIndirectStream(doc, (const uint8_t*)"x", 1, NULL, &image));
  OK(QOX_ObjPutNumber(image, "BitsPerComponent", 8, &found));
  for (int i = 0; i < 3; ++i) {
    /* Each round starts from a fresh state, so the matrix read below comes from that call alone. */
    OK(QOX_ElementBuilderReset(b));
    if (i == 0) OK(QOX_ElementBuilderCreateImage(b, image, &e));
    if (i == 1) OK(QOX_ElementBuilderCreateImageFromMatrix(b, image, &place, &e));
    if (i == 2) OK(QOX_ElementBuilderCreateImageScaled(b, image, 100, 200, 50, 80, &e));
    OK(QOX_ElementGetCTM(e, &matrix));
    /* Without a placement the matrix is the unit one, with 1 and 0 here. The other two calls
       describe the same place, 50 by 80 at 100, 200, and must agree. */
    CHECK(Type(e) == QOX_ElementImage && matrix.m_d == (i ? 80 : 1) && matrix.m_h == (i ? 100 : 0));
  }
  OK(QOX_PDFDocCreateIndirectStream(doc, (const uint8_t*)"", 0, NULL, &form));
  OK(QOX_ElementBuilderCreateFormFromStream(b, form, &e));
  CHECK(Type(e) == QOX_ElementForm);

  /* Object 6 is the shading in kDocument, so the number has to follow any change there. */
  OK(QOX_SDFDocGetObj(doc, 6, &shade));
  OK(QOX_ShadingCreate(shade, &shading));
  OK(QOX_ElementBuilderCreateShading(b, shading, &e));
  CHECK(Type(e) == QOX_ElementShading);
  OK(QOX_ShadingDestroy(shading));
}

/* A page with a word, a form field and a hidden annotation; and a shading. */
static const char kDocument[] =
    "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
    "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
    "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 300 300] /CropBox [50 50 250 250] /Contents [4 0 R]"
    " /Resources <</Font <</H 5 0 R>>>> /Annots [7 0 R 9 0 R]>> endobj\n"
    "4 0 obj <</Length 41>> stream\nBT /H 10 Tf 1 0 0 1 60 100 Tm (Page) Tj ET\nendstream endobj\n"
    "5 0 obj <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> endobj\n"
    "6 0 obj <</ShadingType 2 /ColorSpace /DeviceGray /Coords [0 0 1 0] /Function <</FunctionType 2 /Domain [0 1]"
    " /N 1>>>> endobj\n"
    "7 0 obj <</Type /Annot /Subtype /Widget /FT /Tx /T (name) /Rect [100 150 140 170] /AP <</N 8 0 R>>>> endobj\n"
    "8 0 obj <</Subtype /Form /BBox [0 0 80 40] /Resources <</Font <</H 5 0 R>>>> /Length 32>> stream\n"
    "BT /H 20 Tf 20 10 Td (Stamp) Tj ET\nendstream endobj\n"
    "9 0 obj <</Type /Annot /Subtype /Stamp /F 2 /Rect [150 150 190 170] /AP <</N 8 0 R>>>> endobj\n"
    "trailer <</Root 1 0 R /Size 10>>\n";

/* The form of a page shows text where the page has it, seen from the corner of its crop box. */
static void PageForms(QOX_PDFDoc doc, QOX_ElementBuilder b) {
  const char* const path = NewFile();
  /* The name must match the key under which the form is put into the resources below. */
  static const char kContent[] = "/Page Do";
  const QOX_PDFDoc other = NewDocument();
  QOX_Page source = NULL, page = NULL;
  QOX_Element e = NULL;
  QOX_Obj form = NULL, forms = NULL, content = NULL, put;
  OK(QOX_PDFDocGetPage(doc, 1, &source));
  OK(QOX_PDFDocGetPage(other, 1, &page));
  OK(QOX_ElementBuilderCreateFormFromPage(b, source, &e));
  CHECK(Type(e) == QOX_ElementForm);
  /* This call is for a target other than the page's own document; the one above serves the same
     document. */
  FAILS(QOX_ElementBuilderCreateFormFromDoc(b, source, doc, &e), "Same doc");
  FAILS(QOX_ElementBuilderCreateFormFromPage(b, NULL, &e), "Corrupt page");
  OK(QOX_ElementBuilderCreateFormFromDoc(b, source, other, &e));
  OK(QOX_PDFDocGetRoot(other, &put));
  OK(QOX_ObjFindObj(put, "AcroForm", &form)); /* the field is only a picture there */
  CHECK(!form);
  OK(QOX_ElementGetXObject(e, &form));
  /* forms holds the resources first and then the XObject dictionary within them. */
  OK(QOX_ObjPutDict(page, "Resources", &forms));
  OK(QOX_ObjPutDict(forms, "XObject", &forms));
  OK(QOX_ObjPut(forms, "Page", form, &put));
  OK(QOX_PDFDocCreateIndirectStream(other, (const uint8_t*)kContent, strlen(kContent), NULL, &content));
  OK(QOX_ObjPut(page, "Contents", content, &put));
  /* As large as the crop box of the source, which goes from 50 to 250. */
  OK(QOX_ObjPutRect(page, "MediaBox", 0, 0, 200, 200, &put));
  OK(Save(other, path, 0));
  const char* const words = Run("pdftotext -bbox $FILE -");
  const char* const stamp = strstr(words, "Stamp");
  /* The word starts at 60 on the page and the crop box at 50, which leaves 10. */
  CHECK(strstr(words, "xMin=\"10.000000\"") && strstr(words, "Page<"));
  /* The form of the field is 80 wide and its rectangle 40, so its text at 20 lands at 10 within
     it: 100 + 10 - 50 = 60. A second stamp would come from the annotation with flag 2, which is
     hidden and must not be drawn. */
  CHECK(strstr(words, "xMin=\"60.000000\"") && stamp && !strstr(stamp + 1, "Stamp"));
  remove(path);
  OK(QOX_PDFDocDestroy(other));
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = NULL;
  QOX_ElementBuilder builder = NULL;
  QOX_Element element = NULL;
  QOX_GState state = NULL;
  /* The size leaves out the terminator of the literal. */
  OK(QOX_PDFDocCreateFromBuffer((const uint8_t*)kDocument, sizeof kDocument - 1, &doc));
  OK(QOX_ElementBuilderCreate(&builder));
  OK(QOX_ElementBuilderCreateGroupBegin(builder, &element));
  OK(QOX_ElementGetGState(element, &state));
  Values(state);
  PlaceAndDashes(state);
  Colors(doc, state);
  Objects(doc, state);
  /* Drops the open group and the unusual values set above, such as a line width of 0.25. */
  OK(QOX_ElementBuilderReset(builder));
  Paths(builder);
  Texts(doc, builder);
  /* GroupsAndMarks counts on no open group and on the default line width, so what Texts changed
     must not reach it. */
  OK(QOX_ElementBuilderReset(builder));
  GroupsAndMarks(doc, builder);
  Streams(doc, builder);
  PageForms(doc, builder);
  OK(QOX_ElementBuilderDestroy(builder));
  /* Destroying null is accepted. */
  OK(QOX_ElementBuilderDestroy(NULL));
  OK(QOX_PDFDocDestroy(doc));
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
