package com.kavello.pdf;

import com.kavello.common.Library;

/** Tells whether the program is there that makes office files, as {@link Convert#docToWord} does. */
public final class StructuredOutputModule {
  static {
    Library.load();
  }

  private StructuredOutputModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() {
    return IsModuleAvailable();
  }

  private static native boolean IsModuleAvailable();
}
