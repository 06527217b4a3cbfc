/*
 * Reads and writes the document information of a PDF: its texts and its two dates. The handle is
 * not an object of its own but the trailer object itself, and each call that touches an entry
 * wraps it in a short-lived PDFDocInfo through Info. Texts have three calls apiece: one returns
 * the text, one lends the underlying object and one sets the text. Dates are copied between the
 * document and the caller's struct.
 */
#include "lumosa/QOX_PDFDocInfo.h"

#include "api/docinfo/DateHandle.h"
#include "api/frame/Frame.h"
#include "pdf/doc/PDFDocInfo.h"

using namespace qox;
using namespace qox::api;
using SDF::N;

namespace {

// Returned by value: the wrapper holds no settings that must last between calls, and a setter
// called on this temporary still changes the object behind the handle.
PDF::PDFDocInfo Info(QOX_PDFDocInfo info) { return PDF::PDFDocInfo(ObjectOf(info)); }

}  // namespace

QOX_Exception QOX_PDFDocInfoCreate(QOX_Obj trailer, QOX_PDFDocInfo* result) {
  // Nothing is allocated. The trailer handle is stored as it is, which is why there is no matching
  // destroy function here.
  return Guard([&] { *result = trailer; });
}
QOX_Exception QOX_PDFDocInfoCopy(QOX_PDFDocInfo info, QOX_PDFDocInfo* result) {
  // Only the handle is copied. Both handles then mean the same object, so a title set through one
  // is seen through the other.
  return Guard([&] { *result = info; });
}
QOX_Exception QOX_PDFDocInfoGetSDFObj(QOX_PDFDocInfo info, QOX_Obj* result) {
  return Guard([&] { *result = info; });
}

QOX_Exception QOX_PDFDocInfoGetTitle(QOX_PDFDocInfo info, QOX_UString* result) {
  // The text goes out under a new string handle, unlike the object call below, which only lends
  // what the document holds.
  return Guard([&] { *result = NewHandle(Info(info).GetText(N::Title)); });
}
QOX_Exception QOX_PDFDocInfoGetTitleObj(QOX_PDFDocInfo info, QOX_Obj* result) {
  // Lend passes out the entry itself and not a copy, so changes made to it are changes to the
  // document.
  return Guard([&] { *result = Lend(Info(info).FindInfoEntry(N::Title)); });
}
QOX_Exception QOX_PDFDocInfoSetTitle(QOX_PDFDocInfo info, QOX_UString text) {
  return Guard([&] { Info(info).SetText(N::Title, Text(text)); });
}

QOX_Exception QOX_PDFDocInfoGetAuthor(QOX_PDFDocInfo info, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Info(info).GetText(N::Author)); });
}
QOX_Exception QOX_PDFDocInfoGetAuthorObj(QOX_PDFDocInfo info, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Info(info).FindInfoEntry(N::Author)); });
}
QOX_Exception QOX_PDFDocInfoSetAuthor(QOX_PDFDocInfo info, QOX_UString text) {
  return Guard([&] { Info(info).SetText(N::Author, Text(text)); });
}

QOX_Exception QOX_PDFDocInfoGetSubject(QOX_PDFDocInfo info, QOX_UString* result) {
  // The key is spelled out in the three Subject calls. PDF names are case-sensitive, so the
  // spellings must stay identical or the getter would miss what the setter wrote.
  return Guard([&] { *result = NewHandle(Info(info).GetText("Subject")); });
}
QOX_Exception QOX_PDFDocInfoGetSubjectObj(QOX_PDFDocInfo info, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Info(info).FindInfoEntry("Subject")); });
}
QOX_Exception QOX_PDFDocInfoSetSubject(QOX_PDFDocInfo info, QOX_UString text) {
  return Guard([&] { Info(info).SetText("Subject", Text(text)); });
}

QOX_Exception QOX_PDFDocInfoGetKeywords(QOX_PDFDocInfo info, QOX_UString* result) {
  // The same rule holds for the three uses of this key.
  return Guard([&] { *result = NewHandle(Info(info).GetText("Keywords")); });
}
QOX_Exception QOX_PDFDocInfoGetKeywordsObj(QOX_PDFDocInfo info, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Info(info).FindInfoEntry("Keywords")); });
}
QOX_Exception QOX_PDFDocInfoSetKeywords(QOX_PDFDocInfo info, QOX_UString text) {
  return Guard([&] { Info(info).SetText("Keywords", Text(text)); });
}

QOX_Exception QOX_PDFDocInfoGetCreator(QOX_PDFDocInfo info, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Info(info).GetText(N::Creator)); });
}
QOX_Exception QOX_PDFDocInfoGetCreatorObj(QOX_PDFDocInfo info, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Info(info).FindInfoEntry(N::Creator)); });
}
QOX_Exception QOX_PDFDocInfoSetCreator(QOX_PDFDocInfo info, QOX_UString text) {
  return Guard([&] { Info(info).SetText(N::Creator, Text(text)); });
}

QOX_Exception QOX_PDFDocInfoGetProducer(QOX_PDFDocInfo info, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Info(info).GetText(N::Producer)); });
}
QOX_Exception QOX_PDFDocInfoGetProducerObj(QOX_PDFDocInfo info, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Info(info).FindInfoEntry(N::Producer)); });
}
QOX_Exception QOX_PDFDocInfoSetProducer(QOX_PDFDocInfo info, QOX_UString text) {
  return Guard([&] { Info(info).SetText(N::Producer, Text(text)); });
}

QOX_Exception QOX_PDFDocInfoGetCreationDate(QOX_PDFDocInfo info, QOX_Date* result) {
  // Value views the caller's struct as a PDF::Date, so the assignment fills it directly. If
  // GetDate throws, the struct keeps its former contents.
  return Guard([&] { Value(result) = Info(info).GetDate(N::CreationDate); });
}
QOX_Exception QOX_PDFDocInfoSetCreationDate(QOX_PDFDocInfo info, const QOX_Date* date) {
  // The const pointer picks the const overload of Value; the caller's date is only read.
  return Guard([&] { Info(info).SetDate(N::CreationDate, Value(date)); });
}
QOX_Exception QOX_PDFDocInfoGetModDate(QOX_PDFDocInfo info, QOX_Date* result) {
  return Guard([&] { Value(result) = Info(info).GetDate(N::ModDate); });
}
QOX_Exception QOX_PDFDocInfoSetModDate(QOX_PDFDocInfo info, const QOX_Date* date) {
  return Guard([&] { Info(info).SetDate(N::ModDate, Value(date)); });
}
