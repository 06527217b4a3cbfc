package com.kavello.common;

/** An object of the native library. Its handle is valid only within a use. */
public abstract class NativeObject {
  static {
    Library.load();
  }

  private final Lifetime lifetime;
  private final long handle;

  protected NativeObject(Lifetime lifetime, long handle) {
    this.lifetime = lifetime;
    this.handle = handle;
  }

  /** For the classes of the library: begins a call that uses this object, and throws when it has been closed. */
  public Lifetime use() {
    return lifetime.use();
  }

  /** For the classes of the library: the native object. */
  public final long handle() {
    return handle;
  }

  /** For the classes of the library: the native object, which now belongs to another one. This one is closed. */
  public final long handOver() {
    lifetime.handOver(handle);
    return handle;
  }

  /** For the classes of the library: what the native object points to, for the one that it belongs to now. */
  public final Lifetime[] needs() {
    return lifetime.needs();
  }

  /** What objects that belong to this one share with it. */
  protected final Lifetime lifetime() {
    return lifetime;
  }

  /** The same of another object. */
  protected static Lifetime lifetimeOf(NativeObject object) {
    return object.lifetime;
  }

  /** The document of an object that is more than a view of it, such as a field: what it has found there stays. */
  protected final Lifetime lifetimeOfDocument() {
    return lifetime.needs()[0];
  }

  /** For the classes of the library: the native object of one that may be null. */
  public static long handleOf(NativeObject object) {
    return object == null ? 0 : object.handle;
  }
}
