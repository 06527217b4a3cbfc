// Writes a linearized file, whose first page shows before the rest has arrived:
//
//   header
//   linearization dictionary
//   cross-references to what follows down to the first page
//   catalog, and what it takes to open the document
//   hint stream
//   first page
//   everything else
//   cross-references to that
//
// All sizes are known before the first byte is written, so the output is written straight on. The document stays as it
// is until Commit.
#pragma once

#include "sdf/linear/FilePlan.h"
#include "sdf/linear/HintTables.h"
#include "sdf/linear/PageAttributes.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/SaveJournal.h"
#include "sdf/write/ObjectWriting.h"
#include "sdf/write/XRefWriter.h"

namespace qox::SDF {

class LinearWriter {
public:
  LinearWriter(Document& doc, bool with_streams, bool hex_strings);  // streams of objects and of cross-references
  void Write(Filters::FilterWriter& out, StringRef header);
  uint64_t FindPlace(const Indirect& object) const;  // in what was written
  // Gives the document's objects their new numbers and places. Returns where the file's cross-references start.
  uint64_t Commit();

private:
  // Where the parts of the file lie.
  struct Layout {
    uint64_t first_xref, hint_stream, first_page, first_page_end, main_xref, main_entries, file_size;
    uint64_t prime_data, prime_size;
  };

  void PackObjects();
  void WriteObject(Filters::FilterWriter& out, uint32_t number);
  FileStream::Extent MeasureStream(const Obj& stream) const;
  uint64_t MeasureObject(uint32_t number);
  uint64_t PlaceRun(FilePlan::Run run, uint64_t position);  // returns its end
  void FillTable();
  void SetLocations(FilePlan::Run run, uint64_t shift);
  std::string MakeHintStream();
  void MakePrimeObject(Layout& layout);
  std::string MakeDictionary(const Layout& layout) const;
  std::string MakeXRef(bool is_first, const Layout& layout) const;
  void WriteRun(Filters::FilterWriter& out, FilePlan::Run run);

  Document& m_doc;
  std::vector<PageNode> m_nodes;
  std::vector<Indirect*> m_pages;
  PageAttributes m_attributes;
  ObjectGraph m_graph;
  FilePlan m_plan;
  SaveJournal m_journal;
  WriteContext m_context;
  const Indirect* m_encrypt_dict = nullptr;
  uint32_t m_prime_number = 0;  // of the prime data; 0: there is none
  std::string m_prime_object;
  std::vector<PackedObjects> m_packed;
  ObjectPlaces m_places;
  std::vector<SavedEntry> m_table;  // by number in the file
  uint64_t m_first_xref = 0;
};

}  // namespace qox::SDF
