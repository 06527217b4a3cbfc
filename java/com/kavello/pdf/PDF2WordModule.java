package com.kavello.pdf;

import com.kavello.common.Library;

/** The same as {@link StructuredOutputModule}. */
public final class PDF2WordModule {
  static {
    Library.load();
  }

  private PDF2WordModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() {
    return IsModuleAvailable();
  }

  private static native boolean IsModuleAvailable();
}
