package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** Text on the page, perhaps with a line that leads to what is meant. */
public final class FreeText extends Markup {
  public static final int PLAIN = 0;
  public static final int CALLOUT = 1;
  public static final int TYPE_WRITER = 2;
  public static final int UNKNOWN_INTENT = 3;

  private FreeText(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static FreeText of(Lifetime owner, long handle) {
    return handle == 0 ? null : new FreeText(owner, handle);
  }

  /** Takes an object of a document for one. */
  public FreeText(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static FreeText create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return FreeText.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** How its text looks, as operators of content. */
  public String getDefaultAppearance() {
    try (Lifetime use = use()) {
      return GetDefaultAppearance(handle());
    }
  }

  /** Changes how its text looks. */
  public void setDefaultAppearance(String operators) {
    requireNonNull(operators);
    try (Lifetime use = use()) {
      SetDefaultAppearance(handle(), operators);
    }
  }

  /** Where its text stands: 0 left, 1 in the middle, 2 right. */
  public int getQuaddingFormat() {
    try (Lifetime use = use()) {
      return GetQuaddingFormat(handle());
    }
  }

  /** Changes where its text stands. */
  public void setQuaddingFormat(int alignment) {
    try (Lifetime use = use()) {
      SetQuaddingFormat(handle(), alignment);
    }
  }

  /** Changes that line. */
  public void setCalloutLinePoints(double x1, double y1, double x2, double y2, double x3, double y3) {
    try (Lifetime use = use()) {
      SetCalloutLinePoints(handle(), x1, y1, x2, y2, x3, y3);
    }
  }

  /** The same without a knee. */
  public void setCalloutLinePoints(double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      SetCalloutLinePoints(handle(), x1, y1, x2, y2);
    }
  }

  /** What it is for: {@link #CALLOUT} and so on. */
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

  /** How the line ends: {@link #LINE_ENDING_NONE} and so on. */
  public int getEndingStyle() {
    try (Lifetime use = use()) {
      return GetEndingStyle(handle());
    }
  }

  /** Changes how the line ends. */
  public void setEndingStyle(int style) {
    try (Lifetime use = use()) {
      SetEndingStyle(handle(), style);
    }
  }

  /** The same by the name that documents use. */
  public void setEndingStyle(String style) {
    requireNonNull(style);
    try (Lifetime use = use()) {
      SetEndingStyle(handle(), style);
    }
  }

  /** Changes the colour of its text. */
  public void setTextColor(ColorPt color, int componentCount) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetTextColor(handle(), colorRecord.handle(), componentCount);
    }
  }

  /** The colour of its text. */
  public ColorPt getTextColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetTextColor(handle()));
    }
  }

  /** Changes the colour of its lines. */
  public void setLineColor(ColorPt color, int componentCount) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetLineColor(handle(), colorRecord.handle(), componentCount);
    }
  }

  /** The colour of its lines. */
  public ColorPt getLineColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetLineColor(handle()));
    }
  }

  /** Changes the font. */
  public void setFontName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetFontName(handle(), name);
    }
  }

  /** Changes the size of the font. */
  public void setFontSize(double size) {
    try (Lifetime use = use()) {
      SetFontSize(handle(), size);
    }
  }

  /** The size of the font. */
  public double getFontSize() {
    try (Lifetime use = use()) {
      return GetFontSize(handle());
    }
  }

  /** The line that leads to what is meant: its start, its knee and its end, x and y by turns. */
  public double[] getCalloutLinePoints() {
    try (Lifetime use = use()) {
      long annot = handle();
      return new double[] {GetCalloutLinePoint1x(annot), GetCalloutLinePoint1y(annot), GetCalloutLinePoint2x(annot),
          GetCalloutLinePoint2y(annot), GetCalloutLinePoint3x(annot), GetCalloutLinePoint3y(annot)};
    }
  }

  /** How many components that has; 0 for no colour. */
  public int getTextColorCompNum() {
    try (Lifetime use = use()) {
      return GetTextColorCompNum(handle());
    }
  }

  /** How many components that has; 0 for no colour. */
  public int getLineColorCompNum() {
    try (Lifetime use = use()) {
      return GetLineColorCompNum(handle());
    }
  }

  private static native long Create(long doc, long position);
  private static native String GetDefaultAppearance(long annot);
  private static native void SetDefaultAppearance(long annot, String operators);
  private static native int GetQuaddingFormat(long annot);
  private static native void SetQuaddingFormat(long annot, int alignment);
  private static native void SetCalloutLinePoints(
      long annot, double x1, double y1, double x2, double y2, double x3, double y3);
  private static native void SetCalloutLinePoints(long annot, double x1, double y1, double x2, double y2);
  private static native int GetIntentName(long annot);
  private static native void SetIntentName(long annot, int intent);
  private static native int GetEndingStyle(long annot);
  private static native void SetEndingStyle(long annot, int style);
  private static native void SetEndingStyle(long annot, String style);
  private static native void SetTextColor(long annot, long color, int componentCount);
  private static native long GetTextColor(long annot);
  private static native void SetLineColor(long annot, long color, int componentCount);
  private static native long GetLineColor(long annot);
  private static native void SetFontName(long annot, String name);
  private static native void SetFontSize(long annot, double size);
  private static native double GetFontSize(long annot);
  private static native double GetCalloutLinePoint1x(long annot);
  private static native double GetCalloutLinePoint1y(long annot);
  private static native double GetCalloutLinePoint2x(long annot);
  private static native double GetCalloutLinePoint2y(long annot);
  private static native double GetCalloutLinePoint3x(long annot);
  private static native double GetCalloutLinePoint3y(long annot);
  private static native int GetTextColorCompNum(long annot);
  private static native int GetLineColorCompNum(long annot);
}
