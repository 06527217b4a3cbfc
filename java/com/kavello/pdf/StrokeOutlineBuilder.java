package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * Makes the outline of a pen's stroke while its points arrive. The stroke is wider where the pen was pressed harder.
 *
 * <p>An outline is a closed curve of x and y by turns: its start, and for each part two control points and an end.
 */
public final class StrokeOutlineBuilder extends NativeObject implements AutoCloseable {
  /** Begins a stroke; its width varies from 0.6 to 1.4 of this one. */
  public StrokeOutlineBuilder(double width) {
    this(StrokeOutlineBuilderCreate(width));
  }

  private StrokeOutlineBuilder(long handle) {
    super(new Lifetime(handle, StrokeOutlineBuilder::Destroy), handle);
  }

  /** Frees the builder. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Adds a point; the pressure is from 0 to 1. */
  public synchronized void addPoint(double x, double y, double pressure) {
    try (Lifetime use = use()) {
      AddPoint(handle(), x, y, pressure);
    }
  }

  /** Returns the outline of the stroke so far; empty without points. */
  public synchronized double[] getOutline() {
    try (Lifetime use = use()) {
      return GetOutline(handle());
    }
  }

  /** Returns the outline of the last segments, of ten points each, with a round end or a straight one. */
  public synchronized double[] getLastSegmentOutline(int segments, boolean roundEnd) {
    try (Lifetime use = use()) {
      return GetLastSegmentOutline(handle(), segments, roundEnd ? 1 : 0);
    }
  }

  private static native long StrokeOutlineBuilderCreate(double width);

  private static native void Destroy(long builder);

  private static native void AddPoint(long builder, double x, double y, double pressure);

  private static native double[] GetOutline(long builder);

  private static native double[] GetLastSegmentOutline(long builder, int segments, int hasEndCap);
}
