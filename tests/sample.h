/* What several C programs start from. */
#ifndef SAMPLE_H
#define SAMPLE_H

#include <stdlib.h>
#include <unistd.h>

#include "check.h"
#include "lumosa/QOX_SDFDoc.h"
#include "lumosa/QOX_UString.h"

/* A document with one empty page. */
static inline QOX_SDFDoc NewDocument(void) {
  static const char text[] =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /Lang (en)>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
      "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 99 99]>> endobj\n"
      "trailer <</Root 1 0 R /Size 4>>\n";
  QOX_SDFDoc doc = NULL;
  OK(QOX_SDFDocCreateFromMemoryBuffer((const uint8_t*)text, sizeof text - 1, &doc));
  return doc;
}

static inline QOX_UString String(const char* utf8) {
  QOX_UString result = NULL;
  OK(QOX_UStringCreateFromCharString(utf8, -1, QOX_UStringUtf8, &result));
  return result;
}

static inline QOX_Exception Save(QOX_SDFDoc doc, const char* path, uint32_t flags) {
  const QOX_UString string = String(path);
  const QOX_Exception error = QOX_SDFDocSave(doc, string, flags, NULL, "%PDF-1.7");
  QOX_UStringDestroy(string);
  return error;
}

/* A new file, which commands know as $FILE. The caller removes it. */
static inline const char* NewFile(void) {
  static char path[] = "/tmp/lumosa-XXXXXX";
  memset(strrchr(path, '-') + 1, 'X', 6); /* the last one's name may still stand there */
  const int file = mkstemp(path);
  CHECK(file >= 0 && close(file) == 0 && setenv("FILE", path, 1) == 0);
  return path;
}

/* What a command prints. */
static inline const char* Run(const char* command) {
  static char text[4000];
  FILE* output = popen(command, "r");
  text[output ? fread(text, 1, sizeof text - 1, output) : 0] = 0;
  if (output) pclose(output);
  return text;
}

#endif
