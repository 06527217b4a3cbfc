package com.kavello.pdf.ocg;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** Which layers of a document show now. It ends with its document. */
public final class Context extends NativeObject implements AutoCloseable {
  private Context(long handle, Lifetime... needs) {
    super(new Lifetime(handle, Context::Destroy, needs), handle);
  }

  /** As a configuration says that they show at first. */
  public Context(Config config) {
    this(create(config), lifetimeOf(config));
  }

  /** As another context. */
  public Context(Context context) {
    this(create(context), context.needs());
  }

  /** For the classes of the library: a copy of one that belongs to somebody else; null for none. */
  public static Context copy(Lifetime document, long handle) {
    return handle == 0 ? null : new Context(ContextCreateCtx(handle), document);
  }

  private static long create(Config config) {
    try (Lifetime configUse = config.use()) {
      return ContextCreateCfg(config.handle());
    }
  }

  private static long create(Context context) {
    try (Lifetime contextUse = context.use()) {
      return ContextCreateCtx(context.handle());
    }
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether a layer shows. */
  public synchronized boolean getState(Group group) {
    try (Lifetime use = use(); Lifetime groupUse = group.use()) {
      return GetState(handle(), group.handle());
    }
  }

  /** Changes whether a layer shows. */
  public synchronized void setState(Group group, boolean on) {
    try (Lifetime use = use(); Lifetime groupUse = group.use()) {
      SetState(handle(), group.handle(), on);
    }
  }

  /** Lets all layers show, or none. */
  public synchronized void resetStates(boolean allOn) {
    try (Lifetime use = use()) {
      ResetStates(handle(), allOn);
    }
  }

  /** Changes whether content shows that is on no layer. */
  public synchronized void setNonOCDrawing(boolean draw) {
    try (Lifetime use = use()) {
      SetNonOCDrawing(handle(), draw);
    }
  }

  /** Whether such content shows. */
  public synchronized boolean getNonOCDrawing() {
    try (Lifetime use = use()) {
      return GetNonOCDrawing(handle());
    }
  }

  /** What shows of the content on layers: 0 what their states say, 1 all, others nothing. */
  public synchronized void setOCDrawMode(int mode) {
    try (Lifetime use = use()) {
      SetOCDrawMode(handle(), mode);
    }
  }

  /** What shows of that. */
  public synchronized int getOCMode() {
    try (Lifetime use = use()) {
      return GetOCMode(handle());
    }
  }

  private static native long ContextCreateCfg(long config);
  private static native long ContextCreateCtx(long context);
  private static native void Destroy(long context);
  private static native boolean GetState(long context, long group);
  private static native void SetState(long context, long group, boolean on);
  private static native void ResetStates(long context, boolean allOn);
  private static native void SetNonOCDrawing(long context, boolean draw);
  private static native boolean GetNonOCDrawing(long context);
  private static native void SetOCDrawMode(long context, int mode);
  private static native int GetOCMode(long context);
}
