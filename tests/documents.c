/* Documents as a store of objects, as a C program meets them. */
#include "check.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDocInfo.h"
#include "lumosa/QOX_SDFDoc.h"
#include "lumosa/QOX_UString.h"

static QOX_UString Ascii(const char* text) {
  QOX_UString made = NULL;
  OK(QOX_UStringCreateFromCharString(text, -1, QOX_UStringAscii, &made));
  return made;
}

static void CheckText(QOX_UString text, const char* expected) {
  char buffer[64] = "";
  uint32_t length;
  OK(QOX_UStringConvertToUtf8(text, buffer, sizeof buffer, true, &length));
  CHECK(strcmp(buffer, expected) == 0);
  QOX_UStringDestroy(text);
}

static void Information(void) {
#define TEXT(name) \
  { QOX_PDFDocInfoSet##name, QOX_PDFDocInfoGet##name, QOX_PDFDocInfoGet##name##Obj, #name }
  static const struct {
    QOX_Exception (*set)(QOX_PDFDocInfo, QOX_UString);
    QOX_Exception (*get)(QOX_PDFDocInfo, QOX_UString*);
    QOX_Exception (*get_obj)(QOX_PDFDocInfo, QOX_Obj*);
    const char* name;
  } texts[] = {TEXT(Title), TEXT(Author), TEXT(Subject), TEXT(Keywords), TEXT(Creator), TEXT(Producer)};
  QOX_SDFDoc doc;
  QOX_Obj trailer, entry, dict;
  QOX_PDFDocInfo info;
  QOX_UString text;
  QOX_Date date, read;
  bool yes;

  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  OK(QOX_PDFDocInfoCreate(trailer, &info));
  OK(QOX_PDFDocInfoGetTitle(info, &text));
  CheckText(text, "");
  OK(QOX_PDFDocInfoGetModDate(info, &read));
  CHECK(read.m_year == 0 && read.m_month == 1 && !read.mp_obj);

  for (size_t i = 0; i < sizeof texts / sizeof *texts; ++i) {
    text = Ascii(texts[i].name);
    OK(texts[i].set(info, text));
    QOX_UStringDestroy(text);
  }
  OK(QOX_ObjFindObj(trailer, "Info", &dict));
  for (size_t i = 0; i < sizeof texts / sizeof *texts; ++i) {
    OK(texts[i].get(info, &text));
    CheckText(text, texts[i].name);
    OK(texts[i].get_obj(info, &entry));
    QOX_Obj found;
    OK(QOX_ObjFindObj(dict, texts[i].name, &found));
    CHECK(entry && entry == found);
  }
  OK(QOX_ObjPutName(dict, "Title", "NoText", &entry));
  OK(QOX_PDFDocInfoGetTitle(info, &text));
  CheckText(text, "");

  OK(QOX_DateInit(1999, 12, 31, 23, 59, 58, &date));
  OK(QOX_DateSetUT(&date, '-'));
  OK(QOX_DateSetUTHour(&date, 8));
  OK(QOX_DateSetUTMinutes(&date, 30));
  OK(QOX_DateIsValid(&date, &yes));
  CHECK(!yes);
  OK(QOX_PDFDocInfoSetCreationDate(info, &date));
  OK(QOX_PDFDocInfoSetModDate(info, &date));
  OK(QOX_PDFDocInfoGetCreationDate(info, &read));
  OK(QOX_DateIsValid(&read, &yes));
  CHECK(yes && QOX_DateGetYear(&read) == 1999 && QOX_DateGetMonth(&read) == 12 && QOX_DateGetDay(&read) == 31);
  CHECK(QOX_DateGetHour(&read) == 23 && QOX_DateGetMinute(&read) == 59 && QOX_DateGetSecond(&read) == 58);
  CHECK(QOX_DateGetUT(&read) == '-' && QOX_DateGetUTHour(&read) == 8 && QOX_DateGetUTMin(&read) == 30);
  FAILS(QOX_DateUpdate(&read, dict, &yes), "SetString() can't be invoked on Obj of this type.");
  OK(QOX_SDFDocDestroy(doc));
}

int main(void) {
  Information();
  return failures != 0;
}
