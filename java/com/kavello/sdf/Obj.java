package com.kavello.sdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.filters.Filter;
import com.kavello.filters.FilterWriter;

/**
 * An object of a document: what it is made of. It can be used until the document, or the set that made it, is closed,
 * even when its container has let it go.
 *
 * <p>A reference answers for the object that it refers to, but for {@link #isIndirect}, {@link #isEqual} and the
 * questions for its number. Asked for what its kind doesn't have, an object throws.
 */
public class Obj extends NativeObject {
  /** The kinds of objects. */
  public static final int KIND_NULL = 0;
  public static final int KIND_BOOL = 1;
  public static final int KIND_NUMBER = 2;
  public static final int KIND_NAME = 3;
  public static final int KIND_STRING = 4;
  public static final int KIND_DICT = 5;
  public static final int KIND_ARRAY = 6;
  public static final int KIND_STREAM = 7;

  protected Obj(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Obj of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Obj(owner, handle);
  }

  /** For the classes of the library: the native document that an object belongs to, or 0. */
  public static long docOf(long object) {
    return GetDoc(object);
  }

  /** The kind of object: {@link #KIND_NULL} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** Whether it is null. */
  public boolean isNull() {
    try (Lifetime use = use()) {
      return IsNull(handle());
    }
  }

  /** Whether it is a boolean. */
  public boolean isBool() {
    try (Lifetime use = use()) {
      return IsBool(handle());
    }
  }

  /** Whether it is a number. */
  public boolean isNumber() {
    try (Lifetime use = use()) {
      return IsNumber(handle());
    }
  }

  /** Whether it is a name. */
  public boolean isName() {
    try (Lifetime use = use()) {
      return IsName(handle());
    }
  }

  /** Whether it is a string. */
  public boolean isString() {
    try (Lifetime use = use()) {
      return IsString(handle());
    }
  }

  /** Whether it is a dictionary. */
  public boolean isDict() {
    try (Lifetime use = use()) {
      return IsDict(handle());
    }
  }

  /** Whether it is an array. */
  public boolean isArray() {
    try (Lifetime use = use()) {
      return IsArray(handle());
    }
  }

  /** Whether it is a stream. */
  public boolean isStream() {
    try (Lifetime use = use()) {
      return IsStream(handle());
    }
  }

  /** True for dictionaries, arrays and streams. */
  public boolean isContainer() {
    try (Lifetime use = use()) {
      return IsContainer(handle());
    }
  }

  /** The document that it belongs to; null when there is none. */
  public SDFDoc getDoc() {
    try (Lifetime use = use()) {
      return SDFDoc.of(lifetime(), GetDoc(handle()));
    }
  }

  /** Writes the object in PDF syntax; of an indirect one only its reference, such as "12 0 R". */
  public void write(FilterWriter writer) {
    try (Lifetime use = use(); Lifetime writerUse = writer.use()) {
      Write(handle(), writer.handle());
    }
  }

  /** Whether both are the same object; an indirect one is the same as its value. */
  public boolean isEqual(Obj other) {
    try (Lifetime use = use(); Lifetime otherUse = other.use()) {
      return IsEqual(handle(), other.handle());
    }
  }

  /** The entries of a dictionary or a stream, the elements of an array, the bytes of a string; otherwise 1. */
  public long size() {
    try (Lifetime use = use()) {
      return Size(handle());
    }
  }

  /** Whether it is a reference, which has a number of its own. */
  public boolean isIndirect() {
    try (Lifetime use = use()) {
      return IsIndirect(handle());
    }
  }

  /** The number of the indirect object that it is or lies in. */
  public long getObjNum() {
    try (Lifetime use = use()) {
      return GetObjNum(handle());
    }
  }

  /** The generation of the same. */
  public int getGenNum() {
    try (Lifetime use = use()) {
      return GetGenNum(handle());
    }
  }

  /** Where the object stands in the file; 0 when it was not saved yet. */
  public long getOffset() {
    try (Lifetime use = use()) {
      return GetOffset(handle());
    }
  }

  /** True when the document no longer has the object. */
  public boolean isFree() {
    try (Lifetime use = use()) {
      return IsFree(handle());
    }
  }

  /** False when the object was not read from the file yet. */
  public boolean isLoaded() {
    try (Lifetime use = use()) {
      return IsLoaded(handle());
    }
  }

  /** Sets a mark for the caller's own use, which {@link SDFDoc#clearMarks} takes away from all objects. */
  public void setMark(boolean mark) {
    try (Lifetime use = use()) {
      SetMark(handle(), mark);
    }
  }

  /** Whether it has that mark. */
  public boolean isMarked() {
    try (Lifetime use = use()) {
      return IsMarked(handle());
    }
  }

  /** The value of a boolean. */
  public boolean getBool() {
    try (Lifetime use = use()) {
      return GetBool(handle());
    }
  }

  /** Changes a boolean. */
  public void setBool(boolean value) {
    try (Lifetime use = use()) {
      SetBool(handle(), value);
    }
  }

  /** The value of a number. */
  public double getNumber() {
    try (Lifetime use = use()) {
      return GetNumber(handle());
    }
  }

  /** Changes a number. */
  public void setNumber(double value) {
    try (Lifetime use = use()) {
      SetNumber(handle(), value);
    }
  }

  /** The text of a name, without the slash. */
  public String getName() {
    try (Lifetime use = use()) {
      return GetName(handle());
    }
  }

  /** Changes a name. */
  public void setName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetName(handle(), name);
    }
  }

  /** The bytes of a string. */
  public byte[] getBuffer() {
    try (Lifetime use = use()) {
      return GetBuffer(handle());
    }
  }

  /** The bytes of a string as they stand in the file: encrypted in an encrypted document. */
  public byte[] getRawBuffer() {
    try (Lifetime use = use()) {
      return GetRawBuffer(handle());
    }
  }

  /** The text of a string. */
  public String getAsPDFText() {
    try (Lifetime use = use()) {
      return GetAsPDFText(handle());
    }
  }

  /** Changes the bytes of a string. */
  public void setString(byte[] value) {
    requireNonNull(value);
    try (Lifetime use = use()) {
      SetString(handle(), value);
    }
  }

  /** Changes the text of a string. */
  public void setString(String value) {
    requireNonNull(value);
    try (Lifetime use = use()) {
      SetString(handle(), value);
    }
  }

  /** All entries of a dictionary, by the order of their keys. */
  public DictIterator getDictIterator() {
    try (Lifetime use = use()) {
      return DictIterator.of(GetDictIterator(handle()), lifetime());
    }
  }

  /** The entries of a dictionary from this one on; none when it lacks the key. */
  public DictIterator find(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return DictIterator.of(Find(handle(), key), lifetime());
    }
  }

  /** The value of a key; null when the dictionary lacks it. */
  public Obj findObj(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), FindObj(handle(), key));
    }
  }

  /** The entries of a dictionary from this one on; throws when it lacks the key. */
  public DictIterator get(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return DictIterator.of(Get(handle(), key), lifetime());
    }
  }

  /** Puts a name into a dictionary. This and the like replace what was there, and return what is there now. */
  public Obj putName(String key, String name) {
    requireNonNull(key);
    requireNonNull(name);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutName(handle(), key, name));
    }
  }

  /** Puts an empty array into a dictionary. */
  public Obj putArray(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutArray(handle(), key));
    }
  }

  /** Puts a boolean into a dictionary. */
  public Obj putBool(String key, boolean value) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutBool(handle(), key, value));
    }
  }

  /** Puts an empty dictionary into a dictionary. */
  public Obj putDict(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutDict(handle(), key));
    }
  }

  /** Puts a number into a dictionary. */
  public Obj putNumber(String key, double value) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutNumber(handle(), key, value));
    }
  }

  /** Puts a string into a dictionary, as the bytes of its UTF-8 form. */
  public Obj putString(String key, String bytes) {
    requireNonNull(key);
    requireNonNull(bytes);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutString(handle(), key, bytes));
    }
  }

  /** Puts a string of any bytes into a dictionary. */
  public Obj putString(String key, byte[] bytes) {
    requireNonNull(key);
    requireNonNull(bytes);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutString(handle(), key, bytes));
    }
  }

  /** Puts a text into a dictionary, in the form in which viewers show it. */
  public Obj putText(String key, String text) {
    requireNonNull(key);
    requireNonNull(text);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutText(handle(), key, text));
    }
  }

  /** Puts null into a dictionary. */
  public void putNull(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      PutNull(handle(), key);
    }
  }

  /** Puts a value into a dictionary: a copy of a direct one, or a reference to one with a number. */
  public Obj put(String key, Obj value) {
    requireNonNull(key);
    try (Lifetime use = use(); Lifetime valueUse = value.use()) {
      return Obj.of(lifetime(), Put(handle(), key, value.handle()));
    }
  }

  /** Puts an array of four numbers into a dictionary. */
  public Obj putRect(String key, double x1, double y1, double x2, double y2) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PutRect(handle(), key, x1, y1, x2, y2));
    }
  }

  /** Puts an array of six numbers into a dictionary. */
  public Obj putMatrix(String key, Matrix2D matrix) {
    requireNonNull(key);
    try (Lifetime use = use(); Record matrixRecord = matrix.record()) {
      return Obj.of(lifetime(), PutMatrix(handle(), key, matrixRecord.handle()));
    }
  }

  /** Takes an entry out of a dictionary, if it is there. */
  public void erase(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      Erase(handle(), key);
    }
  }

  /** Takes out the entry at which the iterator stands. The iterator is at its end then. */
  public void erase(DictIterator position) {
    try (Lifetime use = use(); Lifetime positionUse = position.use()) {
      Erase(handle(), position.handle());
    }
  }

  /** Gives an entry another key. False, and nothing changes, when the old key is missing or the new one exists. */
  public boolean rename(String oldKey, String newKey) {
    requireNonNull(oldKey);
    requireNonNull(newKey);
    try (Lifetime use = use()) {
      return Rename(handle(), oldKey, newKey);
    }
  }

  /** An element of an array, from 0. */
  public Obj getAt(int index) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetAt(handle(), index));
    }
  }

  /** Takes an element out of an array, if it is there. */
  public void eraseAt(int index) {
    try (Lifetime use = use()) {
      EraseAt(handle(), index);
    }
  }

  /** Puts a name into an array, before this element. Past the end, this and the like append. */
  public Obj insertName(int index, String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertName(handle(), index, name));
    }
  }

  /** Puts an empty array into an array. */
  public Obj insertArray(int index) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertArray(handle(), index));
    }
  }

  /** Puts a boolean into an array. */
  public Obj insertBool(int index, boolean value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertBool(handle(), index, value));
    }
  }

  /** Puts an empty dictionary into an array. */
  public Obj insertDict(int index) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertDict(handle(), index));
    }
  }

  /** Puts a number into an array. */
  public Obj insertNumber(int index, double value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertNumber(handle(), index, value));
    }
  }

  /** Puts a string into an array, as the bytes of its UTF-8 form. */
  public Obj insertString(int index, String bytes) {
    requireNonNull(bytes);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertString(handle(), index, bytes));
    }
  }

  /** Puts a string of any bytes into an array. */
  public Obj insertString(int index, byte[] bytes) {
    requireNonNull(bytes);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertString(handle(), index, bytes));
    }
  }

  /** Puts a text into an array, in the form in which viewers show it. */
  public Obj insertText(int index, String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertText(handle(), index, text));
    }
  }

  /** Puts null into an array. */
  public Obj insertNull(int index) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertNull(handle(), index));
    }
  }

  /** Puts a value into an array: a copy of a direct one, or a reference to one with a number. */
  public Obj insert(int index, Obj value) {
    try (Lifetime use = use(); Lifetime valueUse = value.use()) {
      return Obj.of(lifetime(), Insert(handle(), index, value.handle()));
    }
  }

  /** Puts an array of four numbers into an array. */
  public Obj insertRect(int index, double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), InsertRect(handle(), index, x1, y1, x2, y2));
    }
  }

  /** Puts an array of six numbers into an array. */
  public Obj insertMatrix(int index, Matrix2D matrix) {
    try (Lifetime use = use(); Record matrixRecord = matrix.record()) {
      return Obj.of(lifetime(), InsertMatrix(handle(), index, matrixRecord.handle()));
    }
  }

  /** Puts a name at the end of an array. */
  public Obj pushBackName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackName(handle(), name));
    }
  }

  /** Puts an empty array at the end of an array. */
  public Obj pushBackArray() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackArray(handle()));
    }
  }

  /** Puts a boolean at the end of an array. */
  public Obj pushBackBool(boolean value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackBool(handle(), value));
    }
  }

  /** Puts an empty dictionary at the end of an array. */
  public Obj pushBackDict() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackDict(handle()));
    }
  }

  /** Puts a number at the end of an array. */
  public Obj pushBackNumber(double value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackNumber(handle(), value));
    }
  }

  /** Puts a string at the end of an array, as the bytes of its UTF-8 form. */
  public Obj pushBackString(String bytes) {
    requireNonNull(bytes);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackString(handle(), bytes));
    }
  }

  /** Puts a string of any bytes at the end of an array. */
  public Obj pushBackString(byte[] bytes) {
    requireNonNull(bytes);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackString(handle(), bytes));
    }
  }

  /** Puts a text at the end of an array, in the form in which viewers show it. */
  public Obj pushBackText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackText(handle(), text));
    }
  }

  /** Puts null at the end of an array. */
  public Obj pushBackNull() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackNull(handle()));
    }
  }

  /** Puts a value at the end of an array: a copy of a direct one, or a reference to one with a number. */
  public Obj pushBack(Obj value) {
    try (Lifetime use = use(); Lifetime valueUse = value.use()) {
      return Obj.of(lifetime(), PushBack(handle(), value.handle()));
    }
  }

  /** Puts an array of four numbers at the end of an array. */
  public Obj pushBackRect(double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), PushBackRect(handle(), x1, y1, x2, y2));
    }
  }

  /** Puts an array of six numbers at the end of an array. */
  public Obj pushBackMatrix(Matrix2D matrix) {
    try (Lifetime use = use(); Record matrixRecord = matrix.record()) {
      return Obj.of(lifetime(), PushBackMatrix(handle(), matrixRecord.handle()));
    }
  }

  /** The length of a stream's data as they are stored. */
  public long getRawStreamLength() {
    try (Lifetime use = use()) {
      return GetRawStreamLength(handle());
    }
  }

  /** The data of a stream as they are stored; in an encrypted document decrypted or not. */
  public Filter getRawStream(boolean decrypt) {
    try (Lifetime use = use()) {
      return Filter.of(GetRawStream(handle(), decrypt), lifetime());
    }
  }

  /** The data that a stream stands for. */
  public Filter getDecodedStream() {
    try (Lifetime use = use()) {
      return Filter.of(GetDecodedStream(handle()), lifetime());
    }
  }

  /** Replaces the data of a stream, which are stored as they are. */
  public void setStreamData(byte[] data) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      SetStreamData(handle(), data, 0);
    }
  }

  /** The same through a chain of encoders, which the stream then names and keeps. */
  public void setStreamData(byte[] data, Filter encoders) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      SetStreamData(handle(), data, encoders.handOver());
    }
  }

  /** Whether both stand for the same native object. */
  @Override
  public boolean equals(Object other) {
    return other instanceof Obj && ((Obj) other).handle() == handle();
  }

  @Override
  public int hashCode() {
    return Long.hashCode(handle());
  }

  private static native int GetType(long obj);
  private static native boolean IsNull(long obj);
  private static native boolean IsBool(long obj);
  private static native boolean IsNumber(long obj);
  private static native boolean IsName(long obj);
  private static native boolean IsString(long obj);
  private static native boolean IsDict(long obj);
  private static native boolean IsArray(long obj);
  private static native boolean IsStream(long obj);
  private static native boolean IsContainer(long obj);
  private static native long GetDoc(long obj);
  private static native void Write(long obj, long writer);
  private static native boolean IsEqual(long obj, long other);
  private static native long Size(long obj);
  private static native boolean IsIndirect(long obj);
  private static native long GetObjNum(long obj);
  private static native int GetGenNum(long obj);
  private static native long GetOffset(long obj);
  private static native boolean IsFree(long obj);
  private static native boolean IsLoaded(long obj);
  private static native void SetMark(long obj, boolean mark);
  private static native boolean IsMarked(long obj);
  private static native boolean GetBool(long obj);
  private static native void SetBool(long obj, boolean value);
  private static native double GetNumber(long obj);
  private static native void SetNumber(long obj, double value);
  private static native String GetName(long obj);
  private static native void SetName(long obj, String name);
  private static native byte[] GetBuffer(long obj);
  private static native byte[] GetRawBuffer(long obj);
  private static native String GetAsPDFText(long obj);
  private static native void SetString(long obj, byte[] value);
  private static native void SetString(long obj, String value);
  private static native long GetDictIterator(long obj);
  private static native long Find(long obj, String key);
  private static native long FindObj(long obj, String key);
  private static native long Get(long obj, String key);
  private static native long PutName(long obj, String key, String name);
  private static native long PutArray(long obj, String key);
  private static native long PutBool(long obj, String key, boolean value);
  private static native long PutDict(long obj, String key);
  private static native long PutNumber(long obj, String key, double value);
  private static native long PutString(long obj, String key, String bytes);
  private static native long PutString(long obj, String key, byte[] bytes);
  private static native long PutText(long obj, String key, String text);
  private static native void PutNull(long obj, String key);
  private static native long Put(long obj, String key, long value);
  private static native long PutRect(long obj, String key, double x1, double y1, double x2, double y2);
  private static native long PutMatrix(long obj, String key, long matrix);
  private static native void Erase(long obj, String key);
  private static native void Erase(long obj, long position);
  private static native boolean Rename(long obj, String oldKey, String newKey);
  private static native long GetAt(long obj, int index);
  private static native void EraseAt(long obj, int index);
  private static native long InsertName(long obj, int index, String name);
  private static native long InsertArray(long obj, int index);
  private static native long InsertBool(long obj, int index, boolean value);
  private static native long InsertDict(long obj, int index);
  private static native long InsertNumber(long obj, int index, double value);
  private static native long InsertString(long obj, int index, String bytes);
  private static native long InsertString(long obj, int index, byte[] bytes);
  private static native long InsertText(long obj, int index, String text);
  private static native long InsertNull(long obj, int index);
  private static native long Insert(long obj, int index, long value);
  private static native long InsertRect(long obj, int index, double x1, double y1, double x2, double y2);
  private static native long InsertMatrix(long obj, int index, long matrix);
  private static native long PushBackName(long obj, String name);
  private static native long PushBackArray(long obj);
  private static native long PushBackBool(long obj, boolean value);
  private static native long PushBackDict(long obj);
  private static native long PushBackNumber(long obj, double value);
  private static native long PushBackString(long obj, String bytes);
  private static native long PushBackString(long obj, byte[] bytes);
  private static native long PushBackText(long obj, String text);
  private static native long PushBackNull(long obj);
  private static native long PushBack(long obj, long value);
  private static native long PushBackRect(long obj, double x1, double y1, double x2, double y2);
  private static native long PushBackMatrix(long obj, long matrix);
  private static native long GetRawStreamLength(long obj);
  private static native long GetRawStream(long obj, boolean decrypt);
  private static native long GetDecodedStream(long obj);
  private static native void SetStreamData(long obj, byte[] data, long encoders);
}
