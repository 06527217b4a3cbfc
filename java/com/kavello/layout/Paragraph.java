package com.kavello.layout;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;

/** A paragraph. */
public final class Paragraph extends ContentNode {
  /** Where lines stand, for {@link #setJustificationMode}: on the left, on the right, or between. */
  public static final int JUSTIFY_START = 1;

  public static final int JUSTIFY_END = 2;
  public static final int JUSTIFY_CENTER = 3;

  private Paragraph(Lifetime document, long handle) {
    super(document, handle);
  }

  /** For the classes of the library: null for no element. */
  public static Paragraph of(Lifetime document, long handle) {
    return handle == 0 ? null : new Paragraph(document, handle);
  }

  /** A new run at the end, with the style that the paragraph has now. */
  public TextRun addText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return TextRun.of(lifetime(), AddText(handle(), text));
    }
  }

  /** Changes the space above it. */
  public void setSpaceBefore(double space) {
    try (Lifetime use = use()) {
      SetSpaceBefore(handle(), space);
    }
  }

  /** The space above it. */
  public double getSpaceBefore() {
    try (Lifetime use = use()) {
      return GetSpaceBefore(handle());
    }
  }

  /** Changes the space below it. */
  public void setSpaceAfter(double space) {
    try (Lifetime use = use()) {
      SetSpaceAfter(handle(), space);
    }
  }

  /** The space below it. */
  public double getSpaceAfter() {
    try (Lifetime use = use()) {
      return GetSpaceAfter(handle());
    }
  }

  /** Changes the space on the side where lines begin. */
  public void setStartIndent(double indent) {
    try (Lifetime use = use()) {
      SetStartIndent(handle(), indent);
    }
  }

  /** The space on the side where lines begin. */
  public double getStartIndent() {
    try (Lifetime use = use()) {
      return GetStartIndent(handle());
    }
  }

  /** Changes the space on the other side. */
  public void setEndIndent(double indent) {
    try (Lifetime use = use()) {
      SetEndIndent(handle(), indent);
    }
  }

  /** The space on the other side. */
  public double getEndIndent() {
    try (Lifetime use = use()) {
      return GetEndIndent(handle());
    }
  }

  /** Changes how much more the first line has; it may be negative. */
  public void setTextIndent(double indent) {
    try (Lifetime use = use()) {
      SetTextIndent(handle(), indent);
    }
  }

  /** How much more the first line has. */
  public double getTextIndent() {
    try (Lifetime use = use()) {
      return GetTextIndent(handle());
    }
  }

  /** Changes where lines stand. */
  public void setJustificationMode(int mode) {
    try (Lifetime use = use()) {
      SetJustificationMode(handle(), mode);
    }
  }

  /** Where lines stand. */
  public int getJustificationMode() {
    try (Lifetime use = use()) {
      return GetJustificationMode(handle());
    }
  }

  /** Draws lines on all four sides. The parts of the colour are from 0 to 255. */
  public void setBorder(double width, int red, int green, int blue) {
    try (Lifetime use = use()) {
      SetBorder(handle(), width, red, green, blue);
    }
  }

  /** How thick these lines are; 0 for none. */
  public double getBorderThickness() {
    try (Lifetime use = use()) {
      return GetBorderThickness(handle());
    }
  }

  /** Sets a tab stop. */
  public void addTabStop(double position) {
    try (Lifetime use = use()) {
      AddTabStop(handle(), position);
    }
  }

  /** The first tab stop behind a place, in 1/40 point. */
  public double getNextTabStop(double position) {
    try (Lifetime use = use()) {
      return GetNextTabStop(handle(), position);
    }
  }

  /** Changes the distance of the stops behind the last one that was added. */
  public void setDefaultTabStop(double distance) {
    try (Lifetime use = use()) {
      SetDefaultTabStop(handle(), distance);
    }
  }

  /** That distance. */
  public double getDefaultTabStop() {
    try (Lifetime use = use()) {
      return GetDefaultTabStop(handle());
    }
  }

  /** The same as a number of spaces. */
  public void setSpacesPerTab(int count) {
    try (Lifetime use = use()) {
      SetSpacesPerTab(handle(), count);
    }
  }

  /** That number; 0 when the distance holds. */
  public int getSpacesPerTab() {
    try (Lifetime use = use()) {
      return GetSpacesPerTab(handle());
    }
  }

  /** Lets it run from right to left. Otherwise the first letter of the text decides. */
  public void setDisplayRtl(boolean rightToLeft) {
    try (Lifetime use = use()) {
      SetDisplayRtl(handle(), rightToLeft);
    }
  }

  /** Whether it was told so. */
  public boolean isDisplayRtl() {
    try (Lifetime use = use()) {
      return IsDisplayRtl(handle());
    }
  }

  private static native long AddText(long paragraph, String text);
  private static native void SetSpaceBefore(long paragraph, double space);
  private static native double GetSpaceBefore(long paragraph);
  private static native void SetSpaceAfter(long paragraph, double space);
  private static native double GetSpaceAfter(long paragraph);
  private static native void SetStartIndent(long paragraph, double indent);
  private static native double GetStartIndent(long paragraph);
  private static native void SetEndIndent(long paragraph, double indent);
  private static native double GetEndIndent(long paragraph);
  private static native void SetTextIndent(long paragraph, double indent);
  private static native double GetTextIndent(long paragraph);
  private static native void SetJustificationMode(long paragraph, int mode);
  private static native int GetJustificationMode(long paragraph);
  private static native void SetBorder(long paragraph, double width, int red, int green, int blue);
  private static native double GetBorderThickness(long paragraph);
  private static native void AddTabStop(long paragraph, double position);
  private static native double GetNextTabStop(long paragraph, double position);
  private static native void SetDefaultTabStop(long paragraph, double distance);
  private static native double GetDefaultTabStop(long paragraph);
  private static native void SetSpacesPerTab(long paragraph, int count);
  private static native int GetSpacesPerTab(long paragraph);
  private static native void SetDisplayRtl(long paragraph, boolean rightToLeft);
  private static native boolean IsDisplayRtl(long paragraph);
}
