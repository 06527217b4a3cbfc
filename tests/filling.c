/* Forms as a C program fills them. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include "lumosa/QOX_Field.h"
#include "lumosa/QOX_GState.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "sample.h"

/* Builds the form from text, without a cross-reference table, so the library has to find the
   objects itself. The caller destroys the document. */
static QOX_PDFDoc OpenForm(void) {
  /* Some oddities are on purpose: object 6 has a value of its own and a rectangle with its corners
     swapped, only object 7 has a MaxLen, and the widgets of size are not among the annotations of
     the page. */
  static const char text[] =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /AcroForm <</Fields [4 0 R 8 0 R 9 0 R 12 0 R 13 0 R]>>>> "
      "endobj\n"
      "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
      "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 99 99] /Annots [6 0 R 7 0 R 8 0 R 12 0 R]>> endobj\n"
      "4 0 obj <</T (person) /FT /Tx /Q 1 /Kids [5 0 R]>> endobj\n"
      "5 0 obj <</T (name) /Parent 4 0 R /V (a\\r\\nb) /DA (/Helv 9 Tf) /Kids [6 0 R 7 0 R]>> endobj\n"
      "6 0 obj <</Subtype /Widget /Parent 5 0 R /V (stray) /Rect [30 10 20 20]>> endobj\n"
      "7 0 obj <</Subtype /Widget /Parent 5 0 R /MaxLen 5 /Rect [40 0 50 5]>> endobj\n"
      "8 0 obj <</T (agree) /FT /Btn /Subtype /Widget /Rect [0 0 9 9] /AP <</N <</Off 14 0 R /On 14 0 R>>>>>> endobj\n"
      "9 0 obj <</T (size) /FT /Btn /Ff 32768 /Kids [10 0 R 11 0 R]>> endobj\n"
      "10 0 obj <</Subtype /Widget /Parent 9 0 R /AP <</N <</S 14 0 R>>>>>> endobj\n"
      "11 0 obj <</Subtype /Widget /Parent 9 0 R /AP <</N <</L 14 0 R>>>>>> endobj\n"
      "12 0 obj <</T (colour) /FT /Ch /Subtype /Widget /Opt [(red) [(g) (green)] [(b) (blue)]]>> endobj\n"
      "13 0 obj <</T (push) /FT /Btn /Ff 65536>> endobj\n"
      "14 0 obj <</Type /XObject /Subtype /Form /BBox [0 0 1 1] /Length 0>> stream\n\nendstream endobj\n"
      "trailer <</Root 1 0 R /Size 15>>\n";
  QOX_PDFDoc doc = NULL;
  /* The zero that ends the C string is not part of the file. */
  OK(QOX_PDFDocCreateFromBuffer((const uint8_t*)text, sizeof text - 1, &doc));
  return doc;
}

/* Takes the full name, with dots between the levels. An unknown name is no error: the field comes
   back with a null mp_leaf_node, which Attributes and Flattening rely on. */
static QOX_Field Find(QOX_PDFDoc doc, const char* name) {
  QOX_Field field = {NULL, NULL};
  const QOX_UString text = String(name);
  OK(QOX_PDFDocGetField(doc, text, &field));
  OK(QOX_UStringDestroy(text));
  return field;
}

/* Destroys the text it is given, so callers must not use or destroy it afterwards. */
static void CheckText(QOX_UString text, const char* expected) {
  char utf8[64] = "";
  uint32_t length;
  OK(QOX_UStringConvertToUtf8(text, utf8, sizeof utf8, true, &length));
  if (strcmp(utf8, expected) != 0) fprintf(stderr, "\"%s\" instead of \"%s\"\n", utf8, expected);
  CHECK(strcmp(utf8, expected) == 0);
  OK(QOX_UStringDestroy(text));
}

static void CheckName(QOX_Obj dictionary, const char* key, const char* expected) {
  QOX_Obj value = NULL;
  /* A missing key compares as an empty name, so it fails the check instead of passing a null
     pointer to strcmp. */
  const char* name = "";
  OK(QOX_ObjFindObj(dictionary, key, &value));
  if (value) OK(QOX_ObjGetName(value, &name));
  CHECK(strcmp(name, expected) == 0);
}

/* The cases run in order on one document, and what they leave behind is where Companions and
   Flattening start: size is L and agree is Off. */
static void Values(QOX_PDFDoc doc) {
  static const struct {
    /* The result is what reading gives back. A lone line feed returns as CR LF, the export value b
       returns as its label blue, purple is kept though it is no option, and push stays empty. */
    const char *field, *value, *result;
    bool is_on;
  } cases[] = {
      {"person.name", "a\nb", "a\r\nb", true}, {"person.name", "\xC5\x81ucja", "\xC5\x81ucja", true},
      {"person.name", "Of", "Of", false},      {"agree", "On", "On", true},
      {"agree", "oFF", "Off", false},          {"size", "L", "L", false}, /* the first of its widgets is S */
      {"colour", "green", "green", true},      {"colour", "b", "blue", true},
      {"colour", "purple", "purple", true},    {"push", "x", "", false},
  };
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    QOX_Field field = Find(doc, cases[i].field);
    QOX_ViewChangeCollection changes = NULL;
    QOX_UString read = NULL;
    bool is_on;
    const QOX_UString value = String(cases[i].value);
    OK(QOX_FieldSetValueAsString(&field, value, &changes));
    OK(QOX_FieldGetValueAsString(&field, &read));
    /* CheckText destroys the string, so only the changes and the value are left to free below. */
    CheckText(read, cases[i].result);
    OK(QOX_FieldGetValueAsBool(&field, &is_on));
    CHECK(is_on == cases[i].is_on);
    OK(QOX_ViewChangeCollectionDestroy(changes));
    OK(QOX_UStringDestroy(value));
  }
}

/* What the widgets and a list say must agree with the value. */
static void Companions(QOX_PDFDoc doc) {
  QOX_ViewChangeCollection changes = NULL;
  QOX_Obj small, large, marked, index;
  double number = -1;
  QOX_Field size = Find(doc, "size"), colour = Find(doc, "colour"), name = Find(doc, "person.name");
  const QOX_UString green = String("green");

  /* Objects 10 and 11 are the two widgets of size, with the states S and L. */
  OK(QOX_SDFDocGetObj((QOX_SDFDoc)doc, 10, &small));
  OK(QOX_SDFDocGetObj((QOX_SDFDoc)doc, 11, &large));
  /* Values chose L last, so only the second widget may show its state. */
  CheckName(small, "AS", "Off");
  CheckName(large, "AS", "L");
  /* True turns on the first widget, S, and L must go off, since the two share one value. */
  OK(QOX_FieldSetValueAsBool(&size, true, &changes));
  OK(QOX_ViewChangeCollectionDestroy(changes));
  CheckName(small, "AS", "S");
  CheckName(large, "AS", "Off");

  OK(QOX_FieldSetValueAsString(&colour, green, &changes));
  OK(QOX_ViewChangeCollectionDestroy(changes));
  OK(QOX_ObjFindObj(colour.mp_leaf_node, "I", &marked));
  OK(QOX_ObjGetAt(marked, 0, &index));
  OK(QOX_ObjGetNumber(index, &number));
  CHECK(number == 1);

  OK(QOX_ObjFindObj(name.mp_leaf_node, "V", &marked)); /* the widget had a value of its own */
  CHECK(!marked);
  /* A null value takes the value away, so reading it then gives no object at all. */
  OK(QOX_FieldSetValue(&name, NULL, &changes));
  OK(QOX_ViewChangeCollectionDestroy(changes));
  OK(QOX_FieldGetValue(&name, &marked));
  CHECK(!marked);
  OK(QOX_UStringDestroy(green));
}

/* Reads what a widget inherits: the type and the centring of person.name stand two levels up, in
   object 4. */
static void Attributes(QOX_PDFDoc doc) {
  QOX_Field name = Find(doc, "person.name"), colour = Find(doc, "colour"), none = Find(doc, "nobody");
  QOX_FieldTextJustification justification;
  QOX_FieldType type;
  QOX_UString text = NULL;
  QOX_Rect box;
  int32_t number;
  bool yes;

  OK(QOX_FieldIsValid(&none, &yes));
  CHECK(!yes && !none.mp_leaf_node);
  OK(QOX_FieldGetType(&name, &type));
  CHECK(type == QOX_FieldText);
  OK(QOX_FieldGetJustification(&name, &justification));
  CHECK(justification == QOX_FieldCentered);
  OK(QOX_FieldGetMaxLen(&name, &number));
  /* The MaxLen of 5 belongs to the second widget alone and does not count for the field, so there
     is no limit yet, which reads as -1. */
  CHECK(number == -1);
  OK(QOX_FieldSetMaxLen(&name, 7));
  OK(QOX_FieldGetMaxLen(&name, &number));
  CHECK(number == 7);
  OK(QOX_FieldGetUpdateRect(&name, &box));
  /* The box encloses both widgets. The first covers 20 to 30 by 10 to 20 once its corners are in
     order, the second 40 to 50 by 0 to 5; together that is 20, 0, 50, 20. */
  CHECK(box.x1 == 20 && box.y1 == 0 && box.x2 == 50 && box.y2 == 20);
  OK(QOX_FieldGetOptCount(&colour, &number));
  CHECK(number == 3);
  OK(QOX_FieldGetOpt(&colour, 1, &text));
  CheckText(text, "green");
  /* An index out of range gives an empty text, not an error. */
  OK(QOX_FieldGetOpt(&colour, -1, &text));
  CheckText(text, "");
}

static void DefaultAppearance(QOX_PDFDoc doc) {
  QOX_Field name = Find(doc, "person.name"), copy = {NULL, NULL};
  QOX_GState first = NULL, again = NULL;
  double size = 0;
  OK(QOX_FieldGetDefaultAppearance(&name, &first));
  OK(QOX_FieldGetDefaultAppearance(&name, &again));
  OK(QOX_GStateGetFontSize(first, &size));
  /* Asking twice must give the same object, which the field keeps. The size 9 comes from the DA
     string of object 5, the parent of the widgets. */
  CHECK(first == again && size == 9);
  OK(QOX_FieldAssign(&copy, &name));
  /* A copy shares the node but not the builder, so destroying the original cannot leave the copy
     with a dangling pointer. */
  CHECK(copy.mp_leaf_node == name.mp_leaf_node && !copy.mp_builder);
  OK(QOX_FieldDestroy(&name));
  CHECK(!name.mp_builder);
}

static void Iterators(QOX_PDFDoc doc) {
  /* The iterator stops at each widget, so fields with two of them come twice, while push, which
     has none, still comes once. */
  static const char* const names[] = {"person.name", "person.name", "agree", "size", "size", "colour", "push"};
  QOX_Iterator fields = NULL;
  size_t count = 0;
  bool more = false;
  OK(QOX_PDFDocGetFieldIteratorBegin(doc, &fields));
  OK(QOX_IteratorHasNext(fields, &more));
  for (; more; ++count) {
    void* field = NULL;
    QOX_UString name = NULL;
    OK(QOX_IteratorCurrent(fields, &field));
    OK(QOX_FieldGetName(field, &name));
    /* A surplus field is compared with an empty name, so it fails without reading past the end of
       the table. */
    CheckText(name, count < sizeof names / sizeof *names ? names[count] : "");
    OK(QOX_IteratorNext(fields));
    OK(QOX_IteratorHasNext(fields, &more));
  }
  CHECK(count == sizeof names / sizeof *names);
  OK(QOX_IteratorDestroy(fields));
}

/* Has to run last on its document, because agree is gone afterwards. */
static void Flattening(QOX_PDFDoc doc) {
  QOX_Page page = NULL;
  QOX_Obj contents = NULL;
  QOX_ViewChangeCollection changes = NULL;
  QOX_Field agree = Find(doc, "agree");
  /* Values left the box off; turned on, it has the appearance On to put on the page. */
  OK(QOX_FieldSetValueAsBool(&agree, true, &changes));
  OK(QOX_ViewChangeCollectionDestroy(changes));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_FieldFlatten(&agree, page));
  CHECK(!Find(doc, "agree").mp_leaf_node);
  /* The page had no Contents before, so finding them shows that something was drawn. */
  OK(QOX_ObjFindObj(page, "Contents", &contents));
  CHECK(contents);
}

static void Rename(QOX_PDFDoc doc, const char* from, const char* to) {
  QOX_Field field = Find(doc, from);
  const QOX_UString name = String(to);
  QOX_UString read = NULL;
  OK(QOX_FieldRename(&field, name));
  OK(QOX_FieldGetName(&field, &read));
  CheckText(read, to);
  OK(QOX_UStringDestroy(name));
}

/* The tree of fields as another program reads it. */
static void Renaming(void) {
  /* Works on a form of its own, as the other tests look up fields by the old names. */
  const char* const path = NewFile();
  const QOX_PDFDoc doc = OpenForm();
  Rename(doc, "colour", "paint.colour");   /* below a new field */
  Rename(doc, "person.name", "nickname");  /* one widget of two, with the value */
  Rename(doc, "nickname", "person.name");  /* and back to the other */
  Rename(doc, "person.name", "paint.top"); /* below one that exists */
  Rename(doc, "person.name", "last");      /* leaves the field above it empty */
  OK(Save((QOX_SDFDoc)doc, path, 0));
  /* Both lines have the wanted text in the fourth piece between quotes. A null value has no such
     piece and gives an empty line, hence the two spaces after agree. */
  const char* fields =
      Run("qpdf --json --json-key=acroform $FILE | grep -E '\"(fullname|value)\"' | cut -d'\"' -f4 | tr "
          "'\\n' ' '");
  /* The order is that of the page's annotations, so size and push do not appear. Each of the two
     widgets of person.name took a copy of the value along to its new name. */
  const char* expected = "last u:a\\r\\nb paint.top u:a\\r\\nb agree  paint.colour  ";
  if (strcmp(fields, expected) != 0) fprintf(stderr, "\"%s\"\n", fields);
  CHECK(strcmp(fields, expected) == 0);
  remove(path);
  OK(QOX_PDFDocDestroy(doc));
}

/* The order matters: Iterators and DefaultAppearance see the form as it was opened, Companions
   needs the state that Values leaves, and Flattening removes a field. */
int main(void) {
  const QOX_PDFDoc doc = OpenForm();
  Renaming();
  Iterators(doc);
  DefaultAppearance(doc);
  Values(doc);
  Companions(doc);
  Attributes(doc);
  Flattening(doc);
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
