/*
 * Knows for each kind of part its name, content type and relationship, and creates or links parts
 * accordingly. Both forms of AddPart look up the row of the kind and let the package make the part
 * together with a relationship, either from another part or from the package itself. LinkPart adds
 * just a relationship to a part that exists. Pictures go another way: AddPicture makes the part
 * without a relationship, and LinkPart with PartKind::picture then ties it to each part that shows
 * it.
 */
#include "legacy/parts/OfficeParts.h"

#include <algorithm>

namespace qox::Legacy {

namespace {

// Macros rather than constants, because the compiler joins them with the literal behind them:
// QOX_OFFICE_TYPES "styles" is one string.
#define QOX_OFFICE_TYPES "http://schemas.openxmlformats.org/officeDocument/2006/relationships/"
#define QOX_PACKAGE_TYPES "http://schemas.openxmlformats.org/package/2006/relationships/metadata/"

// What a kind needs to become a part. A name that begins with "/" counts from the root of the
// package; any other is relative, so "styles.xml" for "/word/document.xml" means
// "/word/styles.xml", and "../charts/chart1.xml" for "/ppt/slides/slide1.xml" means
// "/ppt/charts/chart1.xml".
struct Row {
  PartKind kind;
  StringRef name;          // seen from the part that points to it; with a "1" it is one of several
  StringRef content_type;  // in front of it stands kVendor, behind it "+xml"
  StringRef relationship;
};

constexpr StringRef kVendor = "application/vnd.openxmlformats-";

// One row for each PartKind; the order does not matter, as rows are found by their kind. The
// picture row has no content type, since that depends on the file: it serves LinkPart, which needs
// the relationship only.
constexpr Row kRows[] = {
    {PartKind::document, "/word/document.xml", "officedocument.wordprocessingml.document.main",
     QOX_OFFICE_TYPES "officeDocument"},
    {PartKind::glossary, "glossary/document.xml", "officedocument.wordprocessingml.document.glossary",
     QOX_OFFICE_TYPES "glossaryDocument"},
    {PartKind::styles, "styles.xml", "officedocument.wordprocessingml.styles", QOX_OFFICE_TYPES "styles"},
    {PartKind::settings, "settings.xml", "officedocument.wordprocessingml.settings", QOX_OFFICE_TYPES "settings"},
    {PartKind::font_table, "fontTable.xml", "officedocument.wordprocessingml.fontTable", QOX_OFFICE_TYPES "fontTable"},
    {PartKind::numbering, "numbering.xml", "officedocument.wordprocessingml.numbering", QOX_OFFICE_TYPES "numbering"},
    {PartKind::footnotes, "footnotes.xml", "officedocument.wordprocessingml.footnotes", QOX_OFFICE_TYPES "footnotes"},
    {PartKind::endnotes, "endnotes.xml", "officedocument.wordprocessingml.endnotes", QOX_OFFICE_TYPES "endnotes"},
    {PartKind::comments, "comments.xml", "officedocument.wordprocessingml.comments", QOX_OFFICE_TYPES "comments"},
    {PartKind::header, "header1.xml", "officedocument.wordprocessingml.header", QOX_OFFICE_TYPES "header"},
    {PartKind::footer, "footer1.xml", "officedocument.wordprocessingml.footer", QOX_OFFICE_TYPES "footer"},
    {PartKind::presentation, "/ppt/presentation.xml", "officedocument.presentationml.presentation.main",
     QOX_OFFICE_TYPES "officeDocument"},
    {PartKind::slide_master, "/ppt/slideMasters/slideMaster1.xml", "officedocument.presentationml.slideMaster",
     QOX_OFFICE_TYPES "slideMaster"},
    {PartKind::slide_layout, "/ppt/slideLayouts/slideLayout1.xml", "officedocument.presentationml.slideLayout",
     QOX_OFFICE_TYPES "slideLayout"},
    {PartKind::slide, "/ppt/slides/slide1.xml", "officedocument.presentationml.slide", QOX_OFFICE_TYPES "slide"},
    {PartKind::notes_slide, "/ppt/notesSlides/notesSlide1.xml", "officedocument.presentationml.notesSlide",
     QOX_OFFICE_TYPES "notesSlide"},
    {PartKind::notes_master, "/ppt/notesMasters/notesMaster1.xml", "officedocument.presentationml.notesMaster",
     QOX_OFFICE_TYPES "notesMaster"},
    {PartKind::handout_master, "/ppt/handoutMasters/handoutMaster1.xml", "officedocument.presentationml.handoutMaster",
     QOX_OFFICE_TYPES "handoutMaster"},
    {PartKind::workbook, "/xl/workbook.xml", "officedocument.spreadsheetml.sheet.main",
     QOX_OFFICE_TYPES "officeDocument"},
    {PartKind::worksheet, "/xl/worksheets/sheet1.xml", "officedocument.spreadsheetml.worksheet",
     QOX_OFFICE_TYPES "worksheet"},
    {PartKind::chart_sheet, "/xl/chartsheets/sheet1.xml", "officedocument.spreadsheetml.chartsheet",
     QOX_OFFICE_TYPES "chartsheet"},
    {PartKind::shared_strings, "/xl/sharedStrings.xml", "officedocument.spreadsheetml.sharedStrings",
     QOX_OFFICE_TYPES "sharedStrings"},
    {PartKind::sheet_styles, "/xl/styles.xml", "officedocument.spreadsheetml.styles", QOX_OFFICE_TYPES "styles"},
    {PartKind::external_link, "/xl/externalLinks/externalLink1.xml", "officedocument.spreadsheetml.externalLink",
     QOX_OFFICE_TYPES "externalLink"},
    {PartKind::table, "/xl/tables/table1.xml", "officedocument.spreadsheetml.table", QOX_OFFICE_TYPES "table"},
    {PartKind::theme, "theme/theme1.xml", "officedocument.theme", QOX_OFFICE_TYPES "theme"},
    {PartKind::theme_override, "../theme/themeOverride1.xml", "officedocument.themeOverride",
     QOX_OFFICE_TYPES "themeOverride"},
    {PartKind::chart, "../charts/chart1.xml", "officedocument.drawingml.chart", QOX_OFFICE_TYPES "chart"},
    {PartKind::drawing, "../drawings/drawing1.xml", "officedocument.drawing", QOX_OFFICE_TYPES "drawing"},
    {PartKind::vml_drawing, "../drawings/vmlDrawing1.vml", "officedocument.vmlDrawing", QOX_OFFICE_TYPES "vmlDrawing"},
    {PartKind::core_properties, "/docProps/core.xml", "package.core-properties", QOX_PACKAGE_TYPES "core-properties"},
    {PartKind::extended_properties, "/docProps/app.xml", "officedocument.extended-properties",
     QOX_OFFICE_TYPES "extended-properties"},
    {PartKind::custom_properties, "/docProps/custom.xml", "officedocument.custom-properties",
     QOX_OFFICE_TYPES "custom-properties"},
    {PartKind::picture, "/media/image1.png", "", QOX_OFFICE_TYPES "image"},
};

// The result is dereferenced without a check, so a new PartKind needs its row in the table before
// it is used.
const Row& FindRow(PartKind kind) { return *std::ranges::find(kRows, kind, &Row::kind); }

// Common end of both AddPart functions: `from` holds the new relationship, and its id goes to
// `id`, which may be null as the second AddPart passes it.
opc::Part& Add(opc::Package& package, opc::Relationships& from, PartKind kind, std::string* id) {
  const Row& row = FindRow(kind);
  // PartKind::styles, for example, gives
  // "application/vnd.openxmlformats-officedocument.wordprocessingml.styles+xml". VML drawings are
  // the one kind here whose registered type goes without "+xml".
  const std::string type =
      kVendor.ToStdString() + row.content_type.ToStdString() + (kind == PartKind::vml_drawing ? "" : "+xml");
  // With number_new a name that is taken gets another number instead of replacing the part, so the
  // "1" in the names of the table is just a start.
  return package.AddRelatedPart(from, row.relationship, row.name, type, opc::PartConflict::number_new, id);
}

}  // namespace

opc::Part& AddPart(opc::Part& from, PartKind kind, std::string* id) {
  return Add(from.GetPackage(), from.GetRelationships(), kind, id);
}

opc::Part& AddPart(opc::Package& package, PartKind kind) {
  return Add(package, package.GetRelationships(), kind, nullptr);
}

// The kind must be that of `to`, because the relationship's type comes from its row and not from
// the part itself.
std::string LinkPart(opc::Part& from, const opc::Part& to, PartKind kind, StringRef id) {
  return from.GetRelationships().Add(to.Name(), FindRow(kind).relationship, false, id).id;
}

// Makes a new part at each call, so a caller that shows one picture in several places keeps the
// result and links to it again.
opc::Part& AddPicture(opc::Package& package, ByteSpan file, StringRef ending) {
  constexpr std::pair<StringRef, StringRef> kTypes[] = {
      {"bmp", "image/bmp"},   {"emf", "image/x-emf"}, {"gif", "image/gif"},    {"jpeg", "image/jpeg"},
      {"tiff", "image/tiff"}, {"wmf", "image/x-wmf"}, {"pict", "image/x-pict"}};
  // Endings are compared as they are, in lower case and without a dot. "jpeg" is in the list;
  // whatever is not, "png" included, is given image/png.
  const auto* row = std::ranges::find(kTypes, ending, &std::pair<StringRef, StringRef>::first);
  const StringRef type = row == std::end(kTypes) ? "image/png" : row->second;
  // The ending goes into the name unchanged: "gif" starts from "/media/image1.gif".
  opc::Part& part = package.AddPart("/media/image1." + ending.ToStdString(), type, opc::PartConflict::number_new);
  part.SetData(std::move(file));
  return part;
}

}  // namespace qox::Legacy
