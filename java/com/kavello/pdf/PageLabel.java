package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** Names pages, such as "iv" or "A-3". A label holds for a range of pages. */
public final class PageLabel {
  /** 1, 2, 3. */
  public static final int DECIMAL = 0;

  /** I, II, III. */
  public static final int ROMAN_UPPERCASE = 1;

  /** i, ii, iii. */
  public static final int ROMAN_LOWERCASE = 2;

  /** A, B, C. */
  public static final int ALPHABETIC_UPPERCASE = 3;

  /** a, b, c. */
  public static final int ALPHABETIC_LOWERCASE = 4;

  /** The prefix alone. */
  public static final int NONE = 5;

  static {
    Library.load();
  }

  private final Obj dictionary; // null for a page without a label
  private final int firstPage;
  private final int lastPage;
  private Integer hash;

  private PageLabel(Obj dictionary, int firstPage, int lastPage) {
    this.dictionary = dictionary;
    this.firstPage = firstPage;
    this.lastPage = lastPage;
  }

  /** A label with a style, a prefix, and the number of the first page of its range. */
  public static PageLabel create(Doc doc, int style, String prefix, int startAt) {
    requireNonNull(prefix);
    try (Lifetime use = doc.use()) {
      return take(use, Create(doc.handle(), style, prefix, startAt));
    }
  }

  /** False for a page without a label. */
  public boolean isValid() {
    try (Lifetime use = use(); Record record = record()) {
      return IsValid(record.handle());
    }
  }

  /** The name of a page of the range; empty when there is no range. */
  public String getLabelTitle(int pageNumber) {
    try (Lifetime use = use(); Record record = record()) {
      return GetLabelTitle(record.handle(), pageNumber);
    }
  }

  /** How pages are counted: {@link #DECIMAL} and so on. */
  public int getStyle() {
    try (Lifetime use = use(); Record record = record()) {
      return GetStyle(record.handle());
    }
  }

  /** Changes how pages are counted. */
  public void setStyle(int style) {
    try (Lifetime use = use(); Record record = record()) {
      SetStyle(record.handle(), style);
    }
  }

  /** What stands before the number. */
  public String getPrefix() {
    try (Lifetime use = use(); Record record = record()) {
      return GetPrefix(record.handle());
    }
  }

  /** Changes what stands before the number. */
  public void setPrefix(String prefix) {
    requireNonNull(prefix);
    try (Lifetime use = use(); Record record = record()) {
      SetPrefix(record.handle(), prefix);
    }
  }

  /** The number of the first page of the range. */
  public int getStart() {
    try (Lifetime use = use(); Record record = record()) {
      return GetStart(record.handle());
    }
  }

  /** Changes the number of the first page. */
  public void setStart(int startAt) {
    try (Lifetime use = use(); Record record = record()) {
      SetStart(record.handle(), startAt);
    }
  }

  /** The first page of the range, from 1; -1 when there is none. */
  public int getFirstPageNum() {
    return firstPage;
  }

  /** The last page of the range; -1 when there is none. */
  public int getLastPageNum() {
    try (Lifetime use = use(); Record record = record()) {
      return GetLastPageNum(record.handle());
    }
  }

  /** The dictionary of the label; null for a page without one. */
  public Obj getSDFObj() {
    return dictionary;
  }

  /** Whether both name pages alike. After the end of its document, a label equals only itself. */
  @Override
  public boolean equals(Object other) {
    if (other == this) return true;
    if (!(other instanceof PageLabel)) return false;
    PageLabel label = (PageLabel) other;
    try (Lifetime use = use(); Lifetime otherUse = label.use(); Record a = record(); Record b = label.record()) {
      return Equals(a.handle(), b.handle());
    } catch (IllegalStateException closed) {
      return false;
    }
  }

  /** Stays what it is at its first use, so that collections find the label again. */
  @Override
  public synchronized int hashCode() {
    if (hash == null) hash = computeHash();
    return hash;
  }

  private int computeHash() {
    try (Lifetime use = use(); Record record = record()) {
      return HashCode(record.handle());
    } catch (IllegalStateException closed) {
      return System.identityHashCode(this);
    }
  }

  /** For the classes of the library: a native record of this label. */
  public Record record() {
    return new Record(PageLabelCreate(dictionary == null ? 0 : dictionary.handle(), firstPage, lastPage),
        PageLabel::Destroy);
  }

  /** For the classes of the library: reads a native record and frees it. */
  static PageLabel take(Lifetime document, long label) {
    try {
      Obj dictionary = Obj.of(document, GetSDFObj(label));
      int first = GetFirstPageNum(label);
      return new PageLabel(dictionary, first, GetRecordedLastPage(label));
    } finally {
      Destroy(label);
    }
  }

  Lifetime use() {
    return dictionary == null ? null : dictionary.use();
  }

  private static native long Create(long doc, int style, String prefix, int startAt);
  private static native long PageLabelCreate(long dictionary, int firstPage, int lastPage);
  private static native void Destroy(long label);
  private static native boolean Equals(long label, long other);
  private static native int HashCode(long label);
  private static native boolean IsValid(long label);
  private static native String GetLabelTitle(long label, int pageNumber);
  private static native void SetStyle(long label, int style);
  private static native int GetStyle(long label);
  private static native String GetPrefix(long label);
  private static native void SetPrefix(long label, String prefix);
  private static native int GetStart(long label);
  private static native void SetStart(long label, int startAt);
  private static native int GetFirstPageNum(long label);
  private static native int GetLastPageNum(long label);
  private static native int GetRecordedLastPage(long label);
  private static native long GetSDFObj(long label);
}
