// Makes a new table for a document whose own can't be read, from what a scan of its file finds.
//
// Of an object that occurs several times, the last one in the file holds. Object streams can be opened only when the
// document's encryption is known, which the trailer tells: so there are two steps, with the security set-up between.
#pragma once

#include "sdf/read/FileScan.h"
#include "sdf/read/XRefParser.h"

namespace qox::SDF {

class XRefRebuilder final : public TrailerParser {
public:
  using TrailerParser::TrailerParser;

  void ReadFile();  // what lies in the open, and a trailer
  void Finish();    // what lies in object streams, and the catalog, without which this fails

private:
  struct Trailer {
    TrailerHolder holder;
    Obj* dict;
  };
  struct Catalog {
    Obj* object;
    const Trailer* trailer;  // that leads to it; null for one that was only found
    bool has_pages;
  };
  void AddObjects();
  void ReadTrailers();
  void ChooseTrailer(const Trailer& chosen);
  void ExpandObjectStreams();
  std::vector<Catalog> ListCatalogs();
  void FindCatalog();
  void FreeMissing();

  FileScan m_scan;
  std::vector<Trailer> m_trailers;   // the newest first
  std::vector<uint32_t> m_catalogs;  // what may be one, the newest last
};

}  // namespace qox::SDF
