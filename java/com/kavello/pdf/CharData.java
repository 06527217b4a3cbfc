package com.kavello.pdf;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.Record;

/** A character in a run of text. */
public final class CharData {
  static {
    Library.load();
  }

  private final int code;
  private final double x;
  private final double y;
  private final byte[] data;

  private CharData(int code, double x, double y, byte[] data) {
    this.code = code;
    this.x = x;
    this.y = y;
    this.data = data;
  }

  static CharData of(Lifetime owner, long character) {
    return new CharData(
        GetCharCode(character), GetGlyphX(character), GetGlyphY(character), GetCharData(character));
  }

  /** The code, as a number. */
  public int getCharCode() {
    return code;
  }

  /** Where the glyph stands. */
  public double getGlyphX() {
    return x;
  }

  /** And how high. */
  public double getGlyphY() {
    return y;
  }

  /** The bytes of the code. */
  public byte[] getCharData() {
    return data.clone();
  }

  Record record() {
    return new Record(CharDataCreate(code, x, y, data), CharData::Destroy);
  }

  private static native long CharDataCreate(int code, double x, double y, byte[] data);
  private static native void Destroy(long character);
  private static native byte[] GetCharData(long character);
  private static native int GetCharCode(long character);
  private static native double GetGlyphX(long character);
  private static native double GetGlyphY(long character);
}
