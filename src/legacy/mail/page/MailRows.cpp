/*
 * Turns the fields of a message into labelled rows for a header. The locale picks one entry of a
 * constant table, then all rows are built in their final order, and those without a value are
 * dropped at the end. The labels refer to string literals of that table, so they outlive the
 * message, while the values are strings of their own.
 */
#include "legacy/mail/page/MailRows.h"

#include <algorithm>

#include "base/core/Ascii.h"

namespace qox::Legacy {

namespace {

// One entry of the table; `high` and `low` are values for the importance row, the other words are
// labels.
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

// Takes the first entry whose `locale` is a prefix of the wanted one, so "zh-tw" and its like must
// stand before "zh". "zh_TW" becomes "zh-tw" and fits the fifth entry. The last entry has an empty
// prefix that fits everything, so the search finds one and its result can be dereferenced.
const Language& GetLanguage(StringRef locale) {
  std::string wanted = ToLower(locale.ToStdString());
  std::ranges::replace(wanted, '_', '-');
  return *std::ranges::find_if(kLanguages,
                               [&](const Language& one) { return StringRef(wanted).StartsWith(one.locale); });
}

}  // namespace

std::vector<MailRow> ListMailRows(const Message& message, StringRef locale) {
  const Language& words = GetLanguage(locale);
  std::string address = message.address.empty() ? "" : " <" + message.address + ">";
  // For HTML bodies the name of the other party takes the place of the address; for other kinds
  // `behalf` is not shown.
  if (message.kind == MailBody::html && !message.behalf.empty()) address = " on behalf of " + message.behalf;
  // Any importance but high and low gives an empty text, and its row is then erased below.
  const StringRef importance = message.importance == Message::Importance::high  ? words.high
                               : message.importance == Message::Importance::low ? words.low
                                                                                : StringRef();
  std::vector<MailRow> rows{{words.from, message.from + address},
                            {words.sent, message.sent},
                            {words.to, message.to},
                            {words.cc, message.cc},
                            {words.bcc, message.bcc},
                            {words.subject, message.subject},
                            {words.importance, importance.ToStdString()}};
  std::erase_if(rows, [](const MailRow& row) { return row.value.empty(); });
  return rows;
}

}  // namespace qox::Legacy
