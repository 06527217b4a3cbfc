package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** Colours that run into each other. */
public final class Shading extends ObjectView {
  public static final int FUNCTION_BASED = 0;
  public static final int AXIAL = 1;
  public static final int RADIAL = 2;
  public static final int FREE_FORM_MESH = 3;
  public static final int LATTICE_FORM_MESH = 4;
  public static final int COONS_MESH = 5;
  public static final int TENSOR_MESH = 6;

  /** No shading. */
  public static final int NULL = 7;

  private Shading(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Shading of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Shading(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Shading(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** The kind of shading that an object stands for. */
  public static int getType(Obj object) {
    try (Lifetime objectUse = object.use()) {
      return GetTypeStatic(object.handle());
    }
  }

  /** The kind of shading: {@link #AXIAL} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** What its colours mean. */
  public ColorSpace getBaseColorSpace() {
    try (Lifetime use = use()) {
      return ColorSpace.of(lifetime(), GetBaseColorSpace(handle()));
    }
  }

  /** Whether it is cut to a rectangle. */
  public boolean hasBBox() {
    try (Lifetime use = use()) {
      return HasBBox(handle());
    }
  }

  /** That rectangle; zeros without one. */
  public Rect getBBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetBBox(handle()));
    }
  }

  /** Whether there is a colour where it does not reach. */
  public boolean hasBackground() {
    try (Lifetime use = use()) {
      return HasBackground(handle());
    }
  }

  /** That colour. */
  public ColorPt getBackground() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetBackground(handle()));
    }
  }

  /** Whether edges are to be smooth. */
  public boolean getAntialias() {
    try (Lifetime use = use()) {
      return GetAntialias(handle());
    }
  }

  /** Axial and radial: the parameter of the first colour. */
  public double getParamStart() {
    try (Lifetime use = use()) {
      return GetParamStart(handle());
    }
  }

  /** The parameter of the last colour. */
  public double getParamEnd() {
    try (Lifetime use = use()) {
      return GetParamEnd(handle());
    }
  }

  /** Whether the first colour goes on before its place. */
  public boolean isExtendStart() {
    try (Lifetime use = use()) {
      return IsExtendStart(handle());
    }
  }

  /** Whether the last colour goes on behind its place. */
  public boolean isExtendEnd() {
    try (Lifetime use = use()) {
      return IsExtendEnd(handle());
    }
  }

  /** Axial and radial: the colour of a parameter. */
  public ColorPt getColor(double t) {
    try (Lifetime use = use()) {
      return ColorPt.take(GetColor(handle(), t));
    }
  }

  /** Axial: the points between which the colours lie, x and y by turns. */
  public double[] getCoords() {
    try (Lifetime use = use()) {
      return GetCoords(handle());
    }
  }

  /** Radial: the circles between which they lie, x, y and radius by turns. */
  public double[] getCoordsRadial() {
    try (Lifetime use = use()) {
      return GetCoordsRadial(handle());
    }
  }

  /** Of a function: the least and greatest first parameter, then the same of the second. */
  public double[] getDomain() {
    try (Lifetime use = use()) {
      return GetDomain(handle());
    }
  }

  /** Of a function: from its parameters to the coordinates of the content. */
  public Matrix2D getMatrix() {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetMatrix(handle()));
    }
  }

  /** Of a function: the colour of two parameters. */
  public ColorPt getColor(double t1, double t2) {
    try (Lifetime use = use()) {
      return ColorPt.take(GetColor(handle(), t1, t2));
    }
  }

  private static native int GetTypeStatic(long object);
  private static native int GetType(long shading);
  private static native long GetBaseColorSpace(long shading);
  private static native boolean HasBBox(long shading);
  private static native long GetBBox(long shading);
  private static native boolean HasBackground(long shading);
  private static native long GetBackground(long shading);
  private static native boolean GetAntialias(long shading);
  private static native double GetParamStart(long shading);
  private static native double GetParamEnd(long shading);
  private static native boolean IsExtendStart(long shading);
  private static native boolean IsExtendEnd(long shading);
  private static native long GetColor(long shading, double t);
  private static native double[] GetCoords(long shading);
  private static native double[] GetCoordsRadial(long shading);
  private static native double[] GetDomain(long shading);
  private static native long GetMatrix(long shading);
  private static native long GetColor(long shading, double t1, double t2);
}
