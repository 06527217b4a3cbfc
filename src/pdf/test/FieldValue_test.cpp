// How texts become the values of fields.
#include "pdf/field/FieldValue.h"

#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

TEST(FieldValue, OptionsAreStoredByTheirValueAndTakenByTheirText) {
  // The first two options are pairs of a value to store and a text to show, while the last one is
  // a plain string that serves as both.
  const std::string countries = "/Opt [[(DE) (Germany)] [(FR) (France)] (Elsewhere)]";
  const struct {
    std::string field;
    // marked is the expected I. It stays null where the field must end up without one: Spain is no
    // option, so the old /I [0] has to go. Two choices keep the order of the text in V,
    // [(Elsewhere) (DE)], but are sorted in I, [0 2].
    const char *text, *value, *marked = nullptr;
  } kCases[] = {
      {"/FT /Ch " + countries, "France", "(FR)", "[1]"},
      {"/FT /Ch " + countries, "FR", "(FR)", "[1]"},
      {"/FT /Ch /Ff 393216 /I [0] " + countries, "Spain", "(Spain)"},
      {"/FT /Ch /Ff 2097152 /I [1] " + countries, "Elsewhere\nGermany", "[(Elsewhere) (DE)]", "[0 2]"},
      {"/FT /Ch " + countries, "France\nGermany", "(France\\nGermany)"},
      {"/FT /Btn /AP <</N <<>>>> /Opt [(one)]", "one", "/0"},
      {"/FT /Btn /AP <</N <<>>>> /Opt [(one)]", "0", "/0"},
  };
  for (const auto& c : kCases) {
    const PDFDoc doc;
    TextObjects objects;
    objects.doc = doc.GetHandle();
    SDF::Obj* const field = objects.Make("<</T (field) /Subtype /Widget " + c.field + ">>");
    // Make parses only direct objects here, and a stream has to be an indirect one, so the
    // button's look named 0 is added afterwards. That is the state that option number 0 leads to.
    if (field->FindObj("AP")) {
      SDF::Obj* const look = objects.MakeStream("/Subtype /Form", " ");
      field->FindObjWithPath("AP/N")->Put("0", look);
    }
    SetFieldValue(Field(field), UString(StringRef(c.text)));
    ASSERT_TRUE(field->FindObj("V")) << c.text;
    SDF::EqualityOptions options;
    EXPECT_TRUE(field->FindObj("V")->IsEqualValue(objects.Make(c.value), true, options)) << c.field << ' ' << c.text;
    const SDF::Obj* const marked = field->FindObj("I");
    ASSERT_EQ(marked != nullptr, c.marked != nullptr) << c.text;
    EXPECT_TRUE(!marked || marked->IsEqualValue(objects.Make(c.marked), true, options)) << c.text;
  }
}

}  // namespace
}  // namespace qox::PDF
