package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Obj;

/** A function of a document: some numbers make others. */
public final class Function extends NativeObject implements AutoCloseable {
  public static final int SAMPLED = 0;
  public static final int EXPONENTIAL = 2;
  public static final int STITCHING = 3;
  public static final int POST_SCRIPT = 4;
  public static final int IDENTITY = 5;

  /** The function that an object of a document stands for. */
  public Function(Obj object) {
    this(create(object), lifetimeOf(object));
  }

  private static long create(Obj object) {
    try (Lifetime objectUse = object.use()) {
      return FunctionCreateFromObj(object.handle());
    }
  }

  private Function(long handle, Lifetime... needs) {
    super(new Lifetime(handle, Function::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no function. */
  public static Function of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new Function(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The kind of function: {@link #SAMPLED} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** How many numbers it takes. */
  public int getInputCardinality() {
    try (Lifetime use = use()) {
      return GetInputCardinality(handle());
    }
  }

  /** How many it makes. */
  public int getOutputCardinality() {
    try (Lifetime use = use()) {
      return GetOutputCardinality(handle());
    }
  }

  /** What the function makes of these numbers. */
  public double[] eval(double... inputs) {
    requireNonNull(inputs);
    try (Lifetime use = use()) {
      return Eval(handle(), inputs);
    }
  }

  /** The object itself. */
  public Obj getSDFObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetSDFObj(handle()));
    }
  }

  private static native long FunctionCreateFromObj(long object);
  private static native void Destroy(long function);
  private static native int GetType(long function);
  private static native int GetInputCardinality(long function);
  private static native int GetOutputCardinality(long function);
  private static native double[] Eval(long function, double[] inputs);
  private static native long GetSDFObj(long function);
}
