package com.kavello.pdf;

/** How the border of an annotation looks. */
public final class BorderStyle {
  public static final int SOLID = 0;
  public static final int DASHED = 1;

  /** As if it stood out. */
  public static final int BEVELED = 2;

  /** As if it lay deeper. */
  public static final int INSET = 3;

  /** Only its lower side. */
  public static final int UNDERLINE = 4;

  public final int style;
  public final double width;

  /** The radii of its corners. */
  public final int horizontalRadius;

  public final int verticalRadius;
  private final double[] dashes;

  /** A border with sharp corners; dashes and gaps come by turns. */
  public BorderStyle(int style, double width, double... dashes) {
    this(style, width, dashes, 0, 0);
  }

  /** A border with round corners. */
  public BorderStyle(int style, double width, double[] dashes, int horizontalRadius, int verticalRadius) {
    this.style = style;
    this.width = width;
    this.horizontalRadius = horizontalRadius;
    this.verticalRadius = verticalRadius;
    this.dashes = dashes.clone();
  }

  /** Dashes and gaps by turns. */
  public double[] dashes() {
    return dashes.clone();
  }
}
