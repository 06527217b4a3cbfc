// A presentation of PowerPoint 97 to 2003 [MS-PPT], as it lies in its file: where the record of each slide is, and the
// lists that slides refer to. It never changes once it is open.
//
//   "Current User"          a record: 4 mark of such files, 8 place of the newest edit
//   "PowerPoint Document"   records of edits, and of objects, which have numbers
//     edit                  8 place of the edit before, 12 of its list of objects, 16 number of the document, 28 of the
//                           description of the encryption, if there is one
//     list of objects       20 bits first number, 12 bits count; then 32 bits place for each. Newer edits win
//     slide list            an entry for each slide: 0 number of its object, 12 its identifier; behind it the texts of
//                           its outline
//   "Pictures"              their records, which the drawings' store names by their places
//
// In encrypted files each object has the number as that of its block. Of pictures, each field begins with block 0.
#pragma once

#include <map>

#include "base/sys/RunInfo.h"
#include "legacy/cfb/CompoundFile.h"
#include "legacy/drawing/Blip.h"

namespace qox::Legacy {

class OldDeck {
public:
  enum class List : uint8_t { slides, masters, notes };  // as files count them
  struct Sheet {
    uint32_t object = 0, id = 0;
    const OfficeRecord* entry = nullptr;  // of the list; the outline of the slide follows it
  };
  struct Size {
    int32_t width, height;  // 576 to the inch
  };

  // What only slides need and can't be read is told in `info`.
  OldDeck(const CompoundFile& file, StringRef password, RunInfo& info);

  const OfficeRecord& GetDocument() const noexcept { return *m_document; }
  const std::vector<Sheet>& GetSheets(List list) const noexcept { return m_sheets[static_cast<size_t>(list)]; }
  const Sheet* FindSheet(List list, uint32_t id) const noexcept;
  Bytes GetObject(uint32_t number) const noexcept;  // its record with the header; empty: there is none
  Size GetSlideSize() const noexcept { return m_size; }
  uint32_t GetFirstNumber() const noexcept { return m_first_number; }
  uint16_t GetEditVersion() const noexcept { return m_edit_version; }  // of the program that saved it last

  // How the paragraphs of a text of the outline are numbered, by the slide's identifier and the type of the text
  Bytes GetOutlineNumbering(uint32_t slide, uint32_t text_type) const noexcept;
  StringRef GetFont(uint32_t number) const noexcept;  // empty: there is none
  StringRef GetLink(uint32_t id) const noexcept;      // an address on the web
  Blip ReadPicture(uint32_t number) const;            // they count from 1
  Blip DescribePicture(uint32_t number) const;        // without its file

private:
  struct Numbering {
    uint32_t slide, text_type;
    Bytes data;
  };
  struct Link {
    uint32_t id;
    std::string address;
  };

  void ReadObjectLists(uint32_t edit);
  void ReadObjectList(uint32_t place);
  void Decrypt(uint32_t description, StringRef password);
  void ReadSheets();
  void ReadLinks();
  void ReadNumberings();
  void ReadPictureStore();
  const OfficeRecord* FindPicture(uint32_t number) const noexcept;

  ByteSpan m_stream, m_pictures;
  std::vector<uint32_t> m_places;  // of the objects, by their numbers
  uint16_t m_edit_version = 0;
  std::unique_ptr<const RecordTree> m_document_records;
  const OfficeRecord* m_document = nullptr;
  std::array<std::vector<Sheet>, 3> m_sheets;
  std::array<std::map<uint32_t, size_t>, 3> m_sheet_numbers;  // by their identifiers
  Size m_size{};
  uint32_t m_first_number = 1;
  std::vector<Numbering> m_numberings;  // by their slides
  std::vector<std::string> m_fonts;
  std::vector<Link> m_links;                         // by their identifiers
  std::vector<const OfficeRecord*> m_picture_store;  // the entries
};

}  // namespace qox::Legacy
