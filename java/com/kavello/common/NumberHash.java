package com.kavello.common;

/** The hash codes of values that consist of numbers, which the native library makes, too. */
public final class NumberHash {
  private NumberHash() {}

  /** Two digits of 4 bits for each number: one for its whole part and one for its hundredths. */
  public static int of(double a, double b, double c, double d) {
    return digits(a) | digits(b) << 8 | digits(c) << 16 | digits(d) << 24;
  }

  private static int digits(double value) {
    return whole(value) & 15 | (whole(100 * value) & 15) << 4;
  }

  private static int whole(double value) {
    return Math.abs(value) < 1L << 31 ? (int) value : 0;
  }
}
