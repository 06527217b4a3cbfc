package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.pdf.ocg.Context;

/**
 * The text of a page as people read it: lines, words and paragraphs, in order, with their places and
 * styles.<pre>extractor.begin(page); String text = extractor.getAsText(true);</pre>
 */
public final class TextExtractor extends NativeObject implements AutoCloseable {
  /** What to do with the text of a page. "fi" may be one character. */
  public static final int KEEP_LIGATURES = 1;

  /** Text that is drawn twice, for a shadow, comes twice. */
  public static final int KEEP_DUPLICATE_TEXT = 2;

  /** Each mark is a word of its own. */
  public static final int BREAK_AT_PUNCTUATION = 4;

  /** What a clip cuts off or a shape covers is left out. */
  public static final int DROP_HIDDEN_TEXT = 8;

  /** What is drawn without ink, as over scanned pages, is left out. */
  public static final int DROP_INVISIBLE_TEXT = 16;

  /** The codes of the fonts in place of characters. */
  public static final int RAW_CHARACTER_CODES = 64;
  public static final int DROP_WATERMARKS = 128;

  /** The order of the content, without columns. */
  public static final int CONTENT_ORDER_ONLY = 256;
  public static final int IGNORE_POSITION_ADJUSTMENT = 512;
  public static final int WORD_ELEMENTS = 1;

  /** X, y, width, height. */
  public static final int WITH_BOXES = 2;
  public static final int WITH_STYLES = 4;

  /** ASCII, with references for all other characters. */
  public static final int UTF16_OUTPUT = 8;

  private Context context;
  private Lifetime document;
  private Lifetime text; // of the page that was read last: it ends with the next one

  /** Makes an extractor. */
  public TextExtractor() {
    this(TextExtractorCreate());
  }

  private TextExtractor(long handle) {
    super(new Lifetime(handle, TextExtractor::Destroy), handle);
    text = new Lifetime(0, none -> {}, lifetime());
  }

  Lifetime document() {
    return document;
  }

  Lifetime text() {
    return text;
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Which layers count, instead of those that the document shows at first. Null: all of them. */
  public synchronized void setOCGContext(Context context) {
    try (Lifetime use = lifetime().useAnew(); Lifetime contextUse = context == null ? null : context.use()) {
      SetOCGContext(handle(), handleOf(context));
      if (context != null) use.addNeed(contextUse);
      this.context = context;
    }
  }

  /** For pages whose columns are read from right to left. Holds from the next page on. */
  public synchronized void setRightToLeftLanguage(boolean rightToLeft) {
    try (Lifetime use = use()) {
      SetRightToLeftLanguage(handle(), rightToLeft);
    }
  }

  /** Whether it is so. */
  public synchronized boolean getRightToLeftLanguage() {
    try (Lifetime use = use()) {
      return GetRightToLeftLanguage(handle());
    }
  }

  /** Reads a page. */
  public void begin(Page page) {
    begin(page, null, 0);
  }

  /**
   * The same, but only what this rectangle touches, which may be null. Add up flags such as {@link #DROP_HIDDEN_TEXT}.
   */
  public synchronized void begin(Page page, Rect clip, int flags) {
    try (Lifetime use = lifetime().useAnew(); Lifetime pageUse = page.use();
         Lifetime contextUse = context == null ? null : context.use();
         Record clipRecord = clip == null ? null : clip.record()) {
      text.end();
      text = new Lifetime(0, none -> {}, use, pageUse);
      document = pageUse;
      use.replaceNeeds(
          () -> Begin(handle(), page.handle(), clip == null ? 0 : clipRecord.handle(), flags), pageUse);
      if (context != null) use.addNeed(contextUse);
    }
  }

  /** The text. Words that are broken at the end of a line can be put together. */
  public synchronized String getAsText(boolean dehyphen) {
    try (Lifetime use = use()) {
      return GetAsText(handle(), dehyphen);
    }
  }

  /** The text under an annotation of the page. */
  public synchronized String getTextUnderAnnot(Annot annot) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      return GetTextUnderAnnot(handle(), annot.handle());
    }
  }

  /** The text as XML. Add up flags such as {@link #WORD_ELEMENTS}. */
  public synchronized String getAsXML(int flags) {
    try (Lifetime use = use()) {
      return GetAsXML(handle(), flags);
    }
  }

  /** Parts of the text, each told by two numbers: its first unit, and how many there are. */
  public synchronized Highlights getHighlights(int... ranges) {
    requireNonNull(ranges);
    try (Lifetime use = use()) {
      return GetHighlights(handle(), ranges);
    }
  }

  /** How many words there are. */
  public synchronized int getWordCount() {
    try (Lifetime use = use()) {
      return GetWordCount(handle());
    }
  }

  /** How many lines there are. */
  public synchronized int getNumLines() {
    try (Lifetime use = use()) {
      return GetNumLines(handle());
    }
  }

  /** The first line; null on a page without text. It can be used until the extractor reads another page. */
  public synchronized TextLine getFirstLine() {
    try (Lifetime use = use()) {
      return TextLine.of(this, GetFirstLine(handle()));
    }
  }

  private static native long TextExtractorCreate();
  private static native void Destroy(long extractor);
  private static native void SetOCGContext(long extractor, long context);
  private static native void SetRightToLeftLanguage(long extractor, boolean rightToLeft);
  private static native boolean GetRightToLeftLanguage(long extractor);
  private static native void Begin(long extractor, long page, long clip, int flags);
  private static native String GetAsText(long extractor, boolean dehyphen);
  private static native String GetTextUnderAnnot(long extractor, long annot);
  private static native String GetAsXML(long extractor, int flags);
  private static native Highlights GetHighlights(long extractor, int[] ranges);
  private static native int GetWordCount(long extractor);
  private static native int GetNumLines(long extractor);
  private static native long GetFirstLine(long extractor);
  static native boolean LineIsValid(long line);
  static native long LineGetNextLine(long line);
  static native int LineGetNumWords(long line);
  static native boolean LineIsSimpleLine(long line);
  static native long LineGetBBox(long line);
  static native double[] LineGetQuad(long line);
  static native long LineGetFirstWord(long line);
  static native long LineGetWord(long line, int index);
  static native int LineGetCurrentNum(long line);
  static native long LineGetStyle(long line);
  static native int LineGetParagraphID(long line);
  static native int LineGetFlowID(long line);
  static native boolean LineEndsWithHyphen(long line);
  static native boolean WordIsValid(long word);
  static native long WordGetNextWord(long word);
  static native int WordGetNumGlyphs(long word);
  static native long WordGetBBox(long word);
  static native double[] WordGetQuad(long word);
  static native double[] WordGetGlyphQuad(long word, int glyph);
  static native long WordGetCharStyle(long word, int unit);
  static native long WordGetStyle(long word);
  static native int WordGetStringLen(long word);
  static native String WordGetString(long word);
  static native int WordGetCurrentNum(long word);
  static native long StyleGetFont(long style);
  static native String StyleGetFontName(long style);
  static native double StyleGetFontSize(long style);
  static native int StyleGetWeight(long style);
  static native boolean StyleIsItalic(long style);
  static native boolean StyleIsSerif(long style);
  static native int[] StyleGetColor(long style);
  static native void StyleDestroy(long style);
  static native boolean StyleEquals(long style, long other);
  static native boolean WordEquals(long word, long other);
  static native void WordDestroy(long word);
  static native boolean LineEquals(long line, long other);
  static native void LineDestroy(long line);
}
