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
    List<File> candidates = besideJar();
    for (File file : candidates) {
      if (file.isFile()) {
        System.load(file.getAbsolutePath());
        return;
      }
    }
    try {
      System.loadLibrary("lumosa");
    } catch (UnsatisfiedLinkError e) {
      throw new UnsatisfiedLinkError(e.getMessage() + "; neither is it one of " + candidates
          + ". The property lumosa.library can name the file.");
    }
  }

  // None when the jar is no file, as within another jar: the working folder may hold anybody's library.
  private static List<File> besideJar() {
    try {
      List<File> files = new ArrayList<>();
      File jar = new File(Library.class.getProtectionDomain().getCodeSource().getLocation().toURI());
      for (String folder : BESIDE_JAR) files.add(new File(new File(jar.getParentFile(), folder), FILE));
      return files;
    } catch (URISyntaxException | IllegalArgumentException e) {
      return List.of();
    }
  }
}
