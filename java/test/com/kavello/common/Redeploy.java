package com.kavello.common;

import java.lang.reflect.InvocationTargetException;
import java.net.URL;
import java.net.URLClassLoader;
import java.nio.file.Path;

/** Loads the library twice, as a server does that gets an application anew. */
public final class Redeploy {
  private static final int MOST_TRIES = 500; // the former classes are gone some time after their last use

  private Redeploy() {}

  public static void main(String[] args) throws Exception {
    URL[] jar = {Path.of(args[0]).toUri().toURL()};
    use(jar);
    for (int i = 1;; i++) {
      System.gc();
      Thread.sleep(10);
      try {
        use(jar);
        return;
      } catch (InvocationTargetException | LinkageError e) {
        if (i == MOST_TRIES) throw e;
      }
    }
  }

  private static void use(URL[] jar) throws Exception {
    try (URLClassLoader loader = new URLClassLoader(jar, null)) {
      AutoCloseable doc = (AutoCloseable) loader.loadClass("com.kavello.pdf.PDFDoc").getConstructor().newInstance();
      doc.close();
    }
  }
}
