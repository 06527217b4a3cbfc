package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import java.awt.geom.Point2D;

/** A line. */
public class Line extends Markup {
  public static final int ARROW = 0;
  public static final int DIMENSION = 1;
  public static final int OTHER_INTENT = 2;
  public static final int CAPTION_INLINE = 0;
  public static final int CAPTION_TOP = 1;

  protected Line(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Line of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Line(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Line(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Line create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Line.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** Changes where it begins. */
  public void setStartPoint(double x, double y) {
    try (Lifetime use = use()) {
      SetStartPoint(handle(), x, y);
    }
  }

  /** Changes where it ends. */
  public void setEndPoint(double x, double y) {
    try (Lifetime use = use()) {
      SetEndPoint(handle(), x, y);
    }
  }

  /** How it begins: {@link #LINE_ENDING_NONE} and so on. */
  public int getStartStyle() {
    try (Lifetime use = use()) {
      return GetStartStyle(handle());
    }
  }

  /** Changes how it begins. */
  public void setStartStyle(int style) {
    try (Lifetime use = use()) {
      SetStartStyle(handle(), style);
    }
  }

  /** How it ends. */
  public int getEndStyle() {
    try (Lifetime use = use()) {
      return GetEndStyle(handle());
    }
  }

  /** Changes how it ends. */
  public void setEndStyle(int style) {
    try (Lifetime use = use()) {
      SetEndStyle(handle(), style);
    }
  }

  /** What it is for: {@link #ARROW} or {@link #DIMENSION}. */
  public int getIntentType() {
    try (Lifetime use = use()) {
      return GetIntentType(handle());
    }
  }

  /** Changes what it is for. */
  public void setIntentType(int intent) {
    try (Lifetime use = use()) {
      SetIntentType(handle(), intent);
    }
  }

  /** How long the lines are that lead to it from what it measures. */
  public double getLeaderLineLength() {
    try (Lifetime use = use()) {
      return GetLeaderLineLength(handle());
    }
  }

  /** Changes that. */
  public void setLeaderLineLength(double length) {
    try (Lifetime use = use()) {
      SetLeaderLineLength(handle(), length);
    }
  }

  /** How far they go on behind it. */
  public double getLeaderLineExtensionLength() {
    try (Lifetime use = use()) {
      return GetLeaderLineExtensionLength(handle());
    }
  }

  /** Changes that. */
  public void setLeaderLineExtensionLength(double length) {
    try (Lifetime use = use()) {
      SetLeaderLineExtensionLength(handle(), length);
    }
  }

  /** How far they begin from what it measures. */
  public double getLeaderLineOffset() {
    try (Lifetime use = use()) {
      return GetLeaderLineOffset(handle());
    }
  }

  /** Changes that. */
  public void setLeaderLineOffset(double offset) {
    try (Lifetime use = use()) {
      SetLeaderLineOffset(handle(), offset);
    }
  }

  /** Whether it shows its text. */
  public boolean getShowCaption() {
    try (Lifetime use = use()) {
      return GetShowCaption(handle());
    }
  }

  /** Changes whether it shows its text. */
  public void setShowCaption(boolean shown) {
    try (Lifetime use = use()) {
      SetShowCaption(handle(), shown);
    }
  }

  /** Changes where its text stands. */
  public void setCapPos(int position) {
    try (Lifetime use = use()) {
      SetCapPos(handle(), position);
    }
  }

  /** How far its text is moved along the line. */
  public double getTextHOffset() {
    try (Lifetime use = use()) {
      return GetTextHOffset(handle());
    }
  }

  /** Changes that. */
  public void setTextHOffset(double offset) {
    try (Lifetime use = use()) {
      SetTextHOffset(handle(), offset);
    }
  }

  /** How far its text is moved away from it. */
  public double getTextVOffset() {
    try (Lifetime use = use()) {
      return GetTextVOffset(handle());
    }
  }

  /** Changes that. */
  public void setTextVOffset(double offset) {
    try (Lifetime use = use()) {
      SetTextVOffset(handle(), offset);
    }
  }

  /** Where it begins. */
  public Point2D.Double getStartPoint() {
    try (Lifetime use = use()) {
      return new Point2D.Double(GetStartPointx(handle()), GetStartPointy(handle()));
    }
  }

  /** Where it ends. */
  public Point2D.Double getEndPoint() {
    try (Lifetime use = use()) {
      return new Point2D.Double(GetEndPointx(handle()), GetEndPointy(handle()));
    }
  }

  /** Where its text stands: {@link #CAPTION_INLINE} or {@link #CAPTION_TOP}. */
  public int getCaptionPosition() {
    try (Lifetime use = use()) {
      return GetCaptionPosition(handle());
    }
  }

  private static native long Create(long doc, long position);
  private static native void SetStartPoint(long annot, double x, double y);
  private static native void SetEndPoint(long annot, double x, double y);
  private static native int GetStartStyle(long annot);
  private static native void SetStartStyle(long annot, int style);
  private static native int GetEndStyle(long annot);
  private static native void SetEndStyle(long annot, int style);
  private static native int GetIntentType(long annot);
  private static native void SetIntentType(long annot, int intent);
  private static native double GetLeaderLineLength(long annot);
  private static native void SetLeaderLineLength(long annot, double length);
  private static native double GetLeaderLineExtensionLength(long annot);
  private static native void SetLeaderLineExtensionLength(long annot, double length);
  private static native double GetLeaderLineOffset(long annot);
  private static native void SetLeaderLineOffset(long annot, double offset);
  private static native boolean GetShowCaption(long annot);
  private static native void SetShowCaption(long annot, boolean shown);
  private static native void SetCapPos(long annot, int position);
  private static native double GetTextHOffset(long annot);
  private static native void SetTextHOffset(long annot, double offset);
  private static native double GetTextVOffset(long annot);
  private static native void SetTextVOffset(long annot, double offset);
  private static native double GetStartPointx(long annot);
  private static native double GetStartPointy(long annot);
  private static native double GetEndPointx(long annot);
  private static native double GetEndPointy(long annot);
  private static native int GetCaptionPosition(long annot);
}
