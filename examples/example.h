/* What the examples have in common: an error ends the program with its message, and text is UTF-8. */
#ifndef EXAMPLE_H
#define EXAMPLE_H

#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "lumosa/lumosa.h"

/* Every function of the library returns an error object, null when all went well. */
static inline void Check(QOX_Exception error) {
  if (!error) return;
  fprintf(stderr, "%s\n", QOX_GetMessage(error));
  exit(1);
}

static inline int Usage(const char* program, const char* arguments) {
  fprintf(stderr, "usage: %s %s\n", program, arguments);
  return 2;
}

/* Free it with QOX_UStringDestroy. */
static inline QOX_UString Text(const char* utf8) {
  QOX_UString string;
  Check(QOX_UStringCreateFromCharString(utf8, -1, QOX_UStringUtf8, &string));
  return string;
}

/* Prints a line and frees the string. */
static inline void PrintLine(QOX_UString string) {
  uint32_t size;
  Check(QOX_UStringConvertToUtf8(string, NULL, 0, true, &size));
  char* text = malloc(size);
  if (!text) exit(1);
  Check(QOX_UStringConvertToUtf8(string, text, size, true, &size));
  puts(text);
  free(text);
  Check(QOX_UStringDestroy(string));
}

/* Free it with QOX_PDFDocDestroy. */
static inline QOX_PDFDoc Open(const char* path) {
  QOX_PDFDoc doc;
  bool readable;
  Check(QOX_PDFDocCreateFromFilePath(path, &doc));
  Check(QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &readable));
  if (readable) return doc;
  fprintf(stderr, "%s needs a password.\n", path);
  exit(1);
}

/* All of the file is written anew: signatures are void then. */
static inline void SaveAnew(QOX_PDFDoc doc, const char* path) {
  QOX_UString string = Text(path);
  Check(QOX_PDFDocSave(doc, string, QOX_SDFDocSaveRemoveUnused));
  Check(QOX_UStringDestroy(string));
}

/* A field for a signature may also wait for one. */
static inline bool IsSigned(QOX_PDFDoc doc) {
  QOX_Iterator fields;
  bool has_next, is_signed = false;
  Check(QOX_PDFDocGetDigitalSignatureFieldIteratorBegin(doc, &fields));
  for (; Check(QOX_IteratorHasNext(fields, &has_next)), has_next && !is_signed; Check(QOX_IteratorNext(fields))) {
    void* field;
    Check(QOX_IteratorCurrent(fields, &field));
    Check(QOX_DigitalSignatureFieldHasCryptographicSignature(field, &is_signed));
  }
  Check(QOX_IteratorDestroy(fields));
  return is_signed;
}

/* For programs that call SaveAnew later. */
static inline void WarnSigners(QOX_PDFDoc doc) {
  if (IsSigned(doc)) fputs("In the new file, the signatures of the document are void.\n", stderr);
}

/* Signatures stay valid in an update only. A damaged file can't be updated. */
static inline void Save(QOX_PDFDoc doc, const char* path) {
  bool has_signatures, was_damaged;
  Check(QOX_PDFDocHasSignatures(doc, &has_signatures));
  Check(QOX_PDFDocHasRepairedXRef(doc, &was_damaged));
  if (!has_signatures || was_damaged) {
    WarnSigners(doc);
    SaveAnew(doc, path);
    return;
  }
  QOX_UString string = Text(path);
  Check(QOX_PDFDocSave(doc, string, QOX_SDFDocSaveIncremental));
  Check(QOX_UStringDestroy(string));
}

/* By its number, from 1. */
static inline QOX_Page GetPage(QOX_PDFDoc doc, const char* number) {
  QOX_Page page;
  Check(QOX_PDFDocGetPage(doc, (uint32_t)strtoul(number, NULL, 10), &page));
  if (page) return page;
  fprintf(stderr, "There is no page %s.\n", number);
  exit(1);
}

/* Whether a dictionary or stream has this name under the key, such as /Type /Font. */
static inline bool HasName(QOX_Obj obj, const char* key, const char* name) {
  QOX_Obj value;
  const char* text;
  bool is_dict, is_stream, is_name = false;
  Check(QOX_ObjIsDict(obj, &is_dict));
  Check(QOX_ObjIsStream(obj, &is_stream));
  if (!is_dict && !is_stream) return false;
  Check(QOX_ObjFindObj(obj, key, &value));
  if (value) Check(QOX_ObjIsName(value, &is_name));
  if (!is_name) return false;
  Check(QOX_ObjGetName(value, &text));
  return !strcmp(text, name);
}

#endif
