package com.kavello.pdf;

/** A line of text on a page. It can be used until its extractor reads another page. */
public final class TextLine extends TextRecord {
  private TextLine(TextExtractor extractor, long handle) {
    super(extractor, handle, TextExtractor::LineDestroy);
  }

  /** Null for a record that stands for the end. */
  static TextLine of(TextExtractor extractor, long handle) {
    if (TextExtractor.LineIsValid(handle)) return new TextLine(extractor, handle);
    TextExtractor.LineDestroy(handle);
    return null;
  }

  /** The next line; null behind the last one. */
  public TextLine getNextLine() {
    return ask(line -> of(extractor, TextExtractor.LineGetNextLine(line)));
  }

  /** How many words it has. */
  public int getNumWords() {
    return ask(TextExtractor::LineGetNumWords);
  }

  /** The first word; null for a line without any. */
  public TextWord getFirstWord() {
    return ask(line -> TextWord.of(extractor, TextExtractor.LineGetFirstWord(line)));
  }

  /** A word, from 0; null when there is none. */
  public TextWord getWord(int index) {
    return ask(line -> TextWord.of(extractor, TextExtractor.LineGetWord(line, index)));
  }

  /** Whether it runs from left to right, upright. */
  public boolean isSimpleLine() {
    return ask(TextExtractor::LineIsSimpleLine);
  }

  /** The rectangle around it. */
  public Rect getBBox() {
    return ask(line -> Rect.take(TextExtractor.LineGetBBox(line)));
  }

  /** Its corners, from the beginning of the baseline on: x and y of each. */
  public double[] getQuad() {
    return ask(TextExtractor::LineGetQuad);
  }

  /** Its number on the page, from 1. */
  public int getCurrentNum() {
    return ask(TextExtractor::LineGetCurrentNum);
  }

  /** The style of most of it. */
  public TextStyle getStyle() {
    return ask(line -> new TextStyle(extractor, TextExtractor.LineGetStyle(line)));
  }

  /** The number of its paragraph; 0 for none. */
  public int getParagraphID() {
    return ask(TextExtractor::LineGetParagraphID);
  }

  /** The number of its column. */
  public int getFlowID() {
    return ask(TextExtractor::LineGetFlowID);
  }

  /** Whether its last word goes on in the next line. */
  public boolean endsWithHyphen() {
    return ask(TextExtractor::LineEndsWithHyphen);
  }

  /** Whether both are the same line of a page. */
  @Override
  public boolean equals(Object other) {
    if (!(other instanceof TextLine) || ((TextLine) other).extractor != extractor) return false;
    return ask(line -> TextExtractor.LineEquals(line, ((TextLine) other).handle()));
  }

  @Override
  public int hashCode() {
    return getCurrentNum();
  }
}
