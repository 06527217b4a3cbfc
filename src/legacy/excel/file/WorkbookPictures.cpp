#include "legacy/excel/file/WorkbookPictures.h"

#include "base/core/Exception.h"
#include "legacy/drawing/Blip.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

WorkbookPictures::WorkbookPictures(opc::Package& package, std::vector<unsigned char> drawings)
    : m_package(package),
      m_drawings(std::make_shared<const std::vector<unsigned char>>(std::move(drawings))),
      m_tree(*m_drawings) {
  const OfficeRecord* group = m_tree.GetRoot().Child(RecordType::drawing_group);
  const OfficeRecord* store = group ? group->Child(RecordType::blip_store) : nullptr;
  if (!store) return;
  for (const OfficeRecord& entry : store->Children()) m_entries.push_back(&entry);
}

// A damaged picture is none.
const WorkbookPictures::Picture& WorkbookPictures::Read(uint32_t number) {
  const auto [known, is_new] = m_known.try_emplace(number);
  Picture& picture = known->second;
  if (!is_new || number == 0 || number > m_entries.size()) return picture;
  try {
    const OfficeRecord& entry = *m_entries[number - 1];
    Blip blip = IsBlip(entry.type) ? ReadBlip(entry, m_drawings) : ReadStoredBlip(entry, m_drawings, {});
    picture.mark = blip.mark;
    if (!blip.IsEmpty()) picture.part = &AddPicture(m_package, std::move(blip.file), blip.ending);
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception&) {
  }
  return picture;
}

opc::Part* WorkbookPictures::Find(uint32_t number) { return Read(number).part; }

uint8_t WorkbookPictures::GetMark(uint32_t number) { return Read(number).mark; }

std::vector<unsigned char> JoinDrawingGroup(const BiffIndex& records) {
  std::vector<unsigned char> all;
  for (const uint32_t place : records.GetPlaces(BiffId::drawing_group)) {
    Biff record;
    BiffReader reader(records.GetStream(), place);
    do {
      reader.Next(record);
      all.insert(all.end(), record.body.begin(), record.body.end());
    } while (reader.PeekId() == BiffId::more);
  }
  return all;
}

}  // namespace qox::Legacy
