package com.kavello.sdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** Makes objects that are in no document, such as options for a call. They can be used until the set is closed. */
public final class ObjSet extends NativeObject implements AutoCloseable {
  private ObjSet(long handle, Lifetime... needs) {
    super(new Lifetime(handle, ObjSet::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static ObjSet of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new ObjSet(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Makes an empty set. */
  public ObjSet() {
    this(Create());
  }

  /** Makes a name. */
  public Obj createName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateName(handle(), name));
    }
  }

  /** Makes an empty array. */
  public Obj createArray() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateArray(handle()));
    }
  }

  /** Makes a boolean. */
  public Obj createBool(boolean value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateBool(handle(), value));
    }
  }

  /** Makes an empty dictionary. */
  public Obj createDict() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateDict(handle()));
    }
  }

  /** Makes a null. */
  public Obj createNull() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateNull(handle()));
    }
  }

  /** Makes a number. */
  public Obj createNumber(double value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateNumber(handle(), value));
    }
  }

  /** Makes a string with a text. */
  public Obj createString(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateString(handle(), text));
    }
  }

  /** Makes a dictionary or an array from JSON text. Members that are null are left out. */
  public Obj createFromJson(String json) {
    requireNonNull(json);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateFromJson(handle(), json));
    }
  }

  private static native long Create();
  private static native void Destroy(long set);
  private static native long CreateName(long set, String name);
  private static native long CreateArray(long set);
  private static native long CreateBool(long set, boolean value);
  private static native long CreateDict(long set);
  private static native long CreateNull(long set);
  private static native long CreateNumber(long set, double value);
  private static native long CreateString(long set, String text);
  private static native long CreateFromJson(long set, String json);
}
