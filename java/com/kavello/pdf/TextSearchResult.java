package com.kavello.pdf;

/** What a run of a {@link TextSearch} has found. */
public final class TextSearchResult implements AutoCloseable {
  /** The search is at its end. */
  public static final int DONE = 0;

  /** A page is at its end. */
  public static final int PAGE = 1;

  /** The pattern was found. */
  public static final int FOUND = 2;

  private final int code;
  private final int page;
  private final String text;
  private final String ambient;
  private final Highlights highlights;

  private TextSearchResult(int code, int page, String text, String ambient, long highlights) {
    this.code = code;
    this.page = page;
    this.text = text;
    this.ambient = ambient;
    this.highlights = Highlights.of(highlights);
  }

  /** {@link #DONE} and so on. */
  public int getCode() {
    return code;
  }

  /** The page where that was. */
  public int getPageNum() {
    return page;
  }

  /** The text that was found. */
  public String getResultStr() {
    return text;
  }

  /** It with the text around it, in a search with {@link TextSearch#AMBIENT_STRING}. */
  public String getAmbientStr() {
    return ambient;
  }

  /** Where it stands, in a search with {@link TextSearch#HIGHLIGHT}; it ends with this result. */
  public Highlights getHighlights() {
    return highlights;
  }

  /** Frees the highlights. */
  @Override
  public void close() {
    highlights.close();
  }
}
