/*
 * Cuts a URI into views of its parts and opens a stream over what it names. GetDataForPath parses
 * the text, then chooses by scheme: a file is opened, a web resource is fetched whole into memory,
 * and a data URI is parsed a second time as DataURI for its own bytes. The parts point into the
 * object that made them, so it must outlive them.
 */
#include "io/net/URIUtil.h"

#include <cstring>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "io/net/WebResource.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/StdFile.h"

namespace qox {
namespace {

URIScheme FindKind(StringRef scheme) {
  constexpr const char* kSchemes[] = {"file", "http", "https", "data", "blob"};
  // The table follows the enum, where 0 is kUnknown: "HTTPS" is found at 2 and gives 3, kHTTPS.
  for (uint32_t i = 0; i < std::size(kSchemes); ++i)
    if (scheme.EqualsIgnoreCase(kSchemes[i])) return static_cast<URIScheme>(i + 1);
  return URIScheme::kUnknown;
}

std::unique_ptr<Filters::Filter> StreamOver(StringRef bytes) {
  // The stream gets a copy, so the caller's bytes may go away.
  RefPtr<RefCountedLargeBuffer> block = RefCountedLargeBuffer::Create(bytes.size());
  if (!bytes.empty()) std::memcpy(block->data(), bytes.data(), bytes.size());
  return std::make_unique<Filters::ExtSharedBufInputFilter>(std::move(block));
}

}  // namespace

ParsedURI::ParsedURI(StringRef text, uint32_t options) : m_text(text.View()) {
  StringRef rest(m_text);
  CutScheme(rest, options);
  m_path = rest.TakeUntilAnyOf("?#");
  m_fragment = rest.SplitAtChar('#').second;
  // Decoding comes after the cuts, so an encoded "%23" stays in the path and starts no fragment.
  if (m_path.Contains('%')) m_path = m_path.PercentDecoded(m_decoded);
  if (options & kDropSlashOfDrive && m_kind == URIScheme::kFile && m_path.size() >= 3 && m_path[0] == '/' &&
      IsLetter(m_path[1]) && m_path[2] == ':')
    m_path.TakeFront(1);
}

void ParsedURI::CutScheme(StringRef& rest, uint32_t options) {
  // A colon counts only before the first slash: "a/b:c" has no scheme.
  const uint32_t end = rest.FindFirstOf(":/");
  if (end == StringRef::kNotFound || rest[end] != ':') return;
  if (options & kDriveIsNoScheme && end == 1 && IsLetter(rest[0])) return;
  m_scheme = rest.TakeFront(end);
  m_kind = FindKind(m_scheme);
  rest.TakeFront(1);
  if (!rest.ConsumePrefix("//")) return;
  if (m_kind != URIScheme::kFile || !(options & kFileHasNoHost)) m_authority = rest.TakeUntilChar('/');
}

DataURI::DataURI(StringRef text) : ParsedURI(text, kDropSlashOfDrive) {
  QOX_REQUIRE_AS("Authority().empty()", Authority().empty(), "Invalid data URI");
  const uint32_t comma = Path().FindChar(',');
  QOX_REQUIRE_AS("path.Consume(',')", comma != StringRef::kNotFound, "Invalid data URI");
  // The first comma divides: "text/plain;base64,SGVsbG8=" gives "text/plain" once the suffix is
  // cut, and "SGVsbG8=".
  m_media_type = Path().SubView(0, comma);
  m_data = Path().SubView(comma + 1);
  m_is_base64 = m_media_type.ConsumeSuffix(";base64");
}

std::unique_ptr<Filters::Filter> URIDataProvider::GetDataForPath(const char* path) {
  const ParsedURI uri(path, ParsedURI::kDropSlashOfDrive);
  QOX_REQUIRE_AS("!uri.Scheme().empty()", !uri.Scheme().empty(), "URI is missing a scheme.");
  switch (uri.SchemeKind()) {
    case URIScheme::kFile:
      QOX_REQUIRE(uri.Authority().empty() || uri.Authority() == "localhost",
                  "File URI must use localhost or empty hostname: '%s'.", uri.Authority().ToStdString().c_str());
      return std::make_unique<Filters::StdFile>(UString(uri.Path()), Filters::StdFile::e_read_mode);
    case URIScheme::kHTTP:
    case URIScheme::kHTTPS:
    case URIScheme::kBlob: {
      FlexVector<unsigned char, 0> bytes;
      // The result is ignored: after a failure bytes is empty, and so is the stream.
      TryFetchWebResource(path, bytes);
      return StreamOver(bytes.GetStringRef());
    }
    case URIScheme::kData: {
      const DataURI data(path);
      FlexStringStream<0> decoded;
      return StreamOver(data.IsBase64() ? data.Data().Base64Decoded(decoded) : data.Data());
    }
    default:
      QOX_FAIL("Unrecognized URI scheme: '%s'.", uri.Scheme().ToStdString().c_str());
  }
}

}  // namespace qox
