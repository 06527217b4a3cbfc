#include "legacy/mail/page/MailPage.h"

#include <algorithm>
#include <array>

#include "base/core/Ascii.h"
#include "io/schema/office/Tokens.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;

struct Language {
  StringRef locale;  // what it begins with
  StringRef from, to, bcc, cc, sent, subject, importance, high, low;
};

// The first one that fits. English stands at the end, for all others.
constexpr Language kLanguages[] = {
    {"de", "Von:", "An:", "Bcc:", "Cc:", "Gesendet:", "Betreff:", "Priorität:", "Hoch", "Niedrig"},
    {"ro", "De la:", "Către:", "Bcc:", "Cc:", "Trimis:", "Subiect:", "Importanță:", "Maxim", "Minim"},
    {"fr", "De:", "À:", "Bcc:", "Cc:", "Envoyé:", "Objet:", "Importance:", "Haute", "Faible"},
    {"ja", "差出人:", "宛先:", "Bcc:", "抄送:", "送信日時:", "件名:", "重要度:", "高", "低"},
    {"zh-tw", "寄件者:", "收件者:", "Bcc:", "副本:", "寄件日期:", "主旨:", "重要性:", "高", "低"},
    {"zh-hk", "寄件者:", "收件者:", "Bcc:", "副本:", "寄件日期:", "主旨:", "重要性:", "高", "低"},
    {"zh-mo", "寄件者:", "收件者:", "Bcc:", "副本:", "寄件日期:", "主旨:", "重要性:", "高", "低"},
    {"zh-hant", "寄件者:", "收件者:", "Bcc:", "副本:", "寄件日期:", "主旨:", "重要性:", "高", "低"},
    {"zh", "发件人:", "收件人:", "Bcc:", "抄送:", "发送时间:", "主题:", "重要性:", "高", "低"},
    {"ko", "보낸 사람:", "받는 사람:", "Bcc:", "참조:", "보낸 날짜:", "제목:", "중요도:", "높음", "낮음"},
    {"ar", "من:", "إلى:", "Bcc:", "نسخة:", "تاريخ الإرسال:", "الموضوع:", "الأهمية:", "عالية", "منخفضة"},
    {"", "From:", "To:", "Bcc:", "Cc:", "Sent:", "Subject:", "Importance:", "High", "Low"},
};

const Language& GetLanguage(StringRef locale) {
  std::string wanted = ToLower(locale.ToStdString());
  std::ranges::replace(wanted, '_', '-');
  return *std::ranges::find_if(kLanguages,
                               [&](const Language& one) { return StringRef(wanted).StartsWith(one.locale); });
}

struct Row {
  StringRef label;
  std::string value;
};

std::vector<Row> ListRows(const Message& message, StringRef locale) {
  const Language& words = GetLanguage(locale);
  const std::string address = message.address.empty() ? "" : " <" + message.address + ">";
  const StringRef importance = message.importance == Message::Importance::high  ? words.high
                               : message.importance == Message::Importance::low ? words.low
                                                                                : StringRef();
  std::vector<Row> rows{{words.from, message.from + address},
                        {words.sent, message.sent},
                        {words.to, message.to},
                        {words.cc, message.cc},
                        {words.bcc, message.bcc},
                        {words.subject, message.subject},
                        {words.importance, importance.ToStdString()}};
  std::erase_if(rows, [](const Row& row) { return row.value.empty(); });
  return rows;
}

}  // namespace

std::string MakeTextPage(const Message& message, StringRef locale) {
  constexpr size_t kLabel = 11;  // characters, so that all values begin at the same tab
  std::string page = "\xEF\xBB\xBF";
  for (const Row& row : ListRows(message, locale)) {
    const size_t length = std::ranges::count_if(row.label, [](char c) { return (c & 0xC0) != 0x80; });
    page += row.label.ToStdString() + std::string(kLabel - std::min(length, kLabel), ' ') + "\t" + row.value + "\r\n";
  }
  return page + "\r\n" + message.body;
}

void AddMailHeader(const Message& message, StringRef locale, XML::Tree& tree, const XML::Node& body) {
  constexpr int kLabel = 87 * 20;  // its width in twips
  const auto add_text = [&](const XML::Node& run, StringRef text) {
    const XML::Node& node = tree.Insert(run, el::t);
    tree.Set(node, w::Text::xml_space, "preserve");
    tree.SetText(node, text);
  };
  for (const Row& row : ListRows(message, locale)) {
    const XML::Node& paragraph = tree.Insert(body, el::p);
    const XML::Node& indent = tree.Insert(tree.Insert(paragraph, el::pPr), el::ind);
    SetNumber(tree, indent, w::Ind::left.name, kLabel);
    SetNumber(tree, indent, w::Ind::hanging.name, kLabel);
    const XML::Node& label = tree.Insert(paragraph, el::r);
    tree.Insert(tree.Insert(label, el::rPr), el::b);
    add_text(label, row.label);
    const XML::Node& value = tree.Insert(paragraph, el::r);
    tree.Insert(value, el::tab);
    add_text(value, row.value);
  }
  tree.Insert(body, el::p);
}

}  // namespace qox::Legacy
