package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** A text as its font lays it out: which glyphs, and where. */
public final class ShapedText extends NativeObject implements AutoCloseable {
  public static final int FULL_SHAPING = 0;
  public static final int PARTIAL_SHAPING = 1;
  public static final int NO_SHAPING = 2;
  public static final int NO_SHAPING_FAILURE = 0;

  /** Only composite fonts can be shaped. */
  public static final int UNSUPPORTED_FONT_TYPE = 1;

  /** Codes are no glyph indices, so ligatures and the like are left out. */
  public static final int NOT_INDEX_ENCODED = 2;
  public static final int FONT_DATA_NOT_FOUND = 3;

  private ShapedText(long handle, Lifetime... needs) {
    super(new Lifetime(handle, ShapedText::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static ShapedText of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new ShapedText(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether the font has shaped the text: {@link #FULL_SHAPING} and so on. */
  public int getShapingStatus() {
    try (Lifetime use = use()) {
      return GetShapingStatus(handle());
    }
  }

  /** Why it has not. */
  public int getFailureReason() {
    try (Lifetime use = use()) {
      return GetFailureReason(handle());
    }
  }

  /** The text. */
  public String getText() {
    try (Lifetime use = use()) {
      return GetText(handle());
    }
  }

  /** The units of the places: so many are the size of the font. */
  public double getScale() {
    try (Lifetime use = use()) {
      return GetScale(handle());
    }
  }

  /** How many glyphs there are. */
  public int getNumGlyphs() {
    try (Lifetime use = use()) {
      return GetNumGlyphs(handle());
    }
  }

  /** The number of a glyph in the font. */
  public int getGlyph(int index) {
    try (Lifetime use = use()) {
      return GetGlyph(handle(), index);
    }
  }

  /** Where it stands. */
  public double getGlyphXPos(int index) {
    try (Lifetime use = use()) {
      return GetGlyphXPos(handle(), index);
    }
  }

  /** How high it stands. */
  public double getGlyphYPos(int index) {
    try (Lifetime use = use()) {
      return GetGlyphYPos(handle(), index);
    }
  }

  private static native int GetShapingStatus(long text);
  private static native int GetFailureReason(long text);
  private static native String GetText(long text);
  private static native double GetScale(long text);
  private static native int GetNumGlyphs(long text);
  private static native int GetGlyph(long text, int index);
  private static native double GetGlyphXPos(long text, int index);
  private static native double GetGlyphYPos(long text, int index);
  private static native void Destroy(long text);
}
