package com.kavello.pdf.ocg;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** A layer of a document. */
public final class Group extends ObjectView {
  private Group(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Group of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Group(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Group(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes a layer. */
  public static Group create(Doc doc, String name) {
    requireNonNull(name);
    try (Lifetime docUse = doc.use()) {
      return Group.of(docUse, Create(doc.handle(), name));
    }
  }

  /** Whether the document lists it among its layers. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** What it is called. */
  public String getName() {
    try (Lifetime use = use()) {
      return GetName(handle());
    }
  }

  /** Changes what it is called. */
  public void setName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetName(handle(), name);
    }
  }

  /** A name or an array of names, such as /View or /Design; null for none. */
  public Obj getIntent() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetIntent(handle()));
    }
  }

  /** Changes that. */
  public void setIntent(Obj intent) {
    try (Lifetime use = use(); Lifetime intentUse = intent == null ? null : intent.use()) {
      SetIntent(handle(), handleOf(intent));
    }
  }

  /** Whether it says for what it is. */
  public boolean hasUsage() {
    try (Lifetime use = use()) {
      return HasUsage(handle());
    }
  }

  /** What it wants for a use, such as "View", "Print" or "Export": a dictionary, or null. */
  public Obj getUsage(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetUsage(handle(), key));
    }
  }

  /** Whether it shows in a context, which knows the layers that there were when it was made. */
  public boolean getCurrentState(Context context) {
    try (Lifetime use = use(); Lifetime contextUse = context.use()) {
      return GetCurrentState(handle(), context.handle());
    }
  }

  /** Changes whether it shows in a context. */
  public void setCurrentState(Context context, boolean on) {
    try (Lifetime use = use(); Lifetime contextUse = context.use()) {
      SetCurrentState(handle(), context.handle(), on);
    }
  }

  /** Whether it shows at first. */
  public boolean getInitialState(Config config) {
    try (Lifetime use = use(); Lifetime configUse = config.use()) {
      return GetInitialState(handle(), config.handle());
    }
  }

  /** Changes whether it shows at first. */
  public void setInitialState(Config config, boolean on) {
    try (Lifetime use = use(); Lifetime configUse = config.use()) {
      SetInitialState(handle(), config.handle(), on);
    }
  }

  /** Whether users can't change that. */
  public boolean isLocked(Config config) {
    try (Lifetime use = use(); Lifetime configUse = config.use()) {
      return IsLocked(handle(), config.handle());
    }
  }

  /** Changes whether users can change that. */
  public void setLocked(Config config, boolean locked) {
    try (Lifetime use = use(); Lifetime configUse = config.use()) {
      SetLocked(handle(), config.handle(), locked);
    }
  }

  private static native long Create(long doc, String name);
  private static native boolean IsValid(long group);
  private static native String GetName(long group);
  private static native void SetName(long group, String name);
  private static native long GetIntent(long group);
  private static native void SetIntent(long group, long intent);
  private static native boolean HasUsage(long group);
  private static native long GetUsage(long group, String key);
  private static native boolean GetCurrentState(long group, long context);
  private static native void SetCurrentState(long group, long context, boolean on);
  private static native boolean GetInitialState(long group, long config);
  private static native void SetInitialState(long group, long config, boolean on);
  private static native boolean IsLocked(long group, long config);
  private static native void SetLocked(long group, long config, boolean locked);
}
