// Functions that do the same for every document, under their other names.
#include "lumosa/QOX_PDFDoc.h"

QOX_Exception QOX_PDFDocCreateShallowCopy(QOX_PDFDoc doc, QOX_PDFDoc* result) {
  return QOX_SDFDocCreateShallowCopy(doc, result);
}
QOX_Exception QOX_PDFDocDestroy(QOX_PDFDoc doc) { return QOX_SDFDocDestroy(doc); }
QOX_Exception QOX_PDFDocGetTrailer(QOX_PDFDoc doc, QOX_Obj* result) { return QOX_SDFDocGetTrailer(doc, result); }
QOX_Exception QOX_PDFDocGetDocInfo(QOX_PDFDoc doc, QOX_Obj* result) { return QOX_SDFDocGetTrailer(doc, result); }
QOX_Exception QOX_PDFDocHasRepairedXRef(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocHasRepairedXRef(doc, result); }
QOX_Exception QOX_PDFDocIsModified(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocIsModified(doc, result); }
QOX_Exception QOX_PDFDocIsLinearized(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocIsLinearized(doc, result); }
QOX_Exception QOX_PDFDocIsEncrypted(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocIsEncrypted(doc, result); }
QOX_Exception QOX_PDFDocGetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler* result) {
  return QOX_SDFDocGetSecurityHandler(doc, result);
}
QOX_Exception QOX_PDFDocSetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler handler) {
  return QOX_SDFDocSetSecurityHandler(doc, handler);
}
QOX_Exception QOX_PDFDocRemoveSecurity(QOX_PDFDoc doc) { return QOX_SDFDocRemoveSecurity(doc); }
QOX_Exception QOX_PDFDocCreateIndirectName(QOX_PDFDoc doc, const char* name, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectName(doc, name, result);
}
QOX_Exception QOX_PDFDocCreateIndirectArray(QOX_PDFDoc doc, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectArray(doc, result);
}
QOX_Exception QOX_PDFDocCreateIndirectBool(QOX_PDFDoc doc, bool value, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectBool(doc, value, result);
}
QOX_Exception QOX_PDFDocCreateIndirectDict(QOX_PDFDoc doc, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectDict(doc, result);
}
QOX_Exception QOX_PDFDocCreateIndirectNull(QOX_PDFDoc doc, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectNull(doc, result);
}
QOX_Exception QOX_PDFDocCreateIndirectNumber(QOX_PDFDoc doc, double value, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectNumber(doc, value, result);
}
QOX_Exception QOX_PDFDocCreateIndirectString(QOX_PDFDoc doc, const uint8_t* data, uint32_t size, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectString(doc, data, size, result);
}
QOX_Exception QOX_PDFDocCreateIndirectStringFromUString(QOX_PDFDoc doc, QOX_UString text, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectStringFromUString(doc, text, result);
}
QOX_Exception QOX_PDFDocCreateIndirectStream(QOX_PDFDoc doc, const uint8_t* data, uint64_t size, QOX_Filter encoders,
                                             QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectStream(doc, data, size, encoders, result);
}
QOX_Exception QOX_PDFDocCreateIndirectStreamFromFilter(QOX_PDFDoc doc, QOX_FilterReader data, QOX_Filter encoders,
                                                       QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectStreamFromFilter(doc, data, encoders, result);
}
QOX_Exception QOX_PDFDocLock(QOX_PDFDoc doc) { return QOX_SDFDocLock(doc); }
QOX_Exception QOX_PDFDocUnlock(QOX_PDFDoc doc) { return QOX_SDFDocUnlock(doc); }
QOX_Exception QOX_PDFDocTryLock(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocTryLock(doc, result); }
QOX_Exception QOX_PDFDocTimedLock(QOX_PDFDoc doc, int32_t milliseconds, bool* result) {
  return QOX_SDFDocTimedLock(doc, milliseconds, result);
}
QOX_Exception QOX_PDFDocLockRead(QOX_PDFDoc doc) { return QOX_SDFDocLockRead(doc); }
QOX_Exception QOX_PDFDocUnlockRead(QOX_PDFDoc doc) { return QOX_SDFDocUnlockRead(doc); }
QOX_Exception QOX_PDFDocTryLockRead(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocTryLockRead(doc, result); }
QOX_Exception QOX_PDFDocTimedLockRead(QOX_PDFDoc doc, int32_t milliseconds, bool* result) {
  return QOX_SDFDocTimedLockRead(doc, milliseconds, result);
}
