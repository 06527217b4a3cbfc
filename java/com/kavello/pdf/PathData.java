package com.kavello.pdf;

/** A path: operators, and the numbers of their points, x and y by turns. */
public final class PathData {
  /** Goes to a point. */
  public static final byte MOVE_TO = 1;

  /** A line to a point. */
  public static final byte LINE_TO = 2;

  /** A curve with two control points. */
  public static final byte CUBIC_TO = 3;

  /** A curve with one control point; only outlines of glyphs have these. */
  public static final byte CONIC_TO = 4;

  /** A rectangle: its lower left corner, its width and its height. */
  public static final byte RECT = 5;

  /** A line back to where the part began. */
  public static final byte CLOSE_PATH = 6;

  private final boolean isDefined;
  private final byte[] operators;
  private final double[] points;

  // Called by the native library
  private PathData(boolean isDefined, byte[] operators, double[] points) {
    this.isDefined = isDefined;
    this.operators = operators;
    this.points = points;
  }

  /** False for a glyph that the font does not have. */
  public boolean isDefined() {
    return isDefined;
  }

  /** The operators. */
  public byte[] getOperators() {
    return operators.clone();
  }

  /** The numbers of their points. */
  public double[] getPoints() {
    return points.clone();
  }
}
