package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** A page of a document. It can be used until that is closed. */
public final class Page extends NativeObject {
  /** The sheet. */
  public static final int MEDIA_BOX = 0;

  /** What is shown of it. */
  public static final int CROP_BOX = 1;

  /** What is printed, before the sheet is cut. */
  public static final int BLEED_BOX = 2;

  /** The sheet after that. */
  public static final int TRIM_BOX = 3;

  /** What its author means by it. */
  public static final int ART_BOX = 4;

  /** The library's own: a crop box for the time being. */
  public static final int USER_CROP_BOX = 5;

  /** Upright. */
  public static final int ROTATE_0 = 0;

  /** A quarter turn, clockwise. */
  public static final int ROTATE_90 = 1;

  /** Upside down. */
  public static final int ROTATE_180 = 2;

  /** A quarter turn, counterclockwise. */
  public static final int ROTATE_270 = 3;

  Page(Lifetime document, long handle) {
    super(document, handle);
  }

  /** False when the page was removed from its document. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The page's number in its document, from 1; 0 when it isn't among the pages. */
  public int getIndex() {
    try (Lifetime use = use()) {
      return GetIndex(handle());
    }
  }

  /** A box of the page: {@link #MEDIA_BOX} and so on. Each that is missing is as the next larger one. */
  public Rect getBox(int box) {
    try (Lifetime use = use()) {
      return Rect.take(GetBox(handle(), box));
    }
  }

  /** Sets a box of the page. */
  public void setBox(int box, Rect rect) {
    rect.lend(record -> {
      try (Lifetime use = use()) {
        SetBox(handle(), box, record);
        return null;
      }
    });
  }

  /** The part of the page that its content paints. */
  public Rect getVisibleContentBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetVisibleContentBox(handle()));
    }
  }

  /** The width in points of a box of the page as it is seen, upright. */
  public double getPageWidth(int box) {
    try (Lifetime use = use()) {
      return GetPageWidth(handle(), box);
    }
  }

  /** The height of the same. */
  public double getPageHeight(int box) {
    try (Lifetime use = use()) {
      return GetPageHeight(handle(), box);
    }
  }

  /** Quarter turns, clockwise. */
  public int getRotation() {
    try (Lifetime use = use()) {
      return GetRotation(handle());
    }
  }

  /** Turns the page to {@link #ROTATE_90} and so on, whatever it was before. */
  public void setRotation(int rotation) {
    try (Lifetime use = use()) {
      SetRotation(handle(), rotation);
    }
  }

  /** How many annotations the page has. */
  public int getNumAnnots() {
    try (Lifetime use = use()) {
      return GetNumAnnots(handle());
    }
  }

  /** Scales the page with its content, boxes and annotations. */
  public void scale(double scale) {
    try (Lifetime use = use()) {
      Scale(handle(), scale);
    }
  }

  /** Whether an effect leads to the page in presentations. */
  public boolean hasTransition() {
    try (Lifetime use = use()) {
      return HasTransition(handle());
    }
  }

  /** How many 1/72 inches a unit of the page is. */
  public double getUserUnitSize() {
    try (Lifetime use = use()) {
      return GetUserUnitSize(handle());
    }
  }

  /** Sets how many 1/72 inches a unit of the page is. */
  public void setUserUnitSize(double size) {
    try (Lifetime use = use()) {
      SetUserUnitSize(handle(), size);
    }
  }

  private static native boolean IsValid(long page);
  private static native int GetIndex(long page);
  private static native long GetBox(long page, int box);
  private static native void SetBox(long page, int box, long rect);
  private static native long GetVisibleContentBox(long page);
  private static native double GetPageWidth(long page, int box);
  private static native double GetPageHeight(long page, int box);
  private static native int GetRotation(long page);
  private static native void SetRotation(long page, int rotation);
  private static native int GetNumAnnots(long page);
  private static native void Scale(long page, double scale);
  private static native boolean HasTransition(long page);
  private static native double GetUserUnitSize(long page);
  private static native void SetUserUnitSize(long page, double size);
}
