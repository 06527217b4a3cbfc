package com.kavello.pdf;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NumberHash;
import com.kavello.common.Record;
import com.kavello.sdf.Obj;

/** A rectangle, told by two opposite corners in any order. */
public final class Rect {
  static {
    Library.load();
  }

  public final double x1;
  public final double y1;
  public final double x2;
  public final double y2;

  /** A rectangle between two corners. */
  public Rect(double x1, double y1, double x2, double y2) {
    this.x1 = x1;
    this.y1 = y1;
    this.x2 = x2;
    this.y2 = y2;
  }

  /** Reads an array of four numbers; any other object gives a rectangle of zeros. */
  public static Rect read(Obj array) {
    try (Lifetime use = array.use()) {
      return take(RectCreate(array.handle()));
    }
  }

  /** Writes the numbers into an array of four elements; false when it is none. */
  public boolean write(Obj array) {
    try (Lifetime use = array.use(); Record record = record()) {
      return Update(record.handle(), array.handle());
    }
  }

  /** How wide it is; never negative. */
  public double width() {
    return Math.abs(x2 - x1);
  }

  /** How high it is; never negative. */
  public double height() {
    return Math.abs(y2 - y1);
  }

  /** Whether a point lies in it or on its edge. */
  public boolean contains(double x, double y) {
    return Math.min(x1, x2) <= x && x <= Math.max(x1, x2) && Math.min(y1, y2) <= y && y <= Math.max(y1, y2);
  }

  /** The same rectangle from its lower left to its upper right corner. */
  public Rect normalize() {
    return new Rect(Math.min(x1, x2), Math.min(y1, y2), Math.max(x1, x2), Math.max(y1, y2));
  }

  /** What both have in common; null when that has no area. */
  public Rect intersect(Rect other) {
    try (Record shared = record(); Record first = record(); Record second = other.record()) {
      return IntersectRect(shared.handle(), first.handle(), second.handle()) ? read(shared) : null;
    }
  }

  /** The rectangle with each side moved outwards, or inwards for a negative amount. */
  public Rect inflate(double amount) {
    return inflate(amount, amount);
  }

  /** The same with an amount for each direction. */
  public Rect inflate(double x, double y) {
    try (Record record = record()) {
      Inflate(record.handle(), x, y);
      return read(record);
    }
  }

  @Override
  public boolean equals(Object other) {
    if (!(other instanceof Rect)) return false;
    Rect rect = (Rect) other;
    return x1 == rect.x1 && y1 == rect.y1 && x2 == rect.x2 && y2 == rect.y2;
  }

  @Override
  public int hashCode() {
    return NumberHash.of(x1, x2, y1, y2);
  }

  @Override
  public String toString() {
    return "Rect(" + x1 + ", " + y1 + ", " + x2 + ", " + y2 + ")";
  }

  /** For the classes of the library: a native record of this rectangle. */
  public Record record() {
    return new Record(RectCreate(x1, y1, x2, y2), Rect::Destroy);
  }

  /** For the classes of the library: reads a native record and frees it; null for none. */
  public static Rect take(long handle) {
    if (handle == 0) return null;
    try (Record record = new Record(handle, Rect::Destroy)) {
      return read(record);
    }
  }

  private static Rect read(Record record) {
    double[] corners = Get(record.handle());
    return new Rect(corners[0], corners[1], corners[2], corners[3]);
  }

  private static native long RectCreate(double x1, double y1, double x2, double y2);
  private static native long RectCreate(long array);
  private static native void Destroy(long rect);
  private static native void Attach(long rect, long array);
  private static native boolean Update(long rect, long array);
  private static native double[] Get(long rect);
  private static native void Set(long rect, double x1, double y1, double x2, double y2);
  private static native double GetX1(long rect);
  private static native double GetY1(long rect);
  private static native double GetX2(long rect);
  private static native double GetY2(long rect);
  private static native void SetX1(long rect, double x1);
  private static native void SetY1(long rect, double y1);
  private static native void SetX2(long rect, double x2);
  private static native void SetY2(long rect, double y2);
  private static native double Width(long rect);
  private static native double Height(long rect);
  private static native boolean Contains(long rect, double x, double y);
  private static native boolean IntersectRect(long rect, long first, long second);
  private static native void Normalize(long rect);
  private static native void Inflate(long rect, double amount);
  private static native void Inflate(long rect, double x, double y);
  private static native boolean Equals(long rect, long other);
  private static native int HashCode(long rect);
}
