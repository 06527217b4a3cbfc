package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import java.awt.image.BufferedImage;
import java.awt.image.DataBufferInt;

/** Draws pages into image files and pictures. It keeps its settings from page to page, of whatever document. */
public final class PDFDraw extends NativeObject implements AutoCloseable {
  /** Makes a drawer for a resolution in pixels per inch. */
  public PDFDraw(double dpi) {
    this(PDFDrawCreate(dpi));
  }

  private PDFDraw(long handle) {
    super(new Lifetime(handle, draw -> Destroy(draw, 0)), handle);
  }

  /** Frees the drawer. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Draws a page into a file. The format is "PNG", "JPEG", "TIFF", "BMP" or "RAW", or "PNG8" or "TIFF8". */
  public synchronized void export(Page page, String path, String format) {
    requireNonNull(path);
    requireNonNull(format);
    try (Lifetime use = use(); Lifetime reading = page.use()) {
      Export(handle(), page.handle(), path, format, 0);
    }
  }

  /** Draws a page. */
  public synchronized BufferedImage getBitmap(Page page) {
    try (Lifetime use = use(); Lifetime reading = page.use()) {
      long[] bitmap = GetBitmap(handle(), page.handle()); // its address, width, height, and bytes in a row
      BufferedImage image = new BufferedImage((int) bitmap[1], (int) bitmap[2], BufferedImage.TYPE_INT_ARGB_PRE);
      SetDataBuf(handle(), bitmap[0], ((DataBufferInt) image.getRaster().getDataBuffer()).getData());
      return image;
    }
  }

  /** Sets the resolution, in pixels per inch. */
  public synchronized void setDPI(double dpi) {
    try (Lifetime use = use()) {
      SetDPI(handle(), dpi);
    }
  }

  /** Sets the size in pixels, in place of a resolution. A width or height of 0 follows from the other. */
  public synchronized void setImageSize(int width, int height, boolean keepAspectRatio) {
    try (Lifetime use = use()) {
      SetImageSize(handle(), width, height, keepAspectRatio);
    }
  }

  /** Sets which box of a page is drawn; at first {@link Page#CROP_BOX}. */
  public synchronized void setPageBox(int box) {
    try (Lifetime use = use()) {
      SetPageBox(handle(), box);
    }
  }

  /** Draws only this part of pages. */
  public synchronized void setClipRect(Rect rect) {
    rect.lend(record -> {
      try (Lifetime use = use()) {
        SetClipRect(handle(), record);
        return null;
      }
    });
  }

  /** Off: draws upside down. */
  public synchronized void setFlipYAxis(boolean flip) {
    try (Lifetime use = use()) {
      SetFlipYAxis(handle(), flip);
    }
  }

  /** Turns pages by {@link Page#ROTATE_90} and so on, beyond their own rotation. */
  public synchronized void setRotate(int rotation) {
    try (Lifetime use = use()) {
      SetRotate(handle(), rotation);
    }
  }

  /** Whether annotations are drawn. */
  public synchronized void setDrawAnnotations(boolean enable) {
    try (Lifetime use = use()) {
      SetDrawAnnotations(handle(), enable);
    }
  }

  /** Tints the form fields that can be filled in. */
  public synchronized void setHighlightFields(boolean enable) {
    try (Lifetime use = use()) {
      SetHighlightFields(handle(), enable);
    }
  }

  /** Whether edges are smooth. */
  public synchronized void setAntiAliasing(boolean enable) {
    try (Lifetime use = use()) {
      SetAntiAliasing(handle(), enable);
    }
  }

  /** Whether paths are moved to whole pixels. */
  public synchronized void setPathHinting(boolean enable) {
    try (Lifetime use = use()) {
      SetPathHinting(handle(), enable);
    }
  }

  /** Thin lines: as whole pixels; never thinner than a pixel. */
  public synchronized void setThinLineAdjustment(boolean pixelGridFit, boolean strokeAdjust) {
    try (Lifetime use = use()) {
      SetThinLineAdjustment(handle(), pixelGridFit, strokeAdjust);
    }
  }

  /** Whether images are smoothed when they are scaled, and whether that may take longer. */
  public synchronized void setImageSmoothing(boolean smoothing, boolean highQuality) {
    try (Lifetime use = use()) {
      SetImageSmoothing(handle(), smoothing, highQuality);
    }
  }

  /** Keeps glyphs from page to page, as at first. */
  public synchronized void setCaching(boolean enable) {
    try (Lifetime use = use()) {
      SetCaching(handle(), enable);
    }
  }

  /** Makes smooth edges lighter or darker. */
  public synchronized void setGamma(double exponent) {
    try (Lifetime use = use()) {
      SetGamma(handle(), exponent);
    }
  }

  /** Shows the annotations that are meant for print. */
  public synchronized void setPrintMode(boolean enable) {
    try (Lifetime use = use()) {
      SetPrintMode(handle(), enable);
    }
  }

  /** Draws on transparent paper. */
  public synchronized void setPageTransparent(boolean enable) {
    try (Lifetime use = use()) {
      SetPageTransparent(handle(), enable);
    }
  }

  /** Whether inks are mixed where they are printed over each other: 0 never, 1 always, 2 in PDF/X documents. */
  public synchronized void setOverprint(int mode) {
    try (Lifetime use = use()) {
      SetOverprint(handle(), mode);
    }
  }

  /** Changes the colours of the picture: 0 not at all, 1 inverted, 2 shades of grey, 3 night. */
  public synchronized void setColorPostProcessMode(int mode) {
    try (Lifetime use = use()) {
      SetColorPostProcessMode(handle(), mode);
    }
  }

  /** Sets the colour of the paper, white at first: red, green and blue from 0 to 255. */
  public synchronized void setDefaultPageColor(int red, int green, int blue) {
    try (Lifetime use = use()) {
      SetDefaultPageColor(handle(), (byte) red, (byte) green, (byte) blue);
    }
  }

  private static native long PDFDrawCreate(double dpi);
  private static native void Destroy(long draw, long errorReport);
  private static native void Export(long draw, long page, String path, String format, long hints);
  private static native long[] GetBitmap(long draw, long page);
  private static native void SetDataBuf(long draw, long bitmap, int[] pixels);
  private static native void SetDPI(long draw, double dpi);
  private static native void SetImageSize(long draw, int width, int height, boolean keepAspectRatio);
  private static native void SetPageBox(long draw, int box);
  private static native void SetClipRect(long draw, long rect);
  private static native void SetFlipYAxis(long draw, boolean flip);
  private static native void SetRotate(long draw, int rotation);
  private static native void SetDrawAnnotations(long draw, boolean enable);
  private static native void SetHighlightFields(long draw, boolean enable);
  private static native void SetAntiAliasing(long draw, boolean enable);
  private static native void SetPathHinting(long draw, boolean enable);
  private static native void SetThinLineAdjustment(long draw, boolean pixelGridFit, boolean strokeAdjust);
  private static native void SetImageSmoothing(long draw, boolean smoothing, boolean highQuality);
  private static native void SetCaching(long draw, boolean enable);
  private static native void SetGamma(long draw, double exponent);
  private static native void SetPrintMode(long draw, boolean enable);
  private static native void SetPageTransparent(long draw, boolean enable);
  private static native void SetOverprint(long draw, int mode);
  private static native void SetColorPostProcessMode(long draw, int mode);
  private static native void SetDefaultPageColor(long draw, byte red, byte green, byte blue);
}
