package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** An action, and what it happens to. */
public final class ActionParameter extends NativeObject implements AutoCloseable {
  /** The action alone. */
  public ActionParameter(Action action) {
    this(action, ActionParameterCreate(action.handle()));
  }

  /** An action of a form field. */
  public ActionParameter(Action action, Field field) {
    this(action, ActionParameterCreateWithField(action.handle(), field.handle()));
  }

  /** An action of an annotation. */
  public ActionParameter(Action action, Annot annot) {
    this(action, ActionParameterCreateWithAnnot(action.handle(), annot.handle()));
  }

  /** An action of a page. */
  public ActionParameter(Action action, Page page) {
    this(action, ActionParameterCreateWithPage(action.handle(), page.handle()));
  }

  private ActionParameter(Action action, long handle) {
    super(new Lifetime(handle, ActionParameter::Destroy, lifetimeOf(action)), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  private static native long ActionParameterCreate(long action);
  private static native long ActionParameterCreateWithField(long action, long field);
  private static native long ActionParameterCreateWithAnnot(long action, long annot);
  private static native long ActionParameterCreateWithPage(long action, long page);
  private static native void Destroy(long parameter);
}
