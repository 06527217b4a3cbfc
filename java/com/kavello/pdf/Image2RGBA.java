package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.filters.Filter;
import com.kavello.sdf.Obj;

/** The same as {@link Image2RGB} with a fourth byte: how much of the pixel the masks of the image leave, up to 255. */
public final class Image2RGBA extends Filter {
  /** Of an image of a document. Pixels that can't be seen may become black. */
  public Image2RGBA(Image image, boolean clearHidden) {
    super(create(image, clearHidden), lifetimeOf(image));
  }

  /** Of the object of one. */
  public Image2RGBA(Obj image, boolean clearHidden) {
    super(create(image, clearHidden), lifetimeOf(image));
  }

  /** Of one that was found on a page, or in its content. A soft mask doesn't count here. */
  public Image2RGBA(Element image, boolean clearHidden) {
    super(create(image, clearHidden), image.ownerOfImage());
  }

  private static long create(Image image, boolean clearHidden) {
    try (Lifetime imageUse = image.use()) {
      return Image2RGBAI(image.handle(), clearHidden);
    }
  }

  private static long create(Obj image, boolean clearHidden) {
    try (Lifetime imageUse = image.use()) {
      return Image2RGBAO(image.handle(), clearHidden);
    }
  }

  private static long create(Element image, boolean clearHidden) {
    try (Lifetime imageUse = image.use()) {
      return Image2RGBAE(image.handle(), clearHidden);
    }
  }

  private static native long Image2RGBAI(long image, boolean clearHidden);
  private static native long Image2RGBAO(long image, boolean clearHidden);
  private static native long Image2RGBAE(long image, boolean clearHidden);
}
