package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** What a document tells about itself. Texts that it lacks are empty. */
public final class PDFDocInfo extends ObjectView {
  private PDFDocInfo(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static PDFDocInfo of(Lifetime owner, long handle) {
    return handle == 0 ? null : new PDFDocInfo(owner, handle);
  }

  /** Takes an object of a document for one. */
  public PDFDocInfo(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** The title of the document. */
  public String getTitle() {
    try (Lifetime use = use()) {
      return GetTitle(handle());
    }
  }

  /** Who wrote it. */
  public String getAuthor() {
    try (Lifetime use = use()) {
      return GetAuthor(handle());
    }
  }

  /** What it is about. */
  public String getSubject() {
    try (Lifetime use = use()) {
      return GetSubject(handle());
    }
  }

  /** Words to find it by. */
  public String getKeywords() {
    try (Lifetime use = use()) {
      return GetKeywords(handle());
    }
  }

  /** The program in which it was written. */
  public String getCreator() {
    try (Lifetime use = use()) {
      return GetCreator(handle());
    }
  }

  /** The program that made a PDF file of it. */
  public String getProducer() {
    try (Lifetime use = use()) {
      return GetProducer(handle());
    }
  }

  /** The object that has the title; null when there is none. */
  public Obj getTitleObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetTitleObj(handle()));
    }
  }

  /** The object that has the author; null when there is none. */
  public Obj getAuthorObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetAuthorObj(handle()));
    }
  }

  /** The object that has the subject; null when there is none. */
  public Obj getSubjectObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetSubjectObj(handle()));
    }
  }

  /** The object that has the keywords; null when there is none. */
  public Obj getKeywordsObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetKeywordsObj(handle()));
    }
  }

  /** The object that has the program; null when there is none. */
  public Obj getCreatorObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetCreatorObj(handle()));
    }
  }

  /** The object that has that program; null when there is none. */
  public Obj getProducerObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetProducerObj(handle()));
    }
  }

  /** Changes what {@link #getTitle} gives. */
  public void setTitle(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetTitle(handle(), text);
    }
  }

  /** Changes what {@link #getAuthor} gives. */
  public void setAuthor(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetAuthor(handle(), text);
    }
  }

  /** Changes what {@link #getSubject} gives. */
  public void setSubject(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetSubject(handle(), text);
    }
  }

  /** Changes what {@link #getKeywords} gives. */
  public void setKeywords(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetKeywords(handle(), text);
    }
  }

  /** Changes what {@link #getCreator} gives. */
  public void setCreator(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetCreator(handle(), text);
    }
  }

  /** Changes what {@link #getProducer} gives. */
  public void setProducer(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetProducer(handle(), text);
    }
  }

  /** When the document was made; year 0 when it does not tell. */
  public Date getCreationDate() {
    try (Lifetime use = use()) {
      return Date.take(GetCreationDate(handle()));
    }
  }

  /** Changes when the document was made. */
  public void setCreationDate(Date date) {
    try (Lifetime use = use(); Record dateRecord = date.record()) {
      SetCreationDate(handle(), dateRecord.handle());
    }
  }

  /** When it was last changed; year 0 when it does not tell. */
  public Date getModDate() {
    try (Lifetime use = use()) {
      return Date.take(GetModDate(handle()));
    }
  }

  /** Changes when it was last changed. */
  public void setModDate(Date date) {
    try (Lifetime use = use(); Record dateRecord = date.record()) {
      SetModDate(handle(), dateRecord.handle());
    }
  }

  private static native String GetTitle(long info);
  private static native String GetAuthor(long info);
  private static native String GetSubject(long info);
  private static native String GetKeywords(long info);
  private static native String GetCreator(long info);
  private static native String GetProducer(long info);
  private static native long GetTitleObj(long info);
  private static native long GetAuthorObj(long info);
  private static native long GetSubjectObj(long info);
  private static native long GetKeywordsObj(long info);
  private static native long GetCreatorObj(long info);
  private static native long GetProducerObj(long info);
  private static native void SetTitle(long info, String text);
  private static native void SetAuthor(long info, String text);
  private static native void SetSubject(long info, String text);
  private static native void SetKeywords(long info, String text);
  private static native void SetCreator(long info, String text);
  private static native void SetProducer(long info, String text);
  private static native long GetCreationDate(long info);
  private static native void SetCreationDate(long info, long date);
  private static native long GetModDate(long info);
  private static native void SetModDate(long info, long date);
}
