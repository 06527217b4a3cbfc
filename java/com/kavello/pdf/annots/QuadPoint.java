package com.kavello.pdf.annots;

/** Four corners of an area on a page. */
public final class QuadPoint {
  public final double x1;
  public final double y1;
  public final double x2;
  public final double y2;
  public final double x3;
  public final double y3;
  public final double x4;
  public final double y4;

  /** An area between four corners. */
  public QuadPoint(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4) {
    this.x1 = x1;
    this.y1 = y1;
    this.x2 = x2;
    this.y2 = y2;
    this.x3 = x3;
    this.y3 = y3;
    this.x4 = x4;
    this.y4 = y4;
  }
}
