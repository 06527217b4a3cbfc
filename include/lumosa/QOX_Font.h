/* Fonts of documents: what they are called, how wide their characters are, which text and outlines these have.
 *
 * The caller frees each handle with QOX_FontDestroy. The font behind it is shared and belongs to its document; texts
 * and tables that functions give belong to it, too. Widths and heights are thousandths of the font size, but for Type 3
 * fonts, whose matrix tells. All functions but QOX_FontGetSDFObj fail for an empty handle.
 */
#ifndef QOX_FONT_H
#define QOX_FONT_H

#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_FontType {
  QOX_FontType1, /* also for an unknown kind */
  QOX_FontTrueType,
  QOX_FontMMType1,
  QOX_FontType3,
  QOX_FontType0,
  QOX_FontCIDType0, /* the descendants of Type 0 fonts */
  QOX_FontCIDType2,
  QOX_FontGBKTrueType
};

/* The fonts that every reader has. */
enum QOX_FontStandardType1Font {
  QOX_FontTimesRoman,
  QOX_FontTimesBold,
  QOX_FontTimesItalic,
  QOX_FontTimesBoldItalic,
  QOX_FontHelvetica,
  QOX_FontHelveticaBold,
  QOX_FontHelveticaOblique,
  QOX_FontHelveticaBoldOblique,
  QOX_FontCourier,
  QOX_FontCourierBold,
  QOX_FontCourierOblique,
  QOX_FontCourierBoldOblique,
  QOX_FontSymbol,
  QOX_FontZapfDingbats,
  QOX_FontNoStandardFont
};

/* Of a font dictionary; null gives an empty handle. */
QOX_Exception QOX_FontCreateFromObj(QOX_Obj font_dict, QOX_Font* result);
/* A new standard font in the document, without its program or with it. Its codes are those of Windows-1252, but Symbol
 * and ZapfDingbats have their own. */
QOX_Exception QOX_FontCreate(QOX_PDFDoc doc, uint32_t standard_font, QOX_Font* result);
QOX_Exception QOX_FontCreateAndEmbed(QOX_PDFDoc doc, uint32_t standard_font, QOX_Font* result);
/* From a Type 1 or CFF font file. */
QOX_Exception QOX_FontCreateType1Font(QOX_PDFDoc doc, QOX_UString font_path, bool embed, QOX_Font* result);
/* From a TrueType or OpenType file, or one that is packed for the web (WOFF, WOFF2). With `subset`, a save leaves only
 * the glyphs that text was written with; the handle is empty then, and later text needs a new font. */
QOX_Exception QOX_FontCreateTrueTypeFont(QOX_PDFDoc doc, QOX_UString font_path, bool embed, bool subset,
                                         QOX_Font* result);
/* The same with codes of two bytes: UTF-16 units, or glyph indices when `encoding` is 1. `font_index` counts the fonts
 * of a collection. */
QOX_Exception QOX_FontCreateCIDTrueTypeFont(QOX_PDFDoc doc, QOX_UString font_path, bool embed, bool subset,
                                            uint32_t encoding, uint32_t font_index, QOX_Font* result);

/* A font as drawing programs describe it. What has no name here is not looked at. */
typedef struct {
  int32_t height, width, escapement, orientation;
  int32_t weight; /* 100 to 900 */
  uint8_t italic, underline, strike_out;
  uint8_t char_set; /* 128 Japanese, 129 Korean, 134 and 136 Chinese */
  uint8_t out_precision, clip_precision, quality, pitch_and_family;
  char face_name[32]; /* up to the first zero */
} QOX_LogicalFont;
typedef struct {
  int32_t height, width, escapement, orientation;
  int32_t weight;
  uint8_t italic, underline, strike_out;
  uint8_t char_set;
  uint8_t out_precision, clip_precision, quality, pitch_and_family;
  uint16_t face_name[32];
} QOX_LogicalFontUnicode;

/* By description. Installed fonts draw the text of such a font, whose codes are UTF-16 units, and a save embeds what is
 * used of them, whatever `embed`, `subset` and `encoding` say. */
QOX_Exception QOX_FontCreateTrueTypeFont2(QOX_PDFDoc doc, const QOX_LogicalFont* description, bool embed, bool subset,
                                          QOX_Font* result);
QOX_Exception QOX_FontCreateCIDTrueTypeFont2(QOX_PDFDoc doc, const QOX_LogicalFont* description, bool embed,
                                             bool subset, uint32_t encoding, QOX_Font* result);
QOX_Exception QOX_FontCreateCIDTrueTypeFont2Unicode(QOX_PDFDoc doc, const QOX_LogicalFontUnicode* description,
                                                    bool embed, bool subset, uint32_t encoding, QOX_Font* result);

/* A font that looks like another one, or that has this name, and is good for the text, which may be null. Installed
 * fonts draw it. */
QOX_Exception QOX_FontCreateFromFontDescriptor(QOX_PDFDoc doc, QOX_Font from, QOX_UString char_set, QOX_Font* result);
QOX_Exception QOX_FontCreateFromName(QOX_PDFDoc doc, const char* name, QOX_UString char_set, QOX_Font* result);
QOX_Exception QOX_FontAssign(QOX_Font left, QOX_Font right);
QOX_Exception QOX_FontDestroy(QOX_Font font); /* null is allowed */

/* A QOX_FontType; the second one without making a font. */
QOX_Exception QOX_FontGetType(QOX_Font font, int32_t* result);
QOX_Exception QOX_FontGetTypeFromObj(QOX_Obj font_dict, int32_t* result);
QOX_Exception QOX_FontIsSimple(QOX_Font font, bool* result);         /* every code is one byte */
QOX_Exception QOX_FontGetSDFObj(QOX_Font font, QOX_Obj* result);     /* null for an empty handle */
QOX_Exception QOX_FontGetDescriptor(QOX_Font font, QOX_Obj* result); /* null when there is none */
QOX_Exception QOX_FontGetName(QOX_Font font, const char** result);
QOX_Exception QOX_FontGetFamilyName(QOX_Font font, const char** result);
QOX_Exception QOX_FontGetStandardType1FontType(QOX_Font font, int32_t* result); /* a QOX_FontStandardType1Font */
/* 256 names of glyphs by code, null where there is none. Fails for composite fonts. */
QOX_Exception QOX_FontGetEncoding(QOX_Font font, const char* const** result);

QOX_Exception QOX_FontIsFixedWidth(QOX_Font font, bool* result);
QOX_Exception QOX_FontIsSerif(QOX_Font font, bool* result);
QOX_Exception QOX_FontIsSymbolic(QOX_Font font, bool* result);
QOX_Exception QOX_FontIsItalic(QOX_Font font, bool* result);
QOX_Exception QOX_FontIsAllCap(QOX_Font font, bool* result);
QOX_Exception QOX_FontIsForceBold(QOX_Font font, bool* result);
QOX_Exception QOX_FontIsHorizontalMode(QOX_Font font, bool* result); /* the direction of writing */

QOX_Exception QOX_FontGetWidth(QOX_Font font, uint32_t char_code, double* result);
QOX_Exception QOX_FontGetMaxWidth(QOX_Font font, double* result);
QOX_Exception QOX_FontGetMissingWidth(QOX_Font font, double* result); /* of codes that no width is given for */
QOX_Exception QOX_FontGetUnitsPerEm(QOX_Font font, uint16_t* result);
QOX_Exception QOX_FontGetBBox(QOX_Font font, QOX_Rect* result);
QOX_Exception QOX_FontGetAscent(QOX_Font font, double* result);
QOX_Exception QOX_FontGetDescent(QOX_Font font, double* result); /* below the baseline: negative */

/* The font program. Its stream is null, and its size 0, when none is embedded. */
QOX_Exception QOX_FontIsEmbedded(QOX_Font font, bool* result);
QOX_Exception QOX_FontGetEmbeddedFontName(QOX_Font font, const char** result);
QOX_Exception QOX_FontGetEmbeddedFont(QOX_Font font, QOX_Obj* result);
QOX_Exception QOX_FontGetEmbeddedFontBufSize(QOX_Font font, int32_t* result);
QOX_Exception QOX_FontIsCFF(QOX_Font font, bool* result);

/* Each item of the iterator is the address of a uint32_t: a code that the program's own character map knows. Free it
 * with QOX_IteratorDestroy. */
QOX_Exception QOX_FontGetCharCodeIterator(QOX_Font font, QOX_Iterator* result);

/* The outline of a character, in units of the font (see QOX_FontGetUnitsPerEm) or as the matrix makes them; y points
 * down. Operators, and the numbers that each has in the points: 1 move (2), 2 line (2), 3 cubic curve (6), 4 conic
 * curve (4), 6 close (0). With `conics2cubics`, there are no conic curves. Nothing is copied unless both buffers are
 * there, but the counts are always told: ask first without buffers. `glyph` and `transform` may be null. `result` is
 * false for a code without a glyph. */
QOX_Exception QOX_FontGetGlyphPath(QOX_Font font, uint32_t char_code, uint8_t* operators, uint32_t* operator_count,
                                   double* points, uint32_t* point_count, uint32_t* glyph, bool conics2cubics,
                                   const QOX_Matrix2D* transform, bool* result);

/* Writes at most `size` units. `result` is false when the text is only a guess. */
QOX_Exception QOX_FontMapToUnicode(QOX_Font font, uint32_t char_code, QOX_Unicode* units, int32_t size,
                                   uint32_t* unit_count, bool* result);

/* The procedure that draws a character of a Type 3 font; null when there is none. */
QOX_Exception QOX_FontGetType3GlyphStream(QOX_Font font, uint32_t char_code, QOX_Obj* result);
QOX_Exception QOX_FontGetType3FontMatrix(QOX_Font font, QOX_Matrix2D* result); /* the identity for other fonts */

/* Composite fonts only: codes stand for CIDs, which the descendant has the glyphs of. Free that with QOX_FontDestroy.
 */
QOX_Exception QOX_FontGetDescendant(QOX_Font font, QOX_Font* result);
QOX_Exception QOX_FontMapToCID(QOX_Font font, uint32_t char_code, uint32_t* cid);
/* Of the first code in the bytes; the result tells how many it has. */
QOX_Exception QOX_FontMapToCID2(QOX_Font font, const uint8_t* bytes, uint32_t size, uint32_t* char_code, uint32_t* cid,
                                uint32_t* result);
/* Of vertical writing: the way to the next character, and where the origin lies, seen from the horizontal one. */
QOX_Exception QOX_FontGetVerticalAdvance(QOX_Font font, uint32_t char_code, double* x, double* y, double* result);

/* Free the result with QOX_ShapedTextDestroy. */
QOX_Exception QOX_FontGetShapedText(QOX_Font font, QOX_UString text, QOX_ShapedText* result);

#ifdef __cplusplus
}
#endif

#endif
