package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Obj;

/** What hands out elements: always the same native one, so that the last one must not be used when it goes on. */
abstract class ElementSource extends NativeObject {
  private volatile Element current;
  private Lifetime own; // of what only the element has, such as the name of a mark

  protected ElementSource(Lifetime lifetime, long handle) {
    super(lifetime, handle);
  }

  final Element lend(long element) {
    if (current == null && element != 0) current = new Element(this, element);
    return element == 0 ? null : current;
  }

  final Element renew(long element) {
    forget();
    return lend(element);
  }

  final void forget() {
    current = null;
    if (own != null) own.end();
    own = null;
  }

  /** What an object ends with that was found here: its document, or else the element. */
  final synchronized Lifetime ownerOf(long object) {
    long doc = object == 0 ? 0 : Obj.docOf(object);
    Lifetime owner = doc == 0 ? null : lifetime().needOf(doc);
    if (owner != null) return owner;
    if (own == null) own = new Lifetime(0, none -> {}, lifetime());
    return own;
  }

  final Lifetime use(Element element) {
    Lifetime use = use();
    if (element == current) return use;
    use.close();
    throw new IllegalStateException("The reader or builder has gone on: this element can't be used any more");
  }
}
