package com.kavello.pdf;

import com.kavello.common.Library;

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

  @Override
  public boolean equals(Object other) {
    if (!(other instanceof Rect)) return false;
    Rect rect = (Rect) other;
    return x1 == rect.x1 && y1 == rect.y1 && x2 == rect.x2 && y2 == rect.y2;
  }

  @Override
  public int hashCode() {
    return digits(x1) | digits(x2) << 8 | digits(y1) << 16 | digits(y2) << 24;
  }

  // Four bits of the whole number, and four of the hundredths
  private static int digits(double value) {
    return whole(value) & 15 | (whole(100 * value) & 15) << 4;
  }

  private static int whole(double value) {
    return value == value && Math.abs(value) < 1L << 31 ? (int) value : 0;
  }

  @Override
  public String toString() {
    return "Rect(" + x1 + ", " + y1 + ", " + x2 + ", " + y2 + ")";
  }

  /** What a call does with the native record of a rectangle. */
  interface Use<T> {
    T apply(long record);
  }

  /** Makes a native record for the length of a call. */
  <T> T lend(Use<T> call) {
    long record = RectCreate(x1, y1, x2, y2);
    try {
      return call.apply(record);
    } finally {
      Destroy(record);
    }
  }

  /** Reads a native record and frees it. */
  static Rect take(long record) {
    try {
      double[] corners = Get(record);
      return new Rect(corners[0], corners[1], corners[2], corners[3]);
    } finally {
      Destroy(record);
    }
  }

  private static native long RectCreate(double x1, double y1, double x2, double y2);
  private static native void Destroy(long rect);
  private static native double[] Get(long rect);
}
