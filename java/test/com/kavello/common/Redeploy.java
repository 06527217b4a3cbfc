package com.kavello.common;

import java.lang.ref.WeakReference;
import java.net.URL;
import java.net.URLClassLoader;
import java.nio.file.Path;

/** Loads the library as servers do: for two applications at once, and anew when these are gone. */
public final class Redeploy {
  private static final int MOST_TRIES = 500; // classes are gone some time after their last use

  private Redeploy() {}

  public static void main(String[] args) throws Exception {
    URL[] jar = {Path.of(args[0]).toUri().toURL()};
    WeakReference<ClassLoader> former = new WeakReference<>(useTwice(jar));
    for (int i = 1; former.get() != null; i++) {
      if (i == MOST_TRIES) throw new AssertionError("The classes of an application that has ended stay");
      System.gc();
      Thread.sleep(10);
    }
    useTwice(jar);
  }

  private static ClassLoader useTwice(URL[] jar) throws Exception {
    try (URLClassLoader first = new URLClassLoader(jar, null); URLClassLoader second = new URLClassLoader(jar, null);
        AutoCloseable doc = open(first); AutoCloseable other = open(second)) {
      return second;
    }
  }

  private static AutoCloseable open(ClassLoader loader) throws Exception {
    return (AutoCloseable) loader.loadClass("com.kavello.pdf.PDFDoc").getConstructor().newInstance();
  }
}
