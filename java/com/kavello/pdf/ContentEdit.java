package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;

/**
 * Changes what pages show, by commands in XML: objects are moved, coloured, replaced and deleted.
 *
 * <p>The command "Edit Page" describes the objects of a page; later ones name them by the "OID" that they have there.
 * The library edits one document at a time. Whatever isn't edited stays as it was.
 */
public final class ContentEdit {
  static {
    Library.load();
  }

  private ContentEdit() {}

  /** From now on, commands edit this document. Edits that were not ended are dropped. */
  public static void begin(PDFDoc doc) {
    try (Lifetime docUse = doc.use()) {
      Begin(doc.handle());
    }
  }

  /** Runs commands such as {@code <Command Name="Edit Page"/>}. The answer has an element for each of them. */
  public static String runXML(String commands) {
    return RunXML(requireNonNull(commands));
  }

  /** Writes the edits into the document. */
  public static void end() {
    End();
  }

  private static native void Begin(long doc);
  private static native String RunXML(String xml);
  private static native void End();
}
