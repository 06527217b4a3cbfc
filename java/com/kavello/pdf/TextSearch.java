package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.pdf.ocg.Context;
import com.kavello.sdf.Doc;

/**
 * Finds words, or what fits a regular expression, in the pages of a document, also across the ends of
 * lines.<pre>search.begin(doc, "tree", TextSearch.WHOLE_WORD, 1, 0); TextSearchResult hit = search.run();</pre>
 */
public final class TextSearch extends NativeObject implements AutoCloseable {
  /** In Perl's syntax. */
  public static final int REG_EXPRESSION = 1;
  public static final int CASE_SENSITIVE = 2;

  /** Blanks and ASCII punctuation end words. */
  public static final int WHOLE_WORD = 4;

  /** From the last page to the first one. */
  public static final int SEARCH_UP = 8;

  /** A run also ends with each page. */
  public static final int PAGE_STOP = 16;

  /** Fill the highlights. */
  public static final int HIGHLIGHT = 32;

  /** Fill the text around the hit. */
  public static final int AMBIENT_STRING = 64;

  /** Blanks, line feeds and hyphens as the extractor gives them. */
  public static final int RAW_TEXT = 128;

  /** The order of the content, without columns. */
  public static final int CONTENT_ORDER = 256;
  public static final int DONE = 0;

  /** The end of a page. */
  public static final int PAGE = 1;
  public static final int FOUND = 2;
  public static final int CANCELLED = 3;

  private Context context;

  /** Makes a search. */
  public TextSearch() {
    this(TextSearchCreate());
  }

  private TextSearch(long handle) {
    super(new Lifetime(handle, TextSearch::Delete), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /**
   * Begins a search, from one page to another; below 1 they are the first and the last. False when there are no such
   * pages, or the pattern is empty or no regular expression although it should be one. Add up modes such as {@link
   * #WHOLE_WORD}.
   */
  public synchronized boolean begin(Doc doc, String pattern, int mode, int startPage, int endPage) {
    requireNonNull(pattern);
    try (Lifetime use = lifetime().useAnew(); Lifetime docUse = doc.use();
         Lifetime contextUse = context == null ? null : context.use()) {
      use.addNeed(docUse); // also when this fails
      boolean hasBegun = Begin(handle(), doc.handle(), pattern, mode, startPage, endPage);
      use.setNeeds(docUse);
      if (context != null) use.addNeed(contextUse);
      return hasBegun;
    }
  }

  /** Looks for the next place. */
  public synchronized TextSearchResult run() {
    try (Lifetime use = use()) {
      return Run(handle());
    }
  }

  /** Goes on with another pattern, from where it is; false as above. */
  public synchronized boolean setPattern(String pattern) {
    requireNonNull(pattern);
    try (Lifetime use = use()) {
      return SetPattern(handle(), pattern);
    }
  }

  /** What the search is asked for. */
  public synchronized int getMode() {
    try (Lifetime use = use()) {
      return GetMode(handle());
    }
  }

  /** Changes that. */
  public synchronized void setMode(int mode) {
    try (Lifetime use = use()) {
      SetMode(handle(), mode);
    }
  }

  /** The page where it is; -1 before the search, and 0 at its end. */
  public synchronized int getCurrentPage() {
    try (Lifetime use = use()) {
      return GetCurrentPage(handle());
    }
  }

  /** For pages whose columns are read from right to left. */
  public synchronized void setRightToLeftLanguage(boolean rightToLeft) {
    try (Lifetime use = use()) {
      SetRightToLeftLanguage(handle(), rightToLeft);
    }
  }

  /** Which layers count, instead of those that the document shows at first. Null: all of them. */
  public synchronized void setOCGContext(Context context) {
    try (Lifetime use = lifetime().useAnew(); Lifetime contextUse = context == null ? null : context.use()) {
      SetOCGContext(handle(), handleOf(context));
      if (context != null) use.addNeed(contextUse);
      this.context = context;
    }
  }

  /** How many letters of the text before a place are told at most: 30 at first. */
  public synchronized void setAmbientLettersBefore(int count) {
    try (Lifetime use = use()) {
      SetAmbientLettersBefore(handle(), count);
    }
  }

  /** The same of the text behind it: 70 at first. */
  public synchronized void setAmbientLettersAfter(int count) {
    try (Lifetime use = use()) {
      SetAmbientLettersAfter(handle(), count);
    }
  }

  /** How many words are: 1 at first. */
  public synchronized void setAmbientWordsBefore(int count) {
    try (Lifetime use = use()) {
      SetAmbientWordsBefore(handle(), count);
    }
  }

  /** The same of the text behind it: 9 at first. */
  public synchronized void setAmbientWordsAfter(int count) {
    try (Lifetime use = use()) {
      SetAmbientWordsAfter(handle(), count);
    }
  }

  private static native long TextSearchCreate();
  private static native void Delete(long search);
  private static native boolean Begin(long search, long doc, String pattern, int mode, int startPage, int endPage);
  private static native TextSearchResult Run(long search);
  private static native boolean SetPattern(long search, String pattern);
  private static native int GetMode(long search);
  private static native void SetMode(long search, int mode);
  private static native int GetCurrentPage(long search);
  private static native void SetRightToLeftLanguage(long search, boolean rightToLeft);
  private static native void SetOCGContext(long search, long context);
  private static native void SetAmbientLettersBefore(long search, int count);
  private static native void SetAmbientLettersAfter(long search, int count);
  private static native void SetAmbientWordsBefore(long search, int count);
  private static native void SetAmbientWordsAfter(long search, int count);
}
