package com.kavello.pdf.pdfua;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Obj;

/** Makes PDF/UA files, which screen readers can read out. A program of others finds out what is on the pages. */
public final class PDFUAConformance extends NativeObject implements AutoCloseable {
  /** Any number of files can be made with it. */
  public PDFUAConformance() {
    this(Create());
  }

  private PDFUAConformance(long handle) {
    super(new Lifetime(handle, PDFUAConformance::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Makes one. The dictionary of options, which may be null, is told of in QOX_PDFUAConformance.h. */
  public void autoConvert(String path, String to, Obj options) {
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      AutoConvert(handle(), requireNonNull(path), requireNonNull(to), NativeObject.handleOf(options));
    }
  }

  private static native long Create();
  private static native void Destroy(long conformance);
  private static native void AutoConvert(long conformance, String path, String to, long options);
}
