/*
 * Turns passwords into the file key of a document and gives that key to the ciphers of its strings
 * and streams. To open, Initialize reads the entries, InitPassword sets what to try, and
 * Authorize(e_doc_open) checks it and leaves the key in m_file_key. To save changed settings,
 * FillEncryptDict makes new entries, and it has to run before anything is encrypted, because it
 * can replace the file ID, the key and the ciphers. KeyFor and FindFilter then choose the key and
 * cipher for each piece of data.
 */
#include "sdf/security/StdSecurityHandler.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/PreparePassword.h"
#include "base/text/Unicode.h"
#include "os/Random.h"
#include "sdf/doc/Document.h"

namespace qox::SDF {
namespace {

constexpr char kFilterName[] = "StdCF";

struct Settings {
  uint32_t revision, version;
  int key_bits;
};
Settings SettingsOf(StdSecurityHandler::Algorithm algorithm) {
  switch (algorithm) {
    case StdSecurityHandler::e_rc4_40:
      return {2, 1, 40};
    case StdSecurityHandler::e_rc4_128:
      return {3, 2, 128};
    case StdSecurityHandler::e_aes_128:
      return {4, 4, 128};
    case StdSecurityHandler::e_aes_256:
      return {6, 5, 256};
  }
  return {6, 5, 128};
}

// The bit of /P, or 0 for a right that has none.
uint32_t BitOf(uint32_t permission) {
  constexpr uint32_t kBits[] = {1 << 3, 1 << 2, 1 << 11, 1 << 4, 1 << 5, 1 << 8, 1 << 9, 1 << 10};
  // Below e_modify the subtraction wraps to a huge index, so the one comparison rejects values on
  // both sides of the table. The table follows the order of the enum: e_modify itself has index 0
  // and gives 1 << 3.
  const uint32_t index = permission - SecurityHandler::e_modify;
  return index < std::size(kBits) ? kBits[index] : 0;
}

StringRef BytesOf(const Obj& string) { return StringRef(string.GetBuffer(), string.Size()); }

template <size_t N>
void CopyTo(std::array<uint8_t, N>& to, StringRef bytes) {
  // Clearing first leaves zeros behind a string that is too short, and bytes beyond N are dropped:
  // 40 bytes in an array of 48 leave 8 zeros.
  to = {};
  std::copy_n(bytes.Bytes(), std::min<size_t>(bytes.size(), N), to.begin());
}

template <size_t N>
void Put(Obj& dict, Key key, const std::array<uint8_t, N>& bytes, size_t size = N) {
  dict.PutString(key, StringRef(bytes.data(), size));
}

std::string NameOf(const Obj& dict, Key key) {
  const Obj* name = dict.FindObj(key);
  // An entry that is missing or no name reads as "", which the callers take for the default.
  return name && name->IsName() ? name->GetName() : "";
}

}  // namespace

StdSecurityHandler::StdSecurityHandler(Algorithm algorithm)
    : StdSecurityHandler(SettingsOf(algorithm).revision, SettingsOf(algorithm).version, SettingsOf(algorithm).key_bits,
                         "Standard") {}

// Bits are rounded up to whole bytes: 40 gives 5, 128 gives 16. The flags keep their defaults from
// the header, which describe a new document whose entries are all still to be made.
StdSecurityHandler::StdSecurityHandler(uint32_t revision, uint32_t version, int key_bits, const std::string& filter)
    : SecurityHandler(filter, version, (key_bits + 7) / 8) {
  QOX_REQUIRE_AS("false", version != 1 || key_bits == 40, "The encryption algorithm V=1 supports only 40 bits keys.");
  QOX_REQUIRE_AS("false", version != 2 || key_bits >= 40, "Invalid key length for V=2 encryption.");
  m_entries.revision = revision;
  ResetCiphers();
}

// What holds where there are no crypt filters, or not yet.
void StdSecurityHandler::ResetCiphers() {
  // With crypt filters nothing is encrypted until ReadCryptFilters or PutCryptFilters puts in a
  // cipher; without them RC4 holds for everything at once.
  if (HasCryptFilters())
    m_string_handler = std::make_shared<NoneCryptHandler>();
  else
    m_string_handler = std::make_shared<V2CryptHandler>();
  m_stream_handler = m_string_handler;
}

int StdSecurityHandler::GetKeyBits(uint32_t version, int length) {
  if (version <= 1) return 40;
  if (version == 5) return 256;
  // A length out of range counts as 128 bits, for example 16 from a writer that counted bytes.
  return length >= 40 && length <= 128 ? length : 128;
}

std::unique_ptr<SecurityHandler> StdSecurityHandler::Clone() const {
  // The copy constructor is protected, out of reach of make_unique. The ciphers are shared with
  // the copy, which is possible because they are const. Marking the copy as modified makes its
  // save build a new dictionary instead of returning the present one.
  std::unique_ptr<SecurityHandler> copy(new StdSecurityHandler(*this));
  copy->SetModified(true);
  return copy;
}

// Opening

void StdSecurityHandler::Initialize(Document& doc, const Obj& encrypt_dict) {
  m_master_pwd_required = true;
  // Nothing is known of an opened document yet. Until a password fits or a new user password is
  // set, UpdateEntries refuses to make entries.
  m_is_user_new = m_is_master_new = m_knows_master = m_has_key = false;
  const double revision = encrypt_dict.Get(N::R).Value()->GetNumber();
  // The range is tested on the double, because casting a negative or too large one to uint32_t is
  // undefined.
  QOX_REQUIRE_AS("m_rev_num>1 && m_rev_num<=6", revision >= 2 && revision < 7, "Invalid revision number");
  m_entries.revision = static_cast<uint32_t>(revision);
  CopyTo(m_entries.owner, BytesOf(*encrypt_dict.Get(N::O).Value()));
  CopyTo(m_entries.user, BytesOf(*encrypt_dict.Get(N::U).Value()));
  const double permissions = encrypt_dict.Get(N::P).Value()->GetNumber();  // some write it without its sign
  // Going through int64_t gives both spellings the same bits: -4 and 4294967292 become 0xFFFFFFFC.
  // What doesn't fit in 64 bits, or is no number, counts as no rights.
  m_entries.permissions = std::abs(permissions) < 0x1p63 ? static_cast<uint32_t>(static_cast<int64_t>(permissions)) : 0;
  const Obj* id = doc.GetObj(0)->FindObj(N::ID);
  if (id && id->IsArray() && id->Size() && id->GetAt(0)->IsString())
    m_entries.file_id = BytesOf(*id->GetAt(0)).ToStdString();

  // Here the file key is random, and /OE and /UE each hold it encrypted, once for the owner and
  // once for the user. That is why their size has to be exact, while a longer /Perms is just cut.
  if (m_entries.IsRandomKey()) {
    const StringRef owner_key = BytesOf(*encrypt_dict.Get(N::OE).Value());
    const StringRef user_key = BytesOf(*encrypt_dict.Get(N::UE).Value());
    const StringRef perms = BytesOf(*encrypt_dict.Get(N::Perms).Value());
    QOX_REQUIRE_AS("str->Size()==32", owner_key.size() == 32, "Invalid OE size");
    QOX_REQUIRE_AS("str->Size()==32", user_key.size() == 32, "Invalid UE size");
    QOX_REQUIRE_AS("str->Size()>=16", perms.size() >= 16, "Invalid Perms size");
    CopyTo(m_entries.owner_key, owner_key);
    CopyTo(m_entries.user_key, user_key);
    CopyTo(m_entries.perms, perms);
  }
  if (HasCryptFilters()) ReadCryptFilters(encrypt_dict);
}

void StdSecurityHandler::ReadCryptFilters(const Obj& encrypt_dict) {
  const Obj* metadata = encrypt_dict.FindObj(N::EncryptMetadata);
  m_entries.encrypts_metadata = !metadata || metadata->GetBool();
  m_attachment_filter = NameOf(encrypt_dict, "EFF");
  m_crypt_filters.clear();
  // Sets the ciphers for a /StmF or /StrF that is absent, is Identity or names no filter in /CF:
  // the loop replaces them only on a match.
  ResetCiphers();
  const Obj* filters = encrypt_dict.FindObj(N::CF);
  if (!filters) return;
  for (const auto [name, filter] : filters->Entries()) {
    if (name->Text() == "Identity") continue;
    const std::string event = NameOf(*filter, N::AuthEvent);
    const Cipher handler = CreateCryptHandler(*filter);
    // DocOpen is the default event. Any other one marks a filter that isn't needed to open the
    // document.
    m_crypt_filters[name->c_str()] = {handler, event.empty() || event == "DocOpen"};
    if (name->Text() == NameOf(encrypt_dict, N::StrF)) m_string_handler = handler;
    if (name->Text() == NameOf(encrypt_dict, N::StmF)) m_stream_handler = handler;
    // AES-128 fixes the key at 16 bytes, whatever /Length said.
    if (dynamic_cast<const AESV2CryptHandler*>(handler.get())) m_key_len = 16;
  }
}

StdSecurityHandler::Cipher StdSecurityHandler::CreateCryptHandler(const Obj& filter) const {
  if (Cipher custom = CreateCustomCryptHandler()) return custom;
  const std::string method = NameOf(filter, N::CFM);
  if (method.empty() || method == "None") return std::make_shared<NoneCryptHandler>();
  // A random key goes with AES-256 even where /CFM names another cipher, so this test has to come
  // before those for AESV2 and V2.
  if (m_entries.IsRandomKey() || method == "AESV3") return std::make_shared<AESV3CryptHandler>();
  if (method == "AESV2") return std::make_shared<AESV2CryptHandler>();
  if (method == "V2") return std::make_shared<V2CryptHandler>();
  return std::make_shared<NoneCryptHandler>();
}

bool StdSecurityHandler::Authorize(uint32_t permission) {
  // Only e_doc_open tries passwords. e_master reports how the last try ended, and the other rights
  // are read from /P even when the owner has opened the document, so a caller that wants to exempt
  // the owner has to ask for e_master as well.
  if (permission == e_master) return m_master_ok;
  if (permission != e_doc_open) return m_entries.permissions & BitOf(permission);
  QOX_REQUIRE_AS("m_key_len > 0", m_key_len >= 1, "Invalid key length");
  // Tried even if the document opens without a password, since a password that fits also provides
  // the key for attachments.
  const bool fits = CheckPasswords();
  return fits || OpensWithoutPassword();
}

// When no filter asks for it, or when what they hide are attachments alone.
bool StdSecurityHandler::OpensWithoutPassword() const {
  if (!HasCryptFilters() || m_crypt_filters.empty()) return false;
  const auto is_plain = [](const Cipher& cipher) { return dynamic_cast<const NoneCryptHandler*>(cipher.get()); };
  if (is_plain(m_string_handler) && is_plain(m_stream_handler)) return true;
  // One real cipher with the event DocOpen is enough to demand a password. If just the attachments
  // are encrypted, the document opens without a key, and UseFilter later refuses streams that name
  // a filter.
  return std::none_of(m_crypt_filters.begin(), m_crypt_filters.end(), [&](const auto& entry) {
    return entry.second.opens_document && !is_plain(entry.second.handler);
  });
}

bool StdSecurityHandler::CheckPasswords() {
  if (TryPasswords() || TryPreparedPassword()) return true;
  // Without /Length the key has 40 bits, but some writers forget it where there are 128.
  if (m_key_len != 5 || (m_algorithm != 2 && m_algorithm != 4)) return false;
  m_key_len = 16;
  if (TryPasswords()) return true;
  // Goes back to 40 bits so that the next password starts from the same state and gets both tries
  // again.
  m_key_len = 5;
  return false;
}

// Not all programs prepare a password as the standard asks, so the one that was typed comes first.
bool StdSecurityHandler::TryPreparedPassword() {
  if (!m_entries.IsRandomKey()) return false;
  const Password typed = m_user_password;
  const std::string prepared = Uni::PreparePassword(typed.bytes);
  // There is nothing new to try when preparation fails or changes nothing. If the two passwords
  // differ, they don't come from one InitPassword call, and a single prepared text can't stand for
  // both.
  if (prepared.empty() || prepared == typed.bytes || typed.bytes != m_master_password.bytes) return false;
  m_user_password.bytes = m_master_password.bytes = prepared;
  if (TryPasswords()) return true;
  // The typed password returns together with its text, which a later change of revision needs for
  // its conversion.
  m_user_password = m_master_password = typed;
  return false;
}

bool StdSecurityHandler::TryPasswords() {
  // A 32-byte key is clamped to 16 here as well, but KeyFor takes the size of a random key from
  // m_file_key and not from this field.
  m_entries.key_length = std::clamp(m_key_len, 5u, 16u);
  std::string user_password;
  // InitPassword stores the same password for both roles, so the owner's is tried first: as the
  // user's alone it would never give master rights.
  m_master_ok = m_entries.CheckOwner(m_master_password.bytes, m_file_key, &user_password);
  if (!m_master_ok && !m_entries.CheckUser(m_user_password.bytes, m_file_key)) return false;
  m_has_key = true;
  if (!m_master_ok) return true;
  m_knows_master = true;
  PasswordEntries::FileKey same_key;
  // A master password that is empty or also passes as the user's protects nothing more, so none is
  // required. The check writes to a spare key to leave m_file_key as it is.
  if (m_master_password.bytes.empty() || m_entries.CheckUser(m_master_password.bytes, same_key))
    m_master_pwd_required = false;
  else if (!m_is_user_new)
    LearnUserPassword(std::move(user_password));
  return true;
}

// The owner has opened the document with a password that is not the user's.
void StdSecurityHandler::LearnUserPassword(std::string found) {
  PasswordEntries::FileKey key;
  // Without a random key, /O holds the user password encrypted, so the owner's password brings it
  // back. With a random key it can't be recovered; all that can be tested is whether it is empty.
  if (!m_entries.IsRandomKey())
    m_user_password = {found, UString(found, UString::e_src_pdfdoc)};
  else if (m_entries.CheckUser({}, key))
    m_user_password = {};
}

// Saving

Obj* StdSecurityHandler::FillEncryptDict(Document& doc) {
  Obj& trailer = *doc.GetObj(0);
  Obj* present = trailer.FindObj(N::Encrypt);
  // Unchanged settings keep the dictionary, /ID and key that the file already has.
  if (!IsModified() && present) return present;

  m_entries.file_id.resize(16);
  // The new ID has to exist before UpdateEntries, because keys that aren't random are derived from
  // it. The same bytes go to /ID below; with others the document could not be opened again.
  os::FillRandom(m_entries.file_id.data(), 16);
  UpdateEntries();
  Obj* dict = doc.CreateIndirectDict();
  dict->PutName(N::Filter, N::Standard);
  dict->PutNumber(N::V, m_algorithm);
  dict->PutNumber(N::R, m_entries.revision);
  if (m_algorithm >= 2 && m_algorithm <= 5) dict->PutNumber(N::Length, m_key_len * 8);
  // /P is written as a signed number: 0xFFFFFFFC becomes -4.
  dict->PutNumber(N::P, static_cast<int32_t>(m_entries.permissions));
  if (!GetEncryptMetadata()) dict->PutBool(N::EncryptMetadata, false);
  const size_t size = m_entries.IsRandomKey() ? 48 : 32;
  Put(*dict, N::O, m_entries.owner, size);
  Put(*dict, N::U, m_entries.user, size);
  if (m_entries.IsRandomKey()) {
    Put(*dict, N::OE, m_entries.owner_key);
    Put(*dict, N::UE, m_entries.user_key);
    Put(*dict, N::Perms, m_entries.perms);
  }
  if (HasCryptFilters()) PutCryptFilters(*dict);

  trailer.PutCopy(N::Encrypt, *dict);
  Obj* id = trailer.PutArray(N::ID);
  id->PushBackString(m_entries.file_id);
  id->PushBackString(m_entries.file_id);
  return dict;
}

// Makes what depends on changed settings, and keeps what belongs to passwords that are not known.
void StdSecurityHandler::UpdateEntries() {
  const uint32_t revision = m_entries.revision;
  // /V and /R have to belong together: 5 with 5 or 6, 4 with 4, and the lower versions with 2 or
  // 3.
  QOX_REQUIRE(m_algorithm == 5   ? revision == 5 || revision == 6
              : m_algorithm == 4 ? revision == 4
                                 : revision == 2 || revision == 3,
              "Invalid revision number");
  QOX_REQUIRE(m_is_user_new || m_has_key, "The password of the document is not known");
  const StringRef user = m_user_password.bytes;
  // An owner password that is empty or not known is replaced by the user's.
  const StringRef master = m_knows_master && !m_master_password.bytes.empty() ? m_master_password.bytes : user;
  // A new user password also outdates the owner's entries: /O contains that password, or, with a
  // random key, /OE contains a file key that is about to be replaced. If neither password changed,
  // the entries of the file stay, and the owner's need not be known.
  const bool needs_owner = m_is_user_new || m_is_master_new;
  m_has_key = true;
  if (!m_entries.IsRandomKey()) {
    m_key_len = m_entries.key_length = m_algorithm == 4 ? 16 : std::clamp(m_key_len, 5u, 16u);
    // The order matters: the key that SetUser derives depends on /O. /U is made again on every
    // such save, since the ID is new and the permissions may be too.
    if (needs_owner) m_entries.SetOwner(master, user);
    m_entries.SetUser(user, m_file_key);
    return;
  }
  m_key_len = 32;
  // A new file key needs the user password for /U and /UE, so it is made only when that password
  // is set anew. When just the permissions or the master password change, the old key and the
  // user's entries stay.
  if (m_is_user_new) {
    m_entries.revision = 6;  // its hash is better
    os::FillRandom(m_file_key.data(), m_file_key.size());
    m_entries.SetUserOfKey(user, m_file_key);
  }
  if (needs_owner) m_entries.SetOwnerOfKey(master, m_file_key);
  // Comes last, because /Perms is encrypted with the final file key.
  m_entries.SetPerms(m_file_key);
}

// All filters do the same, but streams may name any of them.
void StdSecurityHandler::PutCryptFilters(Obj& encrypt_dict) {
  Cipher handler = CreateCustomCryptHandler();
  const char* method = handler ? nullptr : m_algorithm == 4 ? "AESV2" : "AESV3";
  if (!handler && m_algorithm == 4) handler = std::make_shared<AESV2CryptHandler>();
  if (!handler) handler = std::make_shared<AESV3CryptHandler>();
  // Adds the default name next to those read from the file, which are kept because streams may
  // still refer to them.
  m_crypt_filters.try_emplace(kFilterName);
  m_attachment_filter.clear();
  Obj* filters = encrypt_dict.PutDict(N::CF);
  for (auto& [name, filter] : m_crypt_filters) {
    // Filters that were for attachments alone or had another cipher are levelled too, so from this
    // save on the document needs a password to open.
    filter = {handler, true};
    Obj* dict = filters->PutDict(name);
    if (method) dict->PutName(N::CFM, method);
    dict->PutName(N::AuthEvent, N::DocOpen);
    // Counted in bytes, 16 or 32, whereas /Length of the encryption dictionary counts bits, 128 or
    // 256.
    dict->PutNumber(N::Length, m_key_len);
  }
  encrypt_dict.PutName(N::StmF, kFilterName);
  encrypt_dict.PutName(N::StrF, kFilterName);
  // From here on this handler also decrypts with the new cipher, so data under the old settings
  // can't be read through it any more.
  m_string_handler = m_stream_handler = handler;
}

// Streams and strings

CryptHandler::Key StdSecurityHandler::KeyFor(uint32_t number, uint16_t generation) const {
  // With crypt filters the ciphers take 128 bits: a shorter key is filled up with zeros.
  const size_t size = m_entries.IsRandomKey() ? m_file_key.size() : m_algorithm == 4 ? 16 : m_entries.key_length;
  // A 5-byte key is passed as 5 bytes under /V 2 but as 16 under /V 4, and a random key at its
  // full size.
  return {{m_file_key.data(), std::min(size, m_file_key.size())}, number, generation};
}

const CryptHandler& StdSecurityHandler::FindFilter(StringRef crypt_filter) const {
  const auto filter = crypt_filter.empty() ? m_crypt_filters.end() : m_crypt_filters.find(crypt_filter.ToStdString());
  // An empty or unknown name falls back to the cipher of ordinary streams.
  return filter == m_crypt_filters.end() ? *m_stream_handler : *filter->second.handler;
}

const CryptHandler& StdSecurityHandler::UseFilter(StringRef crypt_filter) const {
  // A document may open without a key when its ordinary streams are plain, so only a named filter
  // insists on one. Questions about sizes go to FindFilter directly and need no key.
  QOX_REQUIRE(m_has_key || crypt_filter.empty(), "The attachments of the document need a password");
  return FindFilter(crypt_filter);
}

std::unique_ptr<Filters::Filter> StdSecurityHandler::CreateEncryptFilter(std::unique_ptr<Filters::Filter> source,
                                                                         uint32_t number, uint16_t generation,
                                                                         StringRef crypt_filter) {
  return UseFilter(crypt_filter).CreateEncryptFilter(std::move(source), KeyFor(number, generation));
}
std::unique_ptr<Filters::Filter> StdSecurityHandler::CreateDecryptFilter(std::unique_ptr<Filters::Filter> source,
                                                                         uint32_t number, uint16_t generation,
                                                                         StringRef crypt_filter) {
  return UseFilter(crypt_filter).CreateDecryptFilter(std::move(source), KeyFor(number, generation));
}
void StdSecurityHandler::EncryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) {
  m_string_handler->EncryptString(bytes, KeyFor(number, generation));
}
void StdSecurityHandler::DecryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) {
  m_string_handler->DecryptString(bytes, KeyFor(number, generation));
}

// Settings

// PDFDocEncoding before revision 5, then UTF-8.
StdSecurityHandler::Password StdSecurityHandler::Convert(const UString& text, uint32_t revision,
                                                         const char* condition) const {
  if (revision == 5 || revision == 6) return {text.ConvertToUtf8(), text};
  std::string bytes;
  bool is_ok = revision <= 4 || text.Empty();
  for (char16_t unit : text.View()) {
    const int code = Uni::UnicodeToPDFDocEncoding(unit);
    is_ok &= code > 0;
    // A character without a code spoils is_ok, and the check after the loop then rejects the whole
    // password.
    bytes += static_cast<char>(code);
  }
  QOX_REQUIRE_AS(condition, is_ok,
                 "Passwords for SecurityHandler v4 or earlier must be compatible with PDFDoc encoding");
  // Older revisions use 32 bytes at most, but the text is kept whole: 40 ASCII letters give 32
  // bytes here and all 40 once the revision changes to 6.
  return {bytes.substr(0, 32), text};
}

void StdSecurityHandler::InitPassword(const UString& password) {
  // Text is converted for the revision of the file, so Initialize has to come first. Whose
  // password it is gets settled in TryPasswords.
  m_user_password = m_master_password = Convert(password, m_entries.revision, "passwords_ok");
}
void StdSecurityHandler::InitPassword(StringRef password) {
  m_user_password = m_master_password = {password.ToStdString(), {}};
}

void StdSecurityHandler::ChangeUserPassword(const UString& password) {
  if (password.Empty()) return;
  m_user_password = Convert(password, m_entries.revision, "password_ok");
  m_is_user_new = true;
  SetModified(true);
}
void StdSecurityHandler::ChangeUserPassword(StringRef password) {
  m_user_password = {password.ToStdString(), {}};
  m_is_user_new = true;
  SetModified(true);
}

void StdSecurityHandler::ChangeMasterPassword(const UString& password) {
  if (password.Empty()) return;
  m_master_password = Convert(password, m_entries.revision, "password_ok");
  // Knowing the master password makes UpdateEntries use it for /O instead of the user's.
  m_is_master_new = m_knows_master = true;
  SetModified(true);
}
void StdSecurityHandler::ChangeMasterPassword(StringRef password) {
  m_master_password = {password.ToStdString(), {}};
  m_is_master_new = m_knows_master = true;
  SetModified(true);
}

void StdSecurityHandler::SetPermission(uint32_t permission, bool allow) {
  const uint32_t bit = BitOf(permission);
  // A right that has no bit in /P is ignored and leaves the settings unmodified.
  if (!bit) return;
  m_entries.permissions = allow ? m_entries.permissions | bit : m_entries.permissions & ~bit;
  SetModified(true);
}

void StdSecurityHandler::ChangeRevisionNumber(uint32_t revision) {
  if (revision == m_entries.revision) return;
  // Works on copies, so a password that can't be converted leaves the handler as it was. Passwords
  // given as bytes have no text and are taken over unchanged.
  Password user = m_user_password, master = m_master_password;
  if (!user.text.Empty()) user = Convert(user.text, revision, "password_ok");
  if (!master.text.Empty()) master = Convert(master.text, revision, "password_ok");
  m_user_password = std::move(user);
  m_master_password = std::move(master);
  // Entries of one revision are no use to another, so both sets are made again.
  m_is_user_new = m_is_master_new = true;
  const bool had_crypt_filters = HasCryptFilters();
  m_entries.revision = revision;
  // Revision 2 gives /V 1 with 5 bytes, 3 gives /V 2 with 16, 4 gives /V 4 with 16, and 6 gives /V
  // 5 with 32.
  m_algorithm = revision == 3 ? 2 : revision == 4 ? 4 : revision == 6 ? 5 : 1;
  m_key_len = revision == 6 ? 32 : revision == 3 || revision == 4 ? 16 : 5;
  if (HasCryptFilters() != had_crypt_filters) ResetCiphers();
  SetModified(true);
}

void StdSecurityHandler::SetEncryptMetadata(bool encrypt) {
  if (encrypt == m_entries.encrypts_metadata) return;
  m_entries.encrypts_metadata = encrypt;
  SetModified(true);
}

bool StdSecurityHandler::IsAES() const {
  // Strings and streams can have different ciphers, so IsAES and IsRC4 may both be true.
  return HasCryptFilters() && (dynamic_cast<const AESCryptHandler*>(m_string_handler.get()) ||
                               dynamic_cast<const AESCryptHandler*>(m_stream_handler.get()));
}
bool StdSecurityHandler::IsAESObj(const Obj&) const {
  // The answer is the same for every object: it is the cipher of streams that name no filter.
  return HasCryptFilters() && dynamic_cast<const AESCryptHandler*>(m_stream_handler.get());
}
bool StdSecurityHandler::IsRC4() const {
  // /V 3 gets the same cipher from ResetCiphers but isn't reported as RC4.
  return m_algorithm != 3 && (dynamic_cast<const V2CryptHandler*>(m_string_handler.get()) ||
                              dynamic_cast<const V2CryptHandler*>(m_stream_handler.get()));
}

}  // namespace qox::SDF
