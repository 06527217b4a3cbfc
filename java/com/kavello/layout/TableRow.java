package com.kavello.layout;

import com.kavello.common.Lifetime;

/** A row of a table. */
public final class TableRow extends ContentNode {
  private TableRow(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static TableRow of(Lifetime owner, long handle) {
    return handle == 0 ? null : new TableRow(owner, handle);
  }

  /** A new cell at the end. */
  public TableCell addTableCell() {
    try (Lifetime use = use()) {
      return TableCell.of(lifetime(), AddTableCell(handle()));
    }
  }

  /** Changes how high it is at least. */
  public void setRowHeight(double height) {
    try (Lifetime use = use()) {
      SetRowHeight(handle(), height);
    }
  }

  /** How many columns it has. */
  public int getNumColumns() {
    try (Lifetime use = use()) {
      return GetNumColumns(handle());
    }
  }

  private static native long AddTableCell(long row);
  private static native void SetRowHeight(long row, double height);
  private static native int GetNumColumns(long row);
}
