package com.kavello.layout;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.pdf.PDFDoc;

/**
 * A document that is built of paragraphs, lists and tables, and becomes pages in one call. All lengths are in points,
 * 72 an inch.<pre>FlowDocument doc = new FlowDocument(); doc.addParagraph().addText("Hello"); PDFDoc pages =
 * doc.paginateToPDF();</pre>
 */
public final class FlowDocument extends NativeObject implements AutoCloseable {
  /** A document without content. */
  public FlowDocument() {
    this(Create());
  }

  private FlowDocument(long handle) {
    super(new Lifetime(handle, FlowDocument::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Changes the size of the pages: 612 x 792 unless it is set. */
  public synchronized void setDefaultPageSize(double width, double height) {
    try (Lifetime use = use()) {
      SetDefaultPageSize(handle(), width, height);
    }
  }

  /** Changes the margins: 72 unless they are set. */
  public synchronized void setDefaultMargins(double left, double top, double right, double bottom) {
    try (Lifetime use = use()) {
      SetDefaultMargins(handle(), left, top, right, bottom);
    }
  }

  /** A new paragraph at the end. */
  public synchronized Paragraph addParagraph() {
    try (Lifetime use = use()) {
      return Paragraph.of(lifetime(), AddParagraph(handle()));
    }
  }

  /** A new list at the end. */
  public synchronized List addList() {
    try (Lifetime use = use()) {
      return List.of(lifetime(), AddList(handle()));
    }
  }

  /** A new table at the end. */
  public synchronized Table addTable() {
    try (Lifetime use = use()) {
      return Table.of(lifetime(), AddTable(handle()));
    }
  }

  /** The node that holds all of them. */
  public synchronized ContentNode getBody() {
    try (Lifetime use = use()) {
      return ContentNode.of(lifetime(), GetBody(handle()));
    }
  }

  /** A new document with the pages. */
  public synchronized PDFDoc paginateToPDF() {
    try (Lifetime use = use()) {
      return PDFDoc.of(PaginateToPDF(handle()));
    }
  }

  private static native long Create();
  private static native void Destroy(long doc);
  private static native void SetDefaultPageSize(long doc, double width, double height);
  private static native void SetDefaultMargins(long doc, double left, double top, double right, double bottom);
  private static native long AddParagraph(long doc);
  private static native long AddList(long doc);
  private static native long AddTable(long doc);
  private static native long GetBody(long doc);
  private static native long PaginateToPDF(long doc);
}
