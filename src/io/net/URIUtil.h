// URIs of resources: their parts, the data that a URI may itself hold, and the stream behind one. The parts are cut,
// not checked.
#pragma once

#include "base/core/StringStream.h"
#include "io/packages/DataProvider.h"

namespace qox {

enum class URIScheme : uint32_t { kUnknown, kFile, kHTTP, kHTTPS, kData, kBlob };

class ParsedURI {
public:
  enum Options : uint32_t {
    kDropSlashOfDrive = 1,  // "file:///c:/a" has the path "c:/a"
    kFileHasNoHost = 2,     // all that follows "file://" is the path
    kDriveIsNoScheme = 4,   // "c:/a" is a path
  };

  ParsedURI(StringRef text, uint32_t options);
  ParsedURI(const ParsedURI&) = delete;
  ParsedURI& operator=(const ParsedURI&) = delete;

  StringRef Scheme() const noexcept { return m_scheme; }
  URIScheme SchemeKind() const noexcept { return m_kind; }
  StringRef Authority() const noexcept { return m_authority; }
  // Without its percent signs, and empty when one is followed by no number. A query is in no part.
  StringRef Path() const noexcept { return m_path; }
  StringRef Fragment() const noexcept { return m_fragment; }

private:
  void CutScheme(StringRef& rest, uint32_t options);

  const std::string m_text;
  FlexStringStream<128> m_decoded;
  StringRef m_scheme, m_authority, m_path, m_fragment;
  URIScheme m_kind = URIScheme::kUnknown;
};

// "data:text/plain;base64,SGVsbG8=": raises an error when there is no comma.
class DataURI : public ParsedURI {
public:
  explicit DataURI(StringRef text);

  StringRef MediaType() const noexcept { return m_media_type; }
  bool IsBase64() const noexcept { return m_is_base64; }
  StringRef Data() const noexcept { return m_data; }  // as it stands there

private:
  StringRef m_media_type, m_data;
  bool m_is_base64;
};

// Opens the resource that a URI names. One that can't be fetched from the web is an empty stream.
class URIDataProvider : public Filters::iDataProvider {
public:
  std::unique_ptr<Filters::Filter> GetDataForPath(const char* uri) override;
};

}  // namespace qox
