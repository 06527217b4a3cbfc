package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;

/**
 * The printers of this machine, as far as conversions have to do with them. No printer makes pages out of files here:
 * programs keep these methods for other systems.
 */
public final class ConvertPrinter {
  static {
    Library.load();
  }

  private ConvertPrinter() {}

  /** Always fails. */
  public static void install(String name) {
    requireNonNull(name);
    Install(name);
  }

  /** Does nothing. */
  public static void uninstall() {
    Uninstall();
  }

  /** One that CUPS knows, whatever it is. */
  public static boolean isInstalled(String name) {
    requireNonNull(name);
    return IsInstalled(name);
  }

  public static String getPrinterName() {
    return GetPrinterName();
  }

  /** The name is only kept. It must be that of an installed printer. */
  public static void setPrinterName(String name) {
    requireNonNull(name);
    SetPrinterName(name);
  }

  /** With 2, conversions do not ask an installed LibreOffice. Any other number is kept without effect. */
  public static void setMode(int mode) {
    SetMode(mode);
  }

  public static int getMode() {
    return GetMode();
  }

  private static native void Install(String name);
  private static native void Uninstall();
  private static native boolean IsInstalled(String name);
  private static native String GetPrinterName();
  private static native void SetPrinterName(String name);
  private static native void SetMode(int mode);
  private static native int GetMode();
}
