/* Changes what the pages of a document show by commands in XML, as QOX_ContentEdit.h has them, and prints the answer.
 *
 *   edit DOCUMENT RESULT.pdf <COMMANDS.xml
 */
#include "example.h"

/* Free it with free. */
static char* ReadInput(void) {
  size_t size = 0, room = 4096;
  char* text = malloc(room);
  while (text && (size += fread(text + size, 1, room - size - 1, stdin)) == room - 1) text = realloc(text, room *= 2);
  if (!text) exit(1);
  text[size] = '\0';
  return text;
}

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "DOCUMENT RESULT.pdf <COMMANDS.xml");
  char* input = ReadInput();
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString commands = Text(input), answer;
  Check(QOX_ContentEditBegin(doc));
  Check(QOX_ContentEditRunXML(commands, &answer));
  Check(QOX_ContentEditEnd());
  PrintLine(answer);
  Save(doc, argv[2]);
  Check(QOX_UStringDestroy(commands));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  free(input);
  return 0;
}
