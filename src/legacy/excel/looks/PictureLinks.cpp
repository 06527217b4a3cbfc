/*
 * Connects the numbers of pictures in shape options with relationships of a part. Add has to run
 * first for each option that may hold a picture, because it fills both maps. Number then writes
 * the new numbers into the options, and the functions from MakeSource look up links by them.
 */
#include "legacy/excel/looks/PictureLinks.h"

#include "io/schema/office/a.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

void PictureLinks::Add(opc::Part& part, WorkbookPictures& pictures, const ShapeOptions& options, uint16_t id) {
  uint32_t number = options.Get(id, 0);
  // A picture held in the options has no number yet, so it gets one here, remembered by the
  // address of its bytes. These must stay in place until Number has run.
  if (const Bytes own = options.GetData(id); !own.empty()) number = m_numbers[own.data()] = pictures.AddOwn(own);
  // 0 is no picture. A number seen before keeps its link, so shapes can share one relationship.
  if (number == 0 || m_links.contains(number)) return;
  const opc::Part* picture = pictures.Find(number);
  m_links[number] = {picture ? LinkPart(part, *picture, PartKind::picture) : std::string(), pictures.GetMark(number)};
}

ShapeOptions PictureLinks::Number(ShapeOptions options) const {
  constexpr uint16_t kPictures[] = {260, 390, 453};  // itself, of the fill, of the line
  for (const uint16_t id : kPictures)
    if (const auto own = m_numbers.find(options.GetData(id).data()); own != m_numbers.end())
      options.Set(id, own->second);
  return options;
}

LookSource PictureLinks::MakeSource(const OldWorkbook& workbook) const {
  // An unknown number gives an empty id and mark 0.
  const auto find = [this](uint32_t number) {
    const auto link = m_links.find(number);
    return link == m_links.end() ? Link() : link->second;
  };
  LookSource source;
  source.write_colour = [&workbook](XML::Tree& tree, const XML::Node& parent, uint32_t colour) -> const XML::Node& {
    const XML::Node& node = tree.Insert(parent, XML::a::el::srgbClr);
    tree.Set(node, XML::a::SRgbColor::val, workbook.GetDrawnColour(colour));
    return node;
  };
  source.link_picture = [find](uint32_t number) { return find(number).id; };
  source.get_pattern = [find](uint32_t number) { return find(number).mark; };
  return source;
}

}  // namespace qox::Legacy
