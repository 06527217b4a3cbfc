/*
 * Checks that form fields are found, created and renamed by their full names, whose parts are
 * joined by dots. Small files given as text supply oddly built trees, while the last test starts
 * from an empty document and looks names up again after each change.
 */
#include "pdf/field/FieldTree.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldRename.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::acroforms {
namespace {

using SDF::N;
using SDF::Obj;

RefPtr<SDF::Document> Read(const std::string& file) {
  auto source = std::make_unique<Filters::MemoryFilter>(file.size(), false);
  Filters::FilterWriter writer(*source);
  writer.WriteString(StringRef(file));
  // Everything must be written and flushed before the buffer turns from output to input, as the
  // document reads from it.
  writer.Flush();
  source->SetAsInputFilter();
  return MakeRef<SDF::Document>(std::move(source));
}

TEST(FieldTree, FindsAndMakesFieldsByName) {
  const std::string file =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /AcroForm <</Fields [3 0 R 4 0 R 5 0 R]>>>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [] /Count 0>> endobj\n"
      "3 0 obj <</T (a.b) /FT /Tx /Parent /Damaged>> endobj\n"
      "4 0 obj <</Kids [<</T <FEFF0061> /Kids [6 0 R]>>]>> endobj\n"  // "a", below a node without a name
      "5 0 obj <</T (one) /FT /Tx /Subtype /Widget>> endobj\n"
      "6 0 obj <</T (c) /FT /Btn>> endobj trailer <</Root 1 0 R /Size 7>>\n";
  const RefPtr<SDF::Document> doc = Read(file);
  FieldTree fields(*doc);

  // The number of the object expected, 0 for none, and the part of the name left over. "a.b" is
  // one /T with a dot in it, "a.c" passes a node without a name, and "one.more" gets only as far
  // as "one".
  const struct {
    const char16_t *name, *remaining;
    uint32_t number;
  } cases[] = {{u"a.b", u"", 3}, {u"a.c", u"", 6}, {u"one", u"", 5}, {u"one.more", u"more", 5}, {u"two", u"", 0}};
  for (const auto& c : cases) {
    UString remaining;
    const Obj* found = fields.FindDeepest(UString(c.name), remaining);
    EXPECT_EQ(found ? found->GetObjNum() : 0, c.number);
    EXPECT_TRUE(!found || remaining == UString(c.remaining));
  }

  // /Parent is a name here instead of a dictionary, and mustn't disturb the full name.
  EXPECT_EQ(Field(doc->GetObj(3)).GetName(), UString(u"a.b"));

  // A field that is its own widget becomes one with several.
  bool joins_other;
  const Obj* second = fields.Create(UString(u"one"), Field::e_text, joins_other).GetSDFObj();
  const Obj* third = fields.Create(UString(u"one"), Field::e_text, joins_other).GetSDFObj();
  const Obj* field = doc->GetObj(5)->FindObj(N::Parent);
  EXPECT_EQ(field, second->FindObj(N::Parent));
  EXPECT_EQ(field, third->FindObj(N::Parent));
  // Three kids: object 5 itself and the two widgets made here.
  EXPECT_EQ(field->FindObj(N::Kids)->Size(), 3u);

  const Obj* made = fields.Create(UString(u"new.x"), Field::e_text, joins_other).GetSDFObj();
  EXPECT_EQ(fields.Create(UString(u"new.y"), Field::e_check, joins_other).GetSDFObj()->FindObj(N::Parent),
            made->FindObj(N::Parent));
  // "new" is by now the node above x and y, so it can't become a text field as well.
  EXPECT_THROW(fields.Create(UString(u"new"), Field::e_text, joins_other), Common::Exception);
}

TEST(FieldTree, KeepsTheFieldsOfACatalogInTheTrailer) {
  const RefPtr<SDF::Document> doc = Read(
      "%PDF-1.7\n1 0 obj <</Type /Pages /Kids [] /Count 0>> endobj\n2 0 obj <</T (old) /FT /Tx>> endobj\n"
      "trailer <</Root <</Type /Catalog /Pages 1 0 R /AcroForm <</Fields [2 0 R]>>>> /Size 3>>\n");
  // The catalog stands directly in the trailer and has no object number of its own; the new field
  // must still reach its /Fields, beside the old one.
  CreateField(*doc, UString(u"new"), Field::e_text);
  EXPECT_EQ(doc->GetRoot()->FindObj(N::AcroForm)->FindObj(N::Fields)->Size(), 2u);
}

// What is remembered of names follows each change.
TEST(FieldTree, FieldsAreFoundByTheNamesThatTheyHaveNow) {
  PDFDoc doc;
  const auto make = [&](const char16_t* name) { return CreateField(doc.GetDocument(), UString(name), Field::e_text); };
  const auto find = [&](const char16_t* name) {
    return FindField(doc.GetAcroForm(), UString(name)).Current().GetSDFObj();
  };
  const Field a = make(u"a"), b = make(u"b"), c = make(u"c");
  // Looking up before the rename matters: what is remembered now must not answer for "a" once that
  // field is called "d".
  EXPECT_EQ(find(u"c"), c.GetSDFObj());
  EXPECT_EQ(find(u"d"), nullptr);
  RenameField(a, UString(u"d"));
  EXPECT_EQ(find(u"a"), nullptr);
  EXPECT_EQ(find(u"c"), c.GetSDFObj());
  EXPECT_EQ(find(u"d"), a.GetSDFObj());
  const Field other = make(u"a");
  EXPECT_EQ(find(u"a"), other.GetSDFObj());
  RenameField(b, UString(u"e.b"));
  EXPECT_EQ(find(u"b"), nullptr);
  EXPECT_EQ(find(u"e.b"), b.GetSDFObj());
  // Writes /T without RenameField, and the search must still notice.
  c.GetSDFObj()->PutText(SDF::N::T, UString(u"\u03b1"));
  EXPECT_EQ(find(u"\u03b1"), c.GetSDFObj());
  EXPECT_EQ(find(u"c"), nullptr);
  RenameField(b, UString(u"b"));  // leaves "e" empty
  // An empty "e" doesn't stand in the way of a field with that name, unlike a node that has kids.
  const Field e = make(u"e");
  EXPECT_EQ(find(u"e"), e.GetSDFObj());
}

}  // namespace
}  // namespace qox::PDF::acroforms
