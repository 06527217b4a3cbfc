/*
 * Lets C callers fill, compare with a PDF string and read a date that lives in their own struct.
 * Value from DateHandle.h views that struct as a PDF::Date, so changes land directly in the
 * caller's memory and there is no handle to release. Calls that change or check the date run
 * inside Guard, while the plain getters return the field itself.
 */
#include "api/docinfo/DateHandle.h"

#include "api/frame/Frame.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_DateInit(uint16_t year, uint8_t month, uint8_t day, uint8_t hour, uint8_t minute, uint8_t second,
                           QOX_Date* result) {
  // The braces build a complete PDF::Date that is assigned over the struct, so this replaces the
  // date rather than editing six fields of it.
  return Guard([&] { Value(result) = {year, month, day, hour, minute, second}; });
}
QOX_Exception QOX_DateAssign(QOX_Date* target, const QOX_Date* source) {
  return Guard([&] { Value(target) = Value(source); });
}
QOX_Exception QOX_DateIsValid(const QOX_Date* date, bool* result) {
  return Guard([&] { *result = Value(date).IsValid(); });
}
QOX_Exception QOX_DateAttach(QOX_Date* date, QOX_Obj string) {
  return Guard([&] { Value(date).Attach(ObjectOf(string)); });
}
QOX_Exception QOX_DateUpdate(QOX_Date* date, QOX_Obj string, bool* result) {
  return Guard([&] { *result = Value(date).Update(ObjectOf(string)); });
}
QOX_Exception QOX_DateSetCurrentTime(QOX_Date* date) {
  return Guard([&] { Value(date).SetCurrentTime(); });
}
QOX_Exception QOX_DateSetUT(QOX_Date* date, char relation) {
  // Stored without a check; PDF dates use '+', '-' or 'Z' here.
  return Guard([&] { Value(date).m_UT = relation; });
}
QOX_Exception QOX_DateSetUTHour(QOX_Date* date, uint8_t hours) {
  return Guard([&] { Value(date).m_UT_hour = hours; });
}
QOX_Exception QOX_DateSetUTMinutes(QOX_Date* date, uint8_t minutes) {
  return Guard([&] { Value(date).m_UT_minutes = minutes; });
}

// The getters have no way to report an error, so a null date reads as 0. For an hour, 0 can
// therefore mean midnight or no date at all.
uint16_t QOX_DateGetYear(const QOX_Date* date) { return date ? date->m_year : 0; }
uint8_t QOX_DateGetMonth(const QOX_Date* date) { return date ? date->m_month : 0; }
uint8_t QOX_DateGetDay(const QOX_Date* date) { return date ? date->m_day : 0; }
uint8_t QOX_DateGetHour(const QOX_Date* date) { return date ? date->m_hour : 0; }
uint8_t QOX_DateGetMinute(const QOX_Date* date) { return date ? date->m_minute : 0; }
uint8_t QOX_DateGetSecond(const QOX_Date* date) { return date ? date->m_second : 0; }
// The cast goes through unsigned because char may be signed; '+' comes back as 43.
uint8_t QOX_DateGetUT(const QOX_Date* date) { return date ? static_cast<uint8_t>(date->m_UT) : 0; }
uint8_t QOX_DateGetUTHour(const QOX_Date* date) { return date ? date->m_UT_hour : 0; }
uint8_t QOX_DateGetUTMin(const QOX_Date* date) { return date ? date->m_UT_minutes : 0; }
