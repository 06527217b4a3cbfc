package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What a document tells about itself. Texts that it lacks are empty. */
public final class PDFDocInfo extends NativeObject {
  PDFDocInfo(Lifetime document, long handle) {
    super(document, handle);
  }

  /** The title of the document. */
  public String getTitle() {
    try (Lifetime use = use()) {
      return GetTitle(handle());
    }
  }

  /** Changes what {@link #getTitle} gives. */
  public void setTitle(String title) {
    requireNonNull(title);
    try (Lifetime use = use()) {
      SetTitle(handle(), title);
    }
  }

  /** Who wrote it. */
  public String getAuthor() {
    try (Lifetime use = use()) {
      return GetAuthor(handle());
    }
  }

  /** Changes what {@link #getAuthor} gives. */
  public void setAuthor(String author) {
    requireNonNull(author);
    try (Lifetime use = use()) {
      SetAuthor(handle(), author);
    }
  }

  /** What it is about. */
  public String getSubject() {
    try (Lifetime use = use()) {
      return GetSubject(handle());
    }
  }

  /** Changes what {@link #getSubject} gives. */
  public void setSubject(String subject) {
    requireNonNull(subject);
    try (Lifetime use = use()) {
      SetSubject(handle(), subject);
    }
  }

  /** Words to find it by. */
  public String getKeywords() {
    try (Lifetime use = use()) {
      return GetKeywords(handle());
    }
  }

  /** Changes what {@link #getKeywords} gives. */
  public void setKeywords(String keywords) {
    requireNonNull(keywords);
    try (Lifetime use = use()) {
      SetKeywords(handle(), keywords);
    }
  }

  /** The program in which it was written. */
  public String getCreator() {
    try (Lifetime use = use()) {
      return GetCreator(handle());
    }
  }

  /** Changes what {@link #getCreator} gives. */
  public void setCreator(String creator) {
    requireNonNull(creator);
    try (Lifetime use = use()) {
      SetCreator(handle(), creator);
    }
  }

  /** The program that made a PDF file of it. */
  public String getProducer() {
    try (Lifetime use = use()) {
      return GetProducer(handle());
    }
  }

  /** Changes what {@link #getProducer} gives. */
  public void setProducer(String producer) {
    requireNonNull(producer);
    try (Lifetime use = use()) {
      SetProducer(handle(), producer);
    }
  }

  private static native String GetTitle(long info);
  private static native void SetTitle(long info, String title);
  private static native String GetAuthor(long info);
  private static native void SetAuthor(long info, String author);
  private static native String GetSubject(long info);
  private static native void SetSubject(long info, String subject);
  private static native String GetKeywords(long info);
  private static native void SetKeywords(long info, String keywords);
  private static native String GetCreator(long info);
  private static native void SetCreator(long info, String creator);
  private static native String GetProducer(long info);
  private static native void SetProducer(long info, String producer);
}
