package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;

/** A mark on text. */
public class TextMarkup extends Markup {
  protected TextMarkup(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static TextMarkup of(Lifetime owner, long handle) {
    return handle == 0 ? null : new TextMarkup(owner, handle);
  }

  /** Takes an object of a document for one. */
  public TextMarkup(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** How many parts of text are marked. */
  public int getQuadPointCount() {
    try (Lifetime use = use()) {
      return GetQuadPointCount(handle());
    }
  }

  /** Changes one, or adds one behind the last. */
  public void setQuadPoint(int index, QuadPoint quad) {
    try (Lifetime use = use()) {
      SetQuadPoint(handle(), index, quad.x1, quad.y1, quad.x2, quad.y2, quad.x3, quad.y3, quad.x4, quad.y4);
    }
  }

  /** The four corners of a part of the text, from 0. */
  public QuadPoint getQuadPoint(int index) {
    try (Lifetime use = use()) {
      long annot = handle();
      return new QuadPoint(GetQuadPointp1x(annot, index), GetQuadPointp1y(annot, index), GetQuadPointp2x(annot, index),
          GetQuadPointp2y(annot, index), GetQuadPointp3x(annot, index), GetQuadPointp3y(annot, index),
          GetQuadPointp4x(annot, index), GetQuadPointp4y(annot, index));
    }
  }

  private static native int GetQuadPointCount(long annot);
  private static native void SetQuadPoint(long annot, int index, double p1x, double p1y, double p2x, double p2y,
      double p3x, double p3y, double p4x, double p4y);
  private static native double GetQuadPointp1x(long annot, int index);
  private static native double GetQuadPointp1y(long annot, int index);
  private static native double GetQuadPointp2x(long annot, int index);
  private static native double GetQuadPointp2y(long annot, int index);
  private static native double GetQuadPointp3x(long annot, int index);
  private static native double GetQuadPointp3y(long annot, int index);
  private static native double GetQuadPointp4x(long annot, int index);
  private static native double GetQuadPointp4y(long annot, int index);
}
