// Forms with scripts, as programs fill them.
#include <gtest/gtest.h>

#include <thread>

#include "base/sys/Settings.h"
#include "forms/actions/ActionRunner.h"
#include "forms/script/FormattedValue.h"
#include "forms/script/SetValue.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldRename.h"
#include "pdf/field/FieldValue.h"
#include "pdf/ocg/Config.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/history/UndoHistory.h"

namespace qox::js {
namespace {

using PDF::Field;
using SDF::Obj;

// Fields a, b and c; c is calculated. The catalog has `scripts`, the fields `actions`.
class TestForm {
public:
  // Objects 4 to 7 are the fields a, b, c and sign; 8 and 9 are the layers x and y. a has no value
  // but the default 7, b has 020, and c adds both and hides itself above 100. The calculation
  // order lists a before c, so a C action in `actions` takes part in calculations. Scripts stand
  // in PDF strings, where an unbalanced parenthesis needs a backslash. The file has no
  // cross-reference table, so the loader has to find the objects by itself.
  explicit TestForm(const std::string& actions = "", const std::string& scripts = "") {
    Lumosa::GetSwitches().m_javascript = true;
    const std::string file =
        "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /AcroForm <</Fields [4 0 R 5 0 R 6 0 R 7 0 R] /CO [4 0 R 6 0 "
        "R]>>"
        " /Names <</JavaScript <</Names [(all) <</S /JavaScript /JS (" +
        scripts +
        ")>>]>>>> /OCProperties <</OCGs [8 0 R 9 0 R] /D <<>>>>>> endobj\n"
        "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
        "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 99 99] /Annots [4 0 R 5 0 R 6 0 R 7 0 R]>> endobj\n"
        "4 0 obj <</T (a) /FT /Tx /Subtype /Widget /DV (7) /AA <<" +
        actions +
        ">>>> endobj\n"
        "5 0 obj <</T (b) /FT /Tx /Subtype /Widget /V (020)>> endobj\n"
        "6 0 obj <</T (c) /FT /Tx /Subtype /Widget /F 4 /AA <</C <</S /JavaScript /JS (AFSimple_Calculate\\('SUM', "
        "['a', 'b']\\))>> /V <</S /JavaScript /JS (event.target.hidden = event.value > 100)>>>>>> endobj\n"
        "7 0 obj <</T (sign) /FT /Sig /V <</Type /Sig>>>> endobj\n"
        "8 0 obj <</Type /OCG /Name (x)>> endobj 9 0 obj <</Type /OCG /Name (y)>> endobj\n"
        "trailer <</Root 1 0 R /Size 10>>\n";
    doc = PDF::PDFDoc::CreateFromBuffer(file.data(), file.size());
  }
  // The switch is global and goes off, not back to what it was: a second form that ended first
  // would turn off the scripts of this one.
  ~TestForm() { Lumosa::GetSwitches().m_javascript = false; }

  Field Get(const char16_t* name) const { return PDF::FindField(doc.GetAcroForm(), UString(name)).Current(); }
  std::string Text(const char16_t* name) const {
    return PDF::GetValueText(Get(name), PDF::GetFieldValue(Get(name))).ConvertToUtf8();
  }
  PDF::ViewChangeCollection Set(const char16_t* name, const char* value) const {
    return SetValue(Get(name), UString(StringRef(value)));
  }
  PDF::ViewChangeCollection Run(const std::string& script, const char16_t* field = nullptr) const {
    PDF::ViewChangeCollection changes;
    const auto action = PDF::Action::CreateJavaScript(doc.GetDocument(), UString(StringRef(script)));
    // With a field, this becomes event.target; without one, the script runs in the document.
    PDF::Execute({action, field ? PDF::ActionParameter::e_field : PDF::ActionParameter::e_none,
                  field ? Get(field).GetSDFObj() : nullptr},
                 changes);
    return changes;
  }

  PDF::PDFDoc doc;
};

std::string Action(const char* key, const std::string& script) {
  return std::string("/") + key + " <</S /JavaScript /JS (" + script + ")>>";
}

TEST(Scripts, ValuesOfOtherFieldsFollow) {
  const TestForm form;
  // a and c change. b counts as decimal 20 despite its leading zero: 100.5 + 20 = 120.5, and as
  // this is above 100, the validation of c hides it.
  EXPECT_EQ(form.Set(u"a", "100.5").fields.size(), 2u);
  EXPECT_EQ(form.Text(u"c"), "120.5");
  EXPECT_EQ(form.Get(u"c").GetSDFObj()->FindObj("F")->GetNumber(), 32);  // hidden by its script
  // Beyond 32 bits, the sum stays exact and without an exponent.
  form.Set(u"a", "694400241149");
  EXPECT_EQ(form.Text(u"c"), "694400241169");
  form.Set(u"a", "0.1");
  EXPECT_EQ(form.Text(u"c"), "20.1");
  EXPECT_EQ(form.Get(u"c").GetSDFObj()->FindObj("F")->GetNumber(), 4);

  // Pages count from 0 in scripts and from 1 in the changes. 1 / 3 is stored with six decimals,
  // and c adds the 0.1 of a to it.
  EXPECT_EQ(form.Run("event.target.value = 1 / 3; this.pageNum = 0", u"b").page_number, 1);
  EXPECT_EQ(form.Text(u"b"), "0.333333");
  EXPECT_EQ(form.Text(u"c"), "0.433333");
  // 36 is 32 for no view and 4 for print; noPrint leaves neither.
  for (const auto& [display, flags] : {std::pair("noPrint", 0), {"noView", 36}}) {
    form.Run(std::string("getField('b').display = display.") + display);
    EXPECT_EQ(form.Get(u"b").GetSDFObj()->FindObj("F")->GetNumber(), flags) << display;
  }
  EXPECT_EQ(form.Run("getField('b').value = 2.0").page_number, -1);
  EXPECT_EQ(form.Text(u"b"), "2");

  // Without scripts, a takes its value, but c keeps the sum from before: 0.1 + 2 = 2.1, and not 7.
  Lumosa::GetSwitches().m_javascript = false;
  form.Set(u"a", "5");
  EXPECT_EQ(form.Text(u"c"), "2.1");
}

TEST(Scripts, EntriesAreCheckedAndChanged) {
  // K, V and C are the actions for keystrokes, validation and calculation. An empty value means
  // that the entry was refused, as a begins without one. A script that fails, like missing(),
  // leaves the entry alone, and the leading zero of 01234 survives. In the last case, value and
  // name must not show through from the library: the result is "undefined" twice and the 3 of the
  // document's script.
  const struct {
    const char *key, *script, *entry, *value;
  } kCases[] = {
      {"K", "event.rc = event.value != 'no'", "no", ""},
      {"K", "if \\(event.willCommit\\) event.value = event.value.toUpperCase\\(\\)", "\xC3\xA4 \xF0\x9F\x98\x80",
       "\xC3\x84 \xF0\x9F\x98\x80"},
      {"K", "AFNumber_Keystroke\\(2, 2, 0, 0, '', true\\)", "1,5", "1.5"},
      {"K", "AFNumber_Keystroke\\(2, 2, 0, 0, '', true\\)", "1 apple", ""},
      {"V", "AFRange_Validate\\(true, 1, true, 9\\)", "10", ""},
      {"V", "event.value = 'x' + event.value", "y", "xy"},
      {"K", "missing\\(\\)", "still", "still"},
      {"V", "missing\\(\\)", "still", "still"},
      {"C", "getField\\('b'\\).value = 3", "01234", "01234"},
      // Names that the library uses, too
      {"K", "event.value = typeof value + typeof name + count", "1", "undefinedundefined3"},
  };
  for (const auto& c : kCases) {
    const TestForm form(Action(c.key, c.script), "var count = 3");
    form.Set(u"a", c.entry);
    EXPECT_EQ(form.Text(u"a"), c.value) << c.script;
  }
}

// a is in the calculation order, so the first Set already runs the script that breaks the globals;
// the second one has to store its value in spite of that.
TEST(Scripts, EntriesOutliveBrokenGlobals) {
  for (const char* const script :
       {"updatedFields = null", "obj_2_json = takeUpdates = null; JSON.stringify = function \\(\\) {}",
        "annotationManager = docViewer = null", "Object.prototype.toJSON = function \\(\\) { throw 1 }"}) {
    const TestForm form(Action("C", script));
    form.Set(u"a", "first");
    form.Set(u"a", "second");
    EXPECT_EQ(form.Text(u"a"), "second") << script;
  }
}

TEST(Scripts, TypedTextIsRejectedOrReplaced) {
  const TestForm form(Action("K",
                             "if \\(!event.willCommit\\) { event.rc = event.change != '-'; event.change = "
                             "event.value.substring\\(event.selStart, event.selEnd\\) + event.change }"));
  const PDF::Action action(form.Get(u"a").GetTriggerAction(13));
  // Characters 1 to 3 of "word" are "or", to which the script adds the typed x: "orx". A typed '-'
  // sets event.rc to false and is refused.
  const PDF::KeyStrokeEventData typed{u"a", u"word", u"x", 1, 3};
  EXPECT_EQ(PDF::ExecuteKeyStrokeAction(action, typed).text, UString(u"orx"));
  EXPECT_FALSE(PDF::ExecuteKeyStrokeAction(action, {u"a", u"", u"-"}).is_valid);
  Lumosa::GetSwitches().m_javascript = false;
  EXPECT_EQ(PDF::ExecuteKeyStrokeAction(action, typed).text, UString(u"x"));
}

TEST(Scripts, FieldsShowFormattedValues) {
  const struct {
    const char *script, *value, *shown;
  } kCases[] = {
      {"AFNumber_Format(2, 0, 0, 0, '$', true)", "1234567.891", "$1,234,567.89"},
      {"AFNumber_Format(2, 2, 2, 0, ' \\u20ac', false)", "-1234,5", "(1.234,50 \xE2\x82\xAC)"},
      {"AFNumber_Format(2, 0, 1, 0, '', true)", "-1250", "-1,250.00"},  // red there, but nobody takes over the colour
      {"AFNumber_Format(0, 1, 0, 0, '', false)", "-0.2", "0"},
      {"AFNumber_Format(2, 2, 0, 0, '', false)", "", ""},
      {"AFPercent_Format(1, 0)", "0.256", "25.6%"},
      {"AFDate_FormatEx('dd-mmm-yy')", "3/2/2020", "03-Feb-20"},
      {"AFDate_FormatEx('mmmm d, yyyy')", "5 mar 21", "March 5, 2021"},
      {"AFDate_FormatEx('m/d/yyyy HH:MM')", "12/31/99 11:59 pm", "12/31/1999 23:59"},
      {"AFDate_FormatEx('yyyy-mm-dd')", "2021-02-30", "2021-02-30"},
      {"AFTime_Format(1)", "17:05", "5:05 pm"},
      {"AFSpecial_Format(2)", "5551234567", "(555) 123-4567"},
      {"event.value = util.printf('%,2.1f|%04d|%x', event.value, 42, 255)", "1234.56", "1.234,6|0042|ff"},
      {"event.value = 5", "4", "5"},
      {"event.value = missing", "4", "4"},
  };
  // b holds the script to try, and the F action of a has format evaluate it. So one form serves
  // the whole table, and the scripts in it need no escaping for PDF.
  const TestForm form(Action("F", "format\\(event\\)"));
  // The indirect eval runs in the global scope, so the scripts see the global event and not the
  // parameter. The function stays defined for the later events.
  form.Run("function format(event) { (0, eval)(getField('b').valueAsString); }");
  // Edge cases of the table: -0.2 without decimals is 0 and not -0, an empty value stays empty, 30
  // February is no date and stays as typed, the years 99 and 21 become 1999 and 2021, and a
  // failing script leaves the 4.
  for (const auto& c : kCases) {
    form.Set(u"a", c.value);
    form.Set(u"b", c.script);
    EXPECT_EQ(GetFormattedValue(form.Get(u"a")).ConvertToUtf8(), c.shown) << c.script;
  }
}

TEST(Scripts, HostileOnesEnd) {
  // 99999 opening parentheses and a 1: the parser has to go deep before it can find that none is
  // closed.
  const std::string deep = "eval(new Array(1e5).join('(') + 1)";
  for (const std::string& script : {
           std::string("for (;;) try { for (;;); } catch (e) {} finally { for (;;); }"),
           std::string("var s = 'x'; for (;;) s += s"),
           std::string("var first = {}, last = first; for (;;) last = last.next = {}"),
           std::string("/(a*)*b/.test(new Array(99).join('a'))"),
           std::string("Array.prototype.indexOf.call({length: 4294967295}, 1)"),
           std::string("Native_Event(getField, 1, 2); Duktape.Pointer('AAAAAAAA')"),
           std::string("(function f() { f(); })()"),
           deep,
           std::string("Object.defineProperty(this, 'jsonpdfinfo', {set: function () { for (;;); }})"),
           std::string("qox_variables = null; getField = null; obj_2_json = function () { for (;;); }"),
       }) {
    ScriptEngine::Host host;
    std::thread([&] {
      ScriptEngine engine(host);
      // The limit of 50 ms begins before the script. No other event starts after it, so the calls
      // below have to work even when the script has used up its time.
      host.StartEvent(std::chrono::milliseconds(50));
      engine.RunInDocument(script);
      engine.SetGlobal("jsonpdfinfo", "text");
      engine.Set("value", "4");
      EXPECT_EQ(engine.Run("value * 2"), "8") << script;
    }).join();
  }
}

TEST(Scripts, EndlessOnesRunOnce) {
  const TestForm form(Action("C", "++runs; for \\(;;\\);"), "var runs = 0");
  // Setting b starts the calculation of a, which counts up and then loops until the 50 ms are
  // over. The second event doesn't repeat a script that ran out of time, so runs stays 1.
  for (int i = 0; i < 2; ++i) {
    ScriptEvent event(form.doc.GetDocument(), std::chrono::milliseconds(50));
    event->Run("getField('b').setValue(5)");
    event->Run("takeUpdates()");
  }
  EXPECT_EQ(ScriptEvent(form.doc.GetDocument())->Run("runs"), "1");
}

TEST(Scripts, CallbacksMayCallBack) {
  const TestForm form(Action("V", "app.alert\\('Really?'\\)"));
  std::string heard;
  struct Listener {
    const TestForm& form;
    std::string& heard;
  } listener{form, heard};
  // The alert comes while a is being validated, and the listener sets b in the middle of this.
  // Both entries have to remain: 4 and 3.
  form.doc.GetDocument().Part<DocJSContext>().SetEventCallback(
      [](const char* type, const char* data, void* custom) {
        const auto& [form, heard] = *static_cast<Listener*>(custom);
        heard = std::string(type) + data;
        form.Set(u"b", "3");
      },
      &listener);
  form.Set(u"a", "4");
  EXPECT_EQ(heard, "alert{\"cMsg\":\"Really?\"}");
  EXPECT_EQ(form.Text(u"a") + form.Text(u"b"), "43");
}

TEST(Scripts, LearnWhatChangedWithoutThem) {
  const TestForm form;
  form.doc.GetDocument().Part<SDF::UndoHistory>().TakeSnapshot();
  form.Set(u"a", "1");
  form.Run("getField('a').mark = 5");
  // Takes back the 1 of a outside of scripts. The next sum has to be 2 and not 3, so the old value
  // mustn't linger on the script side.
  form.doc.GetDocument().Part<SDF::UndoHistory>().Undo();
  form.Set(u"b", "2");
  EXPECT_EQ(form.Text(u"c"), "2");
  form.Run("getField('b').value = getField('a').mark");  // stays with the field
  EXPECT_EQ(form.Text(u"b"), "5");

  PDF::RenameField(form.Get(u"b"), UString(u"d"));
  // Name and value change without a script here; getField still has to find d with its 6.
  PDF::SetFieldValue(form.Get(u"d"), UString(u"6"));
  form.Run("getField('a').value = getField('d').value");
  EXPECT_EQ(form.Text(u"a"), "6");
}

TEST(Scripts, OptionsHaveTwoTexts) {
  const TestForm form;
  Obj& country = *form.Get(u"b").GetSDFObj();
  // Makes b a choice field. An option with two strings has the exported value first and then the
  // text shown; getItemAt gives the exported one unless its second argument is false.
  country.PutName("FT", "Ch");
  Obj& option = *country.PutArray("Opt")->PushBackArray();
  option.PushBackString("fr");
  option.PushBackString("France");
  form.Run("var b = getField('b'); getField('a').value = b.getItemAt(0) + b.getItemAt(0, false)");
  EXPECT_EQ(form.Text(u"a"), "frFrance");
}

TEST(Actions, ChangeTheDocument) {
  const TestForm form;
  const auto execute = [&](const char* type, auto fill, PDF::OCG::Context* layers = nullptr) {
    Obj* action = form.doc.GetDocument().CreateIndirectDict();
    action->PutName("S", type);
    fill(*action);
    PDF::ViewChangeCollection changes;
    PDF::Execute({PDF::Action(action)}, changes, layers);
    return changes;
  };
  // There is no H, so the action hides; b has one widget, so one annotation is noted.
  const auto hidden = execute("Hide", [](Obj& action) { action.PutString("T", "b"); });
  ASSERT_EQ(hidden.annots.size(), 1u);
  EXPECT_TRUE(PDF::Annot(hidden.annots[0].annot).GetFlag(PDF::Annot::e_hidden));

  const Obj* const x = form.doc.GetDocument().GetObj(8);
  PDF::OCG::Context layers{PDF::OCG::Config(form.doc.GetOCGConfig())};
  // The empty configuration leaves x on, so Toggle turns it off.
  EXPECT_TRUE(layers.GetState(x));
  execute(
      "SetOCGState",
      [&](Obj& action) {
        Obj* states = action.PutArray("State");
        states->PushBackName("Toggle");
        states->PushBackCopy(*x);
      },
      &layers);
  EXPECT_FALSE(layers.GetState(x));

  const std::string data =
      "%FDF-1.2\n1 0 obj <</FDF <</Fields [<</T (b) /V (9)>>]>>>> endobj\ntrailer <</Root 1 0 R>>\n";
  execute("ImportData", [&](Obj& action) {
    // The data is embedded under EF of the file specification, so the test needs no file on disk.
    // A stream has to be an indirect object in PDF.
    Obj* const file = form.doc.GetDocument().CreateIndirectStream(data.data(), data.size(), nullptr);
    action.PutDict("F")->PutDict("EF")->PutCopy("F", *file);
  });
  EXPECT_EQ(form.Text(u"b"), "9");

  for (const bool with_scripts : {false, true}) {
    Lumosa::GetSwitches().m_javascript = with_scripts;
    form.Set(u"a", "1");
    form.Set(u"b", "2");
    // Flags 1 exempts the listed field: a returns to its default 7, and b keeps 2.
    execute("ResetForm", [](Obj& action) {
      action.PutArray("Fields")->PushBackString("b");
      action.PutNumber("Flags", 1);
    });
    EXPECT_EQ(form.Text(u"a") + form.Text(u"b"), "72");
    Obj* const options = form.doc.GetDocument().CreateIndirectDict()->PutArray("V");
    options->PushBackString("x");
    SetValue(form.Get(u"b"), options);
    // Without a list, b is reset, too; it has no default and loses its value, while the signature
    // stays.
    execute("ResetForm", [](Obj&) {});
    EXPECT_FALSE(PDF::GetFieldValue(form.Get(u"b")));
    EXPECT_TRUE(PDF::GetFieldValue(form.Get(u"sign")));
  }
}

}  // namespace
}  // namespace qox::js
