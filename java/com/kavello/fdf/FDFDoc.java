package com.kavello.fdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.LumosaIterator;
import com.kavello.filters.Filter;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.SDFDoc;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.util.function.LongUnaryOperator;

/**
 * The data of a form and the comments of a document, apart from it: {@link com.kavello.pdf.PDFDoc#fdfExtract} takes
 * them out, and {@link com.kavello.pdf.PDFDoc#fdfMerge} brings them in.
 */
public final class FDFDoc extends Doc {
  private FDFDoc(long handle, Lifetime... needs) {
    super(new Lifetime(handle, FDFDoc::Close, needs), handle);
    lifetime().holdDocument(0);
  }

  private FDFDoc(LongUnaryOperator create, Filter file) {
    this(create.applyAsLong(file.handOver()), file.needs());
    holdAs(file);
  }

  /** For the classes of the library: null for no document. */
  public static FDFDoc of(long handle) {
    return handle == 0 ? null : new FDFDoc(handle);
  }

  /** Makes one without data. */
  public FDFDoc() {
    this(FDFDocCreate());
  }

  /** Opens a file. */
  public FDFDoc(String path) {
    this(FDFDocCreate(requireNonNull(path)));
  }

  /** Opens a file in memory, of which it keeps a copy. */
  public FDFDoc(byte[] data) {
    this(FDFDocCreate(requireNonNull(data)));
    lifetime().holdDocument(data.length);
  }

  /** Opens what a filter reads, and takes that over. */
  public FDFDoc(Filter file) {
    this(FDFDoc::FDFDocCreate, file);
  }

  /** Opens what a stream delivers. */
  public FDFDoc(InputStream file) throws IOException {
    this(FDFDoc::MemStreamCreateDoc, read(file, FDFDoc::MemStreamCreateMemFilt, FDFDoc::MemStreamWriteData));
  }

  /** Whether it was changed since it was opened or last saved. */
  public boolean isModified() {
    try (Lifetime use = use()) {
      return IsModified(handle());
    }
  }

  /** Saves the data as a file. */
  public void save(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      Save(handle(), path);
    }
  }

  /** Saves the data into memory. */
  public byte[] save() {
    try (Lifetime use = use()) {
      return Save(handle());
    }
  }

  /** The dictionary from which all others are reached. */
  public Obj getTrailer() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetTrailer(handle()));
    }
  }

  /** The catalog. */
  public Obj getRoot() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetRoot(handle()));
    }
  }

  /** The dictionary with the data. */
  public Obj getFDF() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetFDF(handle()));
    }
  }

  /** The same document as a store of objects. */
  public SDFDoc getSDFDoc() {
    try (Lifetime use = use()) {
      return SDFDoc.of(use, GetSDFDoc(handle()));
    }
  }

  /** The PDF file that the data belong to; empty for none. */
  public String getPDFFileName() {
    try (Lifetime use = use()) {
      return GetPDFFileName(handle());
    }
  }

  /** Tells which PDF file the data belong to. */
  public void setPDFFileName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetPDFFileName(handle(), name);
    }
  }

  /** The identifier of that file; null for none. */
  public Obj getID() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetID(handle()));
    }
  }

  /** Changes that identifier. */
  public void setID(Obj id) {
    try (Lifetime use = use(); Lifetime idUse = id == null ? null : id.use()) {
      SetID(handle(), handleOf(id));
    }
  }

  /** All fields. */
  public LumosaIterator<FDFField> getFieldIterator() {
    try (Lifetime use = use()) {
      return walk(use, GetFieldIteratorBegin(handle()));
    }
  }

  /** The fields from the one of this full name on; none when there is no such one. */
  public LumosaIterator<FDFField> getFieldIterator(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return walk(use, GetFieldIterator(handle(), name));
    }
  }

  private LumosaIterator<FDFField> walk(Lifetime use, long iterator) {
    Obj fields = Obj.of(use, GetFDF(handle())).findObj("Fields");
    return LumosaIterator.of(use, iterator, (owner, field) -> FDFField.ofDict(owner, field, handleOf(fields)));
  }

  /** The field of this full name, such as "person.name"; null for none. */
  public FDFField getField(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return FDFField.of(GetField(handle(), name), lifetime());
    }
  }

  /**
   * Makes a field, also when there is one of this name. The type is {@link com.kavello.pdf.Field#TEXT} or the like; the
   * value may be null.
   */
  public FDFField fieldCreate(String name, int type, Obj value) {
    requireNonNull(name);
    try (Lifetime use = use(); Lifetime valueUse = value == null ? null : value.use()) {
      return FDFField.of(FieldCreate(handle(), name, type, handleOf(value)), lifetime());
    }
  }

  /** The same with a text. */
  public FDFField fieldCreate(String name, int type, String value) {
    requireNonNull(name);
    requireNonNull(value);
    try (Lifetime use = use()) {
      return FDFField.of(FieldCreate(handle(), name, type, value), lifetime());
    }
  }

  /** Reads form data and comments that are stored as XML: the text itself, or the name of a file. */
  public static FDFDoc createFromXFDF(String textOrFile) {
    requireNonNull(textOrFile);
    return FDFDoc.of(CreateFromXFDF(textOrFile));
  }

  /** Saves the data as XML. */
  public void saveAsXFDF(String path) {
    saveAsXFDF(path, null);
  }

  /**
   * The same with options, which may be null: "WriteAnnotationAppearance" brings appearances along that somebody else has
   * made, "WriteImagedata" stamps and signatures as pictures.
   */
  public void saveAsXFDF(String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      SaveAsXFDF(handle(), path, handleOf(options));
    }
  }

  /** The data as XML. */
  public String saveAsXFDF() {
    return saveAsXFDF((Obj) null);
  }

  /** The same with options. */
  public String saveAsXFDF(Obj options) {
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return SaveAsXFDF(handle(), handleOf(options));
    }
  }

  /**
   * Adds, changes and deletes annotations as commands in XML say. With a user, only those that this user has written;
   * an empty name stands for all.
   */
  public void mergeAnnots(String textOrFile, String user) {
    requireNonNull(textOrFile);
    requireNonNull(user);
    try (Lifetime use = use()) {
      MergeAnnots(handle(), textOrFile, user);
    }
  }

  /** Saves the data into a stream. */
  public void save(OutputStream out) throws IOException {
    requireNonNull(out);
    try (Lifetime use = use()) {
      copy(SaveStream(handle()), FDFDoc::ReadData, out);
    }
  }

  private static native long FDFDocCreate();
  private static native long FDFDocCreate(String path);
  private static native long FDFDocCreate(long file);
  private static native long FDFDocCreate(byte[] data);
  private static native void Close(long doc);
  private static native boolean IsModified(long doc);
  private static native void Save(long doc, String path);
  private static native byte[] Save(long doc);
  private static native long GetTrailer(long doc);
  private static native long GetRoot(long doc);
  private static native long GetFDF(long doc);
  private static native long GetSDFDoc(long doc);
  private static native String GetPDFFileName(long doc);
  private static native void SetPDFFileName(long doc, String name);
  private static native long GetID(long doc);
  private static native void SetID(long doc, long id);
  private static native long GetFieldIteratorBegin(long doc);
  private static native long GetFieldIterator(long doc, String name);
  private static native long GetField(long doc, String name);
  private static native long FieldCreate(long doc, String name, int type, long value);
  private static native long FieldCreate(long doc, String name, int type, String value);
  private static native long CreateFromXFDF(String textOrFile);
  private static native void SaveAsXFDF(long doc, String path, long options);
  private static native String SaveAsXFDF(long doc, long options);
  private static native void MergeAnnots(long doc, String textOrFile, String user);
  private static native long MemStreamCreateMemFilt(long bufferSize);
  private static native void MemStreamWriteData(long filter, byte[] data, int size);
  private static native long MemStreamCreateDoc(long filter);
  private static native long[] SaveStream(long doc);
  private static native void ReadData(byte[] buffer, int size, long address);
}
