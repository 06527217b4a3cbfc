// Pages of other documents: what comes along with them, and what must not.
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/test/TempFolder.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldTree.h"
#include "pdf/import/PageImport.h"
#include "pdf/ocg/Group.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "sdf/trees/NameTree.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// The save flag that drops unreferenced objects. Without it, leftovers would count as if they
// still belonged to the document.
constexpr uint32_t kPrune = 2;

// Appends the annotation, so the order of the calls decides the index by which the tests find it.
Obj* AddAnnot(PDFDoc& doc, Page page, const char* subtype) {
  Obj* annot = doc.GetDocument().CreateIndirectDict();
  annot->PutName(N::Type, N::Annot);
  annot->PutName(N::Subtype, subtype);
  annot->PutRect(N::Rect, 0, 0, 10, 10);
  page.AnnotInsert(page.GetNumAnnots(), annot);
  return annot;
}

// Five pages. On each: a link to the next one by the name "next", a field "name", a layer, and a marked paragraph.
PDFDoc MakeSource(const char* field_value) {
  PDFDoc doc;
  for (int i = 0; i < 5; ++i) doc.PagePushBack(doc.PageCreate({0, 0, 100, 100}));
  // The structure tree has to exist before the loop, which inserts a paragraph into it for each
  // page.
  Struct::STree tree = Struct::STree::CreateFromPDFDoc(doc, true);
  for (uint32_t number = 1; number <= 5; ++number) {
    Page page = doc.GetPage(number);
    const std::string next = "next" + std::to_string(number);
    // The pages form a ring: 1 leads to 2, and 5 leads to 5 % 5 + 1 = 1.
    const Destination place(Destination::CreateFit(doc.GetPage(number % 5 + 1)));
    AddAnnot(doc, page, "Link")->Put(N::A, Action::CreateGoto(next, place).GetSDFObj());

    bool joins_other;
    const UString name = UString(u"form.name") + UString(std::to_string(number));
    Field field = acroforms::FieldTree(doc.GetDocument()).Create(name, Field::e_text, joins_other);
    // Field and widget share one dictionary. Tests that need them apart split them first.
    field.GetSDFObj()->PutName(N::Subtype, N::Widget);
    field.GetSDFObj()->PutRect(N::Rect, 0, 0, 10, 10);
    field.GetSDFObj()->PutString(N::V, field_value);
    // Goes in behind the link, and the square is added after it. Tests rely on this order: link 0,
    // widget 1, square 2.
    page.AnnotInsert(1, field.GetSDFObj());

    OCG::Group layer = OCG::Group::Create(doc.GetDocument(), UString(std::string(field_value)));
    AddAnnot(doc, page, "Square")->Put(N::OC, layer.GetSDFObj());

    Struct::SElement paragraph = Struct::SElement::Create(doc.GetDocument(), "P");
    tree.Insert(paragraph, UINT32_MAX);
    paragraph.CreateContentItem(page);
    // Every paragraph asks for the same ID, in every source, so merging two of them causes a
    // clash.
    paragraph.SetID("paragraph");
  }
  OCG::Config config = OCG::Config::Create(doc.GetDocument(), true);
  // Only the layer of page 1 is hidden at first, which lets a test see whether states stay with
  // their layers.
  OCG::Group(doc.GetOCGs()->GetAt(0)).SetInitialState(config, false);
  Obj* outline = doc.GetDocument().CreateIndirectDict();
  outline->PutText(N::Title, UString(u"two"));
  // The only bookmark leads to page 2, so importing other pages alone must not bring it.
  Bookmark(outline).SetAction(Destination::CreateFit(doc.GetPage(2)));
  doc.AddRootBookmark(outline);
  return doc;
}

std::vector<Page> Import(PDFDoc& target, const PDFDoc& source, std::initializer_list<uint32_t> numbers) {
  std::vector<Page> pages;
  for (uint32_t number : numbers) pages.push_back(source.GetPage(number));
  std::vector<Page> copies = ImportPages(target, pages, e_import_bookmarks, INT32_MAX);
  // ImportPages only makes the copies. They get their place in the page tree here, in the order of
  // the numbers asked for.
  for (Page copy : copies) target.PagePushBack(copy);
  return copies;
}

Obj* TargetOfLink(Page page) {
  // In the source the link has a named destination in an action under A. The copy is expected to
  // have a direct one under Dest, or none if the page it leads to wasn't imported.
  Obj* dest = page.GetAnnot(0)->FindObj(N::Dest);
  return dest ? Destination(dest).GetPage() : nullptr;
}

// The document as it is after a save that leaves out what nothing refers to.
PDFDoc Reopen(PDFDoc& doc) {
  const auto file = SDF::SaveToBuffer(doc.GetDocument(), kPrune, "%PDF-1.7");
  return PDFDoc::CreateFromBuffer(file.data(), file.size());
}

// Counts page objects, not the pages of the tree. A page that came in through a link, a field or a
// structure element is in no Kids list but would still raise this number after Reopen.
size_t CountPageObjects(const PDFDoc& doc) {
  size_t count = 0;
  for (uint32_t number = 1; number < doc.GetDocument().xref.GetSize(); ++number)
    count += SDF::HasName(doc.GetDocument().GetObj(number), N::Type, N::Page);
  return count;
}

TEST(PageImport, OnePageComesAlone) {
  const PDFDoc source = MakeSource("a");
  source.GetAcroForm()->PutBool("NeedAppearances", true);
  PDFDoc target;
  const Page page = Import(target, source, {3}).front();
  EXPECT_TRUE(target.GetAcroForm()->FindObj("NeedAppearances")) << "its field has no look";
  // Page 3 links to page 4, which was not asked for.
  EXPECT_EQ(TargetOfLink(page), nullptr);
  EXPECT_EQ(target.GetFirstBookmark(), nullptr);
  EXPECT_EQ(target.GetOCGs()->Size(), 1u);
  EXPECT_EQ(CountPageObjects(Reopen(target)), 1u);
}

TEST(PageImport, ResourcesComeAlongWhateverElseIsInTheirObject) {
  PDFDoc source = MakeSource("a"), target;
  Obj& page = *source.GetPage(1).GetSDFObj();
  Obj* resources = source.GetDocument().CreateIndirectDict();
  resources->PutDict(N::Font);
  // One dictionary is both Resources and Parent. Parent leads to the other pages and must not be
  // followed, but that mustn't cost the page its resources.
  for (const N key : {N::Resources, N::Parent}) page.Put(key, resources);
  EXPECT_TRUE(Import(target, source, {1}).front().GetSDFObj()->FindObjWithPath("Resources/Font"));
}

TEST(PageImport, BookmarksKeepActionsThatAreObjectsOfTheirOwn) {
  PDFDoc source = MakeSource("a"), target;
  Obj* action = source.GetDocument().CreateIndirectDict();
  action->PutName(N::S, N::URI);
  // The bookmark no longer leads to page 2, and its action is an indirect object, which has to be
  // copied as well and not just referred to.
  Bookmark(source.GetFirstBookmark()).SetAction(action);
  Import(target, source, {1});
  const Obj* copy = Bookmark(target.GetFirstBookmark()).GetAction();
  EXPECT_TRUE(SDF::HasName(copy, N::S, N::URI));
}

TEST(PageImport, DamagedBookmarksCostNoPages) {
  PDFDoc source = MakeSource("a"), target;
  const Bookmark two = source.GetFirstBookmark();
  // The colour has no components and the title is a number. The bookmark still leads to page 2, so
  // it has to come along.
  two.GetSDFObj()->PutArray(N::C);
  two.GetSDFObj()->PutNumber(N::Title, 2);
  two.AddNewNext(UString(u"odd")).SetAction(Action::CreateResetForm(source.GetDocument()).GetSDFObj());
  // Made as a proper action first and then given a number where the name of its type belongs. The
  // page gets a copy of it too, so both ways of copying actions meet the damage.
  two.GetNext().GetAction()->PutNumber(N::S, 5);
  source.GetPage(2).GetSDFObj()->PutDict(N::AA)->PutCopy(N::O, *two.GetNext().GetAction());
  const Page page = Import(target, source, {2}).front();
  const Bookmark copy = target.GetFirstBookmark();
  EXPECT_EQ(Destination(Action(copy.GetAction()).GetDest()).GetPage(), page.GetSDFObj());
  EXPECT_FALSE(copy.GetNext().IsValid());
}

// Two pages with one list of annotations: what is deleted from the first copy is missing in the second one, too.
TEST(PageImport, CopiesMayBeChangedBeforeTheNextImport) {
  PDFDoc source = MakeSource("a"), target;
  // Page 2 had a link, a widget and a square, so the circle gets index 3.
  AddAnnot(source, source.GetPage(2), "Circle");
  Obj& annots = *source.GetPage(2).GetAnnots();
  source.GetPage(1).GetSDFObj()->Put(N::Annots, &annots);
  // One map for all three imports: what an earlier import has copied is found again instead of
  // being copied twice.
  SDF::ImportObjClonerMap cloner(target.GetDocument());
  const auto import = [&](uint32_t number) { return ImportPages(target, {source.GetPage(number)}, cloner, 0, 1)[0]; };
  Page first = import(1);
  Obj& circle = *first.GetAnnot(3);
  // The rest move up after each removal, so removing index 0 three times leaves just the circle.
  for (int i = 0; i < 3; ++i) first.AnnotRemove(0u);
  const Page second = import(2);
  ASSERT_EQ(second.GetNumAnnots(), 1u);
  EXPECT_EQ(second.GetAnnot(0), &circle) << "not a field, which the first one was";

  // The map may still know this copy, but it must not hand out an object that has been freed.
  target.GetDocument().FreeObj(*circle.GetIndirect());
  const Page third = import(3);
  EXPECT_EQ(third.GetNumAnnots(), 3u);
  EXPECT_EQ(cloner.FindClone(*annots.GetAt(3)), nullptr) << "the next page that has it needs another one";
}

// A list that has something for every page is not walked for each; what changes in between counts.
TEST(PageImport, OneOfManyPagesBringsItsOwnPartOfLongLists) {
  // Enough pages for the lists of layers, paragraphs and bookmarks to be long, with one entry in
  // each that belongs to each page.
  constexpr uint32_t kPages = 100;
  PDFDoc source;
  Struct::STree tree = Struct::STree::CreateFromPDFDoc(source, true);
  Struct::SElement top = Struct::SElement::Create(source.GetDocument(), "Document");
  tree.Insert(top, 0);
  for (uint32_t i = 0; i < kPages; ++i) {
    Page page = source.PageCreate({0, 0, 100, 100});
    source.PagePushBack(page);
    const UString name(std::to_string(i).c_str());
    Obj* layer = OCG::Group::Create(source.GetDocument(), name).GetSDFObj();
    SDF::GetOrCreateDict(*page.GetSDFObj(), N::Resources).PutDict("Properties")->Put("L", layer);
    // Group::Create has to come first, because OCProperties is used here without a check that it
    // exists.
    SDF::GetOrCreateArray(SDF::GetOrCreateDict(*source.GetRoot()->FindObj(N::OCProperties), N::D), N::Order)
        .PushBack(layer);
    Struct::SElement paragraph = Struct::SElement::Create(source.GetDocument(), "P");
    top.Insert(paragraph, UINT32_MAX);
    paragraph.CreateContentItem(page);
    // Layer, paragraph and bookmark all bear the index of their page, so that a wrong one is
    // recognised by its name.
    paragraph.GetSDFObj()->PutText(N::T, name);
    Obj* bookmark = source.GetDocument().CreateIndirectDict();
    bookmark->PutText(N::Title, name);
    Bookmark(bookmark).SetAction(Destination::CreateFit(page));
    source.AddRootBookmark(bookmark);
  }
  // Two imports from one source: whatever is remembered from the first must not bring entries of
  // page 70 along with page 71. The names count from 0, so page 70 has the name 69.
  for (uint32_t number : {70u, 71u}) {
    PDFDoc target;
    Import(target, source, {number});
    const UString name(std::to_string(number - 1).c_str());
    const Bookmark bookmark(target.GetFirstBookmark());
    ASSERT_TRUE(bookmark.IsValid());
    EXPECT_EQ(bookmark.GetTitleObj()->GetAsPDFText(), name);
    EXPECT_FALSE(bookmark.GetNext().IsValid());
    ASSERT_EQ(target.GetOCGs()->Size(), 1u);
    EXPECT_EQ(target.GetOCGConfig()->FindObj(N::Order)->Size(), 1u);
    // The top element comes along with only one of its hundred paragraphs.
    const Struct::SElement copy = Struct::STree(target.GetStructTree()).GetKid(0);
    ASSERT_EQ(copy.GetNumKids(), 1u);
    EXPECT_EQ(copy.GetAsStructElem(0).GetTitle(), name);
    EXPECT_EQ(CountPageObjects(Reopen(target)), 1u);
  }
  // The first bookmark, titled 0, now leads to page 70 as well. It comes before the one titled 69,
  // so it must be first in the copy, which it can't be if the import uses what it learned before
  // the change.
  Bookmark(source.GetFirstBookmark()).SetAction(Destination::CreateFit(source.GetPage(70)));
  PDFDoc target;
  Import(target, source, {70});
  EXPECT_EQ(Bookmark(target.GetFirstBookmark()).GetTitleObj()->GetAsPDFText(), UString("0"));
}

// Two files of one producer use the same names for everything.
TEST(PageImport, MergedFilesKeepTheirOwnLinksFieldsLayersAndStructure) {
  PDFDoc target;
  std::vector<Page> first = Import(target, MakeSource("first"), {1, 2, 3, 4, 5});
  std::vector<Page> second = Import(target, MakeSource("second"), {1, 2});
  PDFDoc saved = Reopen(target);

  // Pages 1 to 5 keep their ring. Page 6 is the first page of the second file and must lead to
  // that file's page 2, now 7, and not to page 2 of the first file, whose destination has the same
  // name.
  const uint32_t targets[] = {2, 3, 4, 5, 1, 7};
  for (uint32_t number = 1; number <= 6; ++number)
    EXPECT_EQ(TargetOfLink(saved.GetPage(number)), saved.GetPage(targets[number - 1]).GetSDFObj()) << number;
  EXPECT_EQ(TargetOfLink(saved.GetPage(7)), nullptr);  // the page that it leads to stayed behind

  int widgets = 0;
  for (FieldIterator it(saved.GetAcroForm()); !it.AtEnd(); it.Next()) ++widgets;
  // Five fields and two, though form.name1 and form.name2 occur in both files: equal names must
  // not make widgets vanish.
  EXPECT_EQ(widgets, 7);

  ASSERT_EQ(saved.GetOCGs()->Size(), 7u);
  for (size_t i = 0; i < 7; ++i) {
    const OCG::Group layer(saved.GetOCGs()->GetAt(i));
    // Layers 0 to 4 come from the first file, 5 and 6 from the second. The hidden one is the first
    // of each, so 0 and 5.
    EXPECT_EQ(layer.GetInitialState(OCG::Config(saved.GetOCGConfig())), i % 5 != 0) << i;
  }

  // Each page's mark leads to a paragraph of its own.
  const Struct::STree tree(saved.GetStructTree());
  // One top element for each import, not one for each paragraph.
  EXPECT_EQ(tree.GetNumKids(), 2u);
  std::set<const Obj*> paragraphs;
  for (uint32_t number = 1; number <= 7; ++number) {
    // StructParents is the page's key in the parent tree, whose array there lists the element for
    // each mark. Keys that clash after the merge would lead two pages to one paragraph and leave
    // fewer than seven in the set.
    const Obj* key = saved.GetPage(number).GetSDFObj()->FindObj(N::StructParents);
    ASSERT_TRUE(key) << number;
    const SDF::NumberTree parents(tree.GetSDFObj()->FindObj(N::ParentTree));
    const Obj* marks = parents.GetValue(static_cast<int32_t>(key->GetNumber()));
    ASSERT_TRUE(marks) << number;
    paragraphs.insert(marks->GetAt(0));
    EXPECT_EQ(Struct::SElement(marks->GetAt(0)).GetAsContentItem(0).GetPage(), saved.GetPage(number)) << number;
  }
  EXPECT_EQ(paragraphs.size(), 7u);
  EXPECT_TRUE(tree.GetElement("paragraph").IsValid());
  // The second file's ID is taken already, so it gets a suffix.
  EXPECT_TRUE(tree.GetElement("paragraph_1").IsValid());

  Bookmark bookmark(saved.GetFirstBookmark());
  EXPECT_EQ(Destination(bookmark.GetAction()->FindObj(N::D)).GetTargetPageNumber(), 2);
  bookmark = bookmark.GetNext();
  // Page 2 of the second file follows the five pages of the first: 5 + 2 = 7.
  EXPECT_EQ(Destination(bookmark.GetAction()->FindObj(N::D)).GetTargetPageNumber(), 7);

  Filters::TempFolder folder;
  SDF::SaveToPath(target.GetDocument(), folder.Path("a.pdf"), kPrune, "%PDF-1.7");
  EXPECT_NE(folder.Run("qpdf --check a.pdf").find("No syntax"), std::string::npos);
}

// The content of the third cell is on another page; all others but the first are empty.
TEST(PageImport, RowsKeepTheirColumns) {
  PDFDoc source = MakeSource("a"), target;
  const auto create = [&](const char* type) { return Struct::SElement::Create(source.GetDocument(), type); };
  Struct::SElement row = create("TR"), cells[] = {create("TH"), create("cell"), create("TD")};
  Struct::STree tree(source.GetStructTree());
  // An element of the type cell counts as a table cell only through the role map, so the import
  // has to look there to keep its column.
  tree.GetOrCreateRoleMap().PutName("cell", "TD");
  tree.Insert(row, UINT32_MAX);
  for (Struct::SElement& cell : cells) row.Insert(cell, UINT32_MAX);
  constexpr uint32_t kCells = 100;  // long lists have a way of their own
  for (uint32_t i = 3; i < kCells; ++i) {
    Struct::SElement cell = create("TD");
    row.Insert(cell, UINT32_MAX);
  }
  // Its type is no name, so it isn't known to be a cell. It must be left out, which is why the
  // copy has 100 kids and not 101.
  Struct::SElement damaged = create("TD");
  damaged.GetSDFObj()->PutNumber(N::S, 1);
  row.Insert(damaged, UINT32_MAX);
  cells[0].CreateContentItem(source.GetPage(1));
  cells[2].CreateContentItem(source.GetPage(2));
  Import(target, source, {1});
  // The row was inserted behind the paragraphs. Only that of page 1 comes along, as element 0, so
  // the row is element 1.
  const Struct::SElement copy = Struct::STree(target.GetStructTree()).GetKid(0).GetAsStructElem(1);
  ASSERT_EQ(copy.GetNumKids(), kCells);
  // Cells without content on this page stay as empty ones. Dropping them would move later cells
  // into the wrong column.
  for (uint32_t i = 0; i < kCells; ++i) EXPECT_EQ(copy.GetAsStructElem(i).GetNumKids(), i == 0) << i;
}

TEST(PageImport, WidgetsThatDontLeadToTheirFieldBringIt) {
  PDFDoc source = MakeSource("kept"), target;
  Page page = source.GetPage(1);
  Obj& field = acroforms::SplitWidgetFromField(*page.GetAnnot(1));
  // Now the field knows its widget through Kids, but the widget has no way up. The import has to
  // find the field from the form's side, or the value would be lost.
  field.FindObj(N::Kids)->GetAt(0)->Erase(N::Parent);
  Import(target, source, {1});
  const FieldIterator copy = FindField(target.GetAcroForm(), u"form.name1");
  ASSERT_FALSE(copy.AtEnd());
  EXPECT_EQ(copy.Current().FindAttribute(N::V)->GetAsPDFText(), UString(u"kept"));
}

TEST(PageImport, PagesMayBeDirectObjects) {
  PDFDoc source = MakeSource("a"), target;
  Obj& kids = *source.GetPages()->FindObj(N::Kids);
  // Replaces the reference in Kids by the dictionary itself. The clone goes in before the original
  // is erased, as GetPage(1) still needs the original.
  kids.Insert(0, source.GetPage(1).GetSDFObj()->GetDirect()->Clone());
  kids.EraseAt(1);
  EXPECT_EQ(Import(target, source, {1}).front().GetNumAnnots(), 3u);
  // Adding the direct page once more makes it page 6 behind the existing five, this time as an
  // indirect object with its three annotations.
  source.PagePushBack(source.GetPage(1));
  const Page last = source.GetPage(6);
  EXPECT_TRUE(last.GetSDFObj()->IsIndirect());
  EXPECT_EQ(last.GetNumAnnots(), 3u);
  EXPECT_EQ(CountPageObjects(Reopen(target)), 1u);
}

TEST(PageImport, RefusesWhatIsNoPageOfAnotherDocument) {
  PDFDoc doc = MakeSource("a");
  // A page of the target itself and a page without an object are both errors, whereas an empty
  // list is fine and gives no copies.
  EXPECT_THROW(ImportPages(doc, {doc.GetPage(1)}, 0, 1), Common::Exception);
  EXPECT_THROW(ImportPages(doc, {Page(nullptr)}, 0, 1), Common::Exception);
  EXPECT_TRUE(ImportPages(doc, {}, 0, 1).empty());
}

}  // namespace
}  // namespace qox::PDF
