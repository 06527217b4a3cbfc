package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;

/**
 * Makes pages simple for programs that can't draw them: what is hard becomes a picture, and text stays text above it.
 * Settings hold for the calls that follow.
 */
public final class Flattener extends NativeObject implements AutoCloseable {
  /** All pages that have paths or pictures are hard. */
  public static final int FULL = 0;

  /** Only those with transparency and very much content are. */
  public static final int SELECTIVE = 1;

  /** No text stays text that would look different, up to almost all with {@link #KEEP_ALL}. */
  public static final int VERY_STRICT = 0;

  public static final int STRICT = 1;
  public static final int DEFAULT = 2;
  public static final int KEEP_MOST = 3;
  public static final int KEEP_ALL = 4;

  /** Makes one with the usual settings. */
  public Flattener() {
    this(FlattenerCreate());
  }

  private Flattener(long handle) {
    super(new Lifetime(handle, Flattener::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The resolution of the pictures: 140 at first. */
  public synchronized void setDPI(int dpi) {
    try (Lifetime use = use()) {
      SetDPI(handle(), dpi);
    }
  }

  /** Larger pictures are cut into bands. There is no limit until this is called. */
  public synchronized void setMaximumImagePixels(int pixels) {
    try (Lifetime use = use()) {
      SetMaximumImagePixels(handle(), pixels);
    }
  }

  /** Whether pictures are stored as JPEG, as at first, or without loss. */
  public synchronized void setPreferJPG(boolean jpg) {
    try (Lifetime use = use()) {
      SetPreferJPG(handle(), jpg);
    }
  }

  /** From 1 to 100; -1 is the usual one. */
  public synchronized void setJPGQuality(int quality) {
    try (Lifetime use = use()) {
      SetJPGQuality(handle(), quality);
    }
  }

  /** How much text stays text although it looks a little different: {@link #DEFAULT} and so on. */
  public synchronized void setThreshold(int threshold) {
    try (Lifetime use = use()) {
      SetThreshold(handle(), threshold);
    }
  }

  /** Whether thin lines are moved to whole pixels, as at first. */
  public synchronized void setPathHinting(boolean hinting) {
    try (Lifetime use = use()) {
      SetPathHinting(handle(), hinting);
    }
  }

  /** Flattens the hard pages: {@link #FULL} or {@link #SELECTIVE}. One that fails stays as it is. */
  public synchronized void process(Doc doc, int mode) {
    try (Lifetime use = use(); Lifetime docUse = doc.use()) {
      Process(handle(), doc.handle(), mode);
    }
  }

  private static native long FlattenerCreate();
  private static native void Destroy(long flattener);
  private static native void SetDPI(long flattener, int dpi);
  private static native void SetMaximumImagePixels(long flattener, int max);
  private static native void SetPreferJPG(long flattener, boolean jpg);
  private static native void SetJPGQuality(long flattener, int quality);
  private static native void SetThreshold(long flattener, int threshold);
  private static native void SetPathHinting(long flattener, boolean hinting);
  private static native void Process(long flattener, long doc, int mode);
}
