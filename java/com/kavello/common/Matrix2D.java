package com.kavello.common;

/** An affine matrix: a point (x, y) becomes (a x + c y + h, b x + d y + v). */
public final class Matrix2D {
  static {
    Library.load();
  }

  /** Leaves points where they are. */
  public static final Matrix2D IDENTITY = new Matrix2D(1, 0, 0, 1, 0, 0);

  public final double a;
  public final double b;
  public final double c;
  public final double d;
  public final double h;
  public final double v;

  /** A matrix of six numbers. */
  public Matrix2D(double a, double b, double c, double d, double h, double v) {
    this.a = a;
    this.b = b;
    this.c = c;
    this.d = d;
    this.h = h;
    this.v = v;
  }

  /** The matrix that applies the other one first and then this one. */
  public Matrix2D multiply(Matrix2D other) {
    return concat(other.a, other.b, other.c, other.d, other.h, other.v);
  }

  /** The same with the numbers of the other one. */
  public Matrix2D concat(double a, double b, double c, double d, double h, double v) {
    return new Matrix2D(
        this.a * a + this.c * b, this.b * a + this.d * b,
        this.a * c + this.c * d, this.b * c + this.d * d,
        this.a * h + this.c * v + this.h, this.b * h + this.d * v + this.v);
  }

  /** Moves points before they are transformed by this matrix. */
  public Matrix2D postTranslate(double x, double y) {
    return concat(1, 0, 0, 1, x, y);
  }

  /** Moves points after that. */
  public Matrix2D translate(double x, double y) {
    return new Matrix2D(a, b, c, d, h + x, v + y);
  }

  /** Scales points before that. */
  public Matrix2D scale(double x, double y) {
    return concat(x, 0, 0, y, 0, 0);
  }

  /** The matrix (cos, -sin, sin, cos, 0, 0) of an angle in radians. */
  public static Matrix2D rotationMatrix(double angle) {
    double cos = Math.cos(angle);
    double sin = Math.sin(angle);
    return new Matrix2D(cos, -sin, sin, cos, 0, 0);
  }

  /** The matrix that undoes this one; the identity when none does. */
  public Matrix2D inverse() {
    double determinant = a * d - b * c;
    if (determinant == 0) return IDENTITY;
    return new Matrix2D(
        d / determinant, -b / determinant, -c / determinant, a / determinant,
        (c * v - d * h) / determinant, (b * h - a * v) / determinant);
  }

  /** Where a point goes: x and y. */
  public double[] mult(double x, double y) {
    return new double[] {a * x + c * y + h, b * x + d * y + v};
  }

  @Override
  public boolean equals(Object other) {
    if (!(other instanceof Matrix2D)) return false;
    Matrix2D m = (Matrix2D) other;
    return a == m.a && b == m.b && c == m.c && d == m.d && h == m.h && v == m.v;
  }

  @Override
  public int hashCode() {
    return NumberHash.of(a, b, h, v);
  }

  @Override
  public String toString() {
    return "Matrix2D(" + a + ", " + b + ", " + c + ", " + d + ", " + h + ", " + v + ")";
  }

  /** For the classes of the library: a native record of this matrix. */
  public Record record() {
    return new Record(Matrix2DCreate(a, b, c, d, h, v), Matrix2D::Destroy);
  }

  /** For the classes of the library: reads a native record and frees it; null for none. */
  public static Matrix2D take(long record) {
    if (record == 0) return null;
    try {
      double[] all = Get(record);
      return new Matrix2D(all[0], all[1], all[2], all[3], all[4], all[5]);
    } finally {
      Destroy(record);
    }
  }

  private static native long Matrix2DCreate(double a, double b, double c, double d, double h, double v);
  private static native void Destroy(long matrix);
  private static native double[] Get(long matrix);
  private static native void Set(long matrix, double a, double b, double c, double d, double h, double v);
  private static native void Concat(long matrix, double a, double b, double c, double d, double h, double v);
  private static native long Multiply(long matrix, long other);
  private static native boolean Equals(long matrix, long other);
  private static native int HashCode(long matrix);
  private static native double[] Mult(long matrix, double x, double y);
  private static native long Inverse(long matrix);
  private static native void Translate(long matrix, double x, double y);
  private static native void PreTranslate(long matrix, double x, double y);
  private static native void PostTranslate(long matrix, double x, double y);
  private static native void Scale(long matrix, double x, double y);
  private static native long RotationMatrix(double angle);
  private static native double getA(long matrix);
  private static native double getB(long matrix);
  private static native double getC(long matrix);
  private static native double getD(long matrix);
  private static native double getH(long matrix);
  private static native double getV(long matrix);
  private static native void setA(long matrix, double value);
  private static native void setB(long matrix, double value);
  private static native void setC(long matrix, double value);
  private static native void setD(long matrix, double value);
  private static native void setH(long matrix, double value);
  private static native void setV(long matrix, double value);
}
