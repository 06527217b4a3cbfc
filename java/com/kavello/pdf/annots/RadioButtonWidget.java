package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;

/** One of several buttons, of which one is on. */
public final class RadioButtonWidget extends Widget {
  private RadioButtonWidget(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static RadioButtonWidget of(Lifetime owner, long handle) {
    return handle == 0 ? null : new RadioButtonWidget(owner, handle);
  }

  /** Takes an object of a document for one. */
  public RadioButtonWidget(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Whether it is on. */
  public boolean isEnabled() {
    try (Lifetime use = use()) {
      return IsEnabled(handle());
    }
  }

  /** Switches it on, and the others off. */
  public void enableButton() {
    try (Lifetime use = use()) {
      EnableButton(handle());
    }
  }

  /** The buttons that it belongs to. */
  public RadioButtonGroup getGroup() {
    try (Lifetime use = use()) {
      return RadioButtonGroup.of(GetGroup(handle()), lifetime());
    }
  }

  private static native boolean IsEnabled(long widget);
  private static native void EnableButton(long widget);
  private static native long GetGroup(long widget);
}
