/*
 * Fills a Message from the text of a mail file. The fields of the outermost head come first, then
 * a PartReader walks the tree of parts, returns the richest text as the body and puts attachments
 * and other leftovers into the message's files. Whether a text has been seen is remembered across
 * the whole walk, so the order of the parts matters.
 */
#include "legacy/mail/mime/MimeMessage.h"

#include "base/core/Exception.h"
#include "legacy/mail/mime/MimePart.h"

namespace qox::Legacy {

namespace {

struct BodyText {
  MailBody kind = MailBody::none;
  std::string text;
};

std::string GetName(const MimePart& part) {
  std::string name = part.head.GetParameter("Content-Disposition", "filename");
  return name.empty() ? part.head.GetParameter("Content-Type", "name") : name;
}

MailBody GetKind(const MimePart& part) {
  const std::string type = part.head.GetToken("Content-Type");
  // A part without a type counts as plain text; other types of text, such as text/calendar, become
  // files.
  return type == "text/html" ? MailBody::html : type.empty() || type == "text/plain" ? MailBody::text : MailBody::none;
}

// Goes through the parts. What isn't text to be read becomes a file.
class PartReader {
public:
  explicit PartReader(std::vector<MailFile>& files) : m_files(files) {}

  BodyText Read(const MimePart& part, int depth = 0) {
    // A multipart nested too deep isn't opened, which bounds the recursion; having no kind of its
    // own, it ends up as a file.
    if (part.IsMultipart() && depth < kDeepestMimePart) return ReadMultipart(part, depth);
    const MailBody kind = GetKind(part);
    const std::string name = GetName(part);
    // A named text is a file once another text came before it; until then it may be the body.
    const bool is_file = kind == MailBody::none || part.head.GetToken("Content-Disposition") == "attachment" ||
                         (!name.empty() && m_has_text);
    if (is_file) {
      const StringRef id = part.head.Find("Content-ID").Trim("<> ");
      AddFile({.name = name,
               .data = {},
               .id = id.ToStdString(),
               .location = part.head.GetText("Content-Location"),
               .type = part.head.GetToken("Content-Type")},
              part.Decode());
      return {};
    }
    m_has_text = true;
    return {kind, DecodeMailText(part.Decode(), part.head.GetParameter("Content-Type", "charset"))};
  }

private:
  BodyText ReadMultipart(const MimePart& part, int depth) {
    const bool is_alternative = part.head.GetToken("Content-Type") == "multipart/alternative";
    BodyText all;
    for (const StringRef text : part.Split()) {
      BodyText one = Read(MimePart(text), depth + 1);
      // Leaves the richer kind in all and the weaker in one. In a mixed part, a text followed by
      // HTML makes the HTML the body and the text a nameless file; among alternatives the text is
      // dropped.
      if (one.kind > all.kind) std::swap(one, all);
      if (is_alternative || one.kind == MailBody::none) continue;
      if (one.kind == all.kind)  // such as a text behind a picture
        all.text += "\r\n" + one.text;
      else
        AddFile({}, one.text);
    }
    return all;
  }

  void AddFile(MailFile file, const std::string& data) {
    // Keeps the promise that a file's data is never empty.
    if (data.empty()) return;
    file.data = ByteSpan({data.begin(), data.end()});
    m_files.push_back(std::move(file));
  }

  std::vector<MailFile>& m_files;
  bool m_has_text = false;
};

Message::Importance GetImportance(const MimeHead& head) {
  const std::string word = head.GetToken("Importance");
  return word == "high"  ? Message::Importance::high
         : word == "low" ? Message::Importance::low
                         : Message::Importance::normal;
}

}  // namespace

Message ReadMimeMessage(StringRef file) {
  // A mark or an empty line in front would spoil the first field or end the head at once.
  file.ConsumePrefix("\xEF\xBB\xBF");
  const MimePart part(file.TrimStart("\r\n"));
  const MimeHead& head = part.head;
  Message message;
  message.from = head.GetText("From");
  message.sent = head.GetText("Date");
  message.subject = head.GetText("Subject");
  QOX_REQUIRE(!message.from.empty() || !message.sent.empty() || !message.subject.empty(), "The file is no message.");
  message.to = head.GetText("To");
  message.cc = head.GetText("Cc");
  message.bcc = head.GetText("Bcc");
  message.importance = GetImportance(head);
  BodyText body = PartReader(message.files).Read(part);
  message.kind = body.kind;
  message.body = std::move(body.text);
  return message;
}

}  // namespace qox::Legacy
