package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.pdf.Field;
import com.kavello.pdf.Page;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;

/** Several buttons, of which one is on. */
public final class RadioButtonGroup extends NativeObject implements AutoCloseable {
  private RadioButtonGroup(long handle, Lifetime... needs) {
    super(new Lifetime(handle, RadioButtonGroup::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static RadioButtonGroup of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new RadioButtonGroup(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The buttons of a field. */
  public static RadioButtonGroup create(Field field) {
    try (Lifetime fieldUse = field.use()) {
      return RadioButtonGroup.of(CreateFromField(field.handle()), fieldUse);
    }
  }

  /** Makes a group without buttons, whose field has this name; an empty one stands for one that is free. */
  public static RadioButtonGroup create(Doc doc, String fieldName) {
    requireNonNull(fieldName);
    try (Lifetime docUse = doc.use()) {
      return RadioButtonGroup.of(Create(doc.handle(), fieldName), docUse);
    }
  }

  /** Adds a button in this rectangle, with the name of its value; empty: one that is free. */
  public RadioButtonWidget add(Rect position, String onState) {
    requireNonNull(onState);
    try (Lifetime use = use(); Record positionRecord = position.record()) {
      return RadioButtonWidget.of(lifetimeOfDocument(), Add(handle(), positionRecord.handle(), onState));
    }
  }

  /** How many buttons there are. */
  public int getNumButtons() {
    try (Lifetime use = use()) {
      return GetNumButtons(handle());
    }
  }

  /** A button, from 0. */
  public RadioButtonWidget getButton(int index) {
    try (Lifetime use = use()) {
      return RadioButtonWidget.of(lifetimeOfDocument(), GetButton(handle(), index));
    }
  }

  /** The field that they belong to. */
  public Field getField() {
    try (Lifetime use = use()) {
      return Field.of(GetField(handle()), lifetime());
    }
  }

  /** Puts all of them on a page. */
  public void addGroupButtonsToPage(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      AddGroupButtonsToPage(handle(), page.handle());
    }
  }

  private static native long CreateFromField(long field);
  private static native long Create(long doc, String fieldName);
  private static native void Destroy(long group);
  private static native long Add(long group, long position, String onState);
  private static native int GetNumButtons(long group);
  private static native long GetButton(long group, int index);
  private static native long GetField(long group);
  private static native void AddGroupButtonsToPage(long group, long page);
}
