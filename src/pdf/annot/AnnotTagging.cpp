// Annotations in the logical structure.
#include "base/text/EnumNames.h"
#include "base/values/Options.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/Field.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The name comes from the table and not from the file: /Subtype is turned into a type and back.
// Without a /Subtype, an empty name is looked up.
const char* GetTypeName(const Obj& annot) {
  const Obj* type = SDF::FindName(&annot, N::Subtype);
  return kAnnotationTypes.GetName(kAnnotationTypes.GetType(type ? type->GetName() : ""));
}

// What a reader says in its place: what the form has for that, the field's name, or what kind it is.
UString Describe(Obj& annot) {
  const Field field(&annot);
  if (SDF::HasName(&annot, N::Subtype, N::Widget) && field.IsValid()) {
    const Obj* given = SDF::FindLive(&annot, "TU");
    // /TU counts as a string or a name. Anything else gives an empty text, which leads on to the
    // field's name and, when that is empty too, to the type below.
    UString text = given && (given->IsString() || given->IsName()) ? UString(given->GetUTF8String()) : UString();
    if (text.Empty()) text = field.GetName();
    if (!text.Empty()) return text;
  }
  return UString(std::string(GetTypeName(annot)) + " Annotation");
}

}  // namespace

// The insertion comes first and doesn't depend on `parent`: without a dictionary there, the
// annotation is on the page but gets no structure element. Otherwise a new element refers to it
// through an OBJR, takes the text as /Alt and goes below `parent`.
void Page::AnnotInsertWithTagging(uint32_t position, Obj* annot, Obj* parent, OptionsBase& options) {
  AnnotInsert(position, annot);
  if (!parent || !parent->IsDict() || !Page(annot).IsValid()) return;
  SDF::Document& doc = mp_leaf_node->RequireDoc();
  const bool is_widget = SDF::HasName(annot, N::Subtype, N::Widget), is_link = SDF::HasName(annot, N::Subtype, N::Link);
  const OptionValue description = options.Get("Description");
  UString text = description.IsNone() ? UString() : UString(description.GetString());
  // An empty Description counts as none, so /Alt is then made from the annotation itself.
  if (text.Empty()) text = Describe(*annot);
  const OptionValue index = options.Get("InsertIndex");
  // UINT32_MAX tells Insert that no index was given.
  const uint32_t place = index.IsNone() ? UINT32_MAX : index.GetUInt();

  Struct::STree::CreateFromPDFDoc(PDFDoc(RefPtr<SDF::Document>(&doc)), true);
  Struct::SElement element = Struct::SElement::Create(doc, is_widget ? "Form" : is_link ? "Link" : "Annot");
  element.CreateOBJR(*this, *annot);
  element.GetSDFObj()->PutText(N::Alt, text);
  Struct::SElement(parent).Insert(element, place);
}

}  // namespace qox::PDF
