/*
 * Converts the pictures of headers and footers into a VML part. JoinHeaderDrawings assembles the
 * drawing from its records, AddHeaderPictures walks through the resulting tree, and WriteShape
 * makes an element for each shape with a picture and links that picture to the part.
 */
#include "legacy/excel/sheet/HeaderPictures.h"

#include "base/text/XmlEscape.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

constexpr uint16_t kPicture = 260, kName = 896;

// The element for one shape; empty: it shows nothing.
std::string WriteShape(const OfficeRecord& shape, opc::Part& part, WorkbookPictures& pictures) {
  constexpr double kPointsOfPixel = 0.75;
  const OfficeRecord* anchor = shape.Child(RecordType::client_anchor);
  const ShapeOptions options(shape);
  // Without an anchor there is no size, so the shape is left out. A shape that names no picture
  // takes number 1.
  const opc::Part* picture = anchor ? pictures.Find(options.Get(kPicture, 1)) : nullptr;
  if (!picture) return {};
  std::string name = options.GetText(kName);
  // The id tells Excel where the picture belongs; CH is the centre of the header.
  if (name.empty()) name = "CH";
  const auto write = [&anchor](size_t place) {
    const auto pixels = ByteFields(anchor->body).Get<int32_t>(place);
    // The cast drops fractions: 100 pixels give 75pt, 5 give 3pt. Negative sizes become 0.
    return std::to_string(static_cast<int64_t>(std::max(pixels, 0) * kPointsOfPixel)) + "pt;";
  };
  return "<v:shape id=\"" + XMLEscapeAttribute(name) +
         "\" type=\"#_x0000_t75\" style=\"position:absolute;left:0pt;top:0pt;width:" + write(0) + "height:" + write(4) +
         "\"><v:imagedata o:relid=\"" + LinkPart(part, *picture, PartKind::picture) + "\" o:title=\"\"/></v:shape>";
}

}  // namespace

// Pieces are joined in the order of the records, because one drawing may be spread over several.
// Records of the other kinds, told apart by the two lowest bits at byte 12, are left out, as are
// those with nothing behind their 14 bytes of header.
std::vector<unsigned char> JoinHeaderDrawings(const BiffIndex& records, HeaderDrawing wanted) {
  constexpr size_t kData = 14;
  constexpr uint16_t kKinds = 3;
  std::vector<unsigned char> all;
  for (const Bytes record : records.GetAll(BiffId::header_picture))
    if (record.size() > kData && (ByteFields(record).Get<uint16_t>(12) & kKinds) == static_cast<uint16_t>(wanted))
      all.insert(all.end(), record.begin() + kData, record.end());
  return all;
}

std::string AddHeaderPictures(opc::Part& sheet, const BiffIndex& records, WorkbookPictures& pictures) {
  const std::vector<unsigned char> drawings = JoinHeaderDrawings(records, HeaderDrawing::drawing);
  // Returns before the part is added, so a sheet without such drawings gets neither part nor
  // relationship; the empty id says so.
  if (drawings.empty()) return {};
  std::string id;
  opc::Part& part = AddPart(sheet, PartKind::vml_drawing, &id);
  std::string xml =
      "<xml xmlns:v=\"urn:schemas-microsoft-com:vml\" xmlns:o=\"urn:schemas-microsoft-com:office:office\" "
      "xmlns:x=\"urn:schemas-microsoft-com:office:excel\">";
  const RecordTree tree(drawings);
  // Every record of the tree is visited, not just the top level, since shape containers lie deeper
  // inside the drawing.
  for (const OfficeRecord* record = &tree.GetRoot(); record; record = record->NextInTree())
    if (record->type == RecordType::shape_container) xml += WriteShape(*record, part, pictures);
  xml += "</xml>";
  part.SetData(ByteSpan(std::vector<unsigned char>(xml.begin(), xml.end())));
  return id;
}

}  // namespace qox::Legacy
