/* Fills the fields of a form; "Off" empties a check box, all else ticks it. Without fields, it tells what they are
 * called and what they hold.
 *
 *   fill_form FORM [RESULT NAME VALUE...]
 */
#include "example.h"

static void List(QOX_PDFDoc doc) {
  QOX_Iterator fields;
  Check(QOX_PDFDocGetFieldIteratorBegin(doc, &fields));
  for (bool has_next; Check(QOX_IteratorHasNext(fields, &has_next)), has_next; Check(QOX_IteratorNext(fields))) {
    void* field;
    QOX_UString name, value;
    Check(QOX_IteratorCurrent(fields, &field));
    Check(QOX_FieldGetName(field, &name));
    Check(QOX_FieldGetValueAsString(field, &value));
    PrintLine(name);
    PrintLine(value);
  }
  Check(QOX_IteratorDestroy(fields));
}

static void SetValue(QOX_Field* field, const char* value) {
  QOX_FieldType type;
  QOX_ViewChangeCollection changes;
  Check(QOX_FieldGetType(field, &type));
  if (type == QOX_FieldCheck) {
    const bool is_on = strcmp(value, "Off") != 0; /* each form has its own name for "on" */
    Check(QOX_FieldSetValueAsBool(field, is_on, &changes));
  } else {
    QOX_UString text = Text(value);
    Check(QOX_FieldSetValueAsString(field, text, &changes));
    Check(QOX_UStringDestroy(text));
  }
  Check(QOX_ViewChangeCollectionDestroy(changes));
  Check(QOX_FieldRefreshAppearance(field)); /* now pages show it, too */
}

static void Fill(QOX_PDFDoc doc, const char* name, const char* value) {
  QOX_UString text = Text(name);
  QOX_Field field;
  Check(QOX_PDFDocGetField(doc, text, &field));
  Check(QOX_UStringDestroy(text));
  if (!field.mp_leaf_node) {
    fprintf(stderr, "There is no field %s.\n", name);
    exit(1);
  }
  SetValue(&field, value);
}

int main(int argc, char** argv) {
  if (argc != 2 && (argc < 5 || argc % 2 == 0)) return Usage(argv[0], "FORM [RESULT NAME VALUE...]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  if (argc == 2) List(doc);
  for (int i = 3; i + 1 < argc; i += 2) Fill(doc, argv[i], argv[i + 1]);
  if (argc > 2) Save(doc, argv[2]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
