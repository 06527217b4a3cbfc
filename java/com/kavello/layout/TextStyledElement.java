package com.kavello.layout;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What has text: a run, or a node with all that is in it. */
public class TextStyledElement extends NativeObject {
  protected TextStyledElement(Lifetime document, long handle) {
    super(document, handle);
  }

  /** Changes the font, by its name. */
  public void setFontFace(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetFontFace(handle(), name);
    }
  }

  /** Changes the size of the text. */
  public void setFontSize(double points) {
    try (Lifetime use = use()) {
      SetFontSize(handle(), points);
    }
  }

  /** Makes the text italic or upright. */
  public void setItalic(boolean italic) {
    try (Lifetime use = use()) {
      SetItalic(handle(), italic);
    }
  }

  /** Makes the text bold or regular. */
  public void setBold(boolean bold) {
    try (Lifetime use = use()) {
      SetBold(handle(), bold);
    }
  }

  /** Changes the colour of the text: its parts are from 0 to 255. */
  public void setTextColor(int red, int green, int blue) {
    try (Lifetime use = use()) {
      SetTextColor(handle(), red, green, blue);
    }
  }

  /** Changes the colour behind the text. */
  public void setBackgroundColor(int red, int green, int blue) {
    try (Lifetime use = use()) {
      SetBackgroundColor(handle(), red, green, blue);
    }
  }

  /** The name of the font of a run; empty for others. */
  public String getFontFace() {
    try (Lifetime use = use()) {
      return GetFontFace(handle());
    }
  }

  /** That of a run; 0 for others. */
  public double getFontSize() {
    try (Lifetime use = use()) {
      return GetFontSize(handle());
    }
  }

  /** Whether a run is italic. */
  public boolean isItalic() {
    try (Lifetime use = use()) {
      return IsItalic(handle());
    }
  }

  /** Whether a run is bold. */
  public boolean isBold() {
    try (Lifetime use = use()) {
      return IsBold(handle());
    }
  }

  private static native void SetFontFace(long element, String name);
  private static native void SetFontSize(long element, double points);
  private static native void SetItalic(long element, boolean italic);
  private static native void SetBold(long element, boolean bold);
  private static native void SetTextColor(long element, int red, int green, int blue);
  private static native void SetBackgroundColor(long element, int red, int green, int blue);
  private static native String GetFontFace(long element);
  private static native double GetFontSize(long element);
  private static native boolean IsItalic(long element);
  private static native boolean IsBold(long element);
}
