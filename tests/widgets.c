/* A form from nothing, with all kinds of fields; other programs read what becomes of it. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <math.h>

#include "lumosa/QOX_CheckBoxWidget.h"
#include "lumosa/QOX_ComboBoxWidget.h"
#include "lumosa/QOX_ListBoxWidget.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_PushButtonWidget.h"
#include "lumosa/QOX_RadioButtonGroup.h"
#include "lumosa/QOX_ScreenAnnot.h"
#include "lumosa/QOX_SignatureWidget.h"
#include "lumosa/QOX_TextWidget.h"
#include "sample.h"

/* Builds a form on one page and lets qpdf read its fields from the saved file. The functions share
   the document and the page, which main has to set before it calls them, and NextPlace gives each
   widget a rectangle of its own. The order of the calls in main matters, because the output
   expected from qpdf names the fields in the order in which they were made. */
static QOX_PDFDoc doc;
static QOX_Page page;
static double next_y = 10;

/* Places are 20 high with gaps of 5: the first goes from 10 to 30, the second from 35 to 55. PDF
   coordinates grow upwards, so each lies above the one before. */
static QOX_Rect NextPlace(void) {
  QOX_Rect place;
  OK(QOX_RectInit(10, next_y, 90, next_y + 20, &place));
  next_y += 25;
  return place;
}

static void Show(QOX_WidgetAnnot widget) {
  uint32_t count;
  OK(QOX_PageGetNumAnnots(page, &count));
  /* The number of annotations is also the index after the last, so the widget is appended. */
  OK(QOX_PageAnnotInsert(page, (int32_t)count, widget));
  OK(QOX_AnnotRefreshAppearance(widget));
}

/* The next place of a field that there is. */
static QOX_WidgetAnnot ShowAgain(QOX_WidgetAnnot widget) {
  const QOX_Rect place = NextPlace();
  QOX_Field field;
  QOX_WidgetAnnot second = NULL;
  OK(QOX_WidgetAnnotGetField(widget, &field));
  /* Made from the field rather than from a name, the second widget shares name and value with the
     first. That is why Text1 and ComboBox1 occur twice in what qpdf prints. */
  OK(QOX_WidgetAnnotCreate((QOX_SDFDoc)doc, &place, &field, &second));
  Show(second);
  return second;
}

/* Takes over the string and destroys it; callers must not use it afterwards. */
static void CheckText(QOX_UString text, const char* expected) {
  char utf8[64] = "";
  uint32_t length;
  OK(QOX_UStringConvertToUtf8(text, utf8, sizeof utf8, true, &length));
  if (strcmp(utf8, expected) != 0) fprintf(stderr, "\"%s\" instead of \"%s\"\n", utf8, expected);
  CHECK(strcmp(utf8, expected) == 0);
  OK(QOX_UStringDestroy(text));
}

static void Texts(void) {
  const QOX_Rect place = NextPlace();
  const QOX_UString none = String(""), word = String("Tulip");
  QOX_TextWidget widget = NULL;
  QOX_UString read = NULL;
  QOX_ColorPt color;
  double size = 0;
  int32_t components = 0;
  OK(QOX_TextWidgetCreate((QOX_SDFDoc)doc, &place, none, &widget));
  OK(QOX_TextWidgetSetText(widget, word));
  Show(widget);
  ShowAgain(widget);
  OK(QOX_TextWidgetGetText(widget, &read));
  CheckText(read, "Tulip");
  /* A copy, so that place still holds the finite rectangle that the widget gets back before the
     form is saved. */
  QOX_Rect endless = place;
  endless.y2 = HUGE_VAL;
  OK(QOX_AnnotSetRect(widget, &endless));
  FAILS(QOX_AnnotRefreshAppearance(widget), "not finite"); /* it would look for the largest letters for ever */
  OK(QOX_AnnotSetRect(widget, &place));

  OK(QOX_WidgetAnnotSetFontSize(widget, 11.5));
  OK(QOX_ColorPtInit(0, 0.5, 1, 0, &color));
  OK(QOX_WidgetAnnotSetTextColor(widget, &color, 3));
  FAILS(QOX_WidgetAnnotSetTextColor(widget, &color, 2), "one, three or four");
  /* Cleared, so that the colour checked below can only come from the widget. */
  OK(QOX_ColorPtInit(0, 0, 0, 0, &color));
  OK(QOX_WidgetAnnotGetFontSize(widget, &size));
  OK(QOX_WidgetAnnotGetTextColor(widget, &color, &components));
  CHECK(size == 11.5 && components == 3);
  /* Index 1 is the second component, which was set to 0.5. size merely serves as the output here. */
  OK(QOX_ColorPtGet(&color, 1, &size));
  CHECK(size == 0.5);
  OK(QOX_UStringDestroy(none));
  OK(QOX_UStringDestroy(word));
}

static void Buttons(void) {
  const QOX_UString none = String(""), size = String("size"), label = String("Send");
  /* The initializers run from left to right, so box gets the lowest place and button the highest. */
  const QOX_Rect box = NextPlace(), small = NextPlace(), large = NextPlace(), button = NextPlace();
  QOX_WidgetAnnot check = NULL, first = NULL, second = NULL, push = NULL;
  QOX_RadioButtonGroup group = NULL;
  bool is_on;
  OK(QOX_CheckBoxWidgetCreate((QOX_SDFDoc)doc, &box, none, &check));
  OK(QOX_CheckBoxWidgetIsChecked(check, &is_on));
  CHECK(!is_on);
  Show(check);
  OK(QOX_CheckBoxWidgetSetChecked(check, true));
  OK(QOX_CheckBoxWidgetIsChecked(check, &is_on));
  CHECK(is_on);

  OK(QOX_RadioButtonGroupCreate(doc, size, &group));
  OK(QOX_RadioButtonGroupAdd(group, &small, "S", &first));
  OK(QOX_RadioButtonGroupAdd(group, &large, "", &second));
  OK(QOX_RadioButtonGroupAddGroupButtonsToPage(group, page));
  /* The button added first is on without having been chosen. Enabling the second turns it off, as
     only one in a group can be on. */
  OK(QOX_RadioButtonWidgetIsEnabled(first, &is_on));
  CHECK(is_on);
  OK(QOX_RadioButtonWidgetEnableButton(second));
  OK(QOX_RadioButtonWidgetIsEnabled(first, &is_on));
  CHECK(!is_on);
  /* The group has two buttons, 0 and 1, so 2 is the first index that is out of range. */
  FAILS(QOX_RadioButtonGroupGetButton(group, 2, &first), "Invalid index!");
  /* Releases the group's handle only; its buttons stay on the page, and qpdf lists both as size. */
  OK(QOX_RadioButtonGroupDestroy(group));

  OK(QOX_PushButtonWidgetCreate((QOX_SDFDoc)doc, &button, none, &push));
  OK(QOX_WidgetAnnotSetStaticCaptionText(push, label));
  Show(push);
  OK(QOX_UStringDestroy(none));
  OK(QOX_UStringDestroy(size));
  OK(QOX_UStringDestroy(label));
}

static void Choices(void) {
  const QOX_Rect combo_place = NextPlace(), list_place = NextPlace();
  const QOX_UString options[] = {String("red"), String("green"), String("blue")}, none = String("");
  /* Blue before red, the reverse of their order among the options, so the selection isn't given in
     list order. */
  const QOX_UString reversed[] = {options[2], options[0]};
  QOX_WidgetAnnot combo = NULL, list = NULL;
  QOX_Field field;
  QOX_UString chosen = NULL;
  QOX_Vector all = NULL;
  uint32_t count = 0;
  OK(QOX_ComboBoxWidgetCreate((QOX_SDFDoc)doc, &combo_place, none, &combo));
  OK(QOX_ComboBoxWidgetAddOptions(combo, options, 3));
  FAILS(QOX_ComboBoxWidgetAddOptions(combo, NULL, 1), "null");
  OK(QOX_ComboBoxWidgetSetSelectedOption(combo, options[1]));
  Show(combo);
  QOX_WidgetAnnot again = ShowAgain(combo);
  /* Removes red through the second widget and reads through the first. Both show one field, and
     green must stay selected although it moves from index 1 to 0. */
  OK(QOX_ComboBoxWidgetRemoveOption(again, options[0]));
  OK(QOX_ComboBoxWidgetGetSelectedOption(combo, &chosen));
  CheckText(chosen, "green");

  OK(QOX_ListBoxWidgetCreate((QOX_SDFDoc)doc, &list_place, none, &list));
  OK(QOX_ListBoxWidgetAddOptions(list, options, 3));
  OK(QOX_ListBoxWidgetSetSelectedOptions(list, reversed, 2));
  /* Red was one of the two selected options, so only blue is left in the selection counted below. */
  OK(QOX_ListBoxWidgetRemoveOption(list, options[0]));
  Show(list);
  OK(QOX_ListBoxWidgetGetSelectedOptions(list, &all));
  OK(QOX_VectorGetSize(all, &count));
  CHECK(count == 1);
  OK(QOX_VectorDestroy(all));
  OK(QOX_WidgetAnnotGetField(combo, &field));
  /* The field of a combo box holds a choice, so a text widget can't be made from it. */
  FAILS(QOX_TextWidgetCreateWithField((QOX_SDFDoc)doc, &list_place, &field, &list), "from a field of e_text!");
  for (size_t i = 0; i < 3; ++i) OK(QOX_UStringDestroy(options[i]));
  OK(QOX_UStringDestroy(none));
}

/* Reading changes nothing. */
static void Screens(void) {
  const QOX_Rect place = NextPlace();
  QOX_ScreenAnnot screen = NULL;
  QOX_Obj looks = NULL;
  /* Neither start value is the one expected, so both must have been written by the calls. */
  int32_t condition = -1;
  double share = 0;
  OK(QOX_ScreenAnnotCreate((QOX_SDFDoc)doc, &place, &screen));
  OK(QOX_ScreenAnnotGetScaleCondition(screen, &condition));
  OK(QOX_ScreenAnnotGetHIconLeftOver(screen, &share));
  /* The results are defaults. A missing MK entry shows that the getters didn't create the
     dictionary in order to answer. */
  OK(QOX_ObjFindObj(screen, "MK", &looks));
  CHECK(condition == 0 && share == 0.5 && !looks);
}

/* Compares the whole output, spaces and line ends included, and prints both texts when they
   differ. */
static void CheckRun(const char* command, const char* expected) {
  const char* output = Run(command);
  if (strcmp(output, expected) != 0) fprintf(stderr, "%s\n%s\ninstead of\n%s\n", command, output, expected);
  CHECK(strcmp(output, expected) == 0);
}

int main(void) {
  const char* const path = NewFile();
  doc = (QOX_PDFDoc)NewDocument();
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  Texts();
  Buttons();
  Choices();
  Screens();
  OK(Save((QOX_SDFDoc)doc, path, 0));
  OK(QOX_PDFDocDestroy(doc));
  /* Cut at its quotes, a line like "value": "u:Tulip" has u:Tulip as its fourth part. A value
     without quotes has no such part and leaves an empty line, which tr turns into a second space,
     as after Button1. */
  CheckRun(
      "qpdf --json --json-key=acroform $FILE | grep -E '\"(fullname|value)\"' | cut -d'\"' -f4 | "
      "tr '\\n' ' '",
      "Text1 u:Tulip Text1 u:Tulip Check1 /Yes size /1 size /1 Button1  ComboBox1 u:green ComboBox1 u:green "
      "ListBox1  ");
  CheckRun("qpdf --check $FILE 2>&1 | grep -c 'No syntax or stream encoding errors'", "1\n");
  remove(path);
  return failures != 0;
}
