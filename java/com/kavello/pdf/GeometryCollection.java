package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** The corners and lines that a page draws, for pointers that snap to them. */
public final class GeometryCollection extends NativeObject implements AutoCloseable {
  /** What to snap to, added up; 0 means all but the first. */
  public static final int ON_LINE = 1;

  /** Of lines longer than 0.4 points. */
  public static final int LINE_MIDPOINT = 2;
  public static final int LINE_INTERSECTION = 4;

  /** Where lines and curves begin and end. */
  public static final int PATH_ENDPOINT = 8;

  /** Collects those of a page. */
  public GeometryCollection(PDFDoc doc, int pageNumber) {
    this(create(doc, pageNumber));
  }

  private static long create(PDFDoc doc, int pageNumber) {
    try (Lifetime docUse = doc.use()) {
      return GeometryCollectionCreate(doc.handle(), pageNumber);
    }
  }

  private GeometryCollection(long handle) {
    super(new Lifetime(handle, GeometryCollection::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The nearest place to snap to, as x and y; the mode adds up {@link #ON_LINE} and so on. */
  public double[] snapToNearest(double x, double y, int mode) {
    try (Lifetime use = use()) {
      return SnapToNearest(handle(), x, y, mode);
    }
  }

  /** The same for pixels of a resolution. */
  public double[] snapToNearestPixel(double x, double y, double dpi, int mode) {
    try (Lifetime use = use()) {
      return SnapToNearestPixel(handle(), x, y, dpi, mode);
    }
  }

  private static native double[] SnapToNearest(long collection, double x, double y, int mode);
  private static native double[] SnapToNearestPixel(long collection, double x, double y, double dpi, int mode);
  private static native void Destroy(long collection);
  private static native long GeometryCollectionCreate(long doc, int pageNumber);
}
