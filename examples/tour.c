/* A first look at Lumosa: start it, ask who it is and where it works, use a string and a matrix, stop it. */
#include <stdio.h>
#include <stdlib.h>

#include "lumosa/lumosa.h"

/* Every function returns an error object, null when all went well. */
static void Check(QOX_Exception error) {
  if (!error) return;
  fprintf(stderr, "%s\n", QOX_GetFullMessage(error));
  exit(1);
}

/* Prints a string of the library in UTF-8 and frees it. */
static void Print(const char* label, QOX_UString string) {
  uint32_t size;
  Check(QOX_UStringConvertToUtf8(string, NULL, 0, true, &size));
  char* text = malloc(size);
  if (!text) exit(1);
  Check(QOX_UStringConvertToUtf8(string, text, size, true, &size));
  printf("%-16s %s\n", label, text);
  free(text);
  Check(QOX_UStringDestroy(string));
}

int main(void) {
  const char* version;
  QOX_UString string;
  QOX_Matrix2D turn;
  double x = 100, y = 0;

  Check(QOX_LumosaInitialize(NULL));
  Check(QOX_LumosaGetVersionString(&version));
  printf("%-16s %s\n", "Lumosa", version);
  Check(QOX_LumosaGetTempPath(&string));
  Print("temporary files", string);

  Check(QOX_UStringCreateFromCharString("blåbærgrød", -1, QOX_UStringUtf8, &string));
  Check(QOX_UStringToUpper(string));
  Print("upper case", string);

  Check(QOX_Matrix2DCreateRotationMatrix(-3.14159265358979 / 6, &turn));
  Check(QOX_Matrix2DMult(&turn, &x, &y));
  printf("%-16s (%.1f, %.1f)\n", "turned point", x, y);

  Check(QOX_LumosaTerminate());
  return 0;
}
