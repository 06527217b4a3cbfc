package com.kavello.layout;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** An item of a {@link List}. */
public final class ListItem extends NativeObject {
  private ListItem(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static ListItem of(Lifetime owner, long handle) {
    return handle == 0 ? null : new ListItem(owner, handle);
  }

  /** A new paragraph. The first one has the number, the next ones stand below. */
  public Paragraph addParagraph() {
    try (Lifetime use = use()) {
      return Paragraph.of(lifetime(), AddParagraph(handle()));
    }
  }

  /** A new list in this item. */
  public List addList() {
    try (Lifetime use = use()) {
      return List.of(lifetime(), AddList(handle()));
    }
  }

  /** How many lists are around its own. */
  public int getLevel() {
    try (Lifetime use = use()) {
      return Level(handle());
    }
  }

  /** The number of its list in the document. */
  public int getId() {
    try (Lifetime use = use()) {
      return Id(handle());
    }
  }

  /** Its place in the list, from 0. */
  public int getIndex() {
    try (Lifetime use = use()) {
      return Index(handle());
    }
  }

  /** Its first paragraph. */
  public ContentElement asContentElement() {
    try (Lifetime use = use()) {
      return ContentElement.of(lifetime(), AsContentElement(handle()));
    }
  }

  private static native long AddParagraph(long item);
  private static native long AddList(long item);
  private static native int Level(long item);
  private static native int Id(long item);
  private static native int Index(long item);
  private static native long AsContentElement(long item);
}
