// Writes a document, whole or what changed in it. The document stays as it is, with all its objects where they were:
// only when the output has become its file does Commit tell it where they are now.
#pragma once

#include "sdf/objects/Obj.h"
#include "sdf/streams/SaveJournal.h"
#include "sdf/write/ObjStreamPacker.h"
#include "sdf/write/XRefWriter.h"

namespace qox::SDF {

class LinearWriter;

class DocWriter {
public:
  DocWriter(Document& doc, Filters::Filter& out, uint32_t flags);
  ~DocWriter();

  void WriteWhole(StringRef header);
  // Behind the bytes of the document's file: the output must stand there. False, and nothing written, when nothing
  // changed.
  bool WriteUpdate();
  void Commit();

private:
  std::vector<bool> FindReachable();
  bool IsNew(const Indirect& object) const;
  void FindUnused();
  void KeepUnused();
  void WriteObject(Indirect& object);
  void WriteObjStream(const std::vector<Indirect*>& group);
  void LinkFreeEntries();
  void WriteXRef(XRefSection section, bool as_stream);
  uint64_t FindPlace(const Indirect& object) const;
  void Sign();
  void MoveObjects();

  Document& m_doc;
  Filters::Filter& m_output;
  Filters::FilterWriter m_out;
  uint32_t m_flags;
  std::string m_header;             // of a file that is written whole
  std::vector<SavedEntry> m_table;  // by object number
  std::vector<uint32_t> m_written;  // the numbers of an update, in their order
  std::vector<bool> m_unused;       // by number: new ones that nothing refers to, and the file doesn't get
  SaveJournal m_journal;
  WriteContext m_context;
  std::unique_ptr<LinearWriter> m_linear;  // does the work for a linearized file
  uint64_t m_xref_offset = 0;
  uint64_t m_header_offset = 0;
  bool m_is_update = false;
  bool m_xref_is_stream = false;
};

}  // namespace qox::SDF
