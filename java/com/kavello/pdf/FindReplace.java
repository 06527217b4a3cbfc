package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Obj;

/**
 * Replaces words on pages. Paragraphs flow anew, and keep their look.
 *
 * <p>Options are "Pages" (a text such as "1-2,5,8-"), "MatchMode" (1: the text as it is, 2: with the wildcards ?, * and
 * +, 3: a regular expression), "MatchCase", "WholeWords", "ReflowMode" (1: the rest of the line moves along, 2: it also
 * becomes smaller when it must, 3: words go to the next line) and "Alignment" (1: left, 2: centred, 3: right, 4: both).
 */
public final class FindReplace {
  static {
    Library.load();
  }

  private FindReplace() {}

  /** Without options, the text is replaced on all pages, whatever its case. After an error, nothing has changed. */
  public static void findReplaceText(PDFDoc doc, String find, String replacement, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      FindReplaceText(
          doc.handle(), requireNonNull(find), requireNonNull(replacement), NativeObject.handleOf(options));
    }
  }

  private static native void FindReplaceText(long doc, String find, String replacement, long options);
}
