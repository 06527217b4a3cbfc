package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.filters.Filter;
import com.kavello.sdf.Obj;

/** Reads the pixels of any image as red, green and blue: a byte each, rows from the top without padding. */
public final class Image2RGB extends Filter {
  /** Of an image of a document. */
  public Image2RGB(Image image) {
    super(create(image), lifetimeOf(image));
  }

  /** Of the object of one. */
  public Image2RGB(Obj image) {
    super(create(image), lifetimeOf(image));
  }

  /** Of one that was found on a page, or in its content. */
  public Image2RGB(Element image) {
    super(create(image), image.ownerOfImage());
  }

  private static long create(Image image) {
    try (Lifetime imageUse = image.use()) {
      return Image2RGBI(image.handle());
    }
  }

  private static long create(Obj image) {
    try (Lifetime imageUse = image.use()) {
      return Image2RGBO(image.handle());
    }
  }

  private static long create(Element image) {
    try (Lifetime imageUse = image.use()) {
      return Image2RGBE(image.handle());
    }
  }

  private static native long Image2RGBI(long image);
  private static native long Image2RGBO(long image);
  private static native long Image2RGBE(long image);
}
