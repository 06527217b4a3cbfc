package com.kavello.layout;

import com.kavello.common.Lifetime;

/** A cell of a table. */
public final class TableCell extends ContentNode {
  /** Where the content stands: left or at the top, in the middle, right or at the bottom. */
  public static final int ALIGN_BEGIN = 1;

  public static final int ALIGN_MIDDLE = 2;
  public static final int ALIGN_END = 3;

  private TableCell(Lifetime document, long handle) {
    super(document, handle);
  }

  /** For the classes of the library: null for no element. */
  public static TableCell of(Lifetime document, long handle) {
    return handle == 0 ? null : new TableCell(document, handle);
  }

  /** A new paragraph at the end. */
  public Paragraph addParagraph() {
    try (Lifetime use = use()) {
      return Paragraph.of(lifetime(), AddParagraph(handle()));
    }
  }

  /** A new table at the end. */
  public Table addTable() {
    try (Lifetime use = use()) {
      return Table.of(lifetime(), AddTable(handle()));
    }
  }

  /** Makes one cell of this one and so many next to it, whose content moves here. Together they must be a rectangle. */
  public TableCell mergeCellsRight(int count) {
    try (Lifetime use = use()) {
      return TableCell.of(lifetime(), MergeCellsRight(handle(), count));
    }
  }

  /** The same with those below. */
  public TableCell mergeCellsDown(int count) {
    try (Lifetime use = use()) {
      return TableCell.of(lifetime(), MergeCellsDown(handle(), count));
    }
  }

  /** Changes the colour behind it. */
  public void setBackgroundColor(int red, int green, int blue) {
    try (Lifetime use = use()) {
      SetBackgroundColor(handle(), red, green, blue);
    }
  }

  /** Draws lines around it. The parts of the colour are from 0 to 255. */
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

  /** Changes how high the content stands: {@link #ALIGN_BEGIN} and so on. */
  public void setVerticalAlignment(int alignment) {
    try (Lifetime use = use()) {
      SetVerticalAlignment(handle(), alignment);
    }
  }

  /** How high the content stands. */
  public int getVerticalAlignment() {
    try (Lifetime use = use()) {
      return GetVerticalAlignment(handle());
    }
  }

  /** Changes on which side the content stands. */
  public void setHorizontalAlignment(int alignment) {
    try (Lifetime use = use()) {
      SetHorizontalAlignment(handle(), alignment);
    }
  }

  /** On which side the content stands. */
  public int getHorizontalAlignment() {
    try (Lifetime use = use()) {
      return GetHorizontalAlignment(handle());
    }
  }

  /** Changes the height of its row. */
  public void setHeight(double height) {
    try (Lifetime use = use()) {
      SetHeight(handle(), height);
    }
  }

  /** The height of its row. */
  public double getHeight() {
    try (Lifetime use = use()) {
      return GetHeight(handle());
    }
  }

  /** Changes the width of its column. */
  public void setWidth(double width) {
    try (Lifetime use = use()) {
      SetWidth(handle(), width);
    }
  }

  /** The width of its column. */
  public double getWidth() {
    try (Lifetime use = use()) {
      return GetWidth(handle());
    }
  }

  private static native long AddParagraph(long cell);
  private static native long AddTable(long cell);
  private static native long MergeCellsRight(long cell, int count);
  private static native long MergeCellsDown(long cell, int count);
  private static native void SetBackgroundColor(long cell, int red, int green, int blue);
  private static native void SetBorder(long cell, double width, int red, int green, int blue);
  private static native double GetBorderThickness(long cell);
  private static native void SetVerticalAlignment(long cell, int alignment);
  private static native int GetVerticalAlignment(long cell);
  private static native void SetHorizontalAlignment(long cell, int alignment);
  private static native int GetHorizontalAlignment(long cell);
  private static native void SetHeight(long cell, double height);
  private static native double GetHeight(long cell);
  private static native void SetWidth(long cell, double width);
  private static native double GetWidth(long cell);
}
