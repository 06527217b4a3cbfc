package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import java.util.function.LongBinaryOperator;

/** An action, and what it happens to. */
public final class ActionParameter extends NativeObject implements AutoCloseable {
  /** The action alone. */
  public ActionParameter(Action action) {
    this(create(action, action, (handle, none) -> ActionParameterCreate(handle)), lifetimeOf(action));
  }

  /** An action of a form field. */
  public ActionParameter(Action action, Field field) {
    this(create(action, field, ActionParameter::ActionParameterCreateWithField), lifetimeOf(action), field.needs()[0]);
  }

  /** An action of an annotation. */
  public ActionParameter(Action action, Annot annot) {
    this(create(action, annot, ActionParameter::ActionParameterCreateWithAnnot), lifetimeOf(action), lifetimeOf(annot));
  }

  /** An action of a page. */
  public ActionParameter(Action action, Page page) {
    this(create(action, page, ActionParameter::ActionParameterCreateWithPage), lifetimeOf(action), lifetimeOf(page));
  }

  private ActionParameter(long handle, Lifetime... needs) {
    super(new Lifetime(handle, ActionParameter::Destroy, needs), handle);
  }

  private static long create(Action action, NativeObject target, LongBinaryOperator create) {
    try (Lifetime use = action.use(); Lifetime targetUse = target.use()) {
      return create.applyAsLong(action.handle(), target.handle());
    }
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
