// Dates for Java, which has their numbers itself: a record lives only while a call needs it.
#include "com_kavello_pdf_Date.h"
#include "jni/frame/Call.h"
#include "pdf/doc/Date.h"

using namespace qox::java;
using qox::PDF::Date;

// The handle must be the address of a living Date and never zero, as it is used without a check.
static Date& Of(jlong record) { return *reinterpret_cast<Date*>(record); }

NATIVE(jlong, pdf_Date_DateCreate__) { return reinterpret_cast<jlong>(new Date()); }
NATIVE(jlong, pdf_Date_DateCreate__J, jlong string) {
  return Enter(env, [&] {
    // The date belongs to the unique_ptr until Attach is through, so an exception from there frees
    // it. Only then does release hand the address to Java, which ends it with Destroy.
    auto date = std::make_unique<Date>();
    date->Attach(reinterpret_cast<qox::SDF::Obj*>(string));
    return reinterpret_cast<jlong>(date.release());
  });
}
// The ending stands for a short and five bytes, the types in which Java passes the year and the
// smaller parts.
NATIVE(jlong, pdf_Date_DateCreate__SBBBBB, jshort year, jbyte month, jbyte day, jbyte hour, jbyte minute,
       jbyte second) {
  return Call<QOX_DateInit>(env, year, month, day, hour, minute, second);
}
NATIVE(void, pdf_Date_Destroy, jlong date) { delete reinterpret_cast<Date*>(date); }
NATIVE(void, pdf_Date_SetCurrentTime, jlong date) { Call<QOX_DateSetCurrentTime>(env, date); }
NATIVE(jboolean, pdf_Date_IsValid, jlong date) { return Call<QOX_DateIsValid>(env, date); }
// Two dates are equal when all nine fields are, including the three for universal time. Nothing is
// converted between time zones, so the same moment written with two different offsets counts as
// two dates.
NATIVE(jboolean, pdf_Date_Equals, jlong date, jlong other) {
  const Date &a = Of(date), &b = Of(other);
  return std::tie(a.m_year, a.m_month, a.m_day, a.m_hour, a.m_minute, a.m_second, a.m_UT, a.m_UT_hour,
                  a.m_UT_minutes) ==
         std::tie(b.m_year, b.m_month, b.m_day, b.m_hour, b.m_minute, b.m_second, b.m_UT, b.m_UT_hour, b.m_UT_minutes);
}
// Mixes the year down to the second into one number and leaves out the universal time fields.
// Equal dates still get equal hashes, as Java requires, and dates that differ only in those fields
// share one.
NATIVE(jint, pdf_Date_HashCode, jlong date) {
  const Date& d = Of(date);
  // The unsigned 12 makes the whole sum unsigned, so a large result wraps round instead of
  // overflowing a signed int.
  uint32_t hash = d.m_year * 12u + d.m_month;
  hash = hash * 31 + d.m_day;
  hash = hash * 24 + d.m_hour;
  hash = hash * 60 + d.m_minute;
  // For 15 March 2020, 10:20:30, the steps give 24243, 751548, 18037162, 1082229740 and at last
  // 2164459510, which the cast turns into -2130507786. As the last factor is only 2, minute 0 with
  // second 2 and minute 1 with second 0 share a hash, which Equals then tells apart.
  return static_cast<jint>(hash * 2 + d.m_second);
}
NATIVE(void, pdf_Date_Attach, jlong date, jlong string) { Call<QOX_DateAttach>(env, date, string); }
NATIVE(jboolean, pdf_Date_Update, jlong date, jlong string) { return Call<QOX_DateUpdate>(env, date, string); }

// The getters read a field directly and cast it to the Java type: 16 bits for the year and 8 for
// each of the others.
NATIVE(jshort, pdf_Date_GetYear, jlong date) { return static_cast<jshort>(Of(date).m_year); }
NATIVE(jbyte, pdf_Date_GetMonth, jlong date) { return static_cast<jbyte>(Of(date).m_month); }
NATIVE(jbyte, pdf_Date_GetDay, jlong date) { return static_cast<jbyte>(Of(date).m_day); }
NATIVE(jbyte, pdf_Date_GetHour, jlong date) { return static_cast<jbyte>(Of(date).m_hour); }
NATIVE(jbyte, pdf_Date_GetMinute, jlong date) { return static_cast<jbyte>(Of(date).m_minute); }
NATIVE(jbyte, pdf_Date_GetSecond, jlong date) { return static_cast<jbyte>(Of(date).m_second); }
NATIVE(jbyte, pdf_Date_GetUT, jlong date) { return static_cast<jbyte>(Of(date).m_UT); }
NATIVE(jbyte, pdf_Date_GetUTHour, jlong date) { return static_cast<jbyte>(Of(date).m_UT_hour); }
NATIVE(jbyte, pdf_Date_GetUTMinutes, jlong date) { return static_cast<jbyte>(Of(date).m_UT_minutes); }
// The setters cast to whatever type the field has, by decltype, so they follow if that type
// changes. They store the value without checking its range, which is up to the caller.
NATIVE(void, pdf_Date_SetYear, jlong date, jshort value) {
  Of(date).m_year = static_cast<decltype(Date::m_year)>(value);
}
NATIVE(void, pdf_Date_SetMonth, jlong date, jbyte value) {
  Of(date).m_month = static_cast<decltype(Date::m_month)>(value);
}
NATIVE(void, pdf_Date_SetDay, jlong date, jbyte value) { Of(date).m_day = static_cast<decltype(Date::m_day)>(value); }
NATIVE(void, pdf_Date_SetHour, jlong date, jbyte value) {
  Of(date).m_hour = static_cast<decltype(Date::m_hour)>(value);
}
NATIVE(void, pdf_Date_SetMinute, jlong date, jbyte value) {
  Of(date).m_minute = static_cast<decltype(Date::m_minute)>(value);
}
NATIVE(void, pdf_Date_SetSecond, jlong date, jbyte value) {
  Of(date).m_second = static_cast<decltype(Date::m_second)>(value);
}
NATIVE(void, pdf_Date_SetUT, jlong date, jbyte value) { Of(date).m_UT = static_cast<decltype(Date::m_UT)>(value); }
NATIVE(void, pdf_Date_SetUTHour, jlong date, jbyte value) {
  Of(date).m_UT_hour = static_cast<decltype(Date::m_UT_hour)>(value);
}
NATIVE(void, pdf_Date_SetUTMinutes, jlong date, jbyte value) {
  Of(date).m_UT_minutes = static_cast<decltype(Date::m_UT_minutes)>(value);
}
