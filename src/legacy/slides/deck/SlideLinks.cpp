/*
 * Finds the pictures and web links that a slide uses and adds them to its part as relationships.
 * Their identifiers are derived from the numbers in the file, so the page can name them when it is
 * made later. A picture is stored in the package once, and further slides link to the same part.
 */
#include "legacy/slides/deck/SlideLinks.h"

#include <set>

#include "base/core/Exception.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

// Sets, since several shapes may use one picture or link, while a part needs one relationship for
// each.
struct Numbers {
  std::set<uint32_t> pictures, links;

  void Gather(const OfficeRecord& record) {
    if (record.type == RecordType::shape_container) {
      const ShapeOptions options(record);
      constexpr uint16_t kPictures[] = {260, 390, 453};  // shown, of the fill, of the line
      for (const uint16_t id : kPictures)
        if (const auto number = options.Get(id)) pictures.insert(*number);
    }
    // The number of the link stands four bytes into the record, behind another field of four.
    if (record.type == SlideRecord::action_data) links.insert(ByteFields(record.body).Get<uint32_t>(4));
    for (const OfficeRecord& child : record.Children()) Gather(child);
  }
};

}  // namespace

void SlideLinks::Add(opc::Part& part, const OldSlide& slide) {
  Numbers numbers;
  numbers.Gather(slide.GetRecord());
  // Text of the outline isn't inside the slide's record. It follows the slide's entry in the list,
  // up to the entry of the next slide.
  const OfficeRecord* entry = slide.GetSheet().entry;
  for (const OfficeRecord* text = entry ? entry->next : nullptr; text && text->type != SlideRecord::list_entry;
       text = text->next)
    numbers.Gather(*text);
  for (const uint32_t number : numbers.pictures)
    if (const opc::Part* picture = FindPicture(part.GetPackage(), number))
      LinkPart(part, *picture, PartKind::picture, GetPictureId(m_deck, number));
  constexpr const char* kType = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink";
  for (const uint32_t id : numbers.links)
    if (const StringRef address = m_deck.GetLink(id); !address.empty())
      part.GetRelationships().Add(address, kType, true, GetLinkId(id));
}

const opc::Part* SlideLinks::FindPicture(opc::Package& package, uint32_t number) {
  // The null goes in before the picture is read, so one that fails is remembered and not tried
  // again for the next slide.
  const auto [known, is_new] = m_pictures.try_emplace(number);
  if (!is_new) return known->second;
  // Tells a picture that is described but fails from a number without a description; only the
  // former counts as lacking.
  const bool is_there = !m_deck.DescribePicture(number).ending.empty();
  try {
    Blip picture = GetPictureId(m_deck, number).empty() ? Blip() : m_deck.ReadPicture(number);
    if (!picture.IsEmpty()) known->second = &AddPicture(package, std::move(picture.file), picture.ending);
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception&) {  // as of a packed one that is damaged
  }
  m_lacks_pictures |= is_there && !known->second;
  return known->second;
}

}  // namespace qox::Legacy
