package com.kavello.layout;

import com.kavello.common.Lifetime;

/** An element of a {@link FlowDocument}, whatever its kind. It ends with its document. */
public class ContentElement extends TextStyledElement {
  protected ContentElement(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static ContentElement of(Lifetime owner, long handle) {
    return handle == 0 ? null : new ContentElement(owner, handle);
  }

  /** The element as a node; this and the following are null when it is of another kind. */
  public ContentNode asContentNode() {
    try (Lifetime use = use()) {
      return ContentNode.of(lifetime(), AsContentNode(handle()));
    }
  }

  /** The element as a paragraph. */
  public Paragraph asParagraph() {
    try (Lifetime use = use()) {
      return Paragraph.of(lifetime(), AsParagraph(handle()));
    }
  }

  /** The element as a table. */
  public Table asTable() {
    try (Lifetime use = use()) {
      return Table.of(lifetime(), AsTable(handle()));
    }
  }

  /** The element as a row. */
  public TableRow asTableRow() {
    try (Lifetime use = use()) {
      return TableRow.of(lifetime(), AsTableRow(handle()));
    }
  }

  /** The element as a cell. */
  public TableCell asTableCell() {
    try (Lifetime use = use()) {
      return TableCell.of(lifetime(), AsTableCell(handle()));
    }
  }

  /** The list whose first paragraph this is. */
  public List asList() {
    try (Lifetime use = use()) {
      return List.of(lifetime(), AsList(handle()));
    }
  }

  /** The item whose paragraph this is. */
  public ListItem asListItem() {
    try (Lifetime use = use()) {
      return ListItem.of(lifetime(), AsListItem(handle()));
    }
  }

  /** The element as a run of text. */
  public TextRun asTextRun() {
    try (Lifetime use = use()) {
      return TextRun.of(lifetime(), AsTextRun(handle()));
    }
  }

  private static native long AsContentNode(long element);
  private static native long AsParagraph(long element);
  private static native long AsTable(long element);
  private static native long AsTableRow(long element);
  private static native long AsTableCell(long element);
  private static native long AsList(long element);
  private static native long AsListItem(long element);
  private static native long AsTextRun(long element);
}
