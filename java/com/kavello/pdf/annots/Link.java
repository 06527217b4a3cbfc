package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Action;
import com.kavello.pdf.Annot;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** An area that leads somewhere when it is clicked. */
public final class Link extends Annot {
  public static final int HIGHLIGHTING_NONE = 0;
  public static final int HIGHLIGHTING_INVERT = 1;
  public static final int HIGHLIGHTING_OUTLINE = 2;
  public static final int HIGHLIGHTING_PUSH = 3;

  private Link(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Link of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Link(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Link(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Link create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Link.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** The same with what happens when it is clicked. */
  public static Link create(Doc doc, Rect position, Action action) {
    try (Lifetime docUse = doc.use(); Lifetime actionUse = action.use(); Record record = position.record()) {
      return of(docUse, Create(doc.handle(), record.handle(), action.handle()));
    }
  }

  /** What happens when it is clicked; null for nothing. */
  public Action getAction() {
    try (Lifetime use = use()) {
      return Action.of(lifetime(), GetAction(handle()));
    }
  }

  /** Changes what happens. */
  public void setAction(Action action) {
    try (Lifetime use = use(); Lifetime actionUse = action.use()) {
      SetAction(handle(), action.handle());
    }
  }

  /** Lets nothing happen. */
  public void removeAction() {
    try (Lifetime use = use()) {
      RemoveAction(handle());
    }
  }

  /** How it looks when it is clicked: {@link #HIGHLIGHTING_INVERT} and so on. */
  public int getHighlightingMode() {
    try (Lifetime use = use()) {
      return GetHighlightingMode(handle());
    }
  }

  /** Changes that. */
  public void setHighlightingMode(int mode) {
    try (Lifetime use = use()) {
      SetHighlightingMode(handle(), mode);
    }
  }

  /** How many parts the area has. Until one is set, the rectangle is the only one. */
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

  /** The four corners of a part of the area, from 0. */
  public QuadPoint getQuadPoint(int index) {
    try (Lifetime use = use()) {
      long annot = handle();
      return new QuadPoint(GetQuadPointp1x(annot, index), GetQuadPointp1y(annot, index), GetQuadPointp2x(annot, index),
          GetQuadPointp2y(annot, index), GetQuadPointp3x(annot, index), GetQuadPointp3y(annot, index),
          GetQuadPointp4x(annot, index), GetQuadPointp4y(annot, index));
    }
  }

  private static native long Create(long doc, long position);
  private static native long Create(long doc, long position, long action);
  private static native long GetAction(long annot);
  private static native void SetAction(long annot, long action);
  private static native void RemoveAction(long annot);
  private static native int GetHighlightingMode(long annot);
  private static native void SetHighlightingMode(long annot, int mode);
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
