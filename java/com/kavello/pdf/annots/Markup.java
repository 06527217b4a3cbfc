package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Annot;
import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Date;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Obj;

/** A remark of a reader: it has an author, and answers. */
public class Markup extends Annot {
  public static final int PLAIN = 0;
  public static final int CLOUDY = 1;

  protected Markup(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Markup of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Markup(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Markup(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Changes who made it. */
  public void setTitle(String title) {
    requireNonNull(title);
    try (Lifetime use = use()) {
      SetTitle(handle(), title);
    }
  }

  /** Who made it. */
  public String getTitle() {
    try (Lifetime use = use()) {
      return GetTitle(handle());
    }
  }

  /** What it is about. */
  public String getSubject() {
    try (Lifetime use = use()) {
      return GetSubject(handle());
    }
  }

  /** Changes what it is about. */
  public void setSubject(String subject) {
    requireNonNull(subject);
    try (Lifetime use = use()) {
      SetSubject(handle(), subject);
    }
  }

  /** When it was made. */
  public Date getCreationDates() {
    try (Lifetime use = use()) {
      return Date.take(GetCreationDates(handle()));
    }
  }

  /** Changes when it was made. */
  public void setCreationDates(Date date) {
    try (Lifetime use = use(); Record dateRecord = date.record()) {
      SetCreationDates(handle(), dateRecord.handle());
    }
  }

  /** The window with its text; null for none. */
  public Popup getPopup() {
    try (Lifetime use = use()) {
      return Popup.of(lifetime(), GetPopup(handle()));
    }
  }

  /** Changes that window. It has to know the remark, too: see {@link Popup#setParent}. */
  public void setPopup(Popup popup) {
    try (Lifetime use = use(); Lifetime popupUse = popup == null ? null : popup.use()) {
      SetPopup(handle(), handleOf(popup));
    }
  }

  /** How opaque it is, from 0 to 1. */
  public double getOpacity() {
    try (Lifetime use = use()) {
      return GetOpacity(handle());
    }
  }

  /** Changes how opaque it is. */
  public void setOpacity(double opacity) {
    try (Lifetime use = use()) {
      SetOpacity(handle(), opacity);
    }
  }

  /** Whether its border is {@link #PLAIN} or {@link #CLOUDY}. Circles are drawn without clouds. */
  public int getBorderEffect() {
    try (Lifetime use = use()) {
      return GetBorderEffect(handle());
    }
  }

  /** Changes that. */
  public void setBorderEffect(int effect) {
    try (Lifetime use = use()) {
      SetBorderEffect(handle(), effect);
    }
  }

  /** How cloudy it is, from 0 to 2. */
  public double getBorderEffectIntensity() {
    try (Lifetime use = use()) {
      return GetBorderEffectIntensity(handle());
    }
  }

  /** Changes how cloudy it is. */
  public void setBorderEffectIntensity(double intensity) {
    try (Lifetime use = use()) {
      SetBorderEffectIntensity(handle(), intensity);
    }
  }

  /** The colour inside of it. */
  public ColorPt getInteriorColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetInteriorColor(handle()));
    }
  }

  /** How many components that has; 0 for no colour. */
  public int getInteriorColorCompNum() {
    try (Lifetime use = use()) {
      return GetInteriorColorCompNum(handle());
    }
  }

  /** Changes the colour inside of it. */
  public void setInteriorColor(ColorPt color, int componentCount) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetInteriorColor(handle(), colorRecord.handle(), componentCount);
    }
  }

  /** The rectangle without the margins that its border needs. */
  public Rect getContentRect() {
    try (Lifetime use = use()) {
      return Rect.take(GetContentRect(handle()));
    }
  }

  /** Changes that rectangle. */
  public void setContentRect(Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      SetContentRect(handle(), rectRecord.handle());
    }
  }

  /** These margins: left, bottom, right and top. */
  public Rect getPadding() {
    try (Lifetime use = use()) {
      return Rect.take(GetPadding(handle()));
    }
  }

  /** Changes these margins. */
  public void setPadding(Rect padding) {
    try (Lifetime use = use(); Record paddingRecord = padding.record()) {
      SetPadding(handle(), paddingRecord.handle());
    }
  }

  /** Turns what it shows by an angle in degrees, and itself with that. */
  public void rotateAppearance(double degrees) {
    try (Lifetime use = use()) {
      RotateAppearance(handle(), degrees);
    }
  }

  private static native void SetTitle(long annot, String title);
  private static native String GetTitle(long annot);
  private static native String GetSubject(long annot);
  private static native void SetSubject(long annot, String subject);
  private static native long GetCreationDates(long annot);
  private static native void SetCreationDates(long annot, long date);
  private static native long GetPopup(long annot);
  private static native void SetPopup(long annot, long popup);
  private static native double GetOpacity(long annot);
  private static native void SetOpacity(long annot, double opacity);
  private static native int GetBorderEffect(long annot);
  private static native void SetBorderEffect(long annot, int effect);
  private static native double GetBorderEffectIntensity(long annot);
  private static native void SetBorderEffectIntensity(long annot, double intensity);
  private static native long GetInteriorColor(long annot);
  private static native int GetInteriorColorCompNum(long annot);
  private static native void SetInteriorColor(long annot, long color, int componentCount);
  private static native long GetContentRect(long annot);
  private static native void SetContentRect(long annot, long rect);
  private static native long GetPadding(long annot);
  private static native void SetPadding(long annot, long padding);
  private static native void RotateAppearance(long annot, double degrees);
}
