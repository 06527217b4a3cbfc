/* Fills a Word document whose text has tags, such as {{name}}, with data.
 *
 *   fill_template TEMPLATE.docx DATA.json RESULT.pdf [OPTIONS]
 *
 * A result whose name ends in ".docx" is a Word file, which looks and edits like the template.
 *
 * The data is an object. A text takes the place of the tag with its name; a value may also be an object that says what
 * to show: {"html": "<b>bold</b>"}, {"markdown": "**bold**"}, {"image_url": "logo.png", "size": 50} or
 * {"qr_code": "text", "size": 50}. Arrays fill what stands between {{loop name}} and {{endloop}}.
 *
 * The options are those of QOX_Convert.h, such as '{"UpdateTableOfContents": true}'.
 */
#include "example.h"

/* The whole file, with a zero behind it. */
static char* ReadFile(const char* path) {
  FILE* file = fopen(path, "rb");
  if (!file || fseek(file, 0, SEEK_END)) {
    perror(path);
    exit(1);
  }
  const long size = ftell(file);
  char* text = calloc((size_t)size + 1, 1);
  rewind(file);
  if (!text || fread(text, 1, (size_t)size, file) != (size_t)size) exit(1);
  fclose(file);
  return text;
}

int main(int argc, char** argv) {
  if (argc != 4 && argc != 5) return Usage(argv[0], "TEMPLATE.docx DATA.json RESULT.pdf [OPTIONS]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_ObjSet objects; /* owns the options */
  QOX_Obj options;
  Check(QOX_ObjSetCreate(&objects));
  QOX_UString option_text = Text(argc > 4 ? argv[4] : "{}"), path = Text(argv[1]);
  Check(QOX_ObjSetCreateFromJson(objects, option_text, &options));
  QOX_TemplateDocument document;
  Check(QOX_ConvertCreateOfficeTemplateWithPath(path, options, &document));
  char* json = ReadFile(argv[2]);
  QOX_UString data = Text(json);
  const char* ending = strrchr(argv[3], '.');
  if (ending && !strcmp(ending, ".docx")) {
    QOX_UString result = Text(argv[3]);
    Check(QOX_TemplateDocumentFillTemplateJsonToOffice(document, data, result));
    Check(QOX_UStringDestroy(result));
  } else {
    QOX_PDFDoc doc;
    Check(QOX_TemplateDocumentFillTemplateJson(document, data, &doc));
    Save(doc, argv[3]);
    Check(QOX_PDFDocDestroy(doc));
  }
  Check(QOX_TemplateDocumentDestroy(document));
  Check(QOX_UStringDestroy(data));
  Check(QOX_UStringDestroy(path));
  Check(QOX_UStringDestroy(option_text));
  Check(QOX_ObjSetDestroy(objects));
  free(json);
  Check(QOX_LumosaTerminate());
  return 0;
}
