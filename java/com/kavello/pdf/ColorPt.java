package com.kavello.pdf;

import com.kavello.common.Library;
import com.kavello.common.NumberHash;
import com.kavello.common.Record;
import java.util.Arrays;

/** A colour: its components, whose meaning a {@link ColorSpace} tells. There are always four at least. */
public final class ColorPt {
  static {
    Library.load();
  }

  private static final int LEAST = 4;

  private final double[] components;

  /** A colour of these components; those that are missing up to four are 0. */
  public ColorPt(double... components) {
    this.components = Arrays.copyOf(components, Math.max(components.length, LEAST));
  }

  /** A component, from 0. */
  public double get(int index) {
    return components[index];
  }

  /** How many components there are. */
  public int size() {
    return components.length;
  }

  @Override
  public boolean equals(Object other) {
    if (!(other instanceof ColorPt) || ((ColorPt) other).size() != size()) return false;
    for (int i = 0; i < size(); i++) {
      if (components[i] != ((ColorPt) other).components[i]) return false;
    }
    return true;
  }

  @Override
  public int hashCode() {
    return NumberHash.of(components[0], components[1], components[2], components[3]);
  }

  @Override
  public String toString() {
    return "ColorPt" + Arrays.toString(components);
  }

  /** For the classes of the library: a native record of this colour. */
  public Record record() {
    long point = ColorPtCreate(components[0], components[1], components[2], components[3]);
    if (size() > LEAST) {
      SetColorantNum(point, size());
      for (int i = 0; i < size(); i++) Set(point, i, components[i]);
    }
    return new Record(point, ColorPt::Destroy);
  }

  /** For the classes of the library: reads a native record and frees it; null for none. */
  public static ColorPt take(long record) {
    if (record == 0) return null;
    try {
      return new ColorPt(GetAll(record));
    } finally {
      Destroy(record);
    }
  }

  static ColorPt read(Record record) {
    return new ColorPt(GetAll(record.handle()));
  }

  private static native long ColorPtCreate(double x, double y, double z, double w);
  private static native void Destroy(long point);
  private static native boolean Equals(long point, long other);
  private static native int HashCode(long point);
  private static native void Set(long point, double x, double y, double z, double w);
  private static native void Set(long point, int index, double value);
  private static native double Get(long point, int index);
  private static native double[] GetAll(long point);
  private static native void SetColorantNum(long point, int count);
}
