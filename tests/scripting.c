/* What scripts of real forms do, below the folder LUMOSA_CORPUS. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>

#include "lumosa/lumosa.h"
#include "sample.h"

/* Plays a table of steps on real forms and compares one field with the expected text after each of
   them. A step that names a file opens that document; the following ones without a name go on in
   it and depend on what was done before. Happen sets a field or runs the action that belongs to an
   event, and main then looks the field up again and reads it. Scripts must be enabled before the
   first document is opened. Without the folder of forms the program ends at once with success. */
enum Event { kSet, kPress, kOpenPage, kSaveDocument };
static const struct Step {
  const char* file; /* null: the next step in the same document */
  enum Event event;
  const char *name, *value; /* of the field that is set or pressed */
  /* The field that is read after the event, often another one than the field that was set: 100.5
     and then 50 in two fields make 150.5 in the total. Where a script refuses a value, the former
     one is expected, as with 31/2/2020. */
  const char *field, *expected;
} kSteps[] = {
    {"160F-2019", kSet, "N.REM1", "100.5", "T.TOTREM", "100.5"},
    {NULL, kSet, "N.REM2", "50", "T.TOTREM", "150.5"},
    {NULL, kSet, "N.REM2", "fifty", "N.REM2", "fifty"}, /* this field takes any text */
    {"bug1918115", kSet, "Text4", "200", "Text7", "200"},
    {NULL, kSet, "Text5", "17", "Text7", "234"},
    {NULL, kSet, "Text5", "many", "Text5", "17"},
    {"dates", kSet, "Date1_af_date", "3/2/2020", "Date1_af_date", "3/2/2020"},
    {NULL, kSet, "Date1_af_date", "31/2/2020", "Date1_af_date", "3/2/2020"},
    {NULL, kSet, "Date2_af_date", "25:00", "Date2_af_date", ""},
    {"evaljs", kSet, "Text1", "6 * 7", "Text2", ""},
    {NULL, kPress, "Execute", NULL, "Text2", "42"},
    {"resetform", kSet, "Text1", "x", "Text1", "x"},
    {NULL, kSet, "Dropdown12", "c", "Dropdown12", "C"},
    {NULL, kPress, "Button14", NULL, "Dropdown12", "A"},
    {NULL, kOpenPage, NULL, NULL, "Text1", ""},
    {"issue14862", kPress, "Button3", NULL, "Text2", "123"},
    {"doc_actions", kOpenPage, NULL, NULL, "Text3", "PageOpen 2"},
    {NULL, kSaveDocument, NULL, NULL, "Text1", "WillSave"},
};

static QOX_PDFDoc Open(const char* name) {
  char path[1000];
  QOX_PDFDoc doc = NULL;
  snprintf(path, sizeof path, "%s/pdf/viewer/%s.pdf", getenv("LUMOSA_CORPUS"), name);
  OK(QOX_PDFDocCreateFromFilePath(path, &doc));
  OK(QOX_PDFDocJSContextInitialize(doc)); /* entries are checked from the first one on */
  return doc;
}

static QOX_Field Find(QOX_PDFDoc doc, const char* name) {
  QOX_Field field = {NULL, NULL};
  const QOX_UString text = String(name);
  OK(QOX_PDFDocGetField(doc, text, &field));
  OK(QOX_UStringDestroy(text));
  return field;
}

static void Set(QOX_Field field, const char* value) {
  QOX_ViewChangeCollection changes = NULL;
  const QOX_UString text = String(value);
  /* The call hands out a collection of changes, which has to be destroyed here even though nobody
     looks at it. */
  OK(QOX_FieldSetValueAsString(&field, text, &changes));
  OK(QOX_ViewChangeCollectionDestroy(changes));
  OK(QOX_UStringDestroy(text));
}

static void Happen(QOX_PDFDoc doc, const struct Step* step) {
  QOX_Action action = NULL;
  QOX_Page page = NULL;
  QOX_Field field;
  switch (step->event) {
    case kSet:
      /* Setting a value needs no action to be run here, so this case returns and the others go on
         to the end. */
      Set(Find(doc, step->name), step->value);
      return;
    case kPress:
      field = Find(doc, step->name);
      OK(QOX_FieldGetTriggerAction(&field, 0, &action));
      break;
    case kOpenPage:
      OK(QOX_PDFDocGetPage(doc, 2, &page));
      /* Without a second page the action stays null and nothing is run; the comparison in main
         then shows what is missing. */
      if (page) OK(QOX_PageGetTriggerAction(page, 11, &action));
      break;
    case kSaveDocument:
      /* Only the action is run. The document is not written anywhere. */
      OK(QOX_PDFDocGetTriggerAction(doc, 18, &action));
      break;
  }
  if (action) OK(QOX_Action_Execute(action));
}

int main(void) {
  QOX_PDFDoc doc = NULL;
  if (!getenv("LUMOSA_CORPUS")) return 0;
  OK(QOX_LumosaEnableJavaScript(true));
  for (size_t i = 0; i < sizeof kSteps / sizeof *kSteps; ++i) {
    const struct Step* step = &kSteps[i];
    QOX_UString text = NULL;
    char value[100] = "";
    uint32_t length;
    if (step->file) {
      /* In the first round there is no document yet, so destroying null has to succeed. */
      OK(QOX_PDFDocDestroy(doc));
      doc = Open(step->file);
    }
    Happen(doc, step);
    const QOX_Field field = Find(doc, step->field);
    OK(QOX_FieldGetValueAsString(&field, &text));
    OK(QOX_UStringConvertToUtf8(text, value, sizeof value, true, &length));
    OK(QOX_UStringDestroy(text));
    /* Tells what the field really holds, which is the quickest way to find the step in the table. */
    if (strcmp(value, step->expected) != 0) fprintf(stderr, "%s is \"%s\"\n", step->field, value);
    CHECK(strcmp(value, step->expected) == 0);
  }
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
