package com.kavello.layout;

import com.kavello.common.Lifetime;

/** A table. */
public final class Table extends ContentNode {
  private Table(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Table of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Table(owner, handle);
  }

  /** A new row at the end. */
  public TableRow addTableRow() {
    try (Lifetime use = use()) {
      return TableRow.of(lifetime(), AddTableRow(handle()));
    }
  }

  /** A cell, from 0. It is found in each column and row that it covers. */
  public TableCell getTableCell(int column, int row) {
    try (Lifetime use = use()) {
      return TableCell.of(lifetime(), GetTableCell(handle(), column, row));
    }
  }

  /** How many rows there are. */
  public int getNumRows() {
    try (Lifetime use = use()) {
      return GetNumRows(handle());
    }
  }

  /** How many columns there are. */
  public int getNumColumns() {
    try (Lifetime use = use()) {
      return GetNumColumns(handle());
    }
  }

  /** Changes how wide columns are that have no width; without this they share the room that is left. */
  public void setDefaultColumnWidth(double width) {
    try (Lifetime use = use()) {
      SetDefaultColumnWidth(handle(), width);
    }
  }

  /** Changes how high rows are at least. */
  public void setDefaultRowHeight(double height) {
    try (Lifetime use = use()) {
      SetDefaultRowHeight(handle(), height);
    }
  }

  /** How high rows are at least. */
  public double getDefaultRowHeight() {
    try (Lifetime use = use()) {
      return GetDefaultRowHeight(handle());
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

  private static native long AddTableRow(long table);
  private static native long GetTableCell(long table, int column, int row);
  private static native int GetNumRows(long table);
  private static native int GetNumColumns(long table);
  private static native void SetDefaultColumnWidth(long table, double width);
  private static native void SetDefaultRowHeight(long table, double height);
  private static native double GetDefaultRowHeight(long table);
  private static native void SetBorder(long table, double width, int red, int green, int blue);
  private static native double GetBorderThickness(long table);
}
