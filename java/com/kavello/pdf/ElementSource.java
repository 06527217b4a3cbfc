package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What hands out elements: always the same native one, so that the last one must not be used when it goes on. */
abstract class ElementSource extends NativeObject {
  private volatile Element current;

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
  }

  final Lifetime use(Element element) {
    Lifetime use = use();
    if (element == current) return use;
    use.close();
    throw new IllegalStateException("The reader or builder has gone on: this element can't be used any more");
  }
}
