package com.kavello.common;

import java.io.File;
import java.io.IOException;
import java.net.URISyntaxException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;

/**
 * Finds and loads the native library, once. Programs of one server that each have these classes share the library, and
 * so the settings of {@code Lumosa}.
 */
public final class Library {
  private static final String FILE = "liblumosa.so";
  private static final String BRIDGE = "lumosa/bridge.so"; // beside the library, which it refers to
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
      load(new File(given));
      return;
    }
    List<File> candidates = besideJar();
    for (String folder : System.getProperty("java.library.path", "").split(File.pathSeparator)) {
      candidates.add(new File(folder, FILE));
    }
    for (File file : candidates) {
      if (file.isFile()) {
        load(file);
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

  // Java loads a file for one class loader only. Others get a copy of the bridge, and with it the same library.
  private static void load(File library) {
    try {
      System.load(library.getAbsolutePath());
    } catch (UnsatisfiedLinkError e) {
      if (!String.valueOf(e.getMessage()).contains("already loaded in another classloader")) throw e;
      loadBridge(library.getAbsoluteFile().getParentFile().toPath().resolve(BRIDGE));
    }
  }

  private static void loadBridge(Path bridge) {
    try {
      Path copy = Files.createTempFile("lumosa", ".so");
      try {
        Files.write(copy, Files.readAllBytes(bridge));
        System.load(copy.toString());
      } finally {
        Files.delete(copy);
      }
    } catch (IOException e) {
      throw new UnsatisfiedLinkError("Another class loader has the library, and this one can't share it: " + e);
    }
  }

  // None when the jar is no file, as within another jar: the working folder may hold anybody's library.
  private static List<File> besideJar() {
    List<File> files = new ArrayList<>();
    try {
      File jar = new File(Library.class.getProtectionDomain().getCodeSource().getLocation().toURI());
      for (String folder : BESIDE_JAR) files.add(new File(new File(jar.getParentFile(), folder), FILE));
    } catch (URISyntaxException | IllegalArgumentException e) {
      // the others are left
    }
    return files;
  }
}
