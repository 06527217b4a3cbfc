// Appearances of annotations from pages and pictures, also as the text that XFDF has for them.
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/pdfdoc/Doc.h"
#include "base/values/JSONValue.h"
#include "forms/fdf/appearances/AnnotPicture.h"
#include "forms/fdf/appearances/PageAppearance.h"
#include "forms/fdf/xfdf/AppearanceXML.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "lumosa/QOX_FDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

using namespace qox;
using namespace qox::api;
using SDF::N;
using SDF::Obj;

namespace {

PDF::Page FindPage(QOX_PDFDoc doc, uint32_t number) {
  SDF::Document& impl = Doc(doc).GetDocument();
  Obj* const object = number && number < impl.xref.GetSize() ? impl.GetObj(number) : nullptr;
  return SDF::HasName(object, N::Type, N::Page) ? PDF::Page(object) : PDF::Page();
}

PDF::Annot::State ToState(uint32_t kind) {
  QOX_REQUIRE(kind <= PDF::Annot::e_down, "There is no such kind of look");
  return static_cast<PDF::Annot::State>(kind);
}

UString GetAppearancesText(const PDF::Annot& annot) {
  const Obj* const appearances = SDF::FindDict(annot.GetSDFObj(), N::AP);
  return appearances ? UString(StringRef(FDF::WriteAppearances(*appearances))) : UString();
}

// Takes the object of JSON in front of the picture.
void ReadPlace(StringRef json, PDF::Annot annot) {
  const JSONValue place = JSONValue::ParseJSON(json);
  Obj& dict = *annot.GetSDFObj();
  if (const JSONValue rect = place.Get("rect"); rect.GetType() == JSONValue::eString)
    FDF::ReadNumbers(rect.GetStringRef().ToStdString(), *dict.PutArray(N::Rect));
  if (const JSONValue rect = place.Get("unrotatedRect"); rect.GetType() == JSONValue::eString)
    annot.SetCustomData(PDF::kUnrotatedRect, UString(rect.GetStringRef()));
  if (const JSONValue degrees = place.Get("rotation"); degrees.IsNumber())
    dict.PutNumber(N::Rotate, degrees.GetDouble());
}

}  // namespace

QOX_Exception QOX_ConvertPageToAnnotAppearance(QOX_PDFDoc doc, uint32_t page, uint32_t kind, const char* state,
                                               QOX_UString* result) {
  return Guard([&] {
    const PDF::Page source = FindPage(doc, page);
    PDF::PDFDoc scratch;
    UString text;
    if (source.IsValid()) {
      const auto annot = PDF::Annot::Create(*scratch.GetHandle(), PDF::Annot::e_stamp, source.GetCropBox());
      FDF::ShowPage(source, annot, ToState(kind), state);
      text = GetAppearancesText(annot);
    }
    *result = NewHandle(text);
  });
}
QOX_Exception QOX_ConvertPageToAnnotAppearanceOnAnnot(QOX_PDFDoc doc, uint32_t page, uint32_t kind, const char* state,
                                                      QOX_Annot annot, QOX_PDFDoc) {
  return Guard([&] {
    const PDF::Page source = FindPage(doc, page);
    if (source.IsValid()) FDF::ShowPage(source, PDF::Annot(&Unwrap<Obj>(annot)), ToState(kind), state);
  });
}

QOX_Exception QOX_FDFDocConvertImagedataToAP(const char* picture, QOX_UString* result) {
  return Guard([&] {
    std::string_view data = &Unwrap<const char>(picture);
    PDF::PDFDoc scratch;
    const PDF::Annot annot(scratch.GetHandle()->CreateIndirectDict());
    if (data.starts_with('{')) {
      const size_t end_pos = data.rfind('}');
      QOX_REQUIRE_AS("end_pos != std::string::npos", end_pos != std::string::npos, "Invalid input data");
      ReadPlace(data.substr(0, end_pos + 1), annot);
      data.remove_prefix(end_pos + 1);
    }
    FDF::ShowPicture(annot, data);
    *result = NewHandle(GetAppearancesText(annot));
  });
}
