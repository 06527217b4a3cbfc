package com.kavello.layout;

import com.kavello.common.Lifetime;
import com.kavello.common.LumosaIterator;

/** An element that holds others. */
public class ContentNode extends ContentElement {
  protected ContentNode(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static ContentNode of(Lifetime owner, long handle) {
    return handle == 0 ? null : new ContentNode(owner, handle);
  }

  /** The elements in it. */
  public LumosaIterator<ContentElement> getContentNodeIterator() {
    try (Lifetime use = use()) {
      return LumosaIterator.of(lifetime(), GetContentNodeIterator(handle()), ContentElement::of);
    }
  }

  private static native long GetContentNodeIterator(long node);
}
