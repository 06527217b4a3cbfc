package com.kavello.common;

import java.io.File;
import java.net.URISyntaxException;
import java.util.ArrayList;
import java.util.List;

/** Finds and loads the native library, once. */
public final class Library {
  private static final String FILE = "liblumosa.so";
  private static final String[] BESIDE_JAR = {"..", "../../lib", "../../lib/x86_64-linux-gnu"};

  static {
    find();
  }

  private Library() {}

  /** Returns when the library is loaded; each class with native methods calls this first. */
  public static void load() {}

  private static void find() {
    String given = System.getProperty("lumosa.library");
    if (given != null) {
      System.load(new File(given).getAbsolutePath());
      return;
    }
    List<String> missing = new ArrayList<>();
    for (String folder : BESIDE_JAR) {
      File file = new File(new File(jarFolder(), folder), FILE);
      if (file.isFile()) {
        System.load(file.getAbsolutePath());
        return;
      }
      missing.add(file.getPath());
    }
    try {
      System.loadLibrary("lumosa");
    } catch (UnsatisfiedLinkError e) {
      throw new UnsatisfiedLinkError(e.getMessage() + "; neither is it one of " + missing
          + ". The property lumosa.library can name the file.");
    }
  }

  private static File jarFolder() {
    try {
      return new File(Library.class.getProtectionDomain().getCodeSource().getLocation().toURI()).getParentFile();
    } catch (URISyntaxException | IllegalArgumentException e) { // the jar is no file
      return new File("").getAbsoluteFile();
    }
  }
}
