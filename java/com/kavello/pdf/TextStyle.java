package com.kavello.pdf;

import com.kavello.sdf.Obj;

/** How text looks. It can be used until its extractor reads another page. */
public final class TextStyle extends TextRecord {
  TextStyle(TextExtractor extractor, long handle) {
    super(extractor, handle, TextExtractor::StyleDestroy);
  }

  /** The dictionary of the font. */
  public Obj getFont() {
    return ask(style -> Obj.of(extractor.document(), TextExtractor.StyleGetFont(style)));
  }

  /** The name of the font. */
  public String getFontName() {
    return ask(TextExtractor::StyleGetFontName);
  }

  public double getFontSize() {
    return ask(TextExtractor::StyleGetFontSize);
  }

  /**
   * How heavy the font is, as the document tells: 400 is regular, 700 bold. Many documents don't tell; then it is 400,
   * and the name of the font may say more.
   */
  public int getWeight() {
    return ask(TextExtractor::StyleGetWeight);
  }

  public boolean isItalic() {
    return ask(TextExtractor::StyleIsItalic);
  }

  public boolean isSerif() {
    return ask(TextExtractor::StyleIsSerif);
  }

  /** Red, green and blue, from 0 to 255. */
  public int[] getColor() {
    return ask(TextExtractor::StyleGetColor);
  }

  /** Whether both are the same style of a page. */
  @Override
  public boolean equals(Object other) {
    if (!(other instanceof TextStyle) || ((TextStyle) other).extractor != extractor) return false;
    return ask(style -> TextExtractor.StyleEquals(style, ((TextStyle) other).handle()));
  }

  @Override
  public int hashCode() {
    return getFontName().hashCode();
  }
}
