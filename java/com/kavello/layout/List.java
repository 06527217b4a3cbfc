package com.kavello.layout;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** A list in a {@link FlowDocument}, which can have lists in its items. */
public final class List extends NativeObject {
  public static final int NONE = 0;
  public static final int DECIMAL = 1;
  public static final int LOWER_ROMAN = 2;
  public static final int UPPER_ROMAN = 3;
  public static final int LOWER_LETTER = 4;
  public static final int UPPER_LETTER = 5;
  public static final int ORDINAL = 6;
  public static final int ORDINAL_TEXT = 7;
  public static final int CHINESE_COUNTING = 8;
  public static final int CHINESE_COUNTING_THOUSAND = 9;
  public static final int CARDINAL_TEXT = 10;
  public static final int DECIMAL_ZERO = 11;

  private List(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static List of(Lifetime owner, long handle) {
    return handle == 0 ? null : new List(owner, handle);
  }

  /**
   * Gives the items numbers: {@link #DECIMAL} and so on. The text stands behind the number; those of the lists around
   * this one can stand in front of it.
   */
  public void setNumberFormat(int format, String text, boolean cascade) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetNumberFormat(handle(), format, text, cascade);
    }
  }

  /** Changes the first number. */
  public void setStartIndex(int start) {
    try (Lifetime use = use()) {
      SetStartIndex(handle(), start);
    }
  }

  /** A new item at the end. */
  public ListItem addItem() {
    try (Lifetime use = use()) {
      return ListItem.of(lifetime(), AddItem(handle()));
    }
  }

  /** Lets the next item come at the end of the document. */
  public void continueList() {
    try (Lifetime use = use()) {
      ContinueList(handle());
    }
  }

  /** How many lists are around it. */
  public int getLevel() {
    try (Lifetime use = use()) {
      return Level(handle());
    }
  }

  /** Its number in the document. */
  public int getId() {
    try (Lifetime use = use()) {
      return Id(handle());
    }
  }

  /** Its first paragraph. */
  public ContentElement asContentElement() {
    try (Lifetime use = use()) {
      return ContentElement.of(lifetime(), AsContentElement(handle()));
    }
  }

  private static native void SetNumberFormat(long list, int format, String text, boolean cascade);
  private static native void SetStartIndex(long list, int start);
  private static native long AddItem(long list);
  private static native void ContinueList(long list);
  private static native int Level(long list);
  private static native int Id(long list);
  private static native long AsContentElement(long list);
}
