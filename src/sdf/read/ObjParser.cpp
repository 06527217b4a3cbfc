/*
 * Loads indirect objects on demand. A compressed one comes through its object stream; any other is
 * read at its table offset, where the header is checked before the value is parsed, decrypted and
 * attached. When the location proves wrong, one scan of the whole file supplies other offsets and
 * then a list of object streams to look into, and both results are kept for later requests. The
 * steps share the stream position, the operand stack and the last token, so a value can only be
 * read right after its header. A separate lookup parses stored objects again to recover the
 * original text of numbers.
 */
#include "sdf/read/ObjParser.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/read/CharClass.h"
#include "sdf/read/FileScan.h"
#include "sdf/read/ObjStm.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

// All strings of a value, but for the contents of signatures, which are never encrypted.
class StringDecrypter final : public ObjVisitor {
public:
  StringDecrypter(SecurityHandler& handler, uint32_t number, uint16_t generation)
      : m_handler(handler), m_number(number), m_generation(generation) {}

  void VisitStr(Str& text) override {
    const StringRef bytes = text.Bytes();
    std::vector<unsigned char> plain(bytes.Bytes(), bytes.Bytes() + bytes.size());
    m_handler.DecryptString(plain, m_number, m_generation);
    const StringRef decrypted(plain.data(), plain.size());
    // Unchanged bytes count as plain text only when the handler does change a probe. With a
    // handler that leaves strings alone, equal bytes are the normal result.
    m_found_plain |= !bytes.empty() && decrypted == bytes && Encrypts();
    text.Assign(decrypted);
  }
  void VisitArray(Array& array) override {
    for (Obj* element : array.Elements()) element->Accept(*this);
  }
  void VisitDict(Dict& dict) override {
    // ByteRange is what marks a signature here. Its other entries are still decrypted.
    const bool is_signature = dict.FindObj(N::ByteRange);
    for (auto [key, value] : dict)
      if (!is_signature || key->Text() != "Contents") value->Accept(*this);
  }
  void VisitStream(FileStream& stream) override { VisitDict(stream.GetStreamDict()); }
  // References are not followed: their targets are decrypted under their own numbers when they are
  // loaded, and would otherwise go through decryption twice.
  void VisitIndirect(Indirect&) override {}

  // A text that isn't encrypted, though it should be, is readable for some programs only.
  bool HasFoundPlain() const noexcept { return m_found_plain; }

private:
  bool Encrypts() const {
    std::vector<unsigned char> text(1);
    m_handler.EncryptString(text, m_number, m_generation);
    return text != std::vector<unsigned char>(1);
  }

  SecurityHandler& m_handler;
  uint32_t m_number;
  uint16_t m_generation;
  bool m_found_plain = false;
};

}  // namespace

ObjParser::ObjParser(Document& doc, Filters::Filter& source) : Parser(&doc, source) {}

void ObjParser::GetObj(Indirect& object) {
  // Kept from the start, because LoadFromStream may turn the object into one in use at offset 0,
  // and the steps below still have to know that it had no offset of its own.
  const bool is_compressed = object.GetState() == Indirect::e_compressed;
  QOX_REQUIRE(is_compressed || object.GetState() == Indirect::e_in_use, "Unknown object type");
  if (is_compressed && !object.HasFlag(Indirect::e_too_deep) && LoadFromStream(object)) return;
  // This also catches the flag that LoadFromStream may just have set, so it has to come after that
  // call.
  QOX_REQUIRE(!object.HasFlag(Indirect::e_too_deep), "Exceeds maximum nesting level");
  // ReadStored leaves the keeping of number texts switched on, so it is switched off again before
  // a normal load.
  KeepNumberText(m_keep_text = false);
  // The location of a compressed object is the number of its stream, not an offset, so only the
  // search can find it in the file.
  const std::optional<Header> header = is_compressed ? FindLost(object.GetNumber()) : FindHeader(object);
  // Has to follow the header search: without a header, FindLost has run and filled
  // m_object_streams, which LoadFromAnyStream goes through.
  if (!header && LoadFromAnyStream(object)) return;
  if (!header) return;  // it stays null, as anything that a file refers to and doesn't have
  if (!is_compressed) object.SetLocation(header->offset);  // the search may find a later version once there is one
  ObjHolder value;
  try {
    value = ReadValue(*header);
  } catch (const Common::Exception&) {
    // Remembers that nesting was the cause, so that the next request fails at the check above
    // instead of parsing everything again.
    object.SetFlag(Indirect::e_too_deep, EndedTooDeep());
    throw;
  }
  Decrypt(*value, object, *header);
  // The holder lets go only after SetDirect has returned, so the value still has an owner if
  // decryption or attaching throws.
  object.SetDirect(value.get());
  value.release();
}

// Parses a fresh copy that belongs to the caller. The object itself gets no new value, and nothing
// is decrypted.
ObjHolder ObjParser::ReadStored(const Indirect& object) {
  KeepNumberText(m_keep_text = true);
  if (object.GetState() != Indirect::e_compressed) {
    const std::optional<Header> header = FindHeader(object);
    QOX_REQUIRE(header, "Object header not found");
    return ReadValue(*header);
  }
  ObjStmParser parser(StreamOf(object), *mp_doc);
  parser.KeepNumberText();
  for (size_t i = 0; i < parser.GetItems().size(); ++i)
    if (parser.GetItems()[i].number == object.GetNumber()) return parser.ReadObj(i);
  QOX_FAIL("Could not locate expected object in object stream");
}

// Leaves the stream behind the keyword, where ReadValue goes on. Anything but two operands and a
// keyword that starts with "obj" gives none, while an object number of 0 or below throws.
std::optional<ObjParser::Header> ObjParser::ReadHeader(uint64_t offset) {
  m_stream.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  if (!ParseToKeyword(true).StartsWith("obj") || m_operand_stack.Size() != 2 || !m_operand_stack.IsNumberAt(0))
    return std::nullopt;
  // A generation that is no number or doesn't fit becomes 0: "12 70000 obj" gives 0, "12 65535
  // obj" keeps 65535.
  const double generation = m_operand_stack.IsNumberAt(1) ? m_operand_stack.GetNumberAt(1) : 0;
  return Header{static_cast<uint32_t>(m_operand_stack.GetPositiveIntAt(0)),
                static_cast<uint16_t>(generation > 0 && generation <= UINT16_MAX ? generation : 0), offset};
}

std::optional<ObjParser::Header> ObjParser::FindHeader(const Indirect& object) {
  if (m_findings) CheckLayout(object.GetLocation());
  std::optional<Header> header;
  try {
    header = ReadHeader(object.GetLocation());
  } catch (const Common::Exception&) {  // other bytes than those of an object
  }
  if (header && header->number == object.GetNumber()) return header;
  const std::optional<Header> found = FindLost(object.GetNumber());
  // The damaged header is tried only if nothing at the offset could be read as a header. If the
  // table leads object 9 to "12 0 obj", that place clearly belongs to another object, and the
  // result of the search stands, even if it is none.
  return found || header ? found : ReadDamagedHeader(object);
}

// "9 x obj" or "x 0 obj": where the table has the object, this is enough.
std::optional<ObjParser::Header> ObjParser::ReadDamagedHeader(const Indirect& object) {
  const uint64_t offset = object.GetLocation();
  m_stream.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  unsigned char bytes[32];
  const StringRef text(bytes, m_stream.Read(bytes, sizeof bytes));
  const auto is_word = [](char c) { return !kWhiteSpace(static_cast<unsigned char>(c)); };
  StringRef rest = text;
  uint32_t other;
  // For object 9, "9 x obj" passes because the number agrees, and "x 0 obj" because its first word
  // is no number at all. "12 x obj" is refused, as it names another object.
  if (rest.TakeWhile(is_word).ParseUInt32(&other) && other != object.GetNumber()) return std::nullopt;
  if (!rest.ConsumePrefix(" ") || rest.TakeWhile(is_word).empty() || !rest.ConsumePrefix(" obj")) return std::nullopt;
  // Puts the stream where ReadHeader would have left it: 7 bytes behind the offset for "9 x obj".
  m_stream.Seek(static_cast<ptrdiff_t>(offset + text.size() - rest.size()), Filters::Filter::e_begin);
  return Header{object.GetNumber(), object.GetGenNum(), offset};
}

// The table may be wrong about single objects, or lead to damaged data. Then the whole file is searched, once, for what
// else it has.
std::optional<ObjParser::Header> ObjParser::FindLost(uint32_t number) {
  if (!m_lost) {
    const FileScan scan = ScanFile(*mp_doc->source);
    // Set only after the scan has succeeded, so a scan that throws is tried again with the next
    // request.
    m_lost.emplace();
    // The scan lists objects in file order and later ones overwrite earlier ones. Of an object
    // found at 100 and at 900, the one at 900 is kept, since updates are appended to a file.
    for (const FoundObject& found : scan.objects) {
      (*m_lost)[found.number] = found.offset;
      if (found.kind == FoundObject::e_object_stream) m_object_streams.push_back(found.number);
    }
  }
  const auto found = m_lost->find(number);
  if (found == m_lost->end()) return std::nullopt;
  // Reading the header again also brings the stream to the value, which ReadValue relies on.
  const std::optional<Header> header = ReadHeader(found->second);
  if (header) mp_doc->misplaced.insert(number);
  return header;
}

ObjHolder ObjParser::ReadValue(const Header& header) {
  m_operand_stack.Clear();
  StartAtDepthZero();
  // The first value is read apart from the loop, so that the white space behind it can be examined
  // before the next token is taken.
  bool is_value = Parser::GetObj();
  bool on_own_line = false;
  if (m_findings) {
    // Only the last white space counts: "5 \nendobj" is on its own line, "5\n endobj" is not,
    // because the blank resets the flag.
    while (kWhiteSpace(m_stream.Peek()))
      on_own_line = m_stream.Peek() == '\n' || m_stream.Peek() == '\r', m_stream.Get();
  }
  while (is_value) is_value = Parser::GetObj();
  if (StringRef(m_token).StartsWith("stream")) {
    const int end = m_stream.Peek();
    if (m_token != "stream" || (end != '\n' && end != '\r')) m_findings.OnDoubtful();
    int c;
    // The data begins behind the line end, so whatever else is on the line is skipped. The end of
    // the file and a zero byte stop the loop too.
    do c = m_stream.Get();
    while (c > 0 && c != '\n' && c != '\r');
    if (c == '\r' && m_stream.Peek() != '\n') m_findings.OnDoubtful();
    // A line feed behind a carriage return still belongs to the line end. Left unread, it would
    // shift the data by one byte.
    if (c == '\r' && m_stream.Peek() == '\n')
      m_stream.Get();
    else if (m_findings && (end != '\n' || c == '\r'))
      m_findings.AddFor(SyntaxFinding::wrong_end_of_stream_keyword, header.number);
    QOX_REQUIRE(m_operand_stack.Size() == 1 && m_operand_stack.GetObjAt(0)->GetType() == Obj::e_dict,
                "Stream expects a dictionary as an argument");
    const auto data = static_cast<uint64_t>(m_stream.Tell());
    // The check above makes this cast valid, and Pop hands over the ownership.
    std::unique_ptr<Dict> dict(static_cast<Dict*>(m_operand_stack.Pop()));
    return ObjHolder(new FileStream(std::move(dict), data, header.number, header.generation));
  }
  if (m_findings) CheckEnd(on_own_line);
  // "12 0 obj endobj" reads as null. Of several values the first is taken, and the others stay on
  // the stack until it is next cleared.
  if (m_operand_stack.Empty()) m_operand_stack.PushNull();
  return ObjHolder(m_operand_stack.TakeAt(0));
}

// "12 0 obj" on a line of its own, with single blanks.
void ObjParser::CheckLayout(uint64_t offset) {
  // Starts one byte early to see what stands before the number. At offset 0 there is no such byte,
  // and that test is left out.
  m_stream.Seek(static_cast<ptrdiff_t>(offset ? offset - 1 : 0), Filters::Filter::e_begin);
  unsigned char bytes[64];
  StringRef text(bytes, m_stream.Read(bytes, sizeof bytes));
  auto is_eol = [](char c) { return c == '\n' || c == '\r'; };
  // Tables may also lead to the end of the line before.
  if (offset && !is_eol(text.TakeFront(1).Front()) && !is_eol(text.Front()))
    m_findings.Add(SyntaxFinding::object_not_on_own_line);
  text.TakeWhile(is_eol);
  text.TakeWhile([](char c) { return IsDigit(c); });
  // In "12  0 obj" the second blank is reported here, and trimmed below so that the checks behind
  // it still start at the generation.
  if (!text.ConsumePrefix(" ") || !IsDigit(text.Front())) m_findings.Add(SyntaxFinding::object_number_not_parted);
  text = text.TrimStart(" ");
  text.TakeWhile([](char c) { return IsDigit(c); });
  if (!text.ConsumePrefix(" ") || text.Front() != 'o') m_findings.Add(SyntaxFinding::generation_not_parted);
  text = text.TrimStart(" ");
  if (text.ConsumePrefix("obj") && !is_eol(text.Front())) m_findings.Add(SyntaxFinding::text_behind_obj);
}

// Depends on the token that ended the value and on the stream standing right behind it, so nothing
// may be read in between.
void ObjParser::CheckEnd(bool on_own_line) {
  if (!on_own_line && StringRef(m_token).StartsWith("e")) m_findings.Add(SyntaxFinding::endobj_not_on_own_line);
  if (const int next = m_stream.Peek(); next != '\n' && next != '\r') m_findings.Add(SyntaxFinding::text_behind_endobj);
}

Indirect& ObjParser::StreamOf(const Indirect& compressed) {
  const uint64_t number = compressed.GetLocation();
  QOX_REQUIRE(number < mp_doc->xref.GetSize(), "Bad obj stream");
  Indirect* stream = *mp_doc->xref.GetEntry(number);
  // The stream must itself lie in the file. A compressed one would need yet another object stream,
  // and such a chain could lead back to its start.
  QOX_REQUIRE(stream && stream->GetState() == Indirect::e_in_use && stream->IsStream(), "Bad obj stream");
  if (m_findings.Level() == 1 || m_findings.Level() == 2)
    m_findings.AddFor(SyntaxFinding::object_stream, stream->GetNumber());
  return *stream;
}

bool ObjParser::LoadFromStream(const Indirect& object) {
  // Copied, because the loop below resets the location of the object itself too.
  const uint64_t stream = object.GetLocation();
  try {
    LoadCompressedObjects(StreamOf(object));
  } catch (const Common::Exception&) {
    // A missing password is no damage, so it is reported to the caller and doesn't start a search
    // of the file.
    if (mp_doc->IsLocked())
      QOX_FAIL("The document is encrypted: its objects can't be read before InitStdSecurityHandler gets its password");
    m_findings.OnCorrupt();
    return false;
  }
  // Free counts as settled as well: LoadCompressedObjects marks values so that can't be read.
  if (object.Loaded() || object.IsFree()) return true;
  // The stream doesn't have it, nor what else is still missing: it is not decoded again for each of these.
  for (Indirect* other : mp_doc->xref) {
    if (!other || other->GetState() != Indirect::e_compressed || other->GetLocation() != stream || other->Loaded() ||
        other->HasFlag(Indirect::e_too_deep))
      continue;
    // As objects in use, these go through FindHeader to the search of the file when they are asked
    // for.
    other->SetState(Indirect::e_in_use);
    other->SetLocation(0);
  }
  return false;
}

// The table may name the wrong stream as well.
bool ObjParser::LoadFromAnyStream(Indirect& object) {
  // The map is built only once. Built before the password is there, it would stay without the
  // streams that can't be decoded yet.
  if (mp_doc->IsLocked()) return false;
  if (!m_packed) {
    // Set before the loop, because reading these streams can load further objects and lead back
    // here. A nested call then uses the unfinished map instead of starting over.
    m_packed.emplace();
    for (uint32_t number : m_object_streams) {
      try {
        const ObjStmParser stream(*mp_doc->GetObj(number), *mp_doc);
        for (const ObjStmParser::Item& item : stream.GetItems()) (*m_packed)[item.number] = number;
      } catch (const Common::Exception&) {  // its objects are lost for good
      }
    }
  }
  const auto found = m_packed->find(object.GetNumber());
  if (found == m_packed->end()) return false;
  mp_doc->misplaced.insert(object.GetNumber());
  // LoadCompressedObjects fills only entries that name its stream, so the entry is pointed at the
  // one that was found.
  object.SetState(Indirect::e_compressed);
  object.SetLocation(found->second);
  try {
    LoadCompressedObjects(*mp_doc->GetObj(found->second));  // whatever the table says of it
  } catch (const Common::Exception&) {
    return false;
  }
  return object.Loaded();
}

// Fills every entry that still waits for this stream, so that neighbours need no second decoding.
// Strings are not decrypted here, since PDF encrypts an object stream as a whole.
void ObjParser::LoadCompressedObjects(Indirect& stream) {
  ObjStmParser parser(stream, *mp_doc);
  const std::vector<ObjStmParser::Item>& items = parser.GetItems();
  for (size_t i = 0; i < items.size(); ++i) {
    const uint32_t number = items[i].number;
    Indirect* object = number && number < mp_doc->xref.GetSize() ? *mp_doc->xref.GetEntry(number) : nullptr;
    // Newer versions of an object lie elsewhere.
    if (!object || object->GetState() != Indirect::e_compressed || object->GetLocation() != stream.GetNumber() ||
        object->Loaded())
      continue;
    if (ObjHolder value = parser.ReadObj(i)) {
      object->SetDirect(value.get());
      value.release();
    } else if (parser.EndedTooDeep()) {
      object->SetFlag(Indirect::e_too_deep, true);
    } else {
      object->SetState(Indirect::e_free);
    }
  }
}

void ObjParser::Decrypt(Obj& value, const Indirect& object, const Header& header) {
  SecurityHandler* handler = mp_doc->crypt.loaded.get();
  if (!handler) return;
  // Not asked for by its key: while it is being loaded, it still counts as missing.
  for (auto [key, entry] : (*mp_doc->xref.GetEntry(0))->Entries())
    if (entry == &object && key->Text() == "Encrypt") return;
  if (const Obj* const type = value.IsStream() ? value.FindObj(N::Type) : nullptr; type && type->IsName(N::XRef))
    return;  // a table of objects is never encrypted
  // Number and generation are those of the header in the file, as the generation in the table may
  // differ.
  StringDecrypter decrypter(*handler, header.number, header.generation);
  value.Accept(decrypter);
  if (decrypter.HasFoundPlain()) m_findings.OnDoubtful();
}

bool ObjParser::ContainerOperator(StringRef token) { return PushReference(token); }

void ObjParser::PushNumber(double value) {
  if (m_keep_text)
    m_operand_stack.PushObj(new OriginalStringNumber(value, m_token));
  else
    Parser::PushNumber(value);
}

bool NumberTextLookup::Find(const Obj& number, std::string* text) {
  const Indirect* object = number.GetIndirect();
  if (!object || !object->GetLocation()) return false;
  if (object != m_last) ReadTexts(*object);
  const auto stored = m_texts.find(&number);
  // A number that was changed since loading has no stored text: "1.50" is given back while the
  // value is 1.5, but not once it is 2.
  if (stored == m_texts.end() || stored->second->GetNumber() != number.GetNumber()) return false;
  *text = stored->second->Text();
  return true;
}

// Walks the value as it is and the one in the file side by side.
void NumberTextLookup::ReadTexts(const Indirect& object) {
  // Set before reading, so that an object that can't be read is remembered with no texts and not
  // tried again for each of its numbers.
  m_last = &object;
  // The texts point into m_stored, so they are dropped before it is.
  m_texts.clear();
  m_stored.reset();
  try {
    m_stored = m_doc.GetLoader(object).ReadStored(object);
  } catch (const Common::Exception&) {  // no text is known then
    return;
  }
  std::vector<std::pair<const Obj*, const Obj*>> pairs{{object.Loaded(), m_stored.get()}};
  while (!pairs.empty()) {
    const auto [now, stored] = pairs.back();
    pairs.pop_back();
    // References end the walk, as their targets are objects of their own. Where the types differ,
    // the places no longer correspond.
    if (!now || !stored || now->IsIndirect() || stored->IsIndirect() || now->GetType() != stored->GetType()) continue;
    if (stored->HasOriginalText()) {
      m_texts.emplace(now, static_cast<const OriginalStringNumber*>(stored));
    } else if (now->IsArray()) {
      // Elements are paired by index up to the shorter length. If an edit has shifted them, Find
      // still rejects pairs whose numbers differ.
      for (size_t i = std::min(now->Size(), stored->Size()); i-- > 0;)
        pairs.emplace_back(now->GetAt(i), stored->GetAt(i));
    } else if (now->IsContainer()) {
      for (auto [key, value] : now->Entries()) pairs.emplace_back(value, stored->FindObj(*key));
    }
  }
}

}  // namespace qox::SDF
