package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** An area whose content is to be taken away. */
public final class Redaction extends Markup {
  private Redaction(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Redaction of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Redaction(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Redaction(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Redaction create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Redaction.of(docUse, Create(doc.handle(), positionRecord.handle()));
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

  /** What is drawn in the place of the content; null for nothing. */
  public Obj getAppFormXO() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetAppFormXO(handle()));
    }
  }

  /** Changes what is drawn there. */
  public void setAppFormXO(Obj form) {
    try (Lifetime use = use(); Lifetime formUse = form == null ? null : form.use()) {
      SetAppFormXO(handle(), handleOf(form));
    }
  }

  /** The text that is written there. */
  public String getOverlayText() {
    try (Lifetime use = use()) {
      return GetOverlayText(handle());
    }
  }

  /** Changes that text. */
  public void setOverlayText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetOverlayText(handle(), text);
    }
  }

  /** Whether that is repeated until the area is full. */
  public boolean getUseRepeat() {
    try (Lifetime use = use()) {
      return GetUseRepeat(handle());
    }
  }

  /** Changes that. */
  public void setUseRepeat(boolean repeat) {
    try (Lifetime use = use()) {
      SetUseRepeat(handle(), repeat);
    }
  }

  /** How that text looks, as operators of content. */
  public String getOverlayTextAppearance() {
    try (Lifetime use = use()) {
      return GetOverlayTextAppearance(handle());
    }
  }

  /** Changes how that text looks. */
  public void setOverlayTextAppearance(String operators) {
    requireNonNull(operators);
    try (Lifetime use = use()) {
      SetOverlayTextAppearance(handle(), operators);
    }
  }

  /** Changes the font of that text. */
  public void setOverlayTextFont(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetOverlayTextFont(handle(), name);
    }
  }

  /** Changes its size. */
  public void setOverlayTextFontSize(double size) {
    try (Lifetime use = use()) {
      SetOverlayTextFontSize(handle(), size);
    }
  }

  /** Where it stands: 0 left, 1 in the middle, 2 right. */
  public int getQuadForm() {
    try (Lifetime use = use()) {
      return GetQuadForm(handle());
    }
  }

  /** Changes where it stands. */
  public void setQuadForm(int alignment) {
    try (Lifetime use = use()) {
      SetQuadForm(handle(), alignment);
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
  private static native int GetQuadPointCount(long annot);
  private static native void SetQuadPoint(long annot, int index, double p1x, double p1y, double p2x, double p2y,
      double p3x, double p3y, double p4x, double p4y);
  private static native long GetAppFormXO(long annot);
  private static native void SetAppFormXO(long annot, long form);
  private static native String GetOverlayText(long annot);
  private static native void SetOverlayText(long annot, String text);
  private static native boolean GetUseRepeat(long annot);
  private static native void SetUseRepeat(long annot, boolean repeat);
  private static native String GetOverlayTextAppearance(long annot);
  private static native void SetOverlayTextAppearance(long annot, String operators);
  private static native void SetOverlayTextFont(long annot, String name);
  private static native void SetOverlayTextFontSize(long annot, double size);
  private static native int GetQuadForm(long annot);
  private static native void SetQuadForm(long annot, int alignment);
  private static native double GetQuadPointp1x(long annot, int index);
  private static native double GetQuadPointp1y(long annot, int index);
  private static native double GetQuadPointp2x(long annot, int index);
  private static native double GetQuadPointp2y(long annot, int index);
  private static native double GetQuadPointp3x(long annot, int index);
  private static native double GetQuadPointp3y(long annot, int index);
  private static native double GetQuadPointp4x(long annot, int index);
  private static native double GetQuadPointp4y(long annot, int index);
}
