package com.kavello.pdf;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.sdf.Obj;

/** A date as documents have it, with its relation to universal time. Nothing checks its values. */
public final class Date {
  static {
    Library.load();
  }

  public final int year;
  public final int month;
  public final int day;
  public final int hour;
  public final int minute;
  public final int second;

  /** '+': the time is later than universal time, '-': earlier, 'Z': the same, 0: not known. */
  public final char relation;

  /** By how many hours. */
  public final int offsetHours;

  /** And minutes. */
  public final int offsetMinutes;

  /** A date whose relation to universal time is not known. */
  public Date(int year, int month, int day, int hour, int minute, int second) {
    this(year, month, day, hour, minute, second, (char) 0, 0, 0);
  }

  /** A date with its relation to universal time. */
  public Date(int year, int month, int day, int hour, int minute, int second, char relation, int offsetHours,
      int offsetMinutes) {
    this.year = year;
    this.month = month;
    this.day = day;
    this.hour = hour;
    this.minute = minute;
    this.second = second;
    this.relation = relation;
    this.offsetHours = offsetHours;
    this.offsetMinutes = offsetMinutes;
  }

  /** The current time, in universal time. */
  public static Date now() {
    long record = DateCreate();
    SetCurrentTime(record);
    return take(record);
  }

  /** Reads a string of a document; one without a year gives the current time. */
  public static Date read(Obj string) {
    try (Lifetime use = string.use()) {
      return take(DateCreate(string.handle()));
    }
  }

  /** Writes the date into a string of a document. */
  public boolean write(Obj string) {
    try (Lifetime use = string.use(); Record record = record()) {
      return Update(record.handle(), string.handle());
    }
  }

  @Override
  public boolean equals(Object other) {
    if (!(other instanceof Date)) return false;
    Date date = (Date) other;
    return year == date.year && month == date.month && day == date.day && hour == date.hour && minute == date.minute
        && second == date.second && relation == date.relation && offsetHours == date.offsetHours
        && offsetMinutes == date.offsetMinutes;
  }

  @Override
  public int hashCode() {
    return ((((year * 12 + month) * 31 + day) * 24 + hour) * 60 + minute) * 2 + second;
  }

  @Override
  public String toString() {
    String offset = relation == '+' || relation == '-' ? String.format("%02d:%02d", offsetHours, offsetMinutes) : "";
    return String.format("%04d-%02d-%02dT%02d:%02d:%02d", year, month, day, hour, minute, second)
        + (relation == 0 ? "" : relation) + offset;
  }

  /** For the classes of the library: a native record of this date. */
  public Record record() {
    long date = DateCreate((short) year, (byte) month, (byte) day, (byte) hour, (byte) minute, (byte) second);
    SetUT(date, (byte) relation);
    SetUTHour(date, (byte) offsetHours);
    SetUTMinutes(date, (byte) offsetMinutes);
    return new Record(date, Date::Destroy);
  }

  /** For the classes of the library: reads a native record and frees it; null for none. */
  public static Date take(long date) {
    if (date == 0) return null;
    try {
      return new Date(Short.toUnsignedInt(GetYear(date)), Byte.toUnsignedInt(GetMonth(date)),
          Byte.toUnsignedInt(GetDay(date)), Byte.toUnsignedInt(GetHour(date)), Byte.toUnsignedInt(GetMinute(date)),
          Byte.toUnsignedInt(GetSecond(date)), (char) GetUT(date), Byte.toUnsignedInt(GetUTHour(date)),
          Byte.toUnsignedInt(GetUTMinutes(date)));
    } finally {
      Destroy(date);
    }
  }

  private static native long DateCreate();
  private static native long DateCreate(long string);
  private static native long DateCreate(short year, byte month, byte day, byte hour, byte minute, byte second);
  private static native void Destroy(long date);
  private static native void SetCurrentTime(long date);
  private static native boolean IsValid(long date);
  private static native boolean Equals(long date, long other);
  private static native int HashCode(long date);
  private static native void Attach(long date, long string);
  private static native boolean Update(long date, long string);
  private static native short GetYear(long date);
  private static native byte GetMonth(long date);
  private static native byte GetDay(long date);
  private static native byte GetHour(long date);
  private static native byte GetMinute(long date);
  private static native byte GetSecond(long date);
  private static native byte GetUT(long date);
  private static native byte GetUTHour(long date);
  private static native byte GetUTMinutes(long date);
  private static native void SetYear(long date, short year);
  private static native void SetMonth(long date, byte month);
  private static native void SetDay(long date, byte day);
  private static native void SetHour(long date, byte hour);
  private static native void SetMinute(long date, byte minute);
  private static native void SetSecond(long date, byte second);
  private static native void SetUT(long date, byte relation);
  private static native void SetUTHour(long date, byte hours);
  private static native void SetUTMinutes(long date, byte minutes);
}
