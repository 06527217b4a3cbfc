/* Dates as PDF documents have them. The record belongs to the caller; nothing checks its values.
 *
 * A date may be bound to the string object that it was read from or written to, which belongs to its document.
 */
#ifndef QOX_DATE_H
#define QOX_DATE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  uint16_t m_year;
  uint8_t m_month; /* from 1 */
  uint8_t m_day;   /* from 1 */
  uint8_t m_hour;
  uint8_t m_minute;
  uint8_t m_second;
  char m_UT; /* '+': the time is later than universal time, '-': earlier, 'Z': the same, 0: not known */
  uint8_t m_UT_hour;
  uint8_t m_UT_minutes;
  QOX_Obj mp_obj; /* null when the date is not bound */
} QOX_Date;

/* Fills the whole record: the relation to universal time is not known, and the date not bound. */
QOX_Exception QOX_DateInit(uint16_t year, uint8_t month, uint8_t day, uint8_t hour, uint8_t minute, uint8_t second,
                           QOX_Date* result);
/* Copies everything, so that both are bound to the same string. */
QOX_Exception QOX_DateAssign(QOX_Date* target, const QOX_Date* source);
/* True when the date is bound to a string that its document still has. */
QOX_Exception QOX_DateIsValid(const QOX_Date* date, bool* result);

/* Binds the date to a string and reads that. A text without a year gives the current time. Null changes nothing. */
QOX_Exception QOX_DateAttach(QOX_Date* date, QOX_Obj string);
/* Binds the date to a string and writes it there. False, and nothing changes, for null. */
QOX_Exception QOX_DateUpdate(QOX_Date* date, QOX_Obj string, bool* result);

/* The current time, in universal time. The date stays bound as it is. */
QOX_Exception QOX_DateSetCurrentTime(QOX_Date* date);
QOX_Exception QOX_DateSetUT(QOX_Date* date, char relation);
QOX_Exception QOX_DateSetUTHour(QOX_Date* date, uint8_t hours);
QOX_Exception QOX_DateSetUTMinutes(QOX_Date* date, uint8_t minutes);

/* Unlike all other functions, these return the value itself, and 0 for null. */
uint16_t QOX_DateGetYear(const QOX_Date* date);
uint8_t QOX_DateGetMonth(const QOX_Date* date);
uint8_t QOX_DateGetDay(const QOX_Date* date);
uint8_t QOX_DateGetHour(const QOX_Date* date);
uint8_t QOX_DateGetMinute(const QOX_Date* date);
uint8_t QOX_DateGetSecond(const QOX_Date* date);
uint8_t QOX_DateGetUT(const QOX_Date* date);
uint8_t QOX_DateGetUTHour(const QOX_Date* date);
uint8_t QOX_DateGetUTMin(const QOX_Date* date);

#ifdef __cplusplus
}
#endif

#endif
