// What may be done to a signed document. What was changed behind the signer's back must never pass.
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/trees/NameTree.h"
#include "signing/test/SignedDocument.h"
#include "signing/verify/Verification.h"

namespace qox::PDF {
namespace {

// The tests pass files along by name: a.pdf is the start, signed.pdf is what was signed, and
// changed.pdf is what came of it. Change makes an update with the library, Append writes one by
// hand, for what the library wouldn't write. Both leave trust in the certificate out, so that the
// verdict is about the changes.
class SignedChanges : public SignedDocument {
protected:
  using Update = std::function<void(SDF::Document&)>;

  static Obj& Root(SDF::Document& doc) { return *doc.GetRoot(); }
  static Obj& Page(SDF::Document& doc, size_t index) { return *SDF::ListPages(doc)[index]; }
  static Obj& FieldOf(SDF::Document& doc, const char16_t* name) {
    return *FindField(Root(doc).FindObj(N::AcroForm), name).Current().GetSDFObj();
  }
  static Obj& AddNote(SDF::Document& doc) {
    Obj& note = *doc.CreateIndirectDict();
    note.PutName(N::Type, "Annot");
    note.PutName(N::Subtype, "Text");
    note.PutRect(N::Rect, 0, 0, 20, 20);
    SDF::GetOrCreateArray(Page(doc, 0), N::Annots).PushBackCopy(note);
    return note;
  }
  static Obj& AddFont(SDF::Document& doc, const char* name) {
    Obj& font = *doc.CreateIndirectDict();
    font.PutName(N::Type, "Font");
    font.PutName(N::Subtype, "Type1");
    font.PutName("BaseFont", name);
    return font;
  }

  static void PutMatrix(Obj& appearance, std::initializer_list<double> numbers) {
    Obj& matrix = *appearance.PutArray("Matrix");
    for (const double number : numbers) matrix.PushBackNumber(number);
  }

  static Obj& AddPicture(SDF::Document& doc, const char* name) {
    // The content "n" ends a path without painting it, so the picture shows nothing. What counts
    // is that its name is now in the page's resources.
    Obj& picture = *doc.CreateIndirectStream("n", 1, nullptr);
    picture.PutName(N::Subtype, "Form");
    Page(doc, 0).FindObj(N::Resources)->PutDict("XObject")->PutCopy(name, picture);
    return picture;
  }
  // The first element of the structure, which stands for this.
  static Obj& AddElement(SDF::Document& doc) {
    Obj& element = *doc.CreateIndirectDict();
    element.PutName("S", "Form");
    Root(doc).FindObj("StructTreeRoot")->PutCopy("K", element);
    return element;
  }

  static Obj& PageFonts(SDF::Document& doc) { return *Page(doc, 0).FindObj(N::Resources)->FindObj("Font"); }

  // A field that the form has in its own dictionary.
  static Obj& DirectField(SDF::Document& doc) { return *Root(doc).FindObj(N::AcroForm)->FindObj(N::Fields)->GetAt(0); }

  // A form that was signed at this level, and changed. "locked", "group.locked" and "direct" are locked.
  VerificationResult Change(DocumentPermissions level, const Update& update, int32_t strictness = 0) const {
    const DocRef doc = Open(Path("a.pdf"));
    // This field lies directly in the form's array and has no object number. It has to be the
    // first one, where DirectField looks. Its value is an object of its own, so that a case can
    // change the value while nothing else of the field is written.
    Obj& direct = *Root(*doc).PutDict(N::AcroForm)->PutArray(N::Fields)->PushBackDict();
    direct.PutName(N::FT, "Ch");
    direct.PutText(N::T, u"direct");
    direct.Put(N::V, doc->CreateIndirectArray());
    Obj& free = AddTextField(*doc, u"free");
    // An object of its own, so that a new caption changes this dictionary and not the field that
    // refers to it.
    free.Put("MK", doc->CreateIndirectDict());
    // Three decimals, which leave a viewer something to round.
    free.PutRect(N::Rect, 10.123, 10.456, 50.789, 20.126);
    Root(*doc).FindObj(N::AcroForm)->PutArray("CO")->PushBackCopy(free);  // scripts calculate it
    // The appearance names a font, Lost, that its resources don't have. Cases add it to the page
    // or to the form, where a viewer may look for it next. The size leaves out the zero that ends
    // the literal.
    constexpr char kAppearance[] = "BT /Lost 9 Tf ET";
    Obj& appearance = *doc->CreateIndirectStream(kAppearance, sizeof kAppearance - 1, nullptr);
    appearance.Put(N::Resources, doc->CreateIndirectDict()).Value()->PutDict("Font");
    // The length has to be given, because the string has a zero byte in it.
    appearance.FindObj(N::Resources)->PutString("Palette", StringRef("\xFE\xFF\0A", 4));
    // So small that a comparison with some tolerance would miss a turn: no number of the turned
    // matrix is further than 0.0001 from the one here.
    PutMatrix(appearance, {0.0001, 0, 0, 0.0001, 0, 0});
    AddTextField(*doc, u"locked").PutDict("AP")->PutCopy("N", appearance);
    Obj& box = AddTextField(*doc, u"box");
    box.PutName(N::FT, "Btn");
    box.PutName(N::AS, "Off");
    box.PutDict("MK")->PutText("CA", u"4");
    // One number is a grey. A case states the same grey with three.
    box.FindObj("MK")->PutArray("BC")->PushBackNumber(0.333);
    // Cases find this note at index 3 of the page's array, so whatever is added to the page before
    // it must keep it there.
    Obj& note = AddNote(*doc);
    note.PutName(N::Subtype, "FreeText");
    // The note has no appearance, so a viewer has to draw it with the font that the form calls
    // Helv.
    note.PutString(N::DA, "/Helv 9 Tf");
    const DigitalSignatureField other = AddSignatureField(*doc, u"other");
    EXPECT_FALSE(other.HasCryptographicSignature());
    // The dot makes a parent, from which a case lets the field inherit a value.
    AddTextField(*doc, u"group.locked");
    // Resources that are not there, and two fonts of one name.
    Page(*doc, 0).FindObj(N::Resources)->PutDict("Font")->PutCopy("F", AddFont(*doc, "Helvetica"));
    // Both pages call their font F, but mean different ones. An exchange of the resources changes
    // what is shown while the names stay.
    Page(*doc, 1).FindObj(N::Resources)->PutDict("Font")->PutCopy("F", AddFont(*doc, "Times-Roman"));
    // The resources become objects of their own, so that a font can be added to them without
    // writing the page.
    for (size_t page : {0, 1}) {
      Obj& resources = *doc->CreateIndirectDict();
      resources.PutCopy("Font", *Page(*doc, page).FindObj(N::Resources)->FindObj("Font"));
      Page(*doc, page).PutCopy(N::Resources, resources);
    }
    Root(*doc).Put("MyPicture", doc->CreateIndirectDict());
    Root(*doc).Put("StructTreeRoot", doc->CreateIndirectDict());
    // The pages inherit this. A page that says 90 itself stays as it was, and one that says 0 is
    // turned.
    Root(*doc).FindObj(N::Pages)->PutNumber("Rotate", 90);
    // In a name, #65 stands for the letter e, so the text asks for a font called New. Whoever
    // searches the content for the plain letters doesn't find it. Cases add New as a font and as a
    // picture, and Helv, which this text doesn't name.
    constexpr char kText[] = "BT /N#65w 9 Tf (a font that is missing) Tj ET";
    Page(*doc, 0).Put(N::Contents, doc->CreateIndirectStream(kText, sizeof kText - 1, nullptr));
    const DigitalSignatureField field = AddSignatureField(*doc, u"signature");
    SetDocumentPermissions(field, level);
    SetFieldPermissions(field, e_include, {u"locked", u"group.locked", u"direct"});
    // Nothing is signed before the save below, so the document has to be complete by then.
    SignOnNextSave(field, SignatureKind::certification, Signer("ec"));
    // The update has another kind of table then.
    const uint32_t flags = level == e_formfilling_signing_allowed ? uint32_t{SDF::e_legacy_syntax} : 0;
    SDF::SaveToPath(*doc, Path("signed.pdf"), flags, "%PDF-1.7");

    const DocRef changed = Open(Path("signed.pdf"));
    // The update works on what was read back from the signed file, and the incremental save puts
    // it behind the signed bytes, which stay as they are.
    update(*changed);
    SDF::SaveToPath(*changed, Path("changed.pdf"), SDF::e_incremental, "");
    VerificationOptions options(strictness);
    options.checks_trust = false;
    return Verify(Find(*Open(Path("changed.pdf")), u"signature"), options);
  }
  // Bytes, an object behind them, and entries of the trailer, as somebody without this library would write them.
  struct Addition {
    std::string before, object, trailer;
    uint64_t shift = 0;  // of what is said to be the last table
  };
  PermissionsStatus Append(const Addition& addition, uint32_t number) const {
    const DocRef doc = Open(Path("signed.pdf"));
    // The object's place in the file is the size so far, with the bytes that go before it. A
    // number that is in use replaces that object, and one past the end adds a new one.
    std::string file = Contents("signed.pdf") + addition.before;
    // A table entry has 20 bytes: ten digits, a space, five digits, a space, the letter, a space
    // and the line feed. One more is for the closing zero.
    char entry[21];
    snprintf(entry, sizeof entry, "%010zu 00000 n \n", file.size());
    file += std::to_string(number) + " 0 obj " + addition.object + " endobj\n";
    const size_t table = file.size();
    // The table has one part with one entry, and /Prev leads to the older tables. Size 99 leaves
    // room for the number 98, which tests use for a table of their own.
    file += "xref\n" + std::to_string(number) + " 1\n" + entry + "trailer <</Size 99/Root " +
            std::to_string(Root(*doc).GetObjNum()) + " 0 R/Prev " +
            std::to_string(doc->xref.GetLastXRefOffset() - addition.shift) + addition.trailer + ">>\nstartxref\n" +
            std::to_string(table) + "\n%%EOF\n";
    // The stream is a temporary, closed at the end of the statement, so the file is complete when
    // it is opened below.
    std::ofstream(m_folder / "changed.pdf", std::ios::binary) << file;
    VerificationOptions options(0);
    options.checks_trust = false;
    const VerificationResult result = Verify(Find(*Open(Path("changed.pdf")), u"signature"), options);
    // Nothing in the signed bytes was touched. If this fails, the verdict on the changes says
    // nothing about the test's update.
    EXPECT_EQ(result.digest, DigestStatus::correct);
    return result.permissions;
  }
  static std::string TypesOf(const VerificationResult& result) {
    // The set sorts the types and drops repeated ones, so the text doesn't depend on the order in
    // which changes were found. A form change and an annotation change give "Anno Form ".
    std::set<std::string> types;
    for (const DisallowedChange& change : result.disallowed_changes) types.insert(change.GetTypeAsString());
    std::string text;
    for (const std::string& type : types) text += type.substr(0, 4) + " ";
    return text;
  }
};

}  // namespace

TEST_F(SignedChanges, AreAllowedByTheLevelOfTheSignature) {
  // The texts are what TypesOf gives at level 2, where forms may be filled and signed, and at
  // level 3, where notes may change, too. An empty text means that the whole signature has to
  // pass.
  const struct {
    const char* name;
    Update update;
    std::string at_2, at_3;  // at 1, everything is disallowed
  } cases[] = {
      {"a free field is filled",
       [](SDF::Document& doc) {
         FieldOf(doc, u"free").PutText(N::V, u"new");
         FieldOf(doc, u"free").PutNumber("TI", 1);
       },
       "", ""},
      {"a viewer rounds the place of the field",
       [](SDF::Document& doc) {
         FieldOf(doc, u"free").PutText(N::V, u"new");
         // No number moves by more than 0.004, as 10.456 does when it becomes 10.46. The case of a
         // field that moves is the counterpart.
         FieldOf(doc, u"free").PutRect(N::Rect, 10.12, 10.46, 50.79, 20.13);
       },
       "", ""},
      {"a box is ticked",
       [](SDF::Document& doc) {
         FieldOf(doc, u"box").PutName(N::V, "On");
         // The value and the state that selects the appearance change together, so that the box
         // shows what it holds.
         FieldOf(doc, u"box").PutName(N::AS, "On");
       },
       "", ""},
      {"a font comes that a field needs",
       [](SDF::Document& doc) { PageFonts(doc).PutCopy("Helv", AddFont(doc, "Helvetica")); }, "", ""},
      {"a field is stored again with its list and the notes",
       [](SDF::Document& doc) {
         // Marking them dirty makes the save write objects that are just as before. Being in the
         // update doesn't count as a change.
         Obj& notes = *Page(doc, 0).FindObj(N::Annots);
         notes.SetDirty(true);
         notes.GetAt(3)->SetDirty(true);
         FieldOf(doc, u"free").PutText(N::V, u"new");
       },
       "", ""},
      {"notes are stored in another order",
       [](SDF::Document& doc) {
         Obj& notes = *Page(doc, 0).FindObj(N::Annots);
         // The first note moves to the end. No note comes or goes, but later ones are drawn over
         // earlier ones.
         notes.PushBackCopy(*notes.GetAt(0));
         notes.EraseAt(0);
       },
       "Anno ", ""},
      {"the form gets the usual font",
       [](SDF::Document& doc) {
         // Helv is allowed when it is Helvetica. Among the tricks below, the same name stands for
         // Courier.
         Root(doc).FindObj(N::AcroForm)->PutDict("DR")->PutDict("Font")->PutCopy("Helv", AddFont(doc, "Helvetica"));
       },
       "", ""},
      {"a locked field is filled", [](SDF::Document& doc) { FieldOf(doc, u"locked").PutText(N::V, u"new"); }, "Form ",
       "Form "},
      {"a viewer describes the frame of a box anew",
       [](SDF::Document& doc) {
         Obj& frame = *FieldOf(doc, u"box").PutDict("MK");
         frame.Put("R", doc.GetReferenced(0));  // to nothing
         Obj& colour = *frame.PutArray("BC");
         // Three equal numbers are the grey of 0.333 in RGB, rounded to 0.33. The form's DA and
         // the caption are not needed for this: the frame's look stays the same.
         for (int i = 0; i < 3; ++i) colour.PushBackNumber(0.33);
       },
       "", ""},
      {"a field moves", [](SDF::Document& doc) { FieldOf(doc, u"free").PutRect(N::Rect, 0, 0, 9, 9); }, "Anno Misc ",
       "Misc "},
      {"a note comes", [](SDF::Document& doc) { AddNote(doc); }, "Anno ", ""},
      {"a note changes",
       [](SDF::Document& doc) { Page(doc, 0).FindObj(N::Annots)->GetAt(3)->PutText(N::Contents, u"new"); }, "Anno ",
       ""},
      {"a note goes", [](SDF::Document& doc) { Page(doc, 0).FindObj(N::Annots)->EraseAt(3); }, "Anno ", ""},
      {"a font comes to what a field shows",
       [](SDF::Document& doc) {
         // The field is locked, and still its appearance may get a font that its content doesn't
         // name: that content asks for Lost, not for Helv.
         const Obj& appearance = *FieldOf(doc, u"locked").FindObj("AP")->FindObj("N");
         appearance.FindObj(N::Resources)->FindObj("Font")->PutCopy("Helv", AddFont(doc, "Helvetica"));
       },
       "", ""},
      {"another field is signed",
       [](SDF::Document& doc) { SignOnNextSave(Find(doc, u"other"), SignatureKind::approval, Signer("ec")); }, "", ""},
      {"a new field is signed",
       [](SDF::Document& doc) {
         SignOnNextSave(AddSignatureField(doc, u"new"), SignatureKind::approval, Signer("rsa"));
       },
       "", ""},
      {"a new field shows its signature",
       [](SDF::Document& doc) {
         // In contrast to the case before, the field has a size and an appearance. At level 2 that
         // makes it an annotation that nobody allowed.
         Obj& field = *AddSignatureField(doc, u"new").GetSDFObj();
         field.PutRect(N::Rect, 0, 0, 50, 50);
         constexpr char kAppearance[] = "0 0 9 9 re f";
         field.PutDict(N::AP)->PutCopy("N", *doc.CreateIndirectStream(kAppearance, sizeof kAppearance - 1, nullptr));
         SignOnNextSave(Find(doc, u"new"), SignatureKind::approval, Signer("rsa"));
       },
       "Anno ", ""},
      {"a new field is entered into the empty structure",
       [](SDF::Document& doc) {
         // The new element refers to the field's object. The entries that go with it on the page
         // are changes of the page itself, which level 2 doesn't take.
         AddElement(doc).PutDict("K")->PutCopy("Obj", *AddSignatureField(doc, u"new").GetSDFObj());
         Page(doc, 0).PutNumber("StructParents", 0);
         Page(doc, 0).PutName("Tabs", "S");
       },
       "Misc ", ""},
      {"a page says itself what it had from above", [](SDF::Document& doc) { Page(doc, 1).PutNumber("Rotate", 90); },
       "", ""},
      {"the page gets a picture for a field", [](SDF::Document& doc) { AddPicture(doc, "FRM"); }, "Misc ", ""},
      {"the form says that it isn't drawn anew",
       [](SDF::Document& doc) { Root(doc).FindObj(N::AcroForm)->PutBool("NeedAppearances", false); }, "", ""},
      {"evidence is added", [](SDF::Document& doc) { Root(doc).PutCopy("DSS", *doc.CreateIndirectDict()); }, "", ""},
      {"private data", [](SDF::Document& doc) { Root(doc).PutText("MyProgram", u"new"); }, "", ""},
      {"the title", [](SDF::Document& doc) { SetTitle(doc, "new"); }, "", ""},
      {"the page shows something else",
       [](SDF::Document& doc) { Page(doc, 0).PutCopy(N::Contents, *doc.CreateIndirectStream("n", 1, nullptr)); },
       "Misc ", "Misc "},
      {"the page is turned", [](SDF::Document& doc) { Page(doc, 1).PutNumber("Rotate", 0); }, "Misc ", "Misc "},
      {"a page goes", [](SDF::Document& doc) { Root(doc).FindObj(N::Pages)->FindObj(N::Kids)->EraseAt(0); }, "Misc ",
       "Misc "},
      {"layers come", [](SDF::Document& doc) { Root(doc).PutDict("OCProperties"); }, "Misc ", "Misc "},
  };
  for (const auto& [name, update, at_2, at_3] : cases) {
    // A run of Change starts from a.pdf again, so no case sees what another has done.
    for (const auto& [level, expected] :
         {std::pair(e_formfilling_signing_allowed, at_2), {e_annotating_formfilling_signing_allowed, at_3}}) {
      const VerificationResult result = Change(level, update);
      EXPECT_EQ(result.document, DocumentStatus::no_error) << name;
      EXPECT_EQ(result.digest, DigestStatus::correct) << name;
      EXPECT_EQ(TypesOf(result), expected) << name << level;
      EXPECT_EQ(result.GetVerificationStatus(), expected.empty()) << name << level;
    }
    EXPECT_EQ(Change(e_no_changes_allowed, update).permissions, PermissionsStatus::disallowed_changes) << name;
  }
  // The same way of saving with nothing changed. It shows that the verdicts above come from the
  // updates and not from the saving.
  EXPECT_EQ(Change(e_no_changes_allowed, [](SDF::Document&) {}).permissions, PermissionsStatus::not_modified);
}

// All run at level 3, the most generous one. What fails here would fail at the stricter levels,
// too.
TEST_F(SignedChanges, TricksDoNotPass) {
  const std::pair<const char*, Update> cases[] = {
      {"the permissions are rewritten, and then used",
       [](SDF::Document& doc) {
         // An Include with an empty list would lock no field at all. The rules have to be read
         // from the state that was signed, or the update could free the field that it fills.
         const Obj& references = *Find(doc, u"signature").GetSigDict().FindObj("Reference");
         for (size_t i = 0; i < references.Size(); ++i) {
           Obj& parameters = *references.GetAt(i)->FindObj("TransformParams");
           parameters.PutArray(N::Fields);
           parameters.PutName("Action", "Include");
         }
         FieldOf(doc, u"locked").PutText(N::V, u"new");
       }},
      {"a field shows another text for the same value",
       [](SDF::Document& doc) { FieldOf(doc, u"free").PutDict("AP")->Put("N", doc.CreateIndirectDict()); }},
      {"a field gets another caption, which lies outside of it",
       [](SDF::Document& doc) { FieldOf(doc, u"free").FindObj("MK")->PutText("CA", u"new"); }},
      {"a field hides", [](SDF::Document& doc) { FieldOf(doc, u"free").PutNumber("F", 6); }},
      {"a field comes that nobody has seen", [](SDF::Document& doc) { AddTextField(doc, u"new"); }},
      {"a locked field without a number of its own is filled",
       [](SDF::Document& doc) { DirectField(doc).FindObj(N::V)->PushBackText(u"new"); }},
      {"a locked field is named but gone",
       [](SDF::Document& doc) { doc.FreeObj(static_cast<SDF::Indirect&>(FieldOf(doc, u"locked"))); }},
      {"a picture changes that a program keeps, too",
       [](SDF::Document& doc) { Root(doc).FindObj("MyPicture")->PutNumber("Width", 9); }},
      {"a font comes that the page has waited for",
       [](SDF::Document& doc) { PageFonts(doc).PutCopy("New", AddFont(doc, "Helvetica")); }},
      {"the page gets a font that the appearance of a field has waited for",
       [](SDF::Document& doc) { PageFonts(doc).PutCopy("Lost", AddFont(doc, "Helvetica")); }},
      {"the form gets a font that the appearance of a field has waited for",
       [](SDF::Document& doc) {
         // The appearance of the locked field names Lost, and its own resources lack it. A viewer
         // that looks in the form next would show the text in a new way.
         Root(doc).FindObj(N::AcroForm)->PutDict("DR")->PutDict("Font")->PutCopy("Lost", AddFont(doc, "Helvetica"));
       }},
      {"the form gets another font than the usual one, for a note without an appearance",
       [](SDF::Document& doc) {
         Root(doc).FindObj(N::AcroForm)->PutDict("DR")->PutDict("Font")->PutCopy("Helv", AddFont(doc, "Courier"));
       }},
      {"pages exchange their fonts",
       [](SDF::Document& doc) {
         // The clone is needed because the next line overwrites the first page's entry. Afterwards
         // F on the first page is Times-Roman, and on the second Helvetica.
         const SDF::ObjHolder first(Page(doc, 0).FindObj(N::Resources)->Clone());
         Page(doc, 0).PutCopy(N::Resources, *Page(doc, 1).FindObj(N::Resources));
         Page(doc, 1).PutCopy(N::Resources, *first);
       }},
      {"a script comes along with the names",
       [](SDF::Document& doc) { Root(doc).PutDict("Names")->PutDict("JavaScript")->PutArray("Names"); }},
      {"another field is calculated first",
       [](SDF::Document& doc) { Root(doc).FindObj(N::AcroForm)->FindObj("CO")->InsertCopy(0, FieldOf(doc, u"box")); }},
      {"a locked field goes",
       [](SDF::Document& doc) {
         Obj& fields = *Root(doc).FindObj(N::AcroForm)->FindObj(N::Fields);
         // Only the reference in the form's list goes. The field's object is still in the file and
         // unchanged, so comparing objects alone wouldn't show it.
         fields.EraseAt(fields.GetObjIndex(&FieldOf(doc, u"locked")));
       }},
      {"a locked field gets its value from above",
       [](SDF::Document& doc) { FieldOf(doc, u"group.locked").FindObj(N::Parent)->PutText(N::V, u"new"); }},
      {"a box gets its value from another field",
       [](SDF::Document& doc) { FieldOf(doc, u"box").PutCopy(N::Parent, FieldOf(doc, u"free")); }},
      {"a locked field turns into a time stamp with a look of its own",
       [](SDF::Document& doc) {
         // Signing a field is allowed, and a time stamp is a kind of signature. Here the field was
         // a text field and locked, and it grows over the page as well.
         Obj& field = FieldOf(doc, u"locked");
         field.PutName(N::FT, "Sig");
         Obj& stamp = *field.PutDict(N::V);
         stamp.PutName(N::SubFilter, "ETSI.RFC3161");
         stamp.PutString(N::Contents, "0");
         field.PutRect(N::Rect, 0, 0, 600, 800);
       }},
      {"a text field turns into a time stamp that covers the page",
       [](SDF::Document& doc) {
         // As before, but with a field that isn't locked, so that the lock can't be what catches
         // it.
         Obj& field = FieldOf(doc, u"free");
         field.PutName(N::FT, "Sig");
         Obj& stamp = *field.PutDict(N::V);
         stamp.PutName(N::SubFilter, "ETSI.RFC3161");
         stamp.PutString(N::Contents, "0");
         field.PutRect(N::Rect, 0, 0, 600, 800);
       }},
      {"an empty field turns into a drawing with a time stamp",
       [](SDF::Document& doc) {
         Obj& field = FieldOf(doc, u"other");
         Obj& stamp = *field.PutDict(N::V);
         stamp.PutName(N::SubFilter, "ETSI.RFC3161");
         stamp.PutString(N::Contents, "0");
         // The field was made for signatures and is still empty, so a stamp may go into it. It is
         // the other subtype that makes a viewer draw a polygon in place of a widget.
         field.PutName(N::Subtype, "Polygon");
       }},
      {"the signature looks like somebody else's",
       [](SDF::Document& doc) { FieldOf(doc, u"signature").PutDict("AP")->PutCopy("N", *doc.CreateIndirectDict()); }},
      {"what a locked field shows gets other colours",
       [](SDF::Document& doc) {
         FieldOf(doc, u"locked").FindObj("AP")->FindObj("N")->FindObj(N::Resources)->PutString("Palette", "A");
       }},
      {"what a locked field shows is turned",
       [](SDF::Document& doc) {
         PutMatrix(*FieldOf(doc, u"locked").FindObj("AP")->FindObj("N"), {0, 0.0001, -0.0001, 0, 0, 0});
       }},
      {"a value without an appearance gets a colour",
       [](SDF::Document& doc) {
         Obj& form = *Root(doc).FindObj(N::AcroForm);
         // The free field has no appearance, so viewers draw it with the form's defaults. The
         // operand 1 of g is white, which would hide the text on white paper.
         form.PutString(N::DA, "/Helv 9 Tf 1 g");
       }},
      {"inks are printed over each other",
       [](SDF::Document& doc) {
         // A new title alone is allowed, as a case above shows. It also makes sure that there is
         // an Info dictionary to find on the next line, so just the second entry can be the reason
         // for the verdict.
         SetTitle(doc, "new");
         doc.GetObj(0)->FindObj(N::Info)->PutText("GTS_PDFXVersion", u"PDF/X-4");
       }},
      {"a field for signatures gets a text and an appearance",
       [](SDF::Document& doc) {
         // The value of such a field should be a signature, and what comes here is a text with
         // something to show for it.
         FieldOf(doc, u"other").PutText(N::V, u"Alice");
         FieldOf(doc, u"other").PutDict("AP")->PutCopy("N", *doc.CreateIndirectStream("n", 1, nullptr));
       }},
      {"an entry without a value hides what is inherited",
       [](SDF::Document& doc) {
         Obj& missing = *doc.CreateIndirectDict();
         Page(doc, 0).PutCopy("Rotate", missing);
         // The page keeps its reference, but the object behind it is gone, so the entry is null.
         // By the standard that is as good as no entry, and the 90 from above holds. A reader that
         // stops at the page's own key sees something else.
         doc.FreeObj(static_cast<SDF::Indirect&>(missing));
       }},
      {"pages belong to another tree than the one that has them",
       [](SDF::Document& doc) {
         Obj& copy = *doc.CreateIndirectDict();
         // The copy has the same kids, but their Parent still names the old node. A reader that
         // goes down and one that goes up from a page find different trees.
         for (const SDF::DictEntry entry : Root(doc).FindObj(N::Pages)->Entries())
           copy.PutCopy(*entry.key, *entry.value);
         Root(doc).PutCopy(N::Pages, copy);
       }},
      {"the catalog has the pages in itself",
       [](SDF::Document& doc) {
         // Taken before the next line puts a new dictionary in its place. The pages are the same
         // afterwards, but their root is no longer an object with a number, which the standard
         // asks for.
         Obj& pages = *Root(doc).FindObj(N::Pages);
         Root(doc).PutDict(N::Pages)->PutCopy(N::Kids, *pages.FindObj(N::Kids));
         Root(doc).FindObj(N::Pages)->PutCopy("Count", *pages.FindObj("Count"));
         Root(doc).FindObj(N::Pages)->PutCopy(N::Type, *pages.FindObj(N::Type));
       }},
      {"a picture comes that the page has waited for", [](SDF::Document& doc) { AddPicture(doc, "New"); }},
      {"the structure gets another text for the page",
       [](SDF::Document& doc) {
         // The element claims the marked content with the number 0, and its ActualText is what a
         // program reads out or copies in place of what the page shows.
         AddElement(doc).PutNumber("K", 0);
         Root(doc).FindObj("StructTreeRoot")->FindObj("K")->PutText("ActualText", u"new");
       }},
      {"viewers have to draw the fields anew",
       [](SDF::Document& doc) { Root(doc).FindObj(N::AcroForm)->PutBool("NeedAppearances", true); }},
  };
  for (const auto& [name, update] : cases) {
    // Level 3 again, so that neither filling a field nor adding a note is the reason for a
    // failure.
    const VerificationResult result = Change(e_annotating_formfilling_signing_allowed, update);
    EXPECT_EQ(result.permissions, PermissionsStatus::disallowed_changes) << name;
    EXPECT_FALSE(result.GetVerificationStatus()) << name;
  }
}

// Who may sign a form may add the field for it, as long as nobody sees it in any viewer.
TEST_F(SignedChanges, NewFieldsOfFormsShowNothing) {
  // Gives the appearance back without a BBox, so that a case can add one. With a BBox, a viewer
  // scales the look to the field's place, and at a place of no size nothing is left of it.
  const auto add_appearance = [](SDF::Document& doc, Obj& field) -> Obj& {
    constexpr char kAppearance[] = "0 0 99 99 re f";
    Obj& appearance = *doc.CreateIndirectStream(kAppearance, sizeof kAppearance - 1, nullptr);
    field.PutDict(N::AP)->PutCopy("N", appearance);
    return appearance;
  };
  const struct {
    const char* name;
    std::function<void(SDF::Document&, Obj&)> dress;
    bool is_allowed;
  } cases[] = {
      {"a look of a size at a place without one",
       [&](SDF::Document& doc, Obj& field) { add_appearance(doc, field).PutRect("BBox", 0, 0, 99, 99); }, true},
      {"a look that some viewers don't scale", add_appearance, false},
      {"hidden",
       [&](SDF::Document& doc, Obj& field) {
         add_appearance(doc, field);
         // The flag 2 hides an annotation both on the screen and in print.
         field.PutNumber("F", 2);
       },
       true},
      {"hidden until a script comes", [](SDF::Document&, Obj& field) { field.PutDict("AA"); }, false},
      {"a frame", [](SDF::Document&, Obj& field) { field.PutDict("MK")->PutArray("BG"); }, false},
      {"a text in a field that has others below it, though there are none",
       [](SDF::Document&, Obj& field) {
         field.PutName(N::FT, "Tx");
         field.PutText(N::V, u"I owe you a million");
         field.PutString(N::DA, "/Helv 12 Tf 0 g");
         field.PutRect(N::Rect, 100, 100, 300, 120);
         // A reader that finds Kids may take the field for a mere group and not look at its text,
         // while another still draws it.
         field.PutArray(N::Kids);
       },
       false},
  };
  for (const auto& [name, dress, is_allowed] : cases) {
    // The case dresses the field before it is saved, so the update has a field that was never
    // there without its look.
    const auto update = [&](SDF::Document& doc) { dress(doc, *AddSignatureField(doc, u"new").GetSDFObj()); };
    EXPECT_EQ(Change(e_formfilling_signing_allowed, update).GetVerificationStatus(), is_allowed) << name;
  }
}

// The signed page names an object that doesn't exist, which an update brings. Its table may leave out the number.
TEST_F(SignedChanges, WhatWasMissingIsNew) {
  const DocRef doc = Open(Path("a.pdf"));
  Obj& missing = AddFont(*doc, "Helvetica");
  Page(*doc, 0).FindObj(N::Resources)->PutDict("Font")->PutCopy("F", missing);
  // Read while the object exists, for it is freed below.
  const uint32_t number = missing.GetObjNum();
  // Comes after the other font so that the freed number isn't the last one. The second part of the
  // table then has at least one entry.
  AddFont(*doc, "Times-Roman");
  doc->FreeObj(static_cast<SDF::Indirect&>(missing));
  SDF::SaveToPath(*doc, Path("free.pdf"), SDF::e_legacy_syntax, "%PDF-1.7");

  std::string file = Contents("free.pdf");
  // "0 9" and an entry for each object, of which one turns into the head of a second part.
  const size_t table = file.find("xref\r0 ") + 7, entries = file.find('\r', table) + 1;
  // With 9 entries and the number 5 this gives "6 3", for the objects 6, 7 and 8. The old count
  // has to be read here, before it is overwritten below.
  std::string rest = std::to_string(number + 1) + " " + std::to_string(std::stoul(file.substr(table)) - number - 1);
  // Padded to the 20 bytes of an entry, the new head fits exactly in the place of the freed
  // object's entry. No byte behind it moves, so all offsets stay right.
  rest.resize(19, ' ');
  file.replace(entries + 20 * number, 20, rest + "\r");
  // In the example the first part now has 5 entries, 0 to 4, and no part tells of 5. The blanks
  // keep the old width of the line.
  std::string start = std::to_string(number);
  start.resize(entries - table - 1, ' ');
  file.replace(table, start.size(), start);
  std::ofstream(m_folder / "gap.pdf", std::ios::binary) << file;

  for (const char* const name : {"free.pdf", "gap.pdf"}) {
    // The first file says that the object is free, the second doesn't mention it. In both the page
    // gets the font that it lacked when it was signed.
    Sign(*Open(Path(name)), u"signature", "signed.pdf");
    EXPECT_EQ(Append({"", "<</Type/Font/BaseFont/Helvetica>>", ""}, number), PermissionsStatus::disallowed_changes)
        << name;
  }
}

// Some programs keep a reference in the trailer to what they left out.
TEST_F(SignedChanges, OtherSignaturesMayFollowALostReference) {
  const DocRef doc = Open(Path("a.pdf"));
  SDF::SaveToPath(*doc, Path("plain.pdf"), SDF::e_legacy_syntax, "%PDF-1.7");
  std::string file = Contents("plain.pdf");
  // The last dictionary to open before startxref is the trailer, provided that it has none in it.
  // What is inserted there lies behind the objects and the table, so their offsets stay right.
  const size_t trailer = file.rfind("<<", file.rfind("startxref"));
  // The size of the table is the first number that isn't in use, so the reference leads nowhere in
  // this file.
  file.insert(trailer + 2, "/AdditionalStreams[" + std::to_string(doc->xref.GetSize()) + " 0 R]");
  std::ofstream(m_folder / "lost.pdf", std::ios::binary) << file;

  Sign(*Open(Path("lost.pdf")), u"signature", "signed.pdf");
  Sign(*Open(Path("signed.pdf")), u"other", "changed.pdf");
  VerificationOptions options(0);
  options.checks_trust = false;
  EXPECT_EQ(Verify(Find(*Open(Path("changed.pdf")), u"signature"), options).permissions,
            PermissionsStatus::allowed_changes);
}

// A page takes another page, or the catalog, for the dictionary of its pictures, or a form for that of its fonts.
// There, private data and evidence may change.
TEST_F(SignedChanges, PicturesAreNotPrivate) {
  // As the tests above show, private entries and evidence may change in the catalog. Here the
  // dictionary that has them serves a second purpose, in which any key can be the name of a
  // picture or a font.
  const struct {
    bool is_catalog, is_form;
    const char* key;
  } cases[] = {{false, false, "MyPicture"}, {true, false, "MyPicture"}, {false, true, "MyFont"}, {true, false, "DSS"}};
  for (const auto& [is_catalog, is_form, key] : cases) {
    // The dictionary that plays both parts: the catalog or the second page.
    const auto holder = [&](SDF::Document& doc) -> Obj& { return is_catalog ? Root(doc) : Page(doc, 1); };
    const DocRef doc = Open(Path("a.pdf"));
    holder(*doc).Put(key, doc->CreateIndirectDict());
    if (is_form)
      Root(*doc).PutDict(N::AcroForm)->PutDict("DR")->PutCopy("Font", holder(*doc));
    else
      Page(*doc, 0).FindObj(N::Resources)->PutCopy("XObject", holder(*doc));
    Sign(*doc, u"signature", "signed.pdf", "ec", SignatureKind::approval, 0);

    const DocRef changed = Open(Path("signed.pdf"));
    // Changes just the object behind the key. Seen from the catalog or the page alone it would be
    // private data or evidence.
    holder(*changed).FindObj(key)->PutNumber("Width", 2);
    if (StringRef(key) != "DSS") holder(*changed).PutNumber("MyNumber", 1);  // else it counts anyway
    SDF::SaveToPath(*changed, Path("changed.pdf"), SDF::e_incremental, "");
    VerificationOptions options(0);
    options.checks_trust = false;
    EXPECT_EQ(Verify(Find(*Open(Path("changed.pdf")), u"signature"), options).permissions,
              PermissionsStatus::disallowed_changes)
        << key << is_catalog;
  }
}

// Some programs take no real number for an integer. Lengths may always be ones.
TEST_F(SignedChanges, IntegersStayOnes) {
  // Rotate has to be an integer, while UserUnit may be any number. The same rewriting is therefore
  // judged differently.
  for (const char* const key : {"Rotate", "UserUnit"}) {
    const DocRef doc = Open(Path("a.pdf"));
    // The array gives the value an object number, so that Append can replace it without writing
    // the page.
    Obj& value = *doc->CreateIndirectArray();
    value.PushBackNumber(90);
    Page(*doc, 0).PutCopy(key, value);
    const uint32_t number = value.GetObjNum();
    Sign(*doc, u"signature", "signed.pdf", "ec", SignatureKind::approval, 0);
    // The same bytes as before. It shows that the next verdict comes from the decimal point alone.
    EXPECT_EQ(Append({"", "[90]", ""}, number), PermissionsStatus::allowed_changes);
    EXPECT_EQ(Append({"", "[90.0]", ""}, number),
              StringRef(key) == "Rotate" ? PermissionsStatus::disallowed_changes : PermissionsStatus::allowed_changes);
  }
}

// A form that asked for new appearances of its fields shows the stored ones when it no longer does.
TEST_F(SignedChanges, StoredAppearancesMayShowTheSameValuesOnly) {
  // The field's value is 100, and a stream passes only if it plainly shows that. Some are traps of
  // position: "10" at 12 and then "0" at 12 - 10 = 2 reads as 010. With -8 Tc at size 9 a digit of
  // Helvetica moves the pen by about 5 - 8 = -3, so the next one lands to its left. The 20 in the
  // TJ array shifts by only 0.18, which is harmless.
  const std::pair<const char*, bool> cases[] = {
      {"1 g 0 0 50 12 re f BT 0 g /Helv 9 Tf 2 3 Td (100) Tj ET", true},
      {"BT /Helv 9 Tf 2 3 Td (900) Tj ET", false},
      {"", false},
      {"BT 1 g /Helv 9 Tf 2 3 Td (100) Tj ET", false},                 // white
      {"BT /Helv 9 Tf 2 3 Td (100) Tj ET 1 g 0 0 50 12 re f", false},  // covered
      {"30 0 20 12 re W n BT /Helv 9 Tf 2 3 Td (100) Tj ET", false},   // cut off
      {"BT /Helv 9 Tf 2 3 Td (100) Tj ET 3 3 m 9 9 l S", false},       // with a drawing
      {"BT /Helv 9 Tf 3 Tr 2 3 Td (100) Tj 0 Tr /Odd 9 Tf (1) Tj ET", false},
      {"BT /Odd 9 Tf 2 3 Td (100) Tj ET", false},                   // whose letters may look like others
      {"BT /Helv 9 Tf 12 3 Td (10) Tj -10 0 Td (0) Tj ET", false},  // "010"
      {"BT /Helv 9 Tf -8 Tc 20 3 Td (100) Tj ET", false},           // backwards
      {"BT /Helv 9 Tf -1 0 0 -1 30 9 Tm (100) Tj ET", false},       // upside down
      {"BT /Helv 9 Tf 2 3 Td [(1) 20 (00)] TJ ET", true},
      {"0 g 30 0 20 12 re f BT /Helv 9 Tf 2 3 Td (100) Tj ET", false},       // black on black
      {"BT /Lighten gs /Helv 9 Tf 2 3 Td (100) Tj ET", false},               // which black doesn't
      {"BT /Pattern cs /Blank scn /Helv 9 Tf 2 3 Td (100) Tj ET", false},    // in no colour
      {"BT /Helv 9 Tf 2 3 Td (10) Tj /OC /Layer BDC (0) Tj EMC ET", false},  // which can be off
  };
  for (const auto& [appearance, is_allowed] : cases) {
    const DocRef doc = Open(Path("a.pdf"));
    Obj& form = *Root(*doc).PutDict(N::AcroForm);
    // Asks viewers to draw the fields themselves, so the stored appearance isn't seen when the
    // document is signed.
    form.PutBool("NeedAppearances", true);
    // Black text in Helvetica, as a viewer would make it. The stored streams are measured by this.
    form.PutString(N::DA, "/Helv 9 Tf 0 g");
    Obj& fonts = *form.PutDict("DR")->PutDict("Font");
    fonts.PutCopy("Helv", AddFont(*doc, "Helvetica"));
    fonts.PutCopy("Odd", AddFont(*doc, "Helvetica"));
    // The font is named Helvetica like the other, but has a map of its own from codes to text.
    // What its letters say can't be told from the font's name.
    fonts.FindObj("Odd")->Put("ToUnicode", doc->CreateIndirectStream("", 0, nullptr));
    Obj& field = AddTextField(*doc, u"amount");
    field.PutText(N::V, u"100");
    field.PutRect(N::Rect, 0, 0, 50, 12);
    Obj& stored = *doc->CreateIndirectStream(appearance, strlen(appearance), nullptr);
    // As large as the field, so nothing is scaled and the numbers in the streams are places in the
    // field.
    stored.PutRect("BBox", 0, 0, 50, 12);
    stored.PutDict(N::Resources)->PutCopy("Font", fonts);
    stored.FindObj(N::Resources)->PutDict("ExtGState")->PutDict("Lighten")->PutName("BM", "Lighten");
    field.PutDict(N::AP)->PutCopy("N", stored);
    Sign(*doc, u"signature", "signed.pdf", "ec", SignatureKind::approval, 0);

    const DocRef changed = Open(Path("signed.pdf"));
    // From now on the stored stream is what viewers show, though the update touches neither the
    // field nor its stream.
    Root(*changed).FindObj(N::AcroForm)->Erase("NeedAppearances");
    SDF::SaveToPath(*changed, Path("changed.pdf"), SDF::e_incremental, "");
    VerificationOptions options(0);
    options.checks_trust = false;
    EXPECT_EQ(Verify(Find(*Open(Path("changed.pdf")), u"signature"), options).permissions,
              is_allowed ? PermissionsStatus::allowed_changes : PermissionsStatus::disallowed_changes)
        << appearance;
  }
}

// A program that searches a file for its objects sees more than its tables tell.
TEST_F(SignedChanges, NothingHidesBehindTheTables) {
  Sign(*Open(Path("a.pdf")), u"signature", "signed.pdf", "ec", SignatureKind::approval, 0);
  const DocRef doc = Open(Path("signed.pdf"));
  // It has the number of the real first page, but no table will mention it. A program that looks
  // for objects by their text takes the later one for the page.
  const std::string page = std::to_string(Page(*doc, 0).GetObjNum()) + " 0 obj <</Type/Page>> endobj\n";
  const struct {
    const char* name;
    Addition addition;
    bool is_allowed;
  } cases[] = {
      {"nothing", {"", "<</MyKey 1>>", ""}, true},
      {"another page", {page, "<<>>", ""}, false},
      {"in a comment's shadow", {"7 0 %\nobj <<>> endobj\n", "<<>>", ""}, false},
      {"another catalog", {"trailer <</Root 3 0 R>>\n", "<<>>", ""}, false},
      {"encryption", {"", "<<>>", "/Encrypt<</Filter/Standard/V 1/R 2>>"}, false},
      {"a table that begins elsewhere", {"", "<<>>", "", 1}, false},
      {"a key twice", {"", "<</A 1/A 2>>", ""}, false},
      {"a key twice with one value", {"", "<</A 1/A 1/Type/DocTimeStamp/Type/Sig>>", ""}, true},
      {"a dictionary without its end", {"", "<</A", ""}, false},
      {"an array that only its dictionary ends", {"", "<</A[1>>", ""}, false},
      {"a wrong length", {"", "<</Length 1>>stream\nlong\nendstream", ""}, false},
  };
  for (const auto& [name, addition, is_allowed] : cases)
    EXPECT_EQ(Append(addition, static_cast<uint32_t>(doc->xref.GetSize())),
              is_allowed ? PermissionsStatus::allowed_changes : PermissionsStatus::disallowed_changes)
        << name;
}

// A file says at its start how long it is. Some programs read another table when that is true.
TEST_F(SignedChanges, FilesDoNotGrowToAStatedLength) {
  constexpr size_t kLength = 50000;
  const DocRef doc = Open(Path("a.pdf"));
  // These two keys mark a file as prepared for fast viewing over a network and state its length.
  // They belong in a dictionary at the start, and here the catalog plays that part.
  Root(*doc).PutNumber("Linearized", 1);
  Root(*doc).PutNumber("L", kLength);
  Sign(*doc, u"signature", "signed.pdf", "ec", SignatureKind::approval, SDF::e_legacy_syntax);
  // Programs look for the length near the start of the file. If the catalog were written
  // elsewhere, the rest of the test would prove nothing.
  ASSERT_LT(Contents("signed.pdf").find(std::to_string(kLength)), 1000u);

  const auto number = static_cast<uint32_t>(Open(Path("signed.pdf"))->xref.GetSize());
  // With any other length the same update is harmless. This call also writes the changed.pdf whose
  // size the loop starts from.
  EXPECT_EQ(Append({"", "<<>>", ""}, number), PermissionsStatus::allowed_changes);
  std::string blanks;
  PermissionsStatus status{};
  // One round may not be enough: the blanks move the table, and when its place gets another digit,
  // so does the file. The next round takes that back. The file has to be shorter than 50000 bytes
  // at first, or the difference would wrap around.
  for (size_t size; (size = Contents("changed.pdf").size()) != kLength;) {
    blanks.resize(blanks.size() + kLength - size, '\n');
    status = Append({blanks, "<<>>", ""}, number);
  }
  EXPECT_EQ(status, PermissionsStatus::disallowed_changes);

  // Nor may the signed file have that length already.
  VerificationOptions options(0);
  options.checks_trust = false;
  size_t length, size = Contents("signed.pdf").size();
  // The length is stated in the file that it measures. A number with more or fewer digits changes
  // the size, so each round states the size of the last one until both agree.
  do {
    length = size;
    const DocRef again = Open(Path("a.pdf"));
    Root(*again).PutNumber("Linearized", 1);
    Root(*again).PutNumber("L", static_cast<double>(length));
    Sign(*again, u"signature", "signed.pdf", "ec", SignatureKind::approval, SDF::e_legacy_syntax);
    size = Contents("signed.pdf").size();
  } while (size != length);
  // Nobody has changed this file after signing. Its stated length alone is enough for the verdict.
  EXPECT_EQ(Verify(Find(*Open(Path("signed.pdf")), u"signature"), options).permissions,
            PermissionsStatus::disallowed_changes);
}

// Programs that know one of the two tables of a hybrid file find the same objects as those that know the other.
TEST_F(SignedChanges, SecondTablesAgreeWithTheFirst) {
  Sign(*Open(Path("a.pdf")), u"signature", "signed.pdf", "ec", SignatureKind::approval, 0);
  const DocRef doc = Open(Path("signed.pdf"));
  const auto number = static_cast<uint32_t>(doc->xref.GetSize());
  // The second table is written right behind the signed file, so this is its place for /XRefStm.
  const std::string start = std::to_string(Contents("signed.pdf").size());
  for (const size_t shift : {0, 1}) {
    // An entry has one byte for the kind, four for the place and none for the generation. In hex
    // these are 2 + 8 digits, and with the closing > the 11 bytes of the stream.
    std::string table = "98 0 obj <</Type/XRef/Size 99/W[1 4 0]/Index[" + std::to_string(number) + " 1]/Root " +
                        std::to_string(Root(*doc).GetObjNum()) + " 0 R/Prev " +
                        std::to_string(doc->xref.GetLastXRefOffset()) +
                        "/Filter/ASCIIHexDecode/Length 11>>stream\n01POSITION>\nendstream endobj\n";
    char position[9];
    // The object comes right behind this table. The eight hex digits are as long as the word that
    // they replace, so the size measured before is still the right one. With a shift of 1 the
    // second table points one byte past the place that the first one gives.
    snprintf(position, sizeof position, "%08zx", std::stoul(start) + table.size() + shift);
    table.replace(table.find("POSITION"), 8, position);
    EXPECT_EQ(Append({table, "<</MyKey 1>>", "/XRefStm " + start}, number),
              shift ? PermissionsStatus::disallowed_changes : PermissionsStatus::allowed_changes);
  }
}

// A signed file that was hybrid may hide new objects from programs that know no second tables, but no old ones.
TEST_F(SignedChanges, HybridFilesShowNoLess) {
  const char* const corpus = std::getenv("LUMOSA_CORPUS");
  // The file for this test isn't among those that the tests make themselves, so without the folder
  // there is nothing to do.
  if (!corpus) GTEST_SKIP();
  std::filesystem::copy(std::string(corpus) + "/pdf/signed/pdf-structtreeroot-changes.pdf", m_folder / "signed.pdf");
  const auto judge = [&](const char* name) {
    VerificationOptions options(0);
    options.checks_trust = false;
    return Verify(ListSignedFields(*Open(Path(name))).at(0), options).permissions;
  };
  // The hybrid file passes before anything is added to it, so the verdicts below are about the new
  // tables.
  EXPECT_EQ(judge("signed.pdf"), PermissionsStatus::allowed_changes);

  const DocRef doc = Open(Path("signed.pdf"));
  SDF::Document& impl = *doc;
  const uint32_t text = Page(*doc, 0).FindObj(N::Contents)->GetObjNum();
  const std::string old = Contents("signed.pdf"), root = "/Root " + std::to_string(Root(*doc).GetObjNum()) + " 0 R";
  // The number 90 is new to the file, while the other belongs to the content of the first page.
  for (const uint32_t hidden : {90u, text}) {
    // The new object is written at the old end of the file. The page's content stays where it is,
    // so for a program that knows second tables nothing changes at all.
    const size_t place = hidden == text ? impl.GetObj(text)->GetLocation() : old.size();
    char entry[30];
    // The digits for the kind and the place and the closing > are again the 11 bytes that Length
    // states.
    snprintf(entry, sizeof entry, "01%08zx>", place);
    std::string file = old + "90 0 obj <</MyKey 1>> endobj\n";
    const size_t second = file.size();
    file += "98 0 obj <</Type/XRef/Size 99/W[1 4 0]/Index[" + std::to_string(hidden) + " 1]" + root +
            "/Filter/ASCIIHexDecode/Length 11>>stream\n" + entry + "\nendstream endobj\n";
    const size_t first = file.size();
    snprintf(entry, sizeof entry, "%010zu 00000 n \n", second);
    // The first table calls the number free and tells only of object 98, the second table. A
    // program that doesn't follow /XRefStm loses the object: with 90 something it never had, with
    // the content the text of a signed page.
    file += "xref\n" + std::to_string(hidden) + " 1\n0000000000 00001 f \n98 1\n" + entry + "trailer <</Size 99" +
            root + "/Prev " + std::to_string(impl.xref.GetLastXRefOffset()) + "/XRefStm " + std::to_string(second) +
            ">>\nstartxref\n" + std::to_string(first) + "\n%%EOF\n";
    std::ofstream(m_folder / "changed.pdf", std::ios::binary) << file;
    EXPECT_EQ(judge("changed.pdf"),
              hidden == text ? PermissionsStatus::disallowed_changes : PermissionsStatus::allowed_changes);
  }
}

// Some writers give the reference to the structure a wrong generation, and repeat it in each update. Others give the
// first free number one that is too high.
TEST_F(SignedChanges, GenerationsThatWereWrongMayStay) {
  const DocRef doc = Open(Path("a.pdf"));
  // The form and the structure get objects of their own. Signing can then change the form and
  // leave the catalog, whose old text is appended below.
  Root(*doc).Put(N::AcroForm, doc->CreateIndirectDict());
  Root(*doc).Put("StructTreeRoot", doc->CreateIndirectDict());
  AddSignatureField(*doc, u"signature");
  SDF::SaveToPath(*doc, Path("b.pdf"), SDF::e_legacy_syntax, "%PDF-1.7");
  std::string file = Contents("b.pdf");
  // The first generation behind the key, one past the blank that the search begins with.
  const size_t generation = file.find(" 0 R", file.find("StructTreeRoot")) + 1;
  file[generation] = '1';
  // 65535 is the highest generation there can be. The new number has as many digits, so no offset
  // in the file changes.
  file.replace(file.find("65535 f"), 5, "65536");
  std::ofstream(m_folder / "b.pdf", std::ios::binary) << file;
  const DocRef sloppy = Open(Path("b.pdf"));
  SignOnNextSave(Find(*sloppy, u"signature"), SignatureKind::approval, Signer("ec"));
  // Saved as an update, so that the wrong numbers stay in the signed bytes. Writing the whole file
  // anew could put them right.
  SDF::SaveToPath(*sloppy, Path("signed.pdf"), SDF::e_incremental, "");

  const uint32_t number = Root(*sloppy).GetObjNum();
  // Back from the generation to the end of the word obj, where the catalog's dictionary begins.
  // The text up to endobj is taken as it stands, wrong generation included.
  const size_t start = file.rfind("obj", generation) + 3;
  std::string catalog = file.substr(start, file.find("endobj", start) - start);
  EXPECT_EQ(Append({"", catalog, ""}, number), PermissionsStatus::allowed_changes);
  // The place in the file, less the start of the catalog, is the place in its text. A wrong number
  // may be repeated, but not turn into another wrong one.
  catalog[generation - start] = '2';
  EXPECT_EQ(Append({"", catalog, ""}, number), PermissionsStatus::disallowed_changes);
}

}  // namespace qox::PDF
