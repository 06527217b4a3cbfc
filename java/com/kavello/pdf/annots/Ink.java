package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import java.awt.geom.Point2D;

/** Strokes that were drawn by hand. */
public final class Ink extends Markup {
  private Ink(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Ink of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Ink(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Ink(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Ink create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Ink.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** How many strokes there are. */
  public int getPathCount() {
    try (Lifetime use = use()) {
      return GetPathCount(handle());
    }
  }

  /** How many points a stroke has. */
  public int getPointCount(int path) {
    try (Lifetime use = use()) {
      return GetPointCount(handle(), path);
    }
  }

  /** Changes a point of a stroke, and adds those that are missing before it. */
  public void setPoint(int path, int index, double x, double y) {
    try (Lifetime use = use()) {
      SetPoint(handle(), path, index, x, y);
    }
  }

  /** Takes away what a rubber touches on its way between two points; false when that is nothing. */
  public boolean erase(double x1, double y1, double x2, double y2, double width) {
    try (Lifetime use = use()) {
      return Erase(handle(), x1, y1, x2, y2, width);
    }
  }

  /** Whether it marks text like a highlighter. */
  public boolean getHighlightIntent() {
    try (Lifetime use = use()) {
      return GetHighlightIntent(handle());
    }
  }

  /** Changes that. */
  public void setHighlightIntent(boolean value) {
    try (Lifetime use = use()) {
      SetHighlightIntent(handle(), value);
    }
  }

  /** A point of a stroke; zeros when there is none. */
  public Point2D.Double getPoint(int path, int index) {
    try (Lifetime use = use()) {
      return new Point2D.Double(GetPointx(handle(), path, index), GetPointy(handle(), path, index));
    }
  }

  /** The same with whole strokes. */
  public boolean erasePaths(double x1, double y1, double x2, double y2, double width) {
    try (Lifetime use = use()) {
      return ErasePaths(handle(), x1, y1, x2, y2, width);
    }
  }

  /** The same with an array of strokes that no annotation has. */
  public static boolean erasePoints(Obj strokes, double x1, double y1, double x2, double y2, double width) {
    try (Lifetime strokesUse = strokes.use()) {
      return ErasePoints(strokes.handle(), 0, x1, y1, x2, y2, width);
    }
  }

  /** Whether its strokes are drawn as smooth curves. */
  public boolean getSmoothing() {
    try (Lifetime use = use()) {
      return GetSmoothing(handle());
    }
  }

  /** Changes whether its strokes are smooth. */
  public void setSmoothing(boolean smoothing) {
    try (Lifetime use = use()) {
      SetSmoothing(handle(), smoothing);
    }
  }

  /** How its colour mixes with what lies below, see {@link com.kavello.pdf.GState#getBlendMode}. */
  public int getBlendMode() {
    try (Lifetime use = use()) {
      return GetBlendMode(handle());
    }
  }

  /** Changes how its colour mixes with what lies below. */
  public void setBlendMode(int mode) {
    try (Lifetime use = use()) {
      SetBlendMode(handle(), mode);
    }
  }

  /** A smooth curve through points, x and y by turns: its start, and for each part two control points and an end. */
  public static double[] getBezierControlPoints(double[] points) {
    return GetBezierControlPoints(requireNonNull(points));
  }

  private static native long Create(long doc, long position);
  private static native int GetPathCount(long annot);
  private static native int GetPointCount(long annot, int path);
  private static native void SetPoint(long annot, int path, int index, double x, double y);
  private static native boolean Erase(long annot, double x1, double y1, double x2, double y2, double width);
  private static native boolean GetHighlightIntent(long annot);
  private static native void SetHighlightIntent(long annot, boolean value);
  private static native double GetPointx(long annot, int path, int index);
  private static native double GetPointy(long annot, int path, int index);
  private static native boolean ErasePaths(long annot, double x1, double y1, double x2, double y2, double width);
  private static native boolean ErasePoints(
      long strokes, long rect, double x1, double y1, double x2, double y2, double width);
  private static native boolean GetSmoothing(long annot);
  private static native void SetSmoothing(long annot, boolean smoothing);
  private static native int GetBlendMode(long annot);
  private static native void SetBlendMode(long annot, int mode);
  private static native double[] GetBezierControlPoints(double[] points);
}
