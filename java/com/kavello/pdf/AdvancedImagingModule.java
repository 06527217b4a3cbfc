package com.kavello.pdf;

import com.kavello.common.Library;

/** Tells whether the program is there that {@link Convert#fromDICOM} needs. */
public final class AdvancedImagingModule {
  static {
    Library.load();
  }

  private AdvancedImagingModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() {
    return IsModuleAvailable();
  }

  private static native boolean IsModuleAvailable();
}
