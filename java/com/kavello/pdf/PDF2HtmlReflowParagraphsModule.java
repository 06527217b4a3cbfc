package com.kavello.pdf;

import com.kavello.common.Library;

/** Tells whether the program is there that makes HTML whose paragraphs flow. */
public final class PDF2HtmlReflowParagraphsModule {
  static {
    Library.load();
  }

  private PDF2HtmlReflowParagraphsModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() {
    return IsModuleAvailable();
  }

  private static native boolean IsModuleAvailable();
}
