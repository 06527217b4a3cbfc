package com.kavello.pdf.ocg;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** Says which layers of a document show at first. */
public final class Config extends ObjectView {
  private Config(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Config of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Config(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Config(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one; the default one is the own of the document from then on. */
  public static Config create(Doc doc, boolean defaultConfig) {
    try (Lifetime docUse = doc.use()) {
      return Config.of(docUse, Create(doc.handle(), defaultConfig));
    }
  }

  /** What it is called. */
  public String getName() {
    try (Lifetime use = use()) {
      return GetName(handle());
    }
  }

  /** The program that made it. */
  public String getCreator() {
    try (Lifetime use = use()) {
      return GetCreator(handle());
    }
  }

  /** Changes what it is called. */
  public void setName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetName(handle(), name);
    }
  }

  /** Changes that. */
  public void setCreator(String creator) {
    requireNonNull(creator);
    try (Lifetime use = use()) {
      SetCreator(handle(), creator);
    }
  }

  /** "ON", "OFF" or "Unchanged": how layers start that are in neither of the next two lists. */
  public String getInitBaseState() {
    try (Lifetime use = use()) {
      return GetInitBaseState(handle());
    }
  }

  /** Changes that. */
  public void setInitBaseState(String state) {
    requireNonNull(state);
    try (Lifetime use = use()) {
      SetInitBaseState(handle(), state);
    }
  }

  /** The array of the layers that show at first; null for none. */
  public Obj getInitOnStates() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetInitOnStates(handle()));
    }
  }

  /** Changes that array. */
  public void setInitOnStates(Obj groups) {
    try (Lifetime use = use(); Lifetime groupsUse = groups == null ? null : groups.use()) {
      SetInitOnStates(handle(), handleOf(groups));
    }
  }

  /** The array of the layers that do not; null for none. */
  public Obj getInitOffStates() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetInitOffStates(handle()));
    }
  }

  /** Changes that array. */
  public void setInitOffStates(Obj groups) {
    try (Lifetime use = use(); Lifetime groupsUse = groups == null ? null : groups.use()) {
      SetInitOffStates(handle(), handleOf(groups));
    }
  }

  /** Which layers are meant: a name or an array of names; null for all. */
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

  /** The array of the layers that users can't change; null for none. */
  public Obj getLockedOCGs() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetLockedOCGs(handle()));
    }
  }

  /** Changes that array. */
  public void setLockedOCGs(Obj groups) {
    try (Lifetime use = use(); Lifetime groupsUse = groups == null ? null : groups.use()) {
      SetLockedOCGs(handle(), handleOf(groups));
    }
  }

  /** The order in which viewers list the layers, with labels and lists within it. */
  public Obj getOrder() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetOrder(handle()));
    }
  }

  /** Changes that order. */
  public void setOrder(Obj order) {
    try (Lifetime use = use(); Lifetime orderUse = order == null ? null : order.use()) {
      SetOrder(handle(), handleOf(order));
    }
  }

  /** Arrays of layers of which one shows at a time. */
  public Obj getRBGroups() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetRBGroups(handle()));
    }
  }

  /** Changes these arrays. */
  public void setRBGroups(Obj groups) {
    try (Lifetime use = use(); Lifetime groupsUse = groups == null ? null : groups.use()) {
      SetRBGroups(handle(), handleOf(groups));
    }
  }

  private static native long Create(long doc, boolean defaultConfig);
  private static native String GetName(long config);
  private static native String GetCreator(long config);
  private static native void SetName(long config, String name);
  private static native void SetCreator(long config, String creator);
  private static native String GetInitBaseState(long config);
  private static native void SetInitBaseState(long config, String state);
  private static native long GetInitOnStates(long config);
  private static native void SetInitOnStates(long config, long groups);
  private static native long GetInitOffStates(long config);
  private static native void SetInitOffStates(long config, long groups);
  private static native long GetIntent(long config);
  private static native void SetIntent(long config, long intent);
  private static native long GetLockedOCGs(long config);
  private static native void SetLockedOCGs(long config, long groups);
  private static native long GetOrder(long config);
  private static native void SetOrder(long config, long order);
  private static native long GetRBGroups(long config);
  private static native void SetRBGroups(long config, long groups);
}
