/*
 * Turns the JSON description of recognized pages into trees of StructureZone, then maps their
 * rects from the description's coordinates to those of the PDF page. ReadZones walks the pages,
 * and ReadPage, ReadKids, ReadZone and ReadZoneAs descend from there by recursion. A zone is added
 * to its parent before its own members are read, so its type and rect are known when its kids are
 * made. A required member that is absent or of the wrong kind fails a QOX_REQUIRE and ends the
 * whole reading. MoveToPage is a separate step that changes the rects in place, so it must run
 * once for each PageZones.
 */
#include "tools/tagging/zones/PageZones.h"

#include "base/core/Exception.h"
#include "base/values/JSON.h"

namespace qox::PDF::structure_zones {
namespace {

double ReadNumber(const OptionValue& value, const char* name) {
  QOX_REQUIRE(value.m_val_type == kJsonNumber, "Expecting a number for \"%s\"", name);
  return value.GetDouble();
}

int32_t ReadInt(const JSONReader& object, const char* key) {
  int32_t value = 0;
  QOX_REQUIRE(object.GetIntMember(key, &value), "Expecting a number for \"%s\"", key);
  return value;
}

uint32_t ReadUInt(const JSONReader& object, const char* key) {
  uint32_t value = 0;
  QOX_REQUIRE(object.GetUIntMember(key, &value), "Expecting a number for \"%s\"", key);
  return value;
}

// The first spelling wins when the object has both. With neither, the callers recognize the
// outcome by IsNone.
OptionValue FindEither(const JSONReader& object, const char* key, const char* other) {
  return object.GetValue(object.HasMember(key) ? key : other);
}

// The four numbers are kept in the order given; corners are not sorted here, so code that needs x1
// <= x2 has to normalize the rect itself.
Rect ReadRect(const JSONReader& zone) {
  const OptionValue value = FindEither(zone, "rect", "zone");
  QOX_REQUIRE(!value.IsNone(), "Expecting \"rect\" for a rect");
  QOX_REQUIRE(value.m_val_type == kJsonArray, "Expecting an array for \"rect\"");
  const JSONReader sides(value);
  QOX_REQUIRE(sides.GetArraySize() == 4, "Expecting an array with length of 4 for rect");
  const double x1 = ReadNumber(sides.GetValue(0U), "x1"), y1 = ReadNumber(sides.GetValue(1U), "y1");
  return {x1, y1, ReadNumber(sides.GetValue(2U), "x2"), ReadNumber(sides.GetValue(3U), "y2")};
}

// Null tells ReadZoneAs to stop after the rect. That is how images and text lines end, and also
// unknown types, whose contents are therefore ignored. Paragraphs, headings, list items and tables
// have returned before this is asked.
const char* GetKidsKey(ZoneType type) {
  switch (type) {
    case ZoneType::group:
    case ZoneType::text_box:
    case ZoneType::toc_item:
    case ZoneType::header:
    case ZoneType::footer:
    case ZoneType::list_body:
    case ZoneType::data_cell:
    case ZoneType::header_cell:
      return "contents";
    case ZoneType::toc:
    case ZoneType::list:
      return "items";
    case ZoneType::row:
      return "tds";
    default:
      return nullptr;
  }
}

void ReadZone(const JSONReader& object, StructureZone& parent);
void ReadZoneAs(ZoneType type, const JSONReader& object, StructureZone& parent);

void ReadKids(const OptionValue& kids, StructureZone& zone) {
  const JSONReader array(kids);
  for (uint32_t i = 0; i < array.GetArraySize(); ++i) {
    const OptionValue kid = array.GetValue(i);
    QOX_REQUIRE(kid.m_val_type == kJsonObject, "Expected JSON object");
    ReadZone(JSONReader(kid), zone);
  }
}

void ReadText(const JSONReader& object, StructureZone& zone) {
  StringRef text;
  QOX_REQUIRE(object.GetStringMember("text", &text), "Expecting a string for \"text\"");
  zone.text = UString(text);
}

void ReadParagraph(const JSONReader& object, StructureZone& zone) {
  const bool is_heading = zone.type == ZoneType::heading;
  if (is_heading) zone.level = ReadInt(object, "level");
  const OptionValue contents = object.GetValue("contents");
  // Plain text gets a span of its own with the paragraph's rect, because ZoneIndex places text in
  // spans and not in paragraphs or headings. This needs zone.rect to be set already, which
  // ReadZoneAs does first.
  if (contents.m_val_type == kJsonString) {
    StructureZone& span = zone.Add(ZoneType::span);
    span.rect = zone.rect;
    span.text = UString(contents.GetString());
    return;
  }
  QOX_REQUIRE(contents.m_val_type == kJsonArray, "Expected JSON array or string for %s \"contents\"",
              is_heading ? "Heading" : "Paragraph");
  ReadKids(contents, zone);
}

// The parts are named by their keys and need no "type", so they go straight to ReadZoneAs. Either
// may be absent, and the label comes first whatever the order in the JSON.
void ReadListItem(const JSONReader& object, StructureZone& zone) {
  for (const auto& [key, type] : {std::pair("label", ZoneType::list_label), std::pair("body", ZoneType::list_body)}) {
    if (!object.HasMember(key)) continue;
    const OptionValue part = object.GetValue(key);
    QOX_REQUIRE(part.m_val_type == kJsonObject, "Expected JSON object for \"%s\"", key);
    ReadZoneAs(type, JSONReader(part), zone);
  }
}

void ReadTable(const JSONReader& object, StructureZone& zone) {
  const OptionValue widths = object.GetValue("columnWidths"), rows = object.GetValue("trs");
  // The widths must be there as an array, but their values are not kept.
  QOX_REQUIRE(widths.m_val_type == kJsonArray, "Expecting an array for \"columnWidths\"");
  QOX_REQUIRE(rows.m_val_type == kJsonArray, "Expecting an array for \"trs\"");
  const JSONReader array(rows);
  for (uint32_t i = 0; i < array.GetArraySize(); ++i) {
    const OptionValue row = array.GetValue(i);
    QOX_REQUIRE(row.m_val_type == kJsonObject, "Expecting an object for a row");
    ReadZoneAs(ZoneType::row, JSONReader(row), zone);
  }
}

void ReadCell(const JSONReader& object, StructureZone& zone) {
  // A cell object is what later tells StructureOutput::WriteTable that this zone is a real cell
  // and not other content in the row.
  zone.cell = std::make_unique<TableCell>();
  // Spans are optional, so the results are not checked; TableCell starts with 1 for both.
  object.GetIntMember("rowSpan", &zone.cell->row_span);
  object.GetIntMember("colSpan", &zone.cell->column_span);
  StringRef scope;
  if (zone.type == ZoneType::header_cell && object.GetStringMember("scope", &scope))
    zone.cell->scope = scope.ToStdString();
}

void ReadZoneAs(ZoneType type, const JSONReader& object, StructureZone& parent) {
  StructureZone& zone = parent.Add(type);
  zone.rect = ReadRect(object);
  if (object.HasMember("annotID")) zone.annot_number = ReadUInt(object, "annotID");
  switch (type) {
    case ZoneType::heading:
    case ZoneType::paragraph:
      return ReadParagraph(object, zone);
    case ZoneType::span:
    case ZoneType::list_label:
      return ReadText(object, zone);
    case ZoneType::list_item:
      return ReadListItem(object, zone);
    case ZoneType::table:
      return ReadTable(object, zone);
    case ZoneType::list:
      // Both numbers are required of a list, though the zone does not keep them.
      ReadUInt(object, "level");
      ReadUInt(object, "listId");
      break;
    case ZoneType::data_cell:
    case ZoneType::header_cell:
      ReadCell(object, zone);
      break;
    default:
      break;
  }
  const char* const key = GetKidsKey(type);
  if (!key) return;
  const OptionValue kids = object.GetValue(key);
  QOX_REQUIRE(kids.m_val_type == kJsonArray, "Expected JSON array for \"%s\"", key);
  ReadKids(kids, zone);
}

void ReadZone(const JSONReader& object, StructureZone& parent) {
  const OptionValue name = FindEither(object, "type", "Type");
  QOX_REQUIRE(!name.IsNone(), "Expecting \"type\" for a zone");
  QOX_REQUIRE(name.m_val_type == kJsonString, "Expecting a string for \"type\"");
  const ZoneType type = GetZoneType(name.GetString());
  int32_t annot_number = 0;
  // Any zone but a span that names an annotation shrinks to that number: its rect and contents are
  // not read, and its type is replaced. A span goes on to ReadZoneAs, which stores the number
  // beside the text.
  if (type != ZoneType::span && object.GetIntMember("annotID", &annot_number))
    parent.Add(ZoneType::annotation).annot_number = static_cast<uint32_t>(annot_number);
  else
    ReadZoneAs(type, object, parent);
}

PageZones ReadPage(const JSONReader& page) {
  const OptionValue value = page.GetValue("properties"), elements = page.GetValue("elements");
  QOX_REQUIRE(value.m_val_type == kJsonObject, "Expecting an object for page properties");
  const JSONReader properties(value);
  PageZones zones;
  zones.page_number = ReadInt(properties, "pageNumber");
  // Without a rotation the page counts as upright, but a rotation that is given must be an
  // integer.
  if (properties.HasMember("rotation")) zones.rotation = ReadInt(properties, "rotation");
  zones.width = ReadNumber(properties.GetValue("width"), "width");
  zones.height = ReadNumber(properties.GetValue("height"), "height");
  QOX_REQUIRE(elements.m_val_type == kJsonArray, "Expecting an array for page elements");
  ReadKids(elements, *zones.root);
  return zones;
}

// Visits the root as well. A rect without area still has none after the change, since equal
// coordinates are scaled and shifted alike, so HasArea keeps its answer for zones whose place is
// unknown.
template <class Change>
void ChangeRects(StructureZone& zone, const Change& change) {
  zone.rect = change(zone.rect);
  for (const auto& kid : zone.kids) ChangeRects(*kid, change);
}

}  // namespace

std::vector<PageZones> ReadZones(StringRef json) {
  JSONReader document;
  // The parser's message is passed as an argument and not as the format, so a percent sign in it
  // does no harm.
  QOX_REQUIRE(document.Parse(json), "%s", document.GetErrorMessage());
  const OptionValue value = document.GetValue("pages");
  QOX_REQUIRE(value.m_val_type == kJsonArray, "Expecting a pages array under root");
  const JSONReader pages(value);
  std::vector<PageZones> result;
  for (uint32_t i = 0; i < pages.GetArraySize(); ++i) {
    const OptionValue page = pages.GetValue(i);
    QOX_REQUIRE(page.m_val_type == kJsonObject, "Expected Page Object");
    // The root lives on the heap, so the parent pointers of its kids stay valid when the PageZones
    // moves into the vector or the vector grows.
    result.push_back(ReadPage(JSONReader(page)));
  }
  return result;
}

void MoveToPage(PageZones& zones, const Page& page) {
  const Rect box = page.GetCropBox();
  // Counts quarter turns against the sense of the description's degrees: 90 gives 3, 270 gives 1,
  // and -90 gives 5 % 4 = 1. An angle that is no multiple of 90 counts as 0.
  const int described_turns = zones.rotation % 90 == 0 ? (4 - zones.rotation / 90 % 4) % 4 : 0;
  // An odd number of turns swaps the sides: 612 by 792 at 90 degrees has a described height of
  // 612. It becomes the divisor of the scale, so it must be above zero.
  const double described_height = described_turns % 2 == 0 ? zones.height : zones.width;
  QOX_REQUIRE_AS("json_scale_height > 0", described_height > 0, "Failed to calculate page scaling factor");
  const double scale = page.GetPageHeight() / described_height;
  // Adding 4 keeps the remainder from going negative: a page rotation of 0 with 3 described turns
  // gives 1.
  const int turns = (static_cast<int>(page.GetRotation()) - described_turns + 4) % 4;
  ChangeRects(*zones.root, [&](const Rect& r) -> Rect {
    const double x1 = scale * r.x1, y1 = scale * r.y1, x2 = scale * r.x2, y2 = scale * r.y2;
    switch (turns) {
      case 0:
        // With scale 1 and a crop box from 0, 0 to 612, 792, the rect 100, 50, 300, 80 becomes
        // 100, 712, 300, 742. y1 and y2 trade places in the flip so that the lower edge still
        // comes first; the other cases keep the same order.
        return {box.x1 + x1, box.y2 - y2, box.x1 + x2, box.y2 - y1};
      case 1:
        return {box.x1 + y1, box.y1 + x1, box.x1 + y2, box.y1 + x2};
      case 2:
        return {box.x2 - x2, box.y1 + y1, box.x2 - x1, box.y1 + y2};
      default:
        return {box.x2 - y2, box.y2 - x2, box.x2 - y1, box.y2 - x1};
    }
  });
}

}  // namespace qox::PDF::structure_zones
