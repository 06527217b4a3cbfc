package com.kavello.pdf;

import com.kavello.common.Library;

/** The library as a whole: its start, version and the settings that hold everywhere. Null strings change nothing. */
public final class Lumosa {
  /** Colours are converted by ICC profiles. */
  public static final int COLOR_LCMS = 0;

  /** The same, without profiles of the library's own for grey, XYZ and Lab. */
  public static final int COLOR_ICM = 1;

  /** Colours are converted without profiles. */
  public static final int COLOR_NONE = 2;

  static {
    Library.load();
  }

  private Lumosa() {}

  /** Starts the library; does nothing when it runs already. */
  public static void initialize() {
    initialize(null);
  }

  /** The same; after a text that ends in "DisableGDI" the drawing services of the system are not used. */
  public static native void initialize(String text);

  /** Does nothing: the library runs as long as the program. */
  public static native void terminate();

  /** The version as a number. */
  public static native double getVersion();

  /** The version as a text. */
  public static native String getVersionString();

  /** Whether documents may run their JavaScript; at first they may not. */
  public static native void enableJavaScript(boolean enable);

  /** Whether documents may run their JavaScript. */
  public static native boolean isJavaScriptEnabled();

  /** Sets where the library looks for its resource files; false when that doesn't exist and it hasn't started. */
  public static native boolean setResourcesPath(String path);

  /** Where the library looks for its resource files. */
  public static native String getResourcesPath();

  /** Where it looks for them before that. */
  public static native void addResourceSearchPath(String path);

  /** The folder for temporary files; ignored when it doesn't exist. */
  public static native void setTempPath(String path);

  /** Where files are kept that save work the next time. */
  public static native void setPersistentCachePath(String path);

  /** What converts colours: {@link #COLOR_LCMS} and so on. Other values change nothing. */
  public static native void setColorManagement(int mode);

  /** The ICC profile for CMYK colours that come without one. */
  public static native void setDefaultDeviceCMYKProfile(String path);

  /** The ICC profile for RGB colours that come without one. */
  public static native void setDefaultDeviceRGBProfile(String path);

  /** Names the file for a font that documents don't embed; false when it can't be used. */
  public static native boolean addFontSubst(String fontName, String fontFile);

  /**
   * Names the file for fonts of a character collection: 1 and 2 Japan, 3 GB1, 4 CNS1, 5 Korea, 0 others. Throws when it
   * can't be used.
   */
  public static native boolean addFontSubst(int ordering, String fontFile);

  /** Whether documents that are opened from now on may keep data in temporary files. */
  public static native void setDefaultDiskCachingEnabled(boolean enable);

  /** How many bytes of drawn pages viewers of such documents keep, and whether on the disk. */
  public static native void setViewerCache(int maxSize, boolean onDisk);

  /** How hard streams are compressed: from 0, not at all, to 9; -1 leaves it to the library. */
  public static native void setDefaultFlateCompressionLevel(int level);

  /** Lets documents be opened that were encrypted by the library's own handler with this identifier. */
  public static native void addKavelloCustomHandler(int customId);

  /** The fonts of the system as JSON text; the list is always empty. */
  public static native String getSystemFontList();

  /** Does nothing: the library keeps no log. */
  public static native void setLogLevel(int level);
}
