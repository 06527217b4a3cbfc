/*
 * Reads XFDF into an FDF document, writes one out, and applies commands to a document that exists.
 * OpenXFDF yields the parsed tree that ReadXFDF, GetDeletedAnnots and ApplyXFDFCommands work on.
 * ReadXFDF gathers annots, add and modify into one list and leaves delete to GetDeletedAnnots,
 * while WriteXFDF writes the Annots, Add, Modify and Delete arrays as separate elements. Replies
 * refer to annotations by name in the XML and by reference in the document; ResolveReplies makes
 * that step once a list is filled.
 */
#include "forms/fdf/xfdf/XFDF.h"

#include <charconv>
#include <map>
#include <set>

#include "base/text/XmlEscape.h"
#include "forms/fdf/xfdf/PDFInfoXML.h"
#include "forms/fdf/xfdf/XFDFAnnots.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kNamespace[] = "http://ns.adobe.com/xfdf/";
constexpr char kAuthor[] = "__qoxAuthorID";  // viewers tell by it whose data these are
// Elements that hold whole annotations. ReadXFDF goes through them in this order, which is also
// the order in the resulting list.
constexpr const char* kAnnotLists[] = {"annots", "add", "modify"};

// Children are read with the name so far as their parent, so b within a becomes a.b. A field
// without a name is dropped along with its children.
void ReadField(const XMLNode& element, const std::string& parent, FDFFieldTree& tree) {
  const std::string* const name = element.FindAttribute("name");
  if (!name) return;
  const std::string full_name = parent.empty() ? *name : parent + "." + *name;
  std::vector<std::string> values;
  const XMLNode* rich_text = nullptr;
  bool has_kids = false;
  for (const XMLNode& child : element.children) {
    if (child.name == "value") values.push_back(child.GetText());
    if (child.name == "value-richtext") rich_text = &child;
    if (child.name == "field") {
      has_kids = true;
      ReadField(child, full_name, tree);
    }
  }
  // Rich text counts only when there is no value element. Its text is gathered depth first, a
  // node's own ahead of that of its children.
  if (values.empty() && rich_text) {
    std::string text;
    const std::function<void(const XMLNode&)> collect = [&](const XMLNode& node) {
      text += node.text;
      for (const XMLNode& child : node.children) collect(child);
    };
    collect(*rich_text);
    values.push_back(text);
  }
  if (has_kids && values.empty()) return;
  const UString key{StringRef(full_name)};
  Obj& field = tree.Create(key);  // also when there is one: damaged forms have several of a name
  // A single text becomes V itself, and two or more become an array: 1 and 2 give V as a list of
  // both. With no value, or a single empty one, the field is created but V is not set.
  if (values.size() == 1 && !values[0].empty()) field.PutText(N::V, UString(StringRef(values[0])));
  if (values.size() < 2) return;
  Obj& list = *field.PutArray(N::V);
  for (const std::string& value : values) list.PushBackText(UString(StringRef(value)));
}

// A pop-up stands before its annotation.
void AddAnnot(Obj& annots, Obj& annot) {
  if (Obj* const popup = SDF::FindDict(&annot, N::Popup)) {
    popup->Put(N::Parent, &annot);
    // The pop-up takes over the page of its annotation, so that the two stand on the same one.
    if (const Obj* const page = SDF::FindNumber(&annot, "Page")) popup->PutNumber("Page", page->GetNumber());
    annots.PushBack(popup);
  }
  annots.PushBack(&annot);
}

// Replies name their annotation. Those that are there become references.
void ResolveReplies(const Obj& annots) {
  // Of several annotations with one name, the last counts. Empty names aren't entered, so an
  // annotation without IRT finds nothing here. A name that isn't found stays as it is, and an
  // annotation that names itself isn't linked to itself.
  std::map<std::u16string, Obj*> by_name;
  for (size_t i = 0; i < annots.Size(); ++i)
    if (const UString name = SDF::FindText(annots.GetAt(i), N::NM); !name.Empty())
      by_name[name.Body()] = annots.GetAt(i);
  for (size_t i = 0; i < annots.Size(); ++i) {
    const auto found = by_name.find(SDF::FindText(annots.GetAt(i), N::IRT).Body());
    if (found != by_name.end() && found->second != annots.GetAt(i)) annots.GetAt(i)->Put(N::IRT, found->second);
  }
}

Obj* ReadAnnot(const FDFDoc& fdf, const XMLNode& element) {
  if (!FindXFDFSubtype(element.name)) return nullptr;
  // Indirect, because other objects refer to it: a pop-up by its Parent, a reply by its IRT.
  Obj* const annot = fdf.GetDocument().CreateIndirectDict();
  ReadXFDFAnnot(element, *annot);
  return annot;
}

// Damaged trees may hold a node more than once, or within itself.
void WriteFields(XMLTextWriter& writer, const Obj& fields, int depth, std::set<const Obj*>& seen) {
  // Levels 0 to 999 are written. The set of seen nodes ends loops, but a tree can also be very
  // deep without repeating a node, and the limit bounds the recursion for that case.
  constexpr int kDeepest = 1000;
  for (size_t i = 0; depth < kDeepest && i < fields.Size(); ++i) {
    const Obj& field = *fields.GetAt(i);
    // One set serves the whole walk, so a node that is reached twice is written where it is met
    // first.
    if (!seen.insert(&field).second) continue;
    const Obj* const value = SDF::FindLive(&field, N::V);
    writer.AddAttribute("name", ToXMLSafeUtf8(SDF::FindText(&field, N::T).View()));
    writer.StartElement("field");
    const bool is_list = value && value->IsArray();
    for (size_t k = 0; is_list && k < value->Size(); ++k)
      writer.WriteTextElement("value", WriteValue(*value->GetAt(k)), false);
    if (value && !is_list) writer.WriteTextElement("value", WriteValue(*value), false);
    if (const Obj* const kids = SDF::FindArray(&field, N::Kids)) WriteFields(writer, *kids, depth + 1, seen);
    writer.EndElement();
  }
}

void WriteAnnots(XMLTextWriter& writer, const Obj& fdf, const char* element, const char* key,
                 const XFDFExportOptions& options) {
  const Obj* const annots = SDF::FindArray(&fdf, key);
  if (!annots) return;
  writer.StartElement(element);
  for (size_t i = 0; i < annots->Size(); ++i) WriteXFDFAnnot(writer, *annots->GetAt(i), &options);
  writer.EndElement();
}

void WriteDeleted(XMLTextWriter& writer, const Obj& fdf) {
  const Obj* const annots = SDF::FindArray(&fdf, "Delete");
  if (!annots) return;
  writer.StartElement("delete");
  for (size_t i = 0; i < annots->Size(); ++i) {
    const UString name = SDF::FindText(annots->GetAt(i), N::NM);
    // Deletion goes by name, so an entry without one ends the export with an error instead of
    // being passed over.
    QOX_REQUIRE_AS("!name.Empty()", !name.Empty(), "Corrupt FDF: annotation deletion command has no ID");
    writer.WriteTextElement("id", ToXMLSafeUtf8(name.View()), true);
  }
  writer.EndElement();
}

// The numbers of the matrix, with six decimals each
std::string WriteMatrix(const Obj& matrix) {
  std::string text;
  for (size_t i = 0; matrix.IsArray() && i < matrix.Size(); ++i) {
    // Room for the longest finite double in this form: a sign, 309 digits, the point and six
    // decimals make 317 characters.
    char number[330];
    // What is no number is written as 0, which keeps the numbers after it at their places in the
    // matrix.
    const double value = matrix.GetAt(i)->IsNumber() ? matrix.GetAt(i)->GetNumber() : 0;
    char* const end = std::to_chars(number, std::end(number), value, std::chars_format::fixed, 6).ptr;
    text.append(i > 0 ? "," : "").append(number, end);
  }
  return text;
}

void WriteMatrices(XMLTextWriter& writer, const Obj& fdf) {
  const Obj* const matrices = SDF::FindDict(&fdf, "PageMatrix");
  const Obj* const common = SDF::FindArray(matrices, "DefaultMatrix");
  // Exceptions go out only beside a default matrix; without one there is no pages element.
  if (!common) return;
  writer.StartElement("pages");
  writer.AddAttribute("matrix", WriteMatrix(*common));
  writer.StartElement("defmtx");
  writer.EndElement();
  if (const Obj* const others = SDF::FindDict(matrices, "Exceptions")) {
    for (const SDF::DictEntry entry : others->Entries()) {
      writer.AddAttribute("matrix", WriteMatrix(*entry.value));
      writer.AddAttribute("page", entry.key->Text());
      writer.StartElement("pgmtx");
      writer.EndElement();
    }
  }
  writer.EndElement();
}

// Changes the values of the fields that the document has. The others are left out.
void SetKnownFields(const FDFDoc& fdf, const XMLNode& commands) {
  Obj* const fields = fdf.FindFields();
  if (!fields || !commands.FindChild("fields")) return;
  FDFFieldTree known(*fields);
  // The commands are read into a document of their own, which ends with this function. That is why
  // the values are copied over. A field that comes without a value leaves the known one unchanged.
  const FDFDoc fresh = ReadXFDF(commands);
  for (FDFFieldIterator field(fresh.FindFields()); !field.AtEnd(); field.Next())
    if (Obj* const target = known.Find(field.GetName()); target && field.Current().GetValue())
      target->PutCopy(N::V, *field.Current().GetValue());
}

}  // namespace

XMLNode OpenXFDF(Filters::Filter& source, const char* encoding) {
  Filters::FilterReader reader(source);
  XMLNode root = ParseXML(reader, encoding);
  QOX_REQUIRE(root.name == "xfdf", "The XML text is no XFDF");
  return root;
}

XMLNode OpenXFDF(const UString& text_or_path) {
  const std::u16string_view text = text_or_path.View().View();
  // Skips a byte order mark and white space, then decides by the first character: < begins XML
  // text, while anything else, an empty text included, is opened as a file under the name as it
  // was given.
  const size_t begin = text.find_first_not_of(u"\uFEFF \t\r\n");
  if (begin == text.npos || text[begin] != u'<') {
    Filters::StdFile file(text_or_path, Filters::StdFile::e_read_mode);
    return OpenXFDF(file);
  }
  // The parser gets UTF-8 from here on and is told so, since the declaration within the text may
  // still name another encoding.
  const std::string utf8 = UString(UStringRef(text.substr(begin))).ConvertToUtf8();
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(utf8.data()), utf8.size());
  return OpenXFDF(source, "UTF-8");
}

FDFDoc ReadXFDF(const XMLNode& xfdf) {
  FDFDoc fdf;
  if (const XMLNode* const file = xfdf.FindChild("f"))
    if (const std::string* const name = file->FindAttribute("href"); name && !name->empty())
      fdf.SetPDFFileName(UString(StringRef(*name)));
  if (const XMLNode* const fields = xfdf.FindChild("fields")) {
    FDFFieldTree tree(SDF::GetOrCreateArray(fdf.GetFDF(), N::Fields));
    for (const XMLNode& field : fields->children)
      if (field.name == "field") ReadField(field, {}, tree);
  }
  for (const char* const list : kAnnotLists) {
    const XMLNode* const elements = xfdf.FindChild(list);
    if (!elements) continue;
    Obj& annots = SDF::GetOrCreateArray(fdf.GetFDF(), N::Annots);
    for (const XMLNode& element : elements->children)
      if (Obj* const annot = ReadAnnot(fdf, element)) AddAnnot(annots, *annot);
    // Runs over the list gathered so far, so a reply in annots to an annotation in add is linked
    // on the later pass.
    ResolveReplies(annots);
  }
  if (const XMLNode* const info = xfdf.FindChild("pdf-info")) ReadPDFInfo(*info, fdf.GetFDF());
  return fdf;
}

void WriteXFDF(const FDFDoc& doc, Filters::FilterWriter& out, const XFDFExportOptions& options) {
  const Obj* const fdf = doc.FindFDF();
  QOX_REQUIRE(fdf, "The document has no form data");
  XMLTextWriter writer(out, false, true);
  writer.AddAttribute("xml:space", "preserve");
  writer.AddAttribute("xmlns", kNamespace);
  if (const Obj* const author = SDF::FindLive(fdf, kAuthor)) writer.AddAttribute(kAuthor, WriteText(*author));
  writer.StartElement("xfdf");
  if (const Obj* const fields = SDF::FindArray(fdf, N::Fields)) {
    writer.StartElement("fields");
    std::set<const Obj*> seen;
    WriteFields(writer, *fields, 0, seen);
    writer.EndElement();
  }
  WriteAnnots(writer, *fdf, "annots", "Annots", options);
  WriteAnnots(writer, *fdf, "add", "Add", options);
  WriteAnnots(writer, *fdf, "modify", "Modify", options);
  WriteDeleted(writer, *fdf);
  WriteMatrices(writer, *fdf);
  if (SDF::FindLive(fdf, N::F)) {
    writer.AddAttribute("href", ToXMLSafeUtf8(doc.GetPDFFileName().View()));
    writer.StartElement("f");
    writer.EndElement();
  }
  WritePDFInfo(writer, *fdf, options);
  writer.EndAllElements();
  out.Flush();
}

std::vector<UString> GetDeletedAnnots(const XMLNode& xfdf) {
  std::vector<UString> names;
  if (const XMLNode* const commands = xfdf.FindChild("delete"))
    for (const XMLNode& id : commands->children)
      if (id.name == "id") names.emplace_back(StringRef(id.GetText()));
  return names;
}

void ApplyXFDFCommands(FDFDoc& fdf, const XMLNode& commands, const UString& user) {
  Obj& annots = SDF::GetOrCreateArray(fdf.GetFDF(), N::Annots);
  // An empty user may change everything, and an annotation without T is open to every user.
  // Otherwise T has to equal the user.
  const auto may_change = [&user](const Obj& annot) {
    return user.Empty() || !SDF::FindLive(&annot, N::T) || SDF::FindText(&annot, N::T) == user;
  };
  std::map<std::u16string, Obj*> by_name;  // the first of each name
  for (size_t i = 0; i < annots.Size(); ++i)
    if (const UString name = SDF::FindText(annots.GetAt(i), N::NM); !name.Empty())
      by_name.try_emplace(name.Body(), annots.GetAt(i));
  std::set<const Obj*> gone;
  // Marks only; the list is cleared in one go further down. The pop-up is an entry of its own in
  // that list, so it has to be marked as well.
  const auto remove = [&](Obj* annot) {
    gone.insert(annot);
    if (const Obj* const popup = SDF::FindDict(annot, N::Popup)) gone.insert(popup);
  };
  // Both commands act alike: add with a known name replaces that annotation as a whole, and modify
  // with an unknown name adds one.
  for (const char* const list : {"add", "modify"}) {
    const XMLNode* const elements = commands.FindChild(list);
    for (size_t i = 0; elements && i < elements->children.size(); ++i) {
      Obj* const annot = ReadAnnot(fdf, elements->children[i]);
      if (!annot || !may_change(*annot)) continue;
      const UString name = SDF::FindText(annot, N::NM);
      // A new name is entered with null at first. The loop isn't left early while it is null, and
      // the pointer is set further down, so the deletion below finds no null in the map.
      Obj** const known = name.Empty() ? nullptr : &by_name[name.Body()];
      if (known && *known && !may_change(**known)) continue;
      if (known && *known) remove(*known);
      // From here on the name stands for the new annotation. If the commands add n and then modify
      // n, the modified one remains, and a deletion of n in the same commands removes that one.
      if (known) *known = annot;
      AddAnnot(annots, *annot);
    }
  }
  for (const UString& name : GetDeletedAnnots(commands))
    if (const auto known = by_name.find(name.Body()); known != by_name.end() && may_change(*known->second))
      remove(known->second);
  // From the end, because erasing moves the later entries down. When entry 1 of 3 goes, entry 2
  // has been checked already.
  for (size_t i = annots.Size(); i-- > 0;)
    if (gone.contains(annots.GetAt(i))) annots.EraseAt(i);
  // Comes after the erasing, so that a name isn't resolved to an annotation that has just been
  // taken out.
  ResolveReplies(annots);
  SetKnownFields(fdf, commands);
}

}  // namespace qox::FDF
