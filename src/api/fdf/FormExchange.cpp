// Form data and comments, from documents and into them.
#include "api/frame/OptionRecord.h"
#include "api/frame/PolyVector.h"
#include "api/frame/SameValues.h"
#include "api/pdfdoc/Doc.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/merge/FDFUpdate.h"
#include "forms/fdf/merge/XFDFMerge.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "lumosa/QOX_FDFDoc.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

static_assert(SameValues({QOX_PDFDocFDFForms, QOX_PDFDocFDFAnnots, QOX_PDFDocFDFAll, QOX_PDFDocFDFLinks,
                          QOX_PDFDocFDFPageMatrices, QOX_PDFDocFDFComments},
                         {PDF::FDFContent::fields, PDF::FDFContent::comments, PDF::FDFContent::all,
                          PDF::FDFContent::links, PDF::FDFContent::page_matrices, PDF::FDFContent::only_comments}));

namespace {

std::vector<PDF::Annot> ToList(const QOX_Annot* annots, int32_t count) {
  std::vector<PDF::Annot> list;
  for (const QOX_Annot annot : Values(annots, std::max(count, 0))) list.emplace_back(&Unwrap<SDF::Obj>(annot));
  return list;
}

PDF::FDFContent ToContent(uint32_t content) {
  QOX_REQUIRE(content <= QOX_PDFDocFDFComments, "There is no such content");
  return static_cast<PDF::FDFContent>(content);
}

// A text that is no JSON is an error here.
PDF::MergeXFDFOptions ReadMergeOptions(const QOX_OptionBase* options) {
  const bool is_text = options && options->m_kind == QOX_OptionJSON && options->m_options;
  const StringRef text = is_text ? static_cast<const char*>(options->m_options) : "";
  JSONReader reader;
  if (!text.empty() && !reader.Parse(text)) QOX_FAIL("%s", reader.GetErrorMessage());
  return PDF::MergeXFDFOptions(*ReadOptions(options));
}

void HandOut(const FDF::FDFDoc& fdf, QOX_FDFDoc* result) {
  *result = NewHandle(RefPtr<SDF::Document>(fdf.GetHandle()));
}

}  // namespace

QOX_Exception QOX_PDFDocFDFExtract(QOX_PDFDoc doc, uint32_t content, QOX_FDFDoc* result) {
  return Guard([&] {
    const PDF::PDFDoc source = Doc(doc);
    PDF::PageSet pages;
    if (const uint32_t count = source.GetPageCount()) pages.AddRange(1, count);
    HandOut(PDF::ExtractFDF(source, pages, ToContent(content)), result);
  });
}
QOX_Exception QOX_PDFDocFDFExtractPageSet(QOX_PDFDoc doc, QOX_PageSet pages, uint32_t content, QOX_FDFDoc* result) {
  return Guard([&] { HandOut(PDF::ExtractFDF(Doc(doc), Unwrap<PDF::PageSet>(pages), ToContent(content)), result); });
}
QOX_Exception QOX_PDFDocFDFExtractAnnots(QOX_PDFDoc doc, const QOX_Annot* annots, int32_t count, QOX_FDFDoc* result) {
  return Guard([&] { HandOut(PDF::ExtractFDF(Doc(doc), ToList(annots, count)), result); });
}
QOX_Exception QOX_PDFDocFDFExtractCommand(QOX_PDFDoc doc, const QOX_Annot* added, int32_t added_count,
                                          const QOX_Annot* modified, int32_t modified_count, const QOX_Annot* deleted,
                                          int32_t deleted_count, QOX_FDFDoc* result) {
  return Guard([&] {
    HandOut(PDF::ExtractFDF(Doc(doc), ToList(added, added_count), ToList(modified, modified_count),
                            ToList(deleted, deleted_count)),
            result);
  });
}
QOX_Exception QOX_PDFDocFDFMerge(QOX_PDFDoc doc, QOX_FDFDoc fdf) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::MergeFDF(target, FDF::FDFDoc(RefPtr<SDF::Document>(&Unwrap<SDF::Document>(fdf))));
  });
}
QOX_Exception QOX_PDFDocFDFUpdate(QOX_PDFDoc doc, QOX_FDFDoc fdf) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::UpdateFromFDF(target, FDF::FDFDoc(RefPtr<SDF::Document>(&Unwrap<SDF::Document>(fdf))));
  });
}
QOX_Exception QOX_PDFDocFDFUpdateAppearanceDocs(QOX_PDFDoc doc, QOX_FDFDoc fdf, const QOX_AppearanceDoc* appearances,
                                                int32_t count, QOX_Vector* result) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::AppearanceSources sources;
    for (const QOX_AppearanceDoc& it : Values(appearances, std::max(count, 0)))
      sources.documents.insert_or_assign(Text(it.name).Body(), Doc(it.doc));
    PDF::UpdateFromFDF(target, FDF::FDFDoc(RefPtr<SDF::Document>(&Unwrap<SDF::Document>(fdf))), sources);
    std::vector<QOX_AppearanceChange> changes;
    for (const auto& it : sources.changes)
      changes.push_back({it.referenced, it.annot, it.generation, it.index, it.is_dropped});
    *result = NewHandle(std::make_unique<PolyVectorValues<QOX_AppearanceChange>>(std::move(changes)));
  });
}
QOX_Exception QOX_PDFDocMergeXFDF(QOX_PDFDoc doc, QOX_Filter xfdf, const QOX_OptionBase* options) {
  return Guard([&] {
    const auto source = Take<Filters::Filter>(xfdf);
    QOX_REQUIRE(source, kNullHandle);
    PDF::PDFDoc target = Doc(doc);
    const PDF::MergeXFDFOptions wanted = ReadMergeOptions(options);
    PDF::MergeXFDF(target, FDF::OpenXFDF(*source), wanted);
  });
}
QOX_Exception QOX_PDFDocMergeXFDFString(QOX_PDFDoc doc, QOX_UString text_or_file, const QOX_OptionBase* options) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::MergeXFDF(target, FDF::OpenXFDF(Text(text_or_file)), ReadMergeOptions(options));
  });
}
