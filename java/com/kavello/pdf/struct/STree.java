package com.kavello.pdf.struct;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** The logical structure of a document: what is a heading, a paragraph or a table. */
public final class STree extends ObjectView {
  private STree(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static STree of(Lifetime owner, long handle) {
    return handle == 0 ? null : new STree(owner, handle);
  }

  /** Takes an object of a document for one. */
  public STree(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Whether it is a dictionary, as it has to be. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** How many elements are at the top. */
  public int getNumKids() {
    try (Lifetime use = use()) {
      return GetNumKids(handle());
    }
  }

  /** One of these, from 0; null when it is not there. */
  public SElement getKid(int index) {
    try (Lifetime use = use()) {
      return SElement.of(GetKid(handle(), index), lifetime());
    }
  }

  /** The element with an identifier; null when there is none. */
  public SElement getElement(String id) {
    requireNonNull(id);
    try (Lifetime use = use()) {
      return SElement.of(GetElement(handle(), id), lifetime());
    }
  }

  /** The same with an identifier that is no text. */
  public SElement getElement(byte[] id) {
    requireNonNull(id);
    try (Lifetime use = use()) {
      return SElement.of(GetElement(handle(), id), lifetime());
    }
  }

  /** What types of the document's own stand for; null when it says nothing about that. */
  public RoleMap getRoleMap() {
    try (Lifetime use = use()) {
      return RoleMap.of(lifetime(), GetRoleMap(handle()));
    }
  }

  /** Attributes that elements share; null when there are none. */
  public ClassMap getClassMap() {
    try (Lifetime use = use()) {
      return ClassMap.of(lifetime(), GetClassMap(handle()));
    }
  }

  private static native boolean IsValid(long tree);
  private static native int GetNumKids(long tree);
  private static native long GetKid(long tree, int index);
  private static native long GetElement(long tree, String id);
  private static native long GetElement(long tree, byte[] id);
  private static native long GetRoleMap(long tree);
  private static native long GetClassMap(long tree);
}
