/*
 * Makes CMaps from names and streams and reads codes with the identity ones. A name goes through
 * CreateNamed, which builds an identity CMap on the spot or asks LoadPredefined for one from the
 * resources. Those are parsed at the first request and then shared through a table under a lock.
 * Streams are parsed anew at each call.
 */
#include "pdf/font/CMap.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "pdf/font/CMapStm.h"
#include "pdf/font/LumosaResources.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Fnt {
namespace {

constexpr std::string_view kPredefined[] = {"83pv-RKSJ-H",
                                            "90ms-RKSJ-H",
                                            "90ms-RKSJ-V",
                                            "90msp-RKSJ-H",
                                            "90msp-RKSJ-V",
                                            "90pv-RKSJ-H",
                                            "Add-RKSJ-H",
                                            "Add-RKSJ-V",
                                            "B5pc-H",
                                            "B5pc-V",
                                            "CNS-EUC-H",
                                            "CNS-EUC-V",
                                            "ETen-B5-H",
                                            "ETen-B5-V",
                                            "ETenms-B5-H",
                                            "ETenms-B5-V",
                                            "EUC-H",
                                            "EUC-V",
                                            "Ext-RKSJ-H",
                                            "Ext-RKSJ-V",
                                            "GB-EUC-H",
                                            "GB-EUC-V",
                                            "GBK-EUC-H",
                                            "GBK-EUC-V",
                                            "GBK2K-H",
                                            "GBK2K-V",
                                            "GBKp-EUC-H",
                                            "GBKp-EUC-V",
                                            "GBpc-EUC-H",
                                            "GBpc-EUC-V",
                                            "H",
                                            "HKscs-B5-H",
                                            "HKscs-B5-V",
                                            "Identity-H",
                                            "Identity-V",
                                            "KSC-EUC-H",
                                            "KSC-EUC-V",
                                            "KSCms-UHC-H",
                                            "KSCms-UHC-HW-H",
                                            "KSCms-UHC-HW-V",
                                            "KSCms-UHC-V",
                                            "KSCpc-EUC-H",
                                            "UniCNS-UCS2-H",
                                            "UniCNS-UCS2-V",
                                            "UniCNS-UTF16-H",
                                            "UniCNS-UTF16-V",
                                            "UniGB-UCS2-H",
                                            "UniGB-UCS2-V",
                                            "UniGB-UTF16-H",
                                            "UniGB-UTF16-V",
                                            "UniJIS-UCS2-H",
                                            "UniJIS-UCS2-HW-H",
                                            "UniJIS-UCS2-HW-V",
                                            "UniJIS-UCS2-V",
                                            "UniJIS-UTF16-H",
                                            "UniJIS-UTF16-V",
                                            "UniKS-UCS2-H",
                                            "UniKS-UCS2-V",
                                            "UniKS-UTF16-H",
                                            "UniKS-UTF16-V",
                                            "V"};
// IsPredefinedName searches by halves, which fails without notice on unsorted names. A new name
// must go to its place in byte order, where '-' comes before letters, and the count must follow.
static_assert(std::size(kPredefined) == 61 && std::is_sorted(std::begin(kPredefined), std::end(kPredefined)));

struct Shared {
  std::recursive_mutex lock;  // a CMap may use others
  std::map<std::string, std::shared_ptr<const CMap>, std::less<>> cmaps;
};
// Never destroyed: fonts may outlive the statics.
Shared& PredefinedCMaps() {
  static auto& shared = *new Shared;
  return shared;
}

std::shared_ptr<const CMap> LoadPredefined(StringRef name, int level) {
  Shared& shared = PredefinedCMaps();
  // Held while the CMap is parsed, so threads that want the same name wait and then find it.
  // Parsing may come back here on the same thread, which a plain mutex would not survive.
  std::lock_guard lock(shared.lock);
  if (const auto found = shared.cmaps.find(name.View()); found != shared.cmaps.end()) return found->second;
  std::shared_ptr<const CMap> cmap;
  try {
    // A null stream and an exception of the library end alike: `cmap` stays null and
    // CMapNotFoundExc is raised. Nothing is stored then, so a later call tries again, for instance
    // after the resource path has been set.
    if (const auto program = Resource::GetCMapStream(name)) cmap = std::make_shared<CMapStm>(name, *program, level);
  } catch (const Common::Exception&) {
    // told below
  }
  if (!cmap)
    throw CMap::CMapNotFoundExc("cmap.get()", 659, "PDF/Font/CMap", "qox::PDF::Fnt::CMap::Create",
                                "Searching for 'lumosa.res'. Use Lumosa::SetResourcesPath()\n"
                                "to set the correct resource path.",
                                0);
  // emplace keeps an entry that is already there and returns that one, so a name never changes its
  // CMap while it is in the table.
  return shared.cmaps.emplace(name.View(), std::move(cmap)).first->second;
}

// Some writers name the collection itself with its supplement, such as "Adobe-Korea1-2": the codes are its CIDs.
bool IsCollectionWithSupplement(StringRef name) {
  // "Adobe-Korea1-2" ends in a digit after a hyphen, and what precedes them is a known collection.
  // "Adobe-Korea1" alone fails, since its last digit follows a letter. The size is tested first so
  // that the index can't go below zero.
  return name.size() > 2 && name.Back() >= '0' && name.Back() <= '9' && name[name.size() - 2] == '-' &&
         CMap::IsCollection(name.SubView(0, name.size() - 2));
}

// The first two cases need no resources and make a new object at each call. They must stay ahead
// of LoadPredefined, which raises for names that it can't load.
std::shared_ptr<const CMap> CreateNamed(StringRef name, int level) {
  if (name == "Identity-H" || name == "Identity-V") return std::make_shared<CMapIdentity>(name == "Identity-H");
  if (IsCollectionWithSupplement(name)) return std::make_shared<CMapIdentity>(true);
  return LoadPredefined(name, level);
}

}  // namespace

std::shared_ptr<const CMap> CMap::Create(SDF::Obj& name_or_stream) { return CMapStm::CreateAt(name_or_stream, 0); }
std::shared_ptr<const CMap> CMap::CreateFromName(StringRef name) { return CreateNamed(name, 0); }

std::shared_ptr<const CMap> CMapStm::CreateAt(SDF::Obj& name_or_stream, int level) {
  // Names are handled outside the try block, so their CMapNotFoundExc reaches the caller, while an
  // exception from a damaged stream turns into null.
  if (name_or_stream.IsName()) return CreateNamed(name_or_stream.GetName(), level);
  try {
    return std::make_shared<CMapStm>(name_or_stream, level);
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

bool CMap::IsPredefinedName(StringRef name) {
  return std::binary_search(std::begin(kPredefined), std::end(kPredefined), name.View());
}

bool CMap::IsCollection(StringRef name) {
  return name == "Adobe-GB1" || name == "Adobe-CNS1" || name == "Adobe-Japan1" || name == "Adobe-Korea1";
}

bool CMap::DecodeToCIDs(StringRef bytes, StringRef cmap_name, std::vector<uint16_t>& cids) {
  const auto cmap = CreateFromName(cmap_name);
  // Ends because ReadCode takes at least one byte of a text that isn't empty.
  while (!bytes.empty()) {
    uint32_t code, cid;
    const auto length = static_cast<uint32_t>(cmap->ReadCode(bytes, code, cid));
    // The CIDs of the codes before the broken one stay in `cids`, also when the answer is false.
    if (length > bytes.size()) return false;
    cids.push_back(static_cast<uint16_t>(cid));
    bytes.TakeFront(length);
  }
  return true;
}

void ReleasePredefinedCMaps() noexcept {
  Shared& shared = PredefinedCMaps();
  // Keeps the table from being emptied while another thread loads into it. The next request for a
  // name parses its CMap again.
  std::lock_guard lock(shared.lock);
  shared.cmaps.clear();
}

// An empty text gives code 0 and length 0. A single byte that is left at the end is a code of its
// own, with length 1.
int32_t CMapIdentity::ReadCode(StringRef text, uint32_t& code, uint32_t& cid) const {
  const unsigned char* bytes = text.Bytes();
  const uint32_t size = text.size();
  code = size < 1 ? 0 : size < 2 ? bytes[0] : bytes[0] << 8 | bytes[1];
  int32_t length = static_cast<int32_t>(std::min(size, 2u));
  // Needs all four bytes, a high surrogate and then a low one. D8 3D DE 00 leaves 0x3D and 0x200
  // as their lower ten bits; joined they are 0xF600, and adding 0x10000 gives 0x1F600. Two-byte
  // codes never get here, so their surrogates stay two codes.
  if (m_codes == Codes::UTF16 && size >= 4 && code >> 10 == 0xD800 >> 10 && bytes[2] >> 2 == 0xDC >> 2) {
    code = 0x10000 + ((code & 0x3FF) << 10 | (bytes[2] & 3) << 8 | bytes[3]);
    length = 4;
  }
  cid = code;
  return length;
}

// The way back from ReadCode: 0x1F600 less 0x10000 is 0xF600, which splits into 0xD83D and 0xDE00.
// Without room for a unit, `count` is 0 and the answer still true, since every code has a text
// here.
bool CMapIdentity::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count) const {
  count = 0;
  if (code > 0xFFFF && units.size() >= 2) {
    code -= 0x10000;
    units[count++] = static_cast<char16_t>(0xD800 | (code >> 10 & 0x3FF));
    units[count++] = static_cast<char16_t>(0xDC00 | (code & 0x3FF));
  } else if (!units.empty()) {
    units[count++] = static_cast<char16_t>(code);
  }
  return true;
}

}  // namespace qox::PDF::Fnt
