/* Fonts and shaped text as a C program meets them. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include "lumosa/QOX_Font.h"

#include <stdlib.h>

#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_ShapedText.h"
#include "sample.h"

/* The getters share these two shapes, which lets Properties keep them in tables and ask them in a
   loop. */
typedef QOX_Exception (*AskFlag)(QOX_Font, bool*);
typedef QOX_Exception (*AskNumber)(QOX_Font, double*);

/* The resources of the document's one page */
static QOX_Obj Fonts(QOX_SDFDoc doc) {
  QOX_Obj page = NULL, resources = NULL, fonts = NULL;
  OK(QOX_SDFDocGetObj(doc, 3, &page));
  OK(QOX_ObjFindObj(page, "Resources", &resources));
  /* Finding a missing entry succeeds with null, so the dictionaries are made on first use; later
     calls find the same ones and add to them. */
  if (!resources) OK(QOX_ObjPutDict(page, "Resources", &resources));
  OK(QOX_ObjFindObj(resources, "Font", &fonts));
  if (!fonts) OK(QOX_ObjPutDict(resources, "Font", &fonts));
  return fonts;
}

/* A font becomes part of the page only through this entry in its resources. pdffonts looks there,
   so main can list just the fonts that were passed here. */
static void Use(QOX_SDFDoc doc, const char* name, QOX_Font font) {
  QOX_Obj dictionary = NULL, put;
  OK(QOX_FontGetSDFObj(font, &dictionary));
  CHECK(dictionary);
  OK(QOX_ObjPut(Fonts(doc), name, dictionary, &put));
}

static void Properties(QOX_SDFDoc doc) {
  QOX_Font font = NULL, same = NULL;
  QOX_Obj dictionary = NULL, program = NULL, descriptor = NULL;
  const char* text = NULL;
  const char* const* names = NULL;
  int32_t code = -1;
  uint16_t units = 0;
  double value = 0;
  bool flag;
  QOX_Rect box;
  QOX_Matrix2D matrix;

  /* There are fourteen standard fonts, numbered from 0, so 14 is the first number that is refused. */
  FAILS(QOX_FontCreate(doc, 14, &font), "Not a base14 font");
  OK(QOX_FontCreateAndEmbed(doc, QOX_FontTimesBoldItalic, &font));
  Use(doc, "Bold", font);
  OK(QOX_FontGetSDFObj(font, &dictionary));
  /* A second handle to the same dictionary takes over from the first, which is destroyed. All that
     follows asks the second one, so it must not depend on the first being alive. */
  OK(QOX_FontCreateFromObj(dictionary, &same));
  OK(QOX_FontAssign(same, font));
  OK(QOX_FontDestroy(font));
  font = same;

  OK(QOX_FontGetType(font, &code));
  CHECK(code == QOX_FontType1);
  OK(QOX_FontGetTypeFromObj(dictionary, &code));
  CHECK(code == QOX_FontType1);
  OK(QOX_FontGetStandardType1FontType(font, &code));
  CHECK(code == QOX_FontTimesBoldItalic);
  OK(QOX_FontGetEmbeddedFontBufSize(font, &code));
  CHECK(code > 10000);
  OK(QOX_FontGetName(font, &text));
  CHECK(!strcmp(text, "Times-BoldItalic"));
  OK(QOX_FontGetFamilyName(font, &text));
  CHECK(*text);
  OK(QOX_FontGetEmbeddedFontName(font, &text));
  CHECK(*text);
  OK(QOX_FontGetEncoding(font, &names));
  /* The table of names is indexed by character code. */
  CHECK(!strcmp(names['A'], "A"));
  OK(QOX_FontGetEmbeddedFont(font, &program));
  OK(QOX_FontGetDescriptor(font, &descriptor));
  CHECK(program && descriptor);
  OK(QOX_FontGetUnitsPerEm(font, &units));
  CHECK(units == 1000);
  OK(QOX_FontGetWidth(font, 'A', &value));
  /* Widths count in thousandths of the font size, so 'A' takes 0.667 of it. */
  CHECK(value == 667);
  OK(QOX_FontGetBBox(font, &box));
  CHECK(box.x1 == -200 && box.y2 == 921 && !box.mp_rect);
  /* This font is not of Type 3, yet the call succeeds and gives a plain matrix instead of an
     error. */
  OK(QOX_FontGetType3FontMatrix(font, &matrix));
  CHECK(matrix.m_a == 1 && matrix.m_v == 0);

  const struct {
    AskFlag ask;
    bool expected;
  } kFlags[] = {{QOX_FontIsSimple, true},     {QOX_FontIsFixedWidth, false},    {QOX_FontIsSerif, true},
                {QOX_FontIsSymbolic, false},  {QOX_FontIsItalic, true},         {QOX_FontIsAllCap, false},
                {QOX_FontIsForceBold, false}, {QOX_FontIsHorizontalMode, true}, {QOX_FontIsEmbedded, true},
                {QOX_FontIsCFF, false}};
  for (size_t i = 0; i < sizeof kFlags / sizeof *kFlags; ++i) {
    /* The opposite of the expected answer is put in first, so a getter that writes nothing is
       noticed. */
    flag = !kFlags[i].expected;
    OK(kFlags[i].ask(font, &flag));
    if (flag != kFlags[i].expected) fprintf(stderr, "flag %zu\n", i), ++failures;
  }
  const struct {
    AskNumber ask;
    /* These values differ a little between fonts that stand in for Times, so a range is checked
       instead of one number. */
    double low, high;
  } kNumbers[] = {{QOX_FontGetMaxWidth, 900, 1100},
                  {QOX_FontGetMissingWidth, 0, 1000},
                  {QOX_FontGetAscent, 600, 1200},
                  {QOX_FontGetDescent, -400, -100}};
  for (size_t i = 0; i < sizeof kNumbers / sizeof *kNumbers; ++i) {
    /* Lies outside all the ranges, so a value that was never written counts as a failure. */
    value = 1e9;
    OK(kNumbers[i].ask(font, &value));
    if (value < kNumbers[i].low || value > kNumbers[i].high) fprintf(stderr, "number %zu: %g\n", i, value), ++failures;
  }
  OK(QOX_FontDestroy(font));
  OK(QOX_FontDestroy(NULL));

  /* A font can be made from no object at all. Only questions about it fail, and it has to be
     destroyed like any other. */
  OK(QOX_FontCreateFromObj(NULL, &font));
  OK(QOX_FontGetSDFObj(font, &dictionary));
  CHECK(!dictionary);
  FAILS(QOX_FontGetType(font, &code), "Bad font");
  OK(QOX_FontDestroy(font));
}

static void Characters(QOX_SDFDoc doc) {
  QOX_Font font = NULL, descendant = NULL;
  QOX_Obj procedure;
  QOX_Iterator codes = NULL;
  QOX_Unicode units[4];
  uint32_t count = 0, operators = 0, points = 0, glyph = 0, length = 0, cid = 0;
  double x, y, advance;
  bool flag = false;
  uint32_t* code = NULL;
  const QOX_Matrix2D half = {0.5, 0, 0, 0.5, 0, 0};

  const QOX_UString path = String("/usr/share/fonts/type1/urw-base35/C059-Roman.t1");
  OK(QOX_FontCreateType1Font(doc, path, true, &font));
  Use(doc, "File", font);
  OK(QOX_UStringDestroy(path));
  OK(QOX_FontMapToUnicode(font, 'A', units, 4, &count, &flag));
  CHECK(flag && count == 1 && units[0] == 'A');
  OK(QOX_FontGetCharCodeIterator(font, &codes));
  /* The iterator points at the code, which must be read before the iterator is destroyed. */
  OK(QOX_IteratorCurrent(codes, (void**)&code));
  CHECK(*code == 32);
  OK(QOX_IteratorDestroy(codes));

  /* Without buffers the call only reports how much room it needs. The second call, with buffers of
     that size, fills them. */
  OK(QOX_FontGetGlyphPath(font, 'I', NULL, &operators, NULL, &points, &glyph, true, NULL, &flag));
  CHECK(flag && glyph && operators > 4 && points > 8);
  uint8_t* operator_buffer = malloc(operators);
  /* The count is of single numbers, not of pairs: x and y take turns. */
  double* point_buffer = malloc(points * sizeof *point_buffer);
  OK(QOX_FontGetGlyphPath(font, 'I', operator_buffer, &operators, point_buffer, &points, NULL, true, &half, &flag));
  CHECK(operator_buffer[0] == 1 && operator_buffer[operators - 1] == 6);
  /* The odd places hold y. A letter that stands on the baseline has to come out negative, so y
     grows downwards here; the matrix has halved it. */
  for (uint32_t i = 1; i < points; i += 2) CHECK(point_buffer[i] <= 10 && point_buffer[i] > -400);
  free(operator_buffer);
  free(point_buffer);

  /* For the glyph stream a font of the wrong type gives null and no error, while asking it for a
     descendant fails. */
  OK(QOX_FontGetType3GlyphStream(font, 'A', &procedure));
  CHECK(!procedure);
  FAILS(QOX_FontGetDescendant(font, &descendant), "only on Type0");
  OK(QOX_FontDestroy(font));

  /* Codes are UTF-16 */
  const QOX_UString text = String("\xCE\xB1\xCE\xB2\xCE\xB3");
  OK(QOX_FontCreateFromName(doc, "Helvetica", text, &font));
  /* Despite its name, "length" receives the character code, and "count" the number of bytes read.
     Of the three bytes, the first two make 0x03B1, the letter alpha, and the last is left over. */
  OK(QOX_FontMapToCID2(font, (const uint8_t*)"\x03\xB1\x03", 3, &length, &cid, &count));
  CHECK(count == 2 && length == 0x3B1);
  OK(QOX_FontMapToCID(font, 0x3B1, &cid));
  OK(QOX_FontGetVerticalAdvance(font, 0x3B1, &x, &y, &advance));
  /* Vertical writing goes down the page, and y grows upwards in PDF, so the advance is negative. */
  CHECK(advance < 0);
  OK(QOX_FontGetDescendant(font, &descendant));
  OK(QOX_FontDestroy(descendant));
  QOX_ShapedText shaped = NULL;
  QOX_UString copy = NULL;
  int32_t number = -1;
  OK(QOX_FontGetShapedText(font, text, &shaped));
  OK(QOX_ShapedTextGetShapingStatus(shaped, &number));
  /* Either outcome is accepted, as it depends on the font that was found for the name; the
     positions below must hold in both cases. */
  CHECK(number == QOX_FullShaping || number == QOX_PartialShaping);
  OK(QOX_ShapedTextGetFailureReason(shaped, &number));
  CHECK(number == QOX_NoShapingFailure || number == QOX_NotIndexEncoded);
  OK(QOX_ShapedTextGetNumGlyphs(shaped, &number));
  CHECK(number == 3);
  OK(QOX_ShapedTextGetScale(shaped, &advance));
  CHECK(advance == 4000);
  OK(QOX_ShapedTextGetGlyph(shaped, 2, &glyph));
  OK(QOX_ShapedTextGetGlyphXPos(shaped, 2, &x));
  OK(QOX_ShapedTextGetGlyphYPos(shaped, 2, &y));
  /* The third glyph stands behind the widths of two letters, in units of which the scale above
     gives 4000. */
  CHECK(glyph && x > 2000 && y == 0);
  FAILS(QOX_ShapedTextGetGlyphXPos(shaped, -1, &x), "Index out of range");
  OK(QOX_ShapedTextGetText(shaped, &copy));
  OK(QOX_UStringDestroy(copy));
  OK(QOX_FontCreateFromFontDescriptor(doc, font, text, &descendant));
  OK(QOX_FontDestroy(descendant));
  OK(QOX_FontDestroy(font));
  /* The shaped text is destroyed after its font, so it must not need the font for that. */
  OK(QOX_ShapedTextDestroy(shaped));
  OK(QOX_ShapedTextDestroy(NULL));
  OK(QOX_UStringDestroy(text));
}

static void FilesAndDescriptions(QOX_SDFDoc doc) {
  const QOX_UString path = String("/usr/share/fonts/opentype/urw-base35/NimbusSans-Bold.otf");
  const QOX_LogicalFont arial = {.weight = 700, .face_name = "Arial"};
  /* The same description as above, with the name in 16-bit units. The fields not named are zero. */
  const QOX_LogicalFontUnicode arial_unicode = {.weight = 700, .face_name = {'A', 'r', 'i', 'a', 'l'}};
  QOX_Font fonts[5] = {NULL};
  bool added = false;
  OK(QOX_FontCreateTrueTypeFont(doc, path, true, false, &fonts[0]));
  OK(QOX_FontCreateCIDTrueTypeFont(doc, path, true, false, 0, 0, &fonts[1]));
  OK(QOX_FontCreateTrueTypeFont2(doc, &arial, true, true, &fonts[2]));
  OK(QOX_FontCreateCIDTrueTypeFont2(doc, &arial, true, true, 0, &fonts[3]));
  OK(QOX_FontCreateCIDTrueTypeFont2Unicode(doc, &arial_unicode, true, true, 0, &fonts[4]));
  for (int i = 0; i < 5; ++i) {
    double width = 0;
    OK(QOX_FontGetWidth(fonts[i], 'A', &width));
    /* All five ways have to end at a bold sans serif with the widths of Helvetica Bold, in which
       'A' is 722, whether the font came from the file or was found by the name Arial. */
    if (width != 722) fprintf(stderr, "font %d: %g\n", i, width), ++failures;
    OK(QOX_FontDestroy(fonts[i]));
  }
  FAILS(QOX_FontCreateTrueTypeFont2(doc, NULL, true, true, &fonts[0]), "description");
  OK(QOX_LumosaAddFontSubstFromName("No Such Font", path, &added));
  CHECK(added);
  OK(QOX_UStringDestroy(path));
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  /* One document collects the fonts of the three functions, so a single file at the end shows them
     all. */
  const QOX_SDFDoc doc = NewDocument();
  Properties(doc);
  Characters(doc);
  FilesAndDescriptions(doc);
  const char* const path = NewFile();
  OK(Save(doc, path, 0));
  /* The shell fills in $FILE from its environment. */
  const char* listed = Run("pdffonts $FILE");
  /* The last pattern matches the columns "emb", "sub" and "uni" of a font that is not embedded,
     not a subset and has no map to Unicode; no listed font may look like that. */
  CHECK(strstr(listed, "C059-Roman") && strstr(listed, "BoldItalic") && !strstr(listed, " no  no  no"));
  remove(path);
  OK(QOX_SDFDocDestroy(doc));
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
