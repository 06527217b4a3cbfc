package com.kavello.pdf;

/** A word on a page. It can be used until its extractor reads another page. */
public final class TextWord extends TextRecord {
  private TextWord(TextExtractor extractor, long handle) {
    super(extractor, handle, TextExtractor::WordDestroy);
  }

  /** Null for a record that stands for the end. */
  static TextWord of(TextExtractor extractor, long handle) {
    if (TextExtractor.WordIsValid(handle)) return new TextWord(extractor, handle);
    TextExtractor.WordDestroy(handle);
    return null;
  }

  /** The next word of the line; null behind the last one. */
  public TextWord getNextWord() {
    return ask(word -> of(extractor, TextExtractor.WordGetNextWord(word)));
  }

  /** The text. */
  public String getString() {
    return ask(TextExtractor::WordGetString);
  }

  /** How many glyphs show it: a ligature is one. */
  public int getNumGlyphs() {
    return ask(TextExtractor::WordGetNumGlyphs);
  }

  /** The rectangle around it. */
  public Rect getBBox() {
    return ask(word -> Rect.take(TextExtractor.WordGetBBox(word)));
  }

  /** Its corners, from the beginning of the baseline on: x and y of each. */
  public double[] getQuad() {
    return ask(TextExtractor::WordGetQuad);
  }

  /** The same of a glyph, from 0. */
  public double[] getGlyphQuad(int glyph) {
    return ask(word -> TextExtractor.WordGetGlyphQuad(word, glyph));
  }

  /** The style of a character, from 0. */
  public TextStyle getCharStyle(int index) {
    return ask(word -> new TextStyle(extractor, TextExtractor.WordGetCharStyle(word, index)));
  }

  /** The style of most of it. */
  public TextStyle getStyle() {
    return ask(word -> new TextStyle(extractor, TextExtractor.WordGetStyle(word)));
  }

  /** Its number in the line, from 1. */
  public int getCurrentNum() {
    return ask(TextExtractor::WordGetCurrentNum);
  }

  /** Whether both are the same word of a page. */
  @Override
  public boolean equals(Object other) {
    if (!(other instanceof TextWord) || ((TextWord) other).extractor != extractor) return false;
    return ask(word -> TextExtractor.WordEquals(word, ((TextWord) other).handle()));
  }

  @Override
  public int hashCode() {
    return getCurrentNum();
  }
}
