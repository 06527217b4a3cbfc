package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Obj;

/** A form field of a document. Its widgets show it on pages. */
public final class Field extends NativeObject implements AutoCloseable {
  public static final int BUTTON = 0;
  public static final int CHECK = 1;
  public static final int RADIO = 2;
  public static final int TEXT = 3;
  public static final int CHOICE = 4;
  public static final int SIGNATURE = 5;

  /** None of these. */
  public static final int NULL = 6;
  public static final int READ_ONLY = 0;
  public static final int REQUIRED = 1;
  public static final int NO_EXPORT = 2;
  public static final int PUSHBUTTON_FLAG = 3;
  public static final int RADIO_FLAG = 4;

  /** A click on the chosen radio button switches it off. */
  public static final int TOGGLE_TO_OFF = 5;
  public static final int RADIOS_IN_UNISON = 6;
  public static final int MULTILINE = 7;
  public static final int PASSWORD = 8;
  public static final int FILE_SELECT = 9;
  public static final int NO_SPELLCHECK = 10;
  public static final int NO_SCROLL = 11;
  public static final int COMB = 12;
  public static final int RICH_TEXT = 13;
  public static final int COMBO = 14;
  public static final int EDIT = 15;
  public static final int SORT = 16;
  public static final int MULTISELECT = 17;
  public static final int COMMIT_ON_SEL_CHANGE = 18;
  public static final int LEFT_JUSTIFIED = 0;
  public static final int CENTERED = 1;
  public static final int RIGHT_JUSTIFIED = 2;

  private Field(long handle, Lifetime... needs) {
    super(new Lifetime(handle, Field::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no field. */
  public static Field of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new Field(handle, needs);
  }

  /** For the classes of the library: the field of a dictionary. */
  public static Field ofDict(Lifetime document, long dict) {
    return of(FieldCreate(dict), document);
  }

  /** Takes an object of a document for a form field. */
  public Field(Obj dict) {
    this(create(dict), lifetimeOf(dict));
  }

  private static long create(Obj dict) {
    try (Lifetime dictUse = dict.use()) {
      return FieldCreate(dict.handle());
    }
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** False for an object that is none. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The kind of field: {@link #BUTTON} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** The dictionary of the field. */
  public Obj getSDFObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetSDFObj(handle()));
    }
  }

  /** Whether that is a widget as well. */
  public boolean isAnnot() {
    try (Lifetime use = use()) {
      return IsAnnot(handle());
    }
  }

  /** The full name, with those of the fields above it, such as "person.name". */
  public String getName() {
    try (Lifetime use = use()) {
      return GetName(handle());
    }
  }

  /** The own name, such as "name". */
  public String getPartialName() {
    try (Lifetime use = use()) {
      return GetPartialName(handle());
    }
  }

  /** Gives it another full name. Fields above it are made when they are missing, and those that become empty go. */
  public void rename(String newName) {
    requireNonNull(newName);
    try (Lifetime use = use()) {
      Rename(handle(), newName);
    }
  }

  /** The value as an object; null for none. */
  public Obj getValue() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetValue(handle()));
    }
  }

  /** The state of a button, a text, or the chosen options as they are shown, one a line. */
  public String getValueAsString() {
    try (Lifetime use = use()) {
      return GetValueAsString(handle());
    }
  }

  /** Whether a button is on. */
  public boolean getValueAsBool() {
    try (Lifetime use = use()) {
      return GetValueAsBool(handle());
    }
  }

  /** The value at first, as an object; null for none. */
  public Obj getDefaultValue() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetDefaultValue(handle()));
    }
  }

  /** The value at first, as a text. */
  public String getDefaultValueAsString() {
    try (Lifetime use = use()) {
      return GetDefaultValueAsString(handle());
    }
  }

  /** Changes the value; null empties the field. Call {@link #refreshAppearance}, or pages go on showing the old one. */
  public ViewChangeCollection setValue(Obj value) {
    try (Lifetime use = use(); Lifetime valueUse = value == null ? null : value.use()) {
      return ViewChangeCollection.of(SetValue(handle(), handleOf(value)));
    }
  }

  /**
   * Changes the value of a text, or chooses an option. Call {@link #refreshAppearance}, or pages go on showing the old
   * value.
   */
  public ViewChangeCollection setValue(String value) {
    requireNonNull(value);
    try (Lifetime use = use()) {
      return ViewChangeCollection.of(SetValue(handle(), value));
    }
  }

  /** Changes whether a button is on. */
  public ViewChangeCollection setValue(boolean value) {
    try (Lifetime use = use()) {
      return ViewChangeCollection.of(SetValue(handle(), value));
    }
  }

  /** What happens on an event; null for nothing. */
  public Obj getTriggerAction(int trigger) {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetTriggerAction(handle(), trigger));
    }
  }

  /** Lets the next save sign the field with this handler. */
  public Obj useSignatureHandler(long handler) {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), UseSignatureHandler(handle(), handler));
    }
  }

  /** Whether a signature forbids to change the field. */
  public boolean isLockedByDigitalSignature() {
    try (Lifetime use = use()) {
      return IsLockedByDigitalSignature(handle());
    }
  }

  /** A flag: {@link #READ_ONLY} and so on. */
  public boolean getFlag(int flag) {
    try (Lifetime use = use()) {
      return GetFlag(handle(), flag);
    }
  }

  /** Changes a flag. */
  public void setFlag(int flag, boolean value) {
    try (Lifetime use = use()) {
      SetFlag(handle(), flag, value);
    }
  }

  /** Where the text stands: {@link #LEFT_JUSTIFIED} and so on. */
  public int getJustification() {
    try (Lifetime use = use()) {
      return GetJustification(handle());
    }
  }

  /** Changes where the text stands. */
  public void setJustification(int justification) {
    try (Lifetime use = use()) {
      SetJustification(handle(), justification);
    }
  }

  /** How many characters a text may have; -1 for any number. */
  public int getMaxLen() {
    try (Lifetime use = use()) {
      return GetMaxLen(handle());
    }
  }

  /** Changes how many characters a text may have. */
  public void setMaxLen(int maxLen) {
    try (Lifetime use = use()) {
      SetMaxLen(handle(), maxLen);
    }
  }

  /** How many options a choice has. */
  public int getOptCount() {
    try (Lifetime use = use()) {
      return GetOptCount(handle());
    }
  }

  /** An option, from 0, as it is shown; empty where there is none. */
  public String getOpt(int index) {
    try (Lifetime use = use()) {
      return GetOpt(handle(), index);
    }
  }

  /** An entry of the field, or of the nearest one above that has it. */
  public Obj findInheritedAttribute(String attribute) {
    requireNonNull(attribute);
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), FindInheritedAttribute(handle(), attribute));
    }
  }

  /** How the text of the field looks: its font, size and colour. Changes of that are not saved. */
  public GState getDefaultAppearance() {
    try (Lifetime use = use()) {
      return new GState(this, GetDefaultAppearance(handle()));
    }
  }

  /** Makes all widgets of a text or a choice show its value. */
  public void refreshAppearance() {
    try (Lifetime use = use()) {
      RefreshAppearance(handle());
    }
  }

  /** Takes away what the widgets show. */
  public void eraseAppearance() {
    try (Lifetime use = use()) {
      EraseAppearance(handle());
    }
  }

  /** The rectangle around all its widgets. */
  public Rect getUpdateRect() {
    try (Lifetime use = use()) {
      return Rect.take(GetUpdateRect(handle()));
    }
  }

  /** Makes what the field shows a part of the page's content; the widget leaves the page and the form. */
  public void flatten(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      Flatten(handle(), page.handle());
    }
  }

  private static native long FieldCreate(long fieldDict);
  private static native void Destroy(long field);
  private static native boolean IsValid(long field);
  private static native int GetType(long field);
  private static native long GetSDFObj(long field);
  private static native boolean IsAnnot(long field);
  private static native String GetName(long field);
  private static native String GetPartialName(long field);
  private static native void Rename(long field, String newName);
  private static native long GetValue(long field);
  private static native String GetValueAsString(long field);
  private static native boolean GetValueAsBool(long field);
  private static native long GetDefaultValue(long field);
  private static native String GetDefaultValueAsString(long field);
  private static native long SetValue(long field, long value);
  private static native long SetValue(long field, String value);
  private static native long SetValue(long field, boolean value);
  private static native long GetTriggerAction(long field, int trigger);
  private static native long UseSignatureHandler(long field, long handler);
  private static native boolean IsLockedByDigitalSignature(long field);
  private static native boolean GetFlag(long field, int flag);
  private static native void SetFlag(long field, int flag, boolean value);
  private static native int GetJustification(long field);
  private static native void SetJustification(long field, int justification);
  private static native int GetMaxLen(long field);
  private static native void SetMaxLen(long field, int maxLen);
  private static native int GetOptCount(long field);
  private static native String GetOpt(long field, int index);
  private static native long FindInheritedAttribute(long field, String attribute);
  private static native long GetDefaultAppearance(long field);
  private static native void RefreshAppearance(long field);
  private static native void EraseAppearance(long field);
  private static native long GetUpdateRect(long field);
  private static native void Flatten(long field, long page);
}
