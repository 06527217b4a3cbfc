package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * Makes a smooth curve of points, such as those that a pen leaves. It passes through the middle between each two of
 * them.
 */
public final class CubicCurveBuilder extends NativeObject implements AutoCloseable {
  /** Makes a builder. */
  public CubicCurveBuilder() {
    this(CubicCurveBuilderCreate());
  }

  private CubicCurveBuilder(long handle) {
    super(new Lifetime(handle, CubicCurveBuilder::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Adds a point. */
  public synchronized void addSourcePoint(double x, double y) {
    try (Lifetime use = use()) {
      AddSourcePoint(handle(), x, y);
    }
  }

  /** How many points were added. */
  public synchronized int numSourcePoints() {
    try (Lifetime use = use()) {
      return NumSourcePoints(handle());
    }
  }

  /** How many points the curve has so far: its start, and for each part two control points and an end. */
  public synchronized int numCubicPoints() {
    try (Lifetime use = use()) {
      return NumCubicPoints(handle());
    }
  }

  /** The x of such a point, from 0. */
  public synchronized double getCubicXCoord(int index) {
    try (Lifetime use = use()) {
      return GetCubicXCoord(handle(), index);
    }
  }

  /** The y of the same. */
  public synchronized double getCubicYCoord(int index) {
    try (Lifetime use = use()) {
      return GetCubicYCoord(handle(), index);
    }
  }

  private static native void Destroy(long builder);
  private static native void AddSourcePoint(long builder, double x, double y);
  private static native int NumSourcePoints(long builder);
  private static native int NumCubicPoints(long builder);
  private static native double GetCubicXCoord(long builder, int index);
  private static native double GetCubicYCoord(long builder, int index);
  private static native long CubicCurveBuilderCreate();
}
