package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** A pattern in the place of a colour: tiles, or colours that run into each other. */
public final class PatternColor extends ObjectView {
  /** It is painted with the colour that comes with it. */
  public static final int UNCOLORED_TILING_PATTERN = 0;
  public static final int COLORED_TILING_PATTERN = 1;
  public static final int SHADING_PATTERN = 2;

  /** No pattern. */
  public static final int NULL_PATTERN = 3;

  private PatternColor(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static PatternColor of(Lifetime owner, long handle) {
    return handle == 0 ? null : new PatternColor(owner, handle);
  }

  /** Takes an object of a document for one. */
  public PatternColor(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** The pattern that an object of a document stands for. */
  public static PatternColor create(Obj pattern) {
    try (Lifetime patternUse = pattern.use()) {
      return of(patternUse, PatternColorCreate(pattern.handle()));
    }
  }

  /** The kind of pattern that an object stands for; {@link #NULL_PATTERN} for null. */
  public static int getType(Obj pattern) {
    try (Lifetime patternUse = pattern == null ? null : pattern.use()) {
      return GetTypeObj(handleOf(pattern));
    }
  }

  /** The kind of pattern: {@link #COLORED_TILING_PATTERN} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** From the pattern to the content that has it among its resources. */
  public Matrix2D getMatrix() {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetMatrix(handle()));
    }
  }

  /** The colours that run into each other. */
  public Shading getShading() {
    try (Lifetime use = use()) {
      return Shading.of(lifetime(), GetShading(handle()));
    }
  }

  /** What is drawn of a tile. */
  public Rect getBBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetBBox(handle()));
    }
  }

  /** How far tiles are apart. */
  public double getXStep() {
    try (Lifetime use = use()) {
      return GetXStep(handle());
    }
  }

  /** How far rows of tiles are apart. */
  public double getYStep() {
    try (Lifetime use = use()) {
      return GetYStep(handle());
    }
  }

  /** 2 when speed counts more than exact steps. */
  public int getTilingType() {
    try (Lifetime use = use()) {
      return GetTilingType(handle());
    }
  }

  private static native long PatternColorCreate(long pattern);
  private static native int GetTypeObj(long pattern);
  private static native int GetType(long pattern);
  private static native long GetMatrix(long pattern);
  private static native long GetShading(long pattern);
  private static native long GetBBox(long pattern);
  private static native double GetXStep(long pattern);
  private static native double GetYStep(long pattern);
  private static native int GetTilingType(long pattern);
}
