package com.kavello.sdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;

/** A sorted map from byte strings to objects, such as the named destinations of a document. */
public final class NameTree extends ObjectView {
  private NameTree(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static NameTree of(Lifetime owner, long handle) {
    return handle == 0 ? null : new NameTree(owner, handle);
  }

  /** Takes an object of a document for one. */
  public NameTree(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** The tree of this name, such as "Dests"; the document gets one when it lacks it. */
  public static NameTree create(Doc doc, String name) {
    requireNonNull(name);
    try (Lifetime docUse = doc.use()) {
      return NameTree.of(docUse, Create(doc.handle(), name));
    }
  }

  /** The tree of this name; null when the document lacks it. */
  public static NameTree find(Doc doc, String name) {
    requireNonNull(name);
    try (Lifetime docUse = doc.use()) {
      return NameTree.of(docUse, Find(doc.handle(), name));
    }
  }

  /** Always true: a missing tree is null. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The value of a key; null when it is missing. */
  public Obj getValue(byte[] key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetValue(handle(), key));
    }
  }

  /** The entries from this key on; none when it is missing. */
  public DictIterator getIterator(byte[] key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return DictIterator.of(GetIterator(handle(), key), lifetime());
    }
  }

  /** All entries, by the order of their keys. */
  public DictIterator getIterator() {
    try (Lifetime use = use()) {
      return DictIterator.of(GetIterator(handle()), lifetime());
    }
  }

  /** Puts a value under a key, in place of an earlier one: a copy of a direct value. */
  public void put(byte[] key, Obj value) {
    requireNonNull(key);
    try (Lifetime use = use(); Lifetime valueUse = value.use()) {
      Put(handle(), key, value.handle());
    }
  }

  /** Takes a key out, if it is there. */
  public void erase(byte[] key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      Erase(handle(), key);
    }
  }

  /** Takes out the entry at which the iterator stands. The iterator is at its end then. */
  public void erase(DictIterator position) {
    try (Lifetime use = use(); Lifetime positionUse = position.use()) {
      Erase(handle(), position.handle());
    }
  }

  private static native long Create(long doc, String name);
  private static native long Find(long doc, String name);
  private static native boolean IsValid(long tree);
  private static native long GetValue(long tree, byte[] key);
  private static native long GetIterator(long tree, byte[] key);
  private static native long GetIterator(long tree);
  private static native void Put(long tree, byte[] key, long value);
  private static native void Erase(long tree, byte[] key);
  private static native void Erase(long tree, long position);
}
