package com.kavello.sdf;

import com.kavello.common.Lifetime;

/** A sorted map from whole numbers to objects, such as the page labels of a document. */
public final class NumberTree extends ObjectView {
  private NumberTree(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** A tree whose root is this dictionary, which may be empty. */
  public NumberTree(Obj dict) {
    super(lifetimeOf(dict), create(dict));
  }

  private static long create(Obj dict) {
    try (Lifetime dictUse = dict.use()) {
      return NumberTreeCreate(dict.handle());
    }
  }

  /** Always true: a missing tree is null. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The value of a key; null when it is missing. */
  public Obj getValue(long key) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetValue(handle(), key));
    }
  }

  /** The entries from this key on; none when it is missing. */
  public DictIterator getIterator(long key) {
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
  public void put(long key, Obj value) {
    try (Lifetime use = use(); Lifetime valueUse = value.use()) {
      Put(handle(), key, value.handle());
    }
  }

  /** Takes a key out, if it is there. */
  public void erase(long key) {
    try (Lifetime use = use()) {
      Erase(handle(), key);
    }
  }

  /** Takes out the entry at which the iterator stands. The iterator is at its end then. */
  public void erase(DictIterator position) {
    try (Lifetime use = use(); Lifetime positionUse = position.use()) {
      EraseIt(handle(), position.handle());
    }
  }

  private static native long NumberTreeCreate(long dict);
  private static native boolean IsValid(long tree);
  private static native long GetValue(long tree, long key);
  private static native long GetIterator(long tree, long key);
  private static native long GetIterator(long tree);
  private static native void Put(long tree, long key, long value);
  private static native void Erase(long tree, long key);
  private static native void EraseIt(long tree, long position);
}
