package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.LumosaIterator;
import com.kavello.common.Matrix2D;
import com.kavello.common.Record;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;
import java.io.InputStream;

/**
 * A font of a document: what it is called, how wide its characters are, which text and outlines these have.
 *
 * <p>Widths and heights are thousandths of the font size, but for Type 3 fonts, whose matrix tells.
 */
public final class Font extends ObjectView {
  /** Also for an unknown kind. */
  public static final int TYPE1 = 0;
  public static final int TRUE_TYPE = 1;
  public static final int MM_TYPE1 = 2;
  public static final int TYPE3 = 3;
  public static final int TYPE0 = 4;

  /** The descendants of Type 0 fonts. */
  public static final int CID_TYPE0 = 5;
  public static final int CID_TYPE2 = 6;
  public static final int GBK_TRUE_TYPE = 7;

  /** The fonts that every reader has. */
  public static final int TIMES_ROMAN = 0;
  public static final int TIMES_BOLD = 1;
  public static final int TIMES_ITALIC = 2;
  public static final int TIMES_BOLD_ITALIC = 3;
  public static final int HELVETICA = 4;
  public static final int HELVETICA_BOLD = 5;
  public static final int HELVETICA_OBLIQUE = 6;
  public static final int HELVETICA_BOLD_OBLIQUE = 7;
  public static final int COURIER = 8;
  public static final int COURIER_BOLD = 9;
  public static final int COURIER_OBLIQUE = 10;
  public static final int COURIER_BOLD_OBLIQUE = 11;
  public static final int SYMBOL = 12;
  public static final int ZAPF_DINGBATS = 13;
  public static final int NO_STANDARD_FONT = 14;

  private Font(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Font of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Font(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Font(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes a font that every reader has, such as {@link #HELVETICA}, with its program or without. */
  public static Font create(Doc doc, int standardFont, boolean embed) {
    try (Lifetime docUse = doc.use()) {
      return of(docUse, Create(doc.handle(), standardFont, embed));
    }
  }

  /** From a Type 1 or CFF font file. */
  public static Font createType1Font(Doc doc, String fontPath, boolean embed) {
    requireNonNull(fontPath);
    try (Lifetime docUse = doc.use()) {
      return Font.of(docUse, CreateType1Font(doc.handle(), fontPath, embed));
    }
  }

  /**
   * From a TrueType or OpenType file, or one that is packed for the web. As a subset, a save leaves only the glyphs
   * that text was written with: make a new font for text that is written after it.
   */
  public static Font createTrueTypeFont(Doc doc, String fontPath, boolean embed, boolean subset) {
    requireNonNull(fontPath);
    try (Lifetime docUse = doc.use()) {
      return Font.of(docUse, CreateTrueTypeFont(doc.handle(), fontPath, embed, subset));
    }
  }

  /**
   * The same with codes of two bytes: those of Unicode, or glyph indices when the encoding is 1. The font index counts
   * the fonts of a collection.
   */
  public static Font createCIDTrueTypeFont(
      Doc doc, String fontPath, boolean embed, boolean subset, int encoding, int fontIndex) {
    requireNonNull(fontPath);
    try (Lifetime docUse = doc.use()) {
      return Font.of(docUse, CreateCIDTrueTypeFont(doc.handle(), fontPath, embed, subset, encoding, fontIndex));
    }
  }

  /** A font of the system that looks like this one, for these characters. */
  public static Font create(Doc doc, Font from, String charSet) {
    requireNonNull(charSet);
    try (Lifetime docUse = doc.use(); Lifetime fromUse = from.use()) {
      return Font.of(docUse, Create(doc.handle(), from.handle(), charSet));
    }
  }

  /** The font of the system with this name, for these characters. */
  public static Font create(Doc doc, String name, String charSet) {
    requireNonNull(name);
    requireNonNull(charSet);
    try (Lifetime docUse = doc.use()) {
      return Font.of(docUse, Create(doc.handle(), name, charSet));
    }
  }

  /** The kind of font: {@link #TYPE1} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** Whether every code is one byte. */
  public boolean isSimple() {
    try (Lifetime use = use()) {
      return IsSimple(handle());
    }
  }

  /** The dictionary that describes it; null when there is none. */
  public Obj getDescriptor() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetDescriptor(handle()));
    }
  }

  /** The name of the font. */
  public String getName() {
    try (Lifetime use = use()) {
      return GetName(handle());
    }
  }

  /** The name of its family. */
  public String getFamilyName() {
    try (Lifetime use = use()) {
      return GetFamilyName(handle());
    }
  }

  /** Which font it is of those that every reader has: {@link #TIMES_ROMAN} and so on. */
  public int getStandardType1FontType() {
    try (Lifetime use = use()) {
      return GetStandardType1FontType(handle());
    }
  }

  /** The names of the glyphs of the codes from 0 to 255; null for none. */
  public String[] getEncoding() {
    try (Lifetime use = use()) {
      return GetEncoding(handle());
    }
  }

  /** Whether all characters have one width. */
  public boolean isFixedWidth() {
    try (Lifetime use = use()) {
      return IsFixedWidth(handle());
    }
  }

  /** Whether letters have serifs. */
  public boolean isSerif() {
    try (Lifetime use = use()) {
      return IsSerif(handle());
    }
  }

  /** Whether it has other signs than Latin letters. */
  public boolean isSymbolic() {
    try (Lifetime use = use()) {
      return IsSymbolic(handle());
    }
  }

  /** Whether letters are slanted. */
  public boolean isItalic() {
    try (Lifetime use = use()) {
      return IsItalic(handle());
    }
  }

  /** Whether there are no small letters. */
  public boolean isAllCap() {
    try (Lifetime use = use()) {
      return IsAllCap(handle());
    }
  }

  /** Whether it is to look bold even at small sizes. */
  public boolean isForceBold() {
    try (Lifetime use = use()) {
      return IsForceBold(handle());
    }
  }

  /** Whether one writes from side to side, not from top to bottom. */
  public boolean isHorizontalMode() {
    try (Lifetime use = use()) {
      return IsHorizontalMode(handle());
    }
  }

  /** The width of a character. */
  public double getWidth(long charCode) {
    try (Lifetime use = use()) {
      return GetWidth(handle(), charCode);
    }
  }

  /** The width of the widest character. */
  public double getMaxWidth() {
    try (Lifetime use = use()) {
      return GetMaxWidth(handle());
    }
  }

  /** The width of codes that no width is given for. */
  public double getMissingWidth() {
    try (Lifetime use = use()) {
      return GetMissingWidth(handle());
    }
  }

  /** How many units of the font program are the font's size. */
  public int getUnitsPerEm() {
    try (Lifetime use = use()) {
      return GetUnitsPerEm(handle());
    }
  }

  /** The rectangle around all characters, laid over each other. */
  public Rect getBBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetBBox(handle()));
    }
  }

  /** How far letters reach above their line. */
  public double getAscent() {
    try (Lifetime use = use()) {
      return GetAscent(handle());
    }
  }

  /** How far they reach below it: negative. */
  public double getDescent() {
    try (Lifetime use = use()) {
      return GetDescent(handle());
    }
  }

  /** Whether the document has the font program. */
  public boolean isEmbedded() {
    try (Lifetime use = use()) {
      return IsEmbedded(handle());
    }
  }

  /** What that is called. */
  public String getEmbeddedFontName() {
    try (Lifetime use = use()) {
      return GetEmbeddedFontName(handle());
    }
  }

  /** The stream of that; null when there is none. */
  public Obj getEmbeddedFont() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetEmbeddedFont(handle()));
    }
  }

  /** How many bytes that has. */
  public int getEmbeddedFontBufSize() {
    try (Lifetime use = use()) {
      return GetEmbeddedFontBufSize(handle());
    }
  }

  /** Whether its outlines are those of the compact format. */
  public boolean isCFF() {
    try (Lifetime use = use()) {
      return IsCFF(handle());
    }
  }

  /** The codes that the font program's own character map knows. */
  public LumosaIterator<Long> getCharCodeIterator() {
    try (Lifetime use = use()) {
      return LumosaIterator.of(use, GetCharCodeIterator(handle()), (owner, code) -> code);
    }
  }

  /** The outline of a character, transformed by a matrix, which may be null. */
  public PathData getGlyphPath(long charCode, boolean toCubics, Matrix2D transform) {
    try (Lifetime use = use(); Record matrix = transform == null ? null : transform.record()) {
      return GetGlyphPath(handle(), charCode, toCubics, matrix == null ? 0 : matrix.handle());
    }
  }

  /** The text of a character; empty when nobody knows. */
  public String mapToUnicode(long charCode) {
    try (Lifetime use = use()) {
      return MapToUnicode(handle(), charCode);
    }
  }

  /** What draws a character of a Type 3 font; null when there is none. */
  public Obj getType3GlyphStream(long charCode) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetType3GlyphStream(handle(), charCode));
    }
  }

  /** From the coordinates of that to text of size 1; the identity for other fonts. */
  public Matrix2D getType3FontMatrix() {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetType3FontMatrix(handle()));
    }
  }

  /** The font that has the glyphs of one whose codes have several bytes. */
  public Font getDescendant() {
    try (Lifetime use = use()) {
      return Font.of(lifetime(), GetDescendant(handle()));
    }
  }

  /** The number by which that knows a character. */
  public int mapToCID(long charCode) {
    try (Lifetime use = use()) {
      return MapToCID(handle(), charCode);
    }
  }

  /** For writing from top to bottom: how far to go, then the x and y of where the character begins. */
  public double[] getVerticalAdvance(long charCode) {
    try (Lifetime use = use()) {
      return GetVerticalAdvance(handle(), charCode);
    }
  }

  /** Lays out a text as the font wants it: letters that join, marks in their places. */
  public ShapedText getShapedText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return ShapedText.of(GetShapedText(handle(), text), lifetime());
    }
  }

  /** The same with a file that a stream delivers. */
  public static Font createTrueTypeFont(Doc doc, InputStream file, boolean embed, boolean subset) {
    requireNonNull(file);
    try (Lifetime docUse = doc.use()) {
      return of(docUse, CreateTrueTypeFontFromStream(doc.handle(), file, embed, subset));
    }
  }

  /** The same with a file that a stream delivers. */
  public static Font createCIDTrueTypeFont(
      Doc doc, InputStream file, boolean embed, boolean subset, int encoding, int fontIndex) {
    requireNonNull(file);
    try (Lifetime docUse = doc.use()) {
      return of(docUse, CreateCIDTrueTypeFontFromStream(doc.handle(), file, embed, subset, encoding, fontIndex));
    }
  }

  private static native long Create(long doc, int standardFont, boolean embed);
  private static native long CreateType1Font(long doc, String fontPath, boolean embed);
  private static native long CreateTrueTypeFont(long doc, String fontPath, boolean embed, boolean subset);
  private static native long CreateCIDTrueTypeFont(
      long doc, String fontPath, boolean embed, boolean subset, int encoding, int fontIndex);
  private static native long Create(long doc, long from, String charSet);
  private static native long Create(long doc, String name, String charSet);
  private static native int GetType(long font);
  private static native boolean IsSimple(long font);
  private static native long GetDescriptor(long font);
  private static native String GetName(long font);
  private static native String GetFamilyName(long font);
  private static native int GetStandardType1FontType(long font);
  private static native String[] GetEncoding(long font);
  private static native boolean IsFixedWidth(long font);
  private static native boolean IsSerif(long font);
  private static native boolean IsSymbolic(long font);
  private static native boolean IsItalic(long font);
  private static native boolean IsAllCap(long font);
  private static native boolean IsForceBold(long font);
  private static native boolean IsHorizontalMode(long font);
  private static native double GetWidth(long font, long charCode);
  private static native double GetMaxWidth(long font);
  private static native double GetMissingWidth(long font);
  private static native int GetUnitsPerEm(long font);
  private static native long GetBBox(long font);
  private static native double GetAscent(long font);
  private static native double GetDescent(long font);
  private static native boolean IsEmbedded(long font);
  private static native String GetEmbeddedFontName(long font);
  private static native long GetEmbeddedFont(long font);
  private static native int GetEmbeddedFontBufSize(long font);
  private static native boolean IsCFF(long font);
  private static native long GetCharCodeIterator(long font);
  private static native PathData GetGlyphPath(long font, long charCode, boolean toCubics, long transform);
  private static native String MapToUnicode(long font, long charCode);
  private static native long GetType3GlyphStream(long font, long charCode);
  private static native long GetType3FontMatrix(long font);
  private static native long GetDescendant(long font);
  private static native int MapToCID(long font, long charCode);
  private static native double[] GetVerticalAdvance(long font, long charCode);
  private static native long GetShapedText(long font, String text);
  private static native long CreateTrueTypeFontFromStream(long doc, Object stream, boolean embed, boolean subset);
  private static native long CreateCIDTrueTypeFontFromStream(
      long doc, Object stream, boolean embed, boolean subset, int encoding, int fontIndex);
  private static native int GetTypeStatic(long object);
}
