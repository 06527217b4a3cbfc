package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import java.awt.geom.Point2D;

/** A line of several parts. */
public class PolyLine extends Line {
  public static final int POLYGON_CLOUD = 0;
  public static final int DIMENSION = 1;
  public static final int POLYGON_DIMENSION = 2;
  public static final int UNKNOWN_INTENT = 3;

  protected PolyLine(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static PolyLine of(Lifetime owner, long handle) {
    return handle == 0 ? null : new PolyLine(owner, handle);
  }

  /** Takes an object of a document for one. */
  public PolyLine(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static PolyLine create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return PolyLine.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** How many corners there are. */
  public int getVertexCount() {
    try (Lifetime use = use()) {
      return GetVertexCount(handle());
    }
  }

  /** Changes a corner, or adds one behind the last. */
  public void setVertex(int index, double x, double y) {
    try (Lifetime use = use()) {
      SetVertex(handle(), index, x, y);
    }
  }

  /** What it is for: {@link #POLYGON_CLOUD} and so on. */
  public int getIntentName() {
    try (Lifetime use = use()) {
      return GetIntentName(handle());
    }
  }

  /** Changes what it is for. */
  public void setIntentName(int intent) {
    try (Lifetime use = use()) {
      SetIntentName(handle(), intent);
    }
  }

  /** A corner, from 0. */
  public Point2D.Double getVertex(int index) {
    try (Lifetime use = use()) {
      return new Point2D.Double(GetVertexx(handle(), index), GetVertexy(handle(), index));
    }
  }

  private static native long Create(long doc, long position);
  private static native int GetVertexCount(long annot);
  private static native void SetVertex(long annot, int index, double x, double y);
  private static native int GetIntentName(long annot);
  private static native void SetIntentName(long annot, int intent);
  private static native double GetVertexx(long annot, int index);
  private static native double GetVertexy(long annot, int index);
}
