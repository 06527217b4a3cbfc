/*
 * Tests ReadMimeMessage and FindWebPage on small messages written out as string literals. The
 * first test covers decoded subjects and file names, the next how parts are split between the body
 * and the files, the last two very deep nesting and the page inside a web archive. Describe
 * flattens a message into one string, so that a single comparison covers the kind, the body and
 * the files with their order.
 */
#include "legacy/mail/mime/MimeMessage.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "legacy/mail/mime/MimePart.h"

namespace qox::Legacy {
namespace {

TEST(MimeMessage, HeadsAreDecoded) {
  // Blanks between two encoded words vanish, those next to plain words stay. An unknown encoding
  // such as X leaves the word as written, and a byte that is no UTF-8, such as E9, is read as a
  // Western letter.
  constexpr std::pair<const char*, const char*> kSubjects[] = {
      {"=?UTF-8?Q?Gr=C3=BC=C3=9Fe?=", "Grüße"},
      {"=?utf-8?q?Gr=C3=BC?= =?utf-8?b?w59l?= an =?iso-8859-15?Q?=A4_1?=", "Grüße an € 1"},
      {"=?utf-8?Q?=C3?=\r\n =?utf-8?Q?=BC?=", "ü"},  // a character may begin in one word and end in the next
      {"=?iso-2022-jp?B?GyRCRnxLXBsoQg==?=", "日本"},
      {"=?utf-8?X?a?= =? b", "=?utf-8?X?a?= =? b"},
      {"a long\r\n  line", "a long  line"},
      {"caf\xE9", "café"},
  };
  for (const auto& [written, text] : kSubjects)
    EXPECT_EQ(ReadMimeMessage("Subject: " + std::string(written) + "\r\n\r\nx").subject, text);
  // A head whose one field is unknown is refused, which is why the other inputs of ReadMimeMessage
  // have From or Subject.
  EXPECT_THROW(ReadMimeMessage("Hello: you\n\nx"), Common::Exception);

  // Quotes protect semicolons, numbered pieces are joined and win over a plain filename, and the
  // character set named in the first piece decodes its %E4 to "ä".
  constexpr std::pair<const char*, const char*> kNames[] = {
      {"filename=\"a \\\"b\\\"; c.pdf\"; size=3", "a \"b\"; c.pdf"},
      {"FileName = a.pdf ; x=y", "a.pdf"},
      {"filename*0*=iso-8859-1'de'%E4%20; filename*1=b.pdf; filename=x", "ä b.pdf"},
      {"filename*=utf-8''%E2%82%AC.pdf", "€.pdf"},
      {"filename=\"=?utf-8?Q?=E2=82=AC.pdf?=\"", "€.pdf"},
  };
  for (const auto& [written, name] : kNames) {
    const std::string head = "From: a\nContent-Type: image/png\nContent-Disposition: attachment; ";
    const Message message = ReadMimeMessage(head + written + "\n\nx");
    ASSERT_EQ(message.files.size(), 1u);
    EXPECT_EQ(message.files[0].name, name);
  }
}

// Files stand in brackets, as name=content.
std::string Describe(std::string file) {
  // `file` goes on with the head that From begins, so a case that starts with a line break ends
  // the head at once.
  const Message message = ReadMimeMessage("From: a\n" + file);
  std::string text = (message.kind == MailBody::html ? "html " : "") + message.body;
  for (const MailFile& one : message.files) text += "[" + one.name + "=" + one.data.AsText().ToStdString() + "]";
  return text;
}

TEST(MimeMessage, PartsAreTheBodyOrFiles) {
  // The last line break belongs to the boundary behind it, so "hi" comes back without one. Where
  // no boundary follows, as in the case "without an end", it stays in the text.
  const auto part = [](const std::string& head, const std::string& text) {
    return "--b\r\n" + head + "\r\n\r\n" + text + "\r\n";
  };
  const std::string mixed = "Content-Type: multipart/mixed; boundary=b\r\n\r\nignored\r\n", end = "--b--\r\nignored";
  const std::string plain = part("Content-Type: text/plain", "hi"), html = part("Content-Type: text/html", "<p>");
  const std::string attached = part("Content-Type: text/plain\r\nContent-Disposition: attachment; filename=a", "A");
  const std::string shown = part("Content-Type: application/pdf; name=p\r\nContent-Disposition: inline", "P");
  EXPECT_EQ(Describe("\nhi\n"), "hi\n");
  EXPECT_EQ(Describe("Content-Type: multipart/alternative; boundary=\"b\"\r\n\r\n" + plain + html + end), "html <p>");
  EXPECT_EQ(Describe(mixed + attached + plain + shown + plain + end), "hi\r\nhi[a=A][p=P]");
  EXPECT_EQ(Describe(mixed + plain + html), "html <p>\r\n[=hi]") << "without an end";
  EXPECT_EQ(Describe(mixed + part("Content-Type: message/rfc822", "From: c\r\n\r\nd") + end), "[=From: c\r\n\r\nd]");
  // The line break inside the Base64 is skipped and the missing padding accepted: 4uQ still gives
  // the two bytes E2 E4, "вд".
  EXPECT_EQ(Describe("Content-Type: text/plain; charset=windows-1251\nContent-Transfer-Encoding: Base64\n\nz/Dg\n4uQ"),
            "Правд");
  EXPECT_EQ(Describe("Content-Transfer-Encoding: quoted-printable\n\na=\nb=3D=  \r\nc=C3=BC \r\n=4G"), "ab=cü\r\n=4G");
}

TEST(MimeMessage, PartsInEachOtherEnd) {
  std::string file = "From: a\n";
  // Each part holds the next one and none is closed, so a reader that called itself for each level
  // would go 10,000 calls deep.
  for (int i = 0; i < 10'000; ++i) {
    const std::string boundary = std::to_string(i);
    file += "Content-Type: multipart/mixed; boundary=x" + boundary + "\n\n--x" + boundary + "\n";
  }
  EXPECT_EQ(ReadMimeMessage(file).files.size(), 1u);
}

TEST(MimeMessage, WebArchivesHaveAPage) {
  EXPECT_EQ(
      FindWebPage("Content-Type: multipart/related; boundary=b\n\n--b\nContent-Type: text/css\n\nx\n--b\n"
                  "Content-Type: text/html; charset=utf-8\nContent-Transfer-Encoding: quoted-printable\n\n<p=\n>"),
      "<p>");
  EXPECT_FALSE(FindWebPage("any: text\n\n<p>"));
}

}  // namespace
}  // namespace qox::Legacy
