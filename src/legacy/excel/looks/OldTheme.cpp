/*
 * Adds a theme part to the new workbook when the old one has a theme record. JoinRecords puts the
 * pieces of the embedded package together, ReadTheme unpacks the theme from it, and AddTheme
 * stores those bytes as they are. If nothing can be unpacked, MakeUsualTheme supplies a colour
 * scheme instead.
 */
#include "legacy/excel/looks/OldTheme.h"

#include "base/core/Exception.h"
#include "io/packages/ZipFile.h"
#include "io/schema/office/a.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
using XML::Node;
using XML::Tree;

constexpr size_t kHeader = 16, kMostBytes = 16 << 20;

// Needs at least one theme record, because it takes the first place without asking; AddTheme
// checks that before.
std::vector<unsigned char> JoinRecords(const BiffIndex& records) {
  constexpr uint16_t kMore = 0x087F, kMoreOfOlder = 0x0812;
  constexpr size_t kMoreHeader = 12, kOlderHeader = 4;
  std::vector<unsigned char> all;
  Biff record;
  BiffReader reader(records.GetStream(), records.GetPlaces(BiffId::theme).front());
  // The length of the header depends on the kind of record, so it is set for the next record
  // before that is read: 16 bytes for the first, then 12 or 4.
  for (size_t header = kHeader; reader.Next(record);) {
    // A record shorter than its header adds nothing.
    const Bytes data = record.body.subspan(std::min(header, record.body.size()));
    all.insert(all.end(), data.begin(), data.end());
    if (reader.PeekId() != kMore && reader.PeekId() != kMoreOfOlder) break;
    header = reader.PeekId() == kMore ? kMoreHeader : kOlderHeader;
  }
  return all;
}

std::vector<unsigned char> ReadTheme(const std::vector<unsigned char>& file) {
  try {
    Filters::zip::ZipFile package(std::make_unique<Filters::ExtBufInputFilter>(file.data(), file.size()));
    for (const Filters::FileEntry& entry : package.GetEntries())
      if (const StringRef name = entry.name; name.EndsWith(".xml") && name.Find("theme/theme/") != StringRef::kNotFound)
        return Filters::ReadAll(*package.GetEntryStream(entry), kMostBytes);
  } catch (const Common::BadAllocException&) {
    // Lack of memory is passed on. Other exceptions of the library end in an empty result, so a
    // damaged package leads to the usual theme and doesn't stop the conversion.
    throw;
  } catch (const Common::Exception&) {
  }
  return {};
}

// Builds just the twelve colours, under the names that theme colours are looked up by; fonts and
// effects are not written.
Tree MakeUsualTheme() {
  constexpr std::pair<XML::Name, uint32_t> kColours[] = {
      {a::el::dk1, 0x000000},     {a::el::lt1, 0xFFFFFF},     {a::el::dk2, 0x1F497D},     {a::el::lt2, 0xEEECE1},
      {a::el::accent1, 0x4F81BD}, {a::el::accent2, 0xC0504D}, {a::el::accent3, 0x9BBB59}, {a::el::accent4, 0x8064A2},
      {a::el::accent5, 0x4BACC6}, {a::el::accent6, 0xF79646}, {a::el::hlink, 0x0000FF},   {a::el::folHlink, 0x800080}};
  Tree tree;
  const Node& elements = tree.Insert(tree.Insert(tree.Root(), a::el::theme), a::el::themeElements);
  const Node& colours = tree.Insert(elements, a::el::clrScheme);
  for (const auto& [name, colour] : kColours)
    tree.Set(tree.Insert(tree.Insert(colours, name), a::el::srgbClr), a::SRgbColor::val, colour);
  return tree;
}

}  // namespace

void AddTheme(opc::Part& workbook_part, const OldWorkbook& workbook) {
  if (!workbook.GetRecords().Has(BiffId::theme)) return;
  std::vector<unsigned char> own = ReadTheme(JoinRecords(workbook.GetRecords()));
  opc::Part& part = AddPart(workbook_part, PartKind::theme);
  if (own.empty())
    part.SetTree(MakeUsualTheme());
  else
    part.SetData(ByteSpan(std::move(own)));
}

}  // namespace qox::Legacy
