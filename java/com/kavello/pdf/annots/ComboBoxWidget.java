package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Field;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A list of options that opens, of which one is chosen. */
public final class ComboBoxWidget extends Widget {
  private ComboBoxWidget(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static ComboBoxWidget of(Lifetime owner, long handle) {
    return handle == 0 ? null : new ComboBoxWidget(owner, handle);
  }

  /** Takes an object of a document for one. */
  public ComboBoxWidget(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes a field of this name, and shows it in this rectangle. An empty name stands for one that is free. */
  public static ComboBoxWidget create(Doc doc, Rect position, String fieldName) {
    requireNonNull(fieldName);
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return ComboBoxWidget.of(docUse, Create(doc.handle(), positionRecord.handle(), fieldName));
    }
  }

  /** Shows a field in this rectangle. */
  public static ComboBoxWidget create(Doc doc, Rect position, Field field) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record(); Lifetime fieldUse = field.use()) {
      return ComboBoxWidget.of(docUse, Create(doc.handle(), positionRecord.handle(), field.handle()));
    }
  }

  /** Adds an option. */
  public void addOption(String option) {
    requireNonNull(option);
    try (Lifetime use = use()) {
      AddOption(handle(), option);
    }
  }

  /** Adds options. */
  public void addOptions(String[] options) {
    requireNonNull(options);
    try (Lifetime use = use()) {
      AddOptions(handle(), options);
    }
  }

  /** The options. */
  public String[] getOptions() {
    try (Lifetime use = use()) {
      return GetOptions(handle());
    }
  }

  /** Gives it other options. */
  public void replaceOptions(String[] options) {
    requireNonNull(options);
    try (Lifetime use = use()) {
      ReplaceOptions(handle(), options);
    }
  }

  /** Takes an option away. */
  public void removeOption(String option) {
    requireNonNull(option);
    try (Lifetime use = use()) {
      RemoveOption(handle(), option);
    }
  }

  /** The chosen option; empty for none. */
  public String getSelectedOption() {
    try (Lifetime use = use()) {
      return GetSelectedOption(handle());
    }
  }

  /** Chooses an option. */
  public void setSelectedOption(String option) {
    requireNonNull(option);
    try (Lifetime use = use()) {
      SetSelectedOption(handle(), option);
    }
  }

  private static native long Create(long doc, long position, String fieldName);
  private static native long Create(long doc, long position, long field);
  private static native void AddOption(long widget, String option);
  private static native void AddOptions(long widget, String[] options);
  private static native String[] GetOptions(long widget);
  private static native void ReplaceOptions(long widget, String[] options);
  private static native void RemoveOption(long widget, String option);
  private static native String GetSelectedOption(long widget);
  private static native void SetSelectedOption(long widget, String option);
}
