/*
 * Turns the numbers by which shapes name their pictures into parts of the new package. The
 * constructor lists the stored entries of the joined drawing records; a picture is made when Find
 * or GetMark first asks for its number, and then kept in m_known. AddOwn puts pictures from
 * outside that list into the same map, so both kinds are found alike.
 */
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

const WorkbookPictures::Picture& WorkbookPictures::Read(uint32_t number) {
  const auto [known, is_new] = m_known.try_emplace(number);
  // Number 1 is entry 0. A number that is unknown or whose picture is damaged keeps its empty
  // entry, so it is not tried again.
  if (is_new && number > 0 && number <= m_entries.size()) known->second = Make(*m_entries[number - 1], m_drawings);
  return known->second;
}

// A damaged picture is none.
WorkbookPictures::Picture WorkbookPictures::Make(const OfficeRecord& entry,
                                                 const std::shared_ptr<const std::vector<unsigned char>>& owner) {
  Picture picture;
  try {
    Blip blip = IsBlip(entry.type) ? ReadBlip(entry, owner) : ReadStoredBlip(entry, owner, {});
    // Set ahead of the part, so a blip without a file still has its mark.
    picture.mark = blip.mark;
    if (!blip.IsEmpty()) picture.part = &AddPicture(m_package, std::move(blip.file), blip.ending);
  } catch (const Common::BadAllocException&) {
    // Lack of memory says nothing about the picture, so it must not pass for damage.
    throw;
  } catch (const Common::Exception&) {
  }
  return picture;
}

uint32_t WorkbookPictures::AddOwn(Bytes record) {
  const auto owner = std::make_shared<const std::vector<unsigned char>>(record.begin(), record.end());
  const RecordTree tree(*owner);
  for (const OfficeRecord& entry : tree.GetRoot().Children()) {
    // Counts on from 2^31, so the first one gets 2147483649. The loop ends in its first round:
    // further records are left out, and 0 comes back if there is none.
    m_known[++m_last_own] = Make(entry, owner);
    return m_last_own;
  }
  return 0;
}

opc::Part* WorkbookPictures::Find(uint32_t number) { return Read(number).part; }

uint8_t WorkbookPictures::GetMark(uint32_t number) { return Read(number).mark; }

std::vector<unsigned char> JoinDrawingGroup(const BiffIndex& records) {
  std::vector<unsigned char> all;
  // The tree needs one run of bytes, but the group may be spread over several records.
  for (const uint32_t place : records.GetPlaces(BiffId::drawing_group)) records.Append(place, all);
  return all;
}

}  // namespace qox::Legacy
