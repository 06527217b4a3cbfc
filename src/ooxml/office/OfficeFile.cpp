/*
 * Tells the kinds of office files apart by their first bytes and then by their inner streams or
 * parts, and opens them as packages with a main part. DetermineOfficeFileType only names the kind,
 * while OpenOfficeFile goes on and leads RTF, Word 2003 XML and the old binary files through
 * converters into the same OfficeFile that a zip archive gives. A package with a password is
 * decrypted first and then takes the place of the source, so it passes the same checks as a plain
 * one. Whatever Common::Exception is raised on the way leaves OpenOfficeFile as an OOXMLException.
 */
#include "ooxml/office/OfficeFile.h"

#include <algorithm>
#include <array>

#include "io/packages/XMLParser.h"
#include "io/packages/ZipFile.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "legacy/excel/file/OldWorkbook.h"
#include "legacy/excel/sheet/OldExcel.h"
#include "legacy/rtf/story/Rtf.h"
#include "legacy/slides/deck/OldSlides.h"
#include "legacy/word/text/OldWord.h"
#include "ooxml/office/EncryptedPackage.h"
#include "ooxml/office/OfficeErrors.h"
#include "ooxml/office/Word2003Package.h"

namespace qox::OOXML {

namespace {

constexpr StringRef kByteOrderMark = "\xEF\xBB\xBF";

std::string ReadStart(Filters::Filter& source, size_t size) {
  std::string start(size, '\0');
  const std::unique_ptr<Filters::Filter> stream = source.CreateInputIterator();
  stream->Seek(0, Filters::Filter::e_begin);
  Filters::FilterReader reader(*stream);
  // Cuts the text to what was really read. A file of 3 bytes gives 3 characters, not 8 padded with
  // zeros, and the tests for longer beginnings simply fail.
  start.resize(reader.Read(reinterpret_cast<unsigned char*>(start.data()), size));
  return start;
}

// Looks for a word within the content type, so that templates and files with macros count as well:
// "application/vnd.ms-word.document.macroEnabled.main+xml" holds "vnd.ms-word" and is a docx.
OfficeFileType GetTypeOfPart(StringRef content_type) {
  constexpr std::pair<StringRef, OfficeFileType> kWords[] = {
      {"wordprocessingml", OfficeFileType::docx}, {"vnd.ms-word", OfficeFileType::docx},
      {"presentationml", OfficeFileType::pptx},   {"vnd.ms-powerpoint", OfficeFileType::pptx},
      {"spreadsheetml", OfficeFileType::xlsx},    {"vnd.ms-excel", OfficeFileType::xlsx},
  };
  for (const auto& [word, type] : kWords)
    if (content_type.Find(word) != StringRef::kNotFound) return type;
  return OfficeFileType::unknown;
}

// Some programs declare their main part as mere XML: then its first element tells.
OfficeFileType GetTypeOfContent(opc::Part& part) {
  const std::unique_ptr<Filters::Filter> stream = part.Open();
  if (!stream) return OfficeFileType::unknown;
  Filters::FilterReader reader(*stream);
  XML::XMLParser parser(reader, false);
  if (!parser.Advance()) return OfficeFileType::unknown;
  const StringRef name = parser.m_element_name;
  // Names have the form namespace@element. Only the end is compared, so the element may belong to
  // any namespace.
  if (name.EndsWith("@document")) return OfficeFileType::docx;
  if (name.EndsWith("@presentation")) return OfficeFileType::pptx;
  return name.EndsWith("@workbook") ? OfficeFileType::xlsx : OfficeFileType::unknown;
}

OfficeFile OpenPackage(std::unique_ptr<Filters::Filter> source) {
  OfficeFile file;
  // The package lies on the heap, so an OfficeFile can be moved while main, which points into the
  // package, stays valid. It must not be used once the package is gone.
  file.package = std::make_unique<opc::Package>(std::make_shared<Filters::zip::ZipFile>(std::move(source)));
  file.main = file.package->Related("/officeDocument");
  if (file.main) file.type = GetTypeOfPart(file.main->ContentType());
  // The declared type comes first, and the part is only parsed if that says nothing. Without a
  // main part the type stays unknown.
  if (file.main && file.type == OfficeFileType::unknown) file.type = GetTypeOfContent(*file.main);
  return file;
}

// A damaged one counts as an unknown file.
OfficeFile OpenAnyPackage(std::unique_ptr<Filters::Filter> source) {
  try {
    return OpenPackage(std::move(source));
  } catch (const Common::BadAllocException&) {
    // Lack of memory says nothing about the file, so it isn't taken for damage.
    throw;
  } catch (const Common::Exception&) {
    return {};
  }
}

OfficeFile OpenWord2003(Filters::Filter& source) {
  source.Seek(0, Filters::Filter::e_begin);
  Filters::FilterReader reader(source);
  OfficeFile file{OfficeFileType::docx, ReadWord2003(reader)};
  file.main = file.package->Related("/officeDocument");
  return file;
}

OfficeFile OpenRtf(Filters::Filter& source, RunInfo& info) {
  source.Seek(0, Filters::Filter::e_begin);
  // The bytes are a temporary that lives until the end of this statement, thus throughout the
  // conversion.
  OfficeFile file{OfficeFileType::docx, Legacy::ConvertRtf(ByteSpan(Filters::ReadAll(source)), info)};
  file.main = file.package->Related("/officeDocument");
  return file;
}

OfficeFileType GetTypeOfXml(Filters::Filter& source) {
  const std::unique_ptr<Filters::Filter> stream = source.CreateInputIterator();
  stream->Seek(0, Filters::Filter::e_begin);
  Filters::FilterReader reader(*stream);
  XML::XMLParser parser(reader, false);
  // The name is only looked at after Advance has found an element; an empty or broken text is no
  // Word file.
  const bool is_word = parser.Advance() && parser.m_element_name == kWord2003Namespace.ToStdString() + "@wordDocument";
  return is_word ? OfficeFileType::word_2003_xml : OfficeFileType::unknown;
}

OfficeFileType GetTypeOfCompound(const Legacy::CompoundFile& file) {
  // The first stream found decides, so the order matters: a file with "EncryptionInfo" counts as
  // encrypted whatever else it holds, and one with both "WordDocument" and "Workbook" is a doc.
  constexpr std::pair<StringRef, OfficeFileType> kStreams[] = {{"EncryptionInfo", OfficeFileType::encrypted},
                                                               {"WordDocument", OfficeFileType::doc},
                                                               {"PowerPoint Document", OfficeFileType::ppt},
                                                               {"Workbook", OfficeFileType::xls},
                                                               {"Book", OfficeFileType::xls}};
  for (const auto& [name, type] : kStreams)
    if (file.Find(name)) return type;
  return OfficeFileType::unknown;
}

Legacy::CompoundFile ReadCompound(Filters::Filter& source) {
  const std::unique_ptr<Filters::Filter> stream = source.CreateInputIterator();
  stream->Seek(0, Filters::Filter::e_begin);
  return Legacy::CompoundFile(Filters::ReadAll(*stream));
}

// Callers know these words.
#define QOX_NOT_CONVERTED "Unable to convert this document from binary to OOXML form. "

constexpr const char* kUnknownFile = QOX_NOT_CONVERTED "File is not a valid zip archive.";

constexpr const char* kOlderDocument =
    QOX_NOT_CONVERTED "Documents of WordPerfect, and of Word before version 6, need an installed LibreOffice.";

// Files of 1997 to 2003 take the road of the new ones, as packages in memory.
struct OldKind {
  OfficeFileType old_type, new_type;
  // Takes the compound file by value: the caller moves it in and can't search it afterwards.
  std::unique_ptr<opc::Package> (*convert)(Legacy::CompoundFile file, StringRef password, RunInfo& info);
};
constexpr OldKind kOldKinds[] = {{OfficeFileType::doc, OfficeFileType::docx, Legacy::ConvertOldWord},
                                 {OfficeFileType::xls, OfficeFileType::xlsx, Legacy::ConvertOldWorkbook},
                                 {OfficeFileType::ppt, OfficeFileType::pptx, Legacy::ConvertOldSlides}};

OfficeFile OpenOldFile(Legacy::CompoundFile compound, const OfficeOptions& options, RunInfo& info) {
  const OfficeFileType type = GetTypeOfCompound(compound);
  // For xls this finds the row that leads to xlsx and ConvertOldWorkbook. Types without a row,
  // such as unknown and encrypted, end in an error below.
  const auto* kind = std::ranges::find(kOldKinds, type, &OldKind::old_type);
  if (kind == std::end(kOldKinds)) {
    if (compound.Find("PP40"))
      QOX_FAIL_BAD_DOCUMENT(QOX_NOT_CONVERTED "Presentations of PowerPoint 95 can't be converted.");
    QOX_FAIL_BAD_DOCUMENT(kUnknownFile);
  }
  try {
    OfficeFile file{kind->new_type, kind->convert(std::move(compound), options.password, info)};
    file.main = file.package->Related("/officeDocument");
    return file;
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception& error) {
    // A code other than 0 has a meaning for callers, so that error passes with its own text. Those
    // with code 0 get the usual opening words in front of their message.
    if (error.GetErrorCode() != 0) throw;  // as of a wrong password
    QOX_FAIL_BAD_DOCUMENT((QOX_NOT_CONVERTED + error.GetMessage()).c_str());
  }
}

}  // namespace

bool IsOlderDocument(Filters::Filter& source) {
  constexpr StringRef kStarts[] = {"\xFFWPC", "\x9B\xA5", "\xDB\xA5", "\x31\xBE", "\x32\xBE"};
  // Four bytes are enough for the longest of these beginnings.
  const std::string start = ReadStart(source, 4);
  return std::ranges::any_of(kStarts, [&](StringRef one) { return StringRef(start).StartsWith(one); });
}

OfficeFileType DetermineOfficeFileType(Filters::Filter& source) {
  try {
    // Eight bytes hold a byte order mark of three and the five of "<?xml" or "{\rtf" behind it.
    const std::string start = ReadStart(source, 8);
    StringRef text = start;
    if (text.StartsWith("PK")) {
      // OpenPackage takes ownership of its stream, but the source belongs to the caller, so the
      // package gets another one. It is destroyed at once; only the type is kept.
      std::unique_ptr<Filters::Filter> stream = source.CreateInputIterator();
      stream->Seek(0, Filters::Filter::e_begin);
      return OpenPackage(std::move(stream)).type;
    }
    if (Legacy::CompoundFile::IsCompoundFile(text)) return GetTypeOfCompound(ReadCompound(source));
    // Zip archives and compound files are tested before this, on the untouched bytes; only texts
    // may begin with the mark.
    text.ConsumePrefix(kByteOrderMark);
    if (text.StartsWith("<?xml")) return GetTypeOfXml(source);
    if (text.ConsumePrefixIgnoreCase("{\\rtf")) return OfficeFileType::rtf;
  } catch (const Common::Exception&) {
    return OfficeFileType::unknown;
  }
  return OfficeFileType::unknown;
}

OfficeFile OpenOfficeFile(std::unique_ptr<Filters::Filter> source, const OfficeOptions& options, RunInfo& info) {
  const TimedSection timed(info.timer, SectionTimer::e_parsing);
  try {
    if (Legacy::CompoundFile::IsCompoundFile(ReadStart(*source, 8))) {
      Legacy::CompoundFile file = ReadCompound(*source);
      // This question must come first, as OpenOldFile has no converter for encrypted packages and
      // would refuse them.
      if (!IsEncryptedPackage(file)) return OpenOldFile(std::move(file), options, info);
      const std::vector<unsigned char> package = DecryptPackage(file, options.password);
      // The decrypted bytes end with this block, hence the copy. From here on the source is the
      // inner package.
      source = Filters::ExtSharedBufInputFilter::CreateFromCopy(package.data(), package.size());
    }
    // Such workbooks aren't compound files, and have a message of their own that must come before
    // the general one below.
    if (Legacy::BeginsTooOldWorkbook(ReadStart(*source, 4)))
      QOX_FAIL_BAD_DOCUMENT((QOX_NOT_CONVERTED + std::string(Legacy::kTooOldWorkbook)).c_str());
    if (StringRef(ReadStart(*source, 2)) != "PK") {
      const OfficeFileType type = DetermineOfficeFileType(*source);
      if (type == OfficeFileType::rtf) return OpenRtf(*source, info);
      // IsOlderDocument only chooses the message here; the file is refused either way.
      if (type != OfficeFileType::word_2003_xml)
        QOX_FAIL_BAD_DOCUMENT(IsOlderDocument(*source) ? kOlderDocument : kUnknownFile);
      return OpenWord2003(*source);
    }
    // The source is given away here and must not be read any more.
    OfficeFile file = OpenAnyPackage(std::move(source));
    if (file.type == OfficeFileType::unknown) QOX_FAIL_BAD_DOCUMENT(kUnknownFile);
    return file;
  } catch (const OOXMLException&) {
    throw;
  } catch (const Common::Exception& error) {
    // Gives the error the type that callers expect, but keeps its place, message and code, so that
    // a wrong password can still be told by its code.
    throw OOXMLBadOfficeDocException(error.GetCondExpr().c_str(), error.GetLineNum(), error.GetFileName().c_str(),
                                     error.GetFunction().c_str(), error.GetMessage().c_str(), error.GetErrorCode());
  }
}

}  // namespace qox::OOXML
