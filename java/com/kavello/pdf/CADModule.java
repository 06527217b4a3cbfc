package com.kavello.pdf;

import com.kavello.common.Library;

/** Tells whether the program is there that {@link Convert#fromCAD} needs. */
public final class CADModule {
  static {
    Library.load();
  }

  private CADModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() {
    return IsModuleAvailable();
  }

  private static native boolean IsModuleAvailable();
}
