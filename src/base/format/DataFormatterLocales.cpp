/*
 * Keeps a fixed table of regional habits for writing numbers and dates, and hands out its rows by
 * number. A row joins separators and long date and time codes with a set of month and day names,
 * which several rows may share. The names are literals with bars between them; the first request
 * splits them for all rows at once, and later requests read the same list. A caller turns a
 * locale's name into an index and then asks for the row. That index is simply the row's place, so
 * the order of the table must agree with the numbers that the language lookup gives.
 */
#include "base/format/DataFormatterLocales.h"

#include <algorithm>
#include <iterator>

#include "base/text/Language.h"

namespace qox::Common {
namespace {

// Twelve months from January and seven days from Sunday, parted by bars. Names are picked by their
// place, so a bar too few or too many would shift all names behind it. The short lists are written
// out because they cannot be derived from the long ones by one rule.
struct NameLists {
  const char* months;
  const char* months_short;
  const char* days;
  const char* days_short;
};

// Also serves the rows for languages that have separators of their own but no names here, such as
// Arabic, Hebrew and Japanese.
constexpr NameLists kEnglish = {"January|February|March|April|May|June|July|August|September|October|November|December",
                                "Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec",
                                "Sunday|Monday|Tuesday|Wednesday|Thursday|Friday|Saturday",
                                "Sun|Mon|Tue|Wed|Thu|Fri|Sat"};
constexpr NameLists kCatalan = {"gener|febrer|març|abril|maig|juny|juliol|agost|setembre|octubre|novembre|desembre",
                                "gen.|feb.|març|abr.|maig|juny|jul.|ag.|set.|oct.|nov.|des.",
                                "diumenge|dilluns|dimarts|dimecres|dijous|divendres|dissabte",
                                "dg.|di.|dt.|dc.|dj.|dv.|ds."};
// Long and short months are the same, and each already ends in 月. The long date code therefore has
// no 月 of its own: 5 March 2024 becomes "2024年3月05日 星期二".
constexpr NameLists kChinese = {
    "1月|2月|3月|4月|5月|6月|7月|8月|9月|10月|11月|12月", "1月|2月|3月|4月|5月|6月|7月|8月|9月|10月|11月|12月",
    "星期日|星期一|星期二|星期三|星期四|星期五|星期六", "周日|周一|周二|周三|周四|周五|周六"};
constexpr NameLists kDanish = {"januar|februar|marts|april|maj|juni|juli|august|september|oktober|november|december",
                               "jan.|feb.|mar.|apr.|maj.|jun.|jul.|aug.|sep.|okt.|nov.|dec.",
                               "søndag|mandag|tirsdag|onsdag|torsdag|fredag|lørdag",
                               "søn.|man.|tir|ons.|tor.|fre.|lør."};
constexpr NameLists kDutch = {"januari|februari|maart|april|mei|juni|juli|augustus|september|oktober|november|december",
                              "jan|feb|mrt|apr|mei|jun|jul|aug|sep|okt|nov|dec",
                              "zondag|maandag|dinsdag|woensdag|donderdag|vrijdag|zaterdag", "zo|ma|di|wo|do|vr|za"};
// The short months are the long ones without the ending "kuu".
constexpr NameLists kFinnish = {
    "tammikuu|helmikuu|maaliskuu|huhtikuu|toukokuu|kesäkuu|heinäkuu|elokuu|syyskuu|lokakuu|marraskuu|joulukuu",
    "tammi|helmi|maalis|huhti|touko|kesä|heinä|elo|syys|loka|marras|joulu",
    "sunnuntai|maanantai|tiistai|keskiviikko|torstai|perjantai|lauantai", "su|ma|ti|ke|to|pe|la"};
// Names that are not cut short, such as "mars" and "mai", have no point. France and French
// Switzerland share this set.
constexpr NameLists kFrench = {"janvier|février|mars|avril|mai|juin|juillet|août|septembre|octobre|novembre|décembre",
                               "janv.|févr.|mars|avr.|mai|juin|juil.|août|sept.|oct.|nov.|déc.",
                               "dimanche|lundi|mardi|mercredi|jeudi|vendredi|samedi",
                               "dim.|lun.|mar.|mer.|jeu.|ven.|sam."};
// Differs from the Swiss set only in the short March, "Mrz" instead of "Mär".
constexpr NameLists kGerman = {"Januar|Februar|März|April|Mai|Juni|Juli|August|September|Oktober|November|Dezember",
                               "Jan|Feb|Mrz|Apr|Mai|Jun|Jul|Aug|Sep|Okt|Nov|Dez",
                               "Sonntag|Montag|Dienstag|Mittwoch|Donnerstag|Freitag|Samstag", "So|Mo|Di|Mi|Do|Fr|Sa"};
// The short days have one to three letters, so code that uses them cannot count on a fixed width.
constexpr NameLists kHungarian = {
    "január|február|március|április|május|június|július|augusztus|szeptember|október|november|december",
    "jan|febr|márc|ápr|máj|jún|júl|aug|szept|okt|nov|dec", "vasárnap|hétfő|kedd|szerda|csütörtök|péntek|szombat",
    "V|H|K|Sze|Cs|P|Szo"};
// "Peb" and "Nop" are not the beginnings of "Februari" and "November", so cutting the long names
// would not give this list.
constexpr NameLists kIndonesian = {
    "Januari|Februari|Maret|April|Mei|Juni|Juli|Agustus|September|Oktober|November|Desember",
    "Jan|Peb|Mrt|Apr|Mei|Juni|Juli|Ag|Sept|Okt|Nop|Des", "Minggu|Senin|Selasa|Rabu|Kamis|Jumat|Sabtu",
    "Min|Sen|Sel|Rab|Kam|Jum|Sab"};
// Shared by the rows for Italy and Italian Switzerland, which differ in separators and long date.
constexpr NameLists kItalian = {
    "gennaio|febbraio|marzo|aprile|maggio|giugno|luglio|agosto|settembre|ottobre|novembre|dicembre",
    "gen|feb|mar|apr|mag|giu|lug|ago|set|ott|nov|dic", "domenica|lunedì|martedì|mercoledì|giovedì|venerdì|sabato",
    "dom|lun|mar|mer|gio|ven|sab"};
constexpr NameLists kLithuanian = {
    "sausis|vasaris|kovas|balandis|gegužė|birželis|liepa|rugpjūtis|rugsėjis|spalis|lapkritis|gruodis",
    "Sau.|Vas.|Kov.|Bal.|Geg.|Bir.|Lie.|Rugp.|Rugs.|Spal.|Lapkr.|Gruo.",
    "sekmadienis|pirmadienis|antradienis|trečiadienis|ketvirtadienis|penktadienis|šeštadienis",
    "St.|Pt.|At.|Tt.|Kt.|Pt.|Št."};
// The months are the same as in the Nynorsk set; the days differ, both long and short.
constexpr NameLists kNorwegian = {"januar|februar|mars|april|mai|juni|juli|august|september|oktober|november|desember",
                                  "jan.|feb.|mar.|apr.|mai.|jun.|jul.|aug.|sep.|okt.|nov.|dec.",
                                  "søndag|mandag|tirsdag|onsdag|torsdag|fredag|lørdag",
                                  "søn.|man.|tir|ons.|tor.|fre.|lør."};
constexpr NameLists kNynorsk = {"januar|februar|mars|april|mai|juni|juli|august|september|oktober|november|desember",
                                "jan.|feb.|mar.|apr.|mai.|jun.|jul.|aug.|sep.|okt.|nov.|dec.",
                                "sundåg|måndag|tysdag|onsdag|torsdag|fredag|laurdag", "su.|må.|ty.|on.|to.|fr.|la."};
// The months stand in the genitive, the form that Polish uses together with a day: "5 marca".
constexpr NameLists kPolish = {
    "stycznia|lutego|marca|kwietnia|maja|czerwca|lipca|sierpnia|września|października|listopada|grudnia",
    "sty|lut|mar|kwi|maj|cze|lip|sie|wrz|paź|lis|gru", "niedziela|poniedziałek|wtorek|środa|czwartek|piątek|sobota",
    "niedz.|pon.|wt.|śr.|czw.|pt.|sob."};
constexpr NameLists kPortuguese = {
    "janeiro|fevereiro|março|abril|maio|junho|julho|agosto|setembro|outubro|novembro|dezembro",
    "jan|fev|mar|abr|mai|jun|jul|ago|set|out|nov|dez",
    "domingo|segunda-feira|terça-feira|quarta-feira|quinta-feira|sexta-feira|sábado", "dom|seg|ter|qua|qui|sex|sáb"};
constexpr NameLists kRussian = {"Январь|Февраль|Марта|Апрель|Май|Июнь|Июль|Август|Сентябрь|Октябрь|Ноябрь|Декабрь",
                                "янв|фев|мар|апр|май|июн|июл|авг|сен|окт|ноя|дек",
                                "Воскресенье|Понедельник|Вторник|Среда|Четверг|Пятница|Суббота",
                                "вс|пн|вт|ср|чт|пт|сб"};
constexpr NameLists kSpanish = {
    "enero|febrero|marzo|abril|mayo|junio|julio|agosto|septiembre|octubre|noviembre|diciembre",
    "ene|feb|mar|abr|may|jun|jul|ago|sep|oct|nov|dic", "domingo|lunes|martes|miércoles|jueves|viernes|sábado",
    "dom|lun|mar|mié|jue|vie|sáb"};
// March to July are short enough to stand in full in the short list too.
constexpr NameLists kSwedish = {"januari|februari|mars|april|maj|juni|juli|augusti|september|oktober|november|december",
                                "jan|febr|mars|april|maj|juni|juli|aug|sept|okt|nov|dec",
                                "söndag|måndag|tisdag|onsdag|torsdag|fredag|lördag", "sön|mån|tis|ons|tor|fre|lör"};
// A set of its own for the sake of "Mär"; all other names are those of `kGerman`.
constexpr NameLists kSwissGerman = {
    "Januar|Februar|März|April|Mai|Juni|Juli|August|September|Oktober|November|Dezember",
    "Jan|Feb|Mär|Apr|Mai|Jun|Jul|Aug|Sep|Okt|Nov|Dez", "Sonntag|Montag|Dienstag|Mittwoch|Donnerstag|Freitag|Samstag",
    "So|Mo|Di|Mi|Do|Fr|Sa"};
constexpr NameLists kThai = {"มกราคม|กุมภาพันธ์|มีนาคม|เมษายน|พฤษภาคม|มิถุนายน|กรกฎาคม|สิงหาคม|กันยายน|ตุลาคม|พฤศจิกายน|ธันวาคม",
                             "ม.ค.|ก.พ.|มี.ค.|เม.ย.|พ.ค.|มิ.ย.|ก.ค.|ส.ค.|ก.ย.|ต.ค.|พ.ย.|ธ.ค.",
                             "วันอาทิตย์|วันจันทร์|วันอังคาร|วันพุธ|วันพฤหัสบดี|วันศุกร์|วันเสาร์", "อา.|จ.|อ.|พ.|พฤ.|ศ.|ส."};
// Differs from `kChinese` only in the short days, which are written with 週 instead of 周.
constexpr NameLists kTraditionalChinese = {
    "1月|2月|3月|4月|5月|6月|7月|8月|9月|10月|11月|12月", "1月|2月|3月|4月|5月|6月|7月|8月|9月|10月|11月|12月",
    "星期日|星期一|星期二|星期三|星期四|星期五|星期六", "週日|週一|週二|週三|週四|週五|週六"};
// The two literals at the line break are joined into one. The blank at the end of the first
// belongs to the eleventh month, "Tháng Mười Một", so no bar may be put there.
constexpr NameLists kVietnamese = {
    "Tháng Một|Tháng Hai|Tháng Ba|Tháng Tư|Tháng Năm|Tháng Sáu|Tháng Bảy|Tháng Tám|Tháng Chín|Tháng Mười|Tháng Mười "
    "Một|Tháng Mười Hai",
    "Tháng 1|Tháng 2|Tháng 3|Tháng 4|Tháng 5|Tháng 6|Tháng 7|Tháng 8|Tháng 9|Tháng 10|Tháng 11|Tháng 12",
    "Chủ Nhật|Thứ Hai|Thứ Ba|Thứ Tư|Thứ Năm|Thứ Sáu|Thứ Bảy", "CN|T2|T3|T4|T5|T6|T7"};

// For rows without a long date of their own. Four letters m are too many for minutes, so this is
// the month's full name.
constexpr char kLongDate[] = "dddd, mmmm dd, yyyy";
// The half-day mark turns the hours to the twelve-hour clock: 15:05:09 is "3:05:09 PM". The mm
// behind the hours are read as minutes.
constexpr char kLongTime[] = "h:mm:ss AM/PM";

// One row as it is written in the source; `Load` turns it into `LocaleData`. The first six fields
// have the same type, so the compiler does not notice two that are swapped.
struct Locale {
  const char* decimal_separator;
  const char* group_separator;
  const char* date_separator;
  const char* day_month_separator;
  const char* long_date;
  const char* long_time;
  // A reference, so that rows can share a set without a copy. It must be bound to a list that
  // lives as long as the table, as the constants above do.
  const NameLists& names;
};

// The numbers in the row comments are the indices. A row put in the middle would move all later
// ones to other languages, and row 0 must stay the fallback. Capital and small letters in the
// codes mean the same to the date reader, except in "a/p".
const Locale kLocales[] = {
    {".", ",", "/", "/", kLongDate, kLongTime, kEnglish},                   // 0: any other language
    {".", ",", "/", "-", kLongDate, kLongTime, kEnglish},                   // 1: ar
    {".", ",", "/", "/", "yyyy年mmmmdd日 dddd", kLongTime, kChinese},       // 2: zh (any region but tw)
    {",", ".", "/", "/", "dddd d MMMM yyyy", "HH:mm:ss", kDanish},          // 3: da
    {",", ".", "-", "-", "dddd d MMMM yyyy", "HH:mm:ss", kDutch},           // 4: nl
    {".", ",", "/", "/", "dd MMMM yyyy", "HH:mm:ss", kEnglish},             // 5: en with another two-letter region
    {",", " ", ".", ".", "dddd, dd mmmm yyyy", "hh.mm.ss", kFinnish},       // 6: fi
    {",", " ", "/", "-", "dddd d MMMM yyyy", "HH:mm:ss", kFrench},          // 7: fr
    {",", ".", ".", ".", "dddd, d. MMMM yyyy", "HH:mm:ss", kGerman},        // 8: de
    {".", ",", "/", "-", kLongDate, kLongTime, kEnglish},                   // 9: he
    {".", ",", "-", "-", kLongDate, kLongTime, kEnglish},                   // 10: hi
    {",", " ", ".", ".", "yyyy. mmmm d. dddd", "HH:mm:ss", kHungarian},     // 11: hu
    {".", ",", "/", "/", kLongDate, kLongTime, kIndonesian},                // 12: in, id
    {",", ".", "/", "/", "dddd d mmmm yyyy", "hh:mm:ss", kItalian},         // 13: it
    {".", ",", "/", "-", kLongDate, kLongTime, kEnglish},                   // 14: ja
    {".", ",", "-", "-", kLongDate, kLongTime, kEnglish},                   // 15: ko
    {".", ",", "-", "-", "yyyy mmmm dd, dddd", kLongTime, kLithuanian},     // 16: lt
    {",", " ", "/", "/", "dddd d MMMM yyyy", "HH:mm:ss", kNorwegian},       // 17: nb
    {",", " ", "/", "/", "dddd d MMMM yyyy", "HH:mm:ss", kNynorsk},         // 18: nn-no
    {",", " ", "/", "/", kLongDate, kLongTime, kPolish},                    // 19: pl
    {",", " ", "/", "/", kLongDate, kLongTime, kPortuguese},                // 20: pt
    {",", " ", ".", ".", kLongDate, kLongTime, kRussian},                   // 21: ru
    {",", ".", "/", "-", kLongDate, kLongTime, kSpanish},                   // 22: es
    {",", ".", "/", "-", "dddd, dd mmmm yyyy", kLongTime, kCatalan},        // 23: ca-es
    {",", " ", "-", "-", "dddd, dd mmmm yyyy", "HH:mm:ss", kSwedish},       // 24: sv
    {".", "’", ".", ".", kLongDate, kLongTime, kEnglish},                   // 25: en-ch
    {",", " ", ".", ".", "dddd, d MMMM yyyy", "HH:mm:ss", kFrench},         // 26: fr-ch
    {".", "’", ".", ".", "dddd, d. MMMM yyyy", "HH:mm:ss", kSwissGerman},   // 27: de-ch
    {".", "’", ".", ".", "dddd, d MMMM yyyy", "HH:mm:ss", kItalian},        // 28: it-ch
    {".", "’", "-", "-", kLongDate, kLongTime, kEnglish},                   // 29: rm-ch
    {".", ",", "/", "/", kLongDate, kLongTime, kThai},                      // 30: th
    {".", ",", "/", "/", kLongDate, kLongTime, kVietnamese},                // 31: vi
    {".", ",", "/", "/", "dddd, MMMM d, yyyy", "h:mm:ss AM/PM", kEnglish},  // 32: en without region, en-us
    {".", ",", "/", "/", "dd MMMM yyyy", "HH:mm:ss", kEnglish},             // 33: en-uk, en-gb
    {".", ",", "-", "-", "MMMM d, yyyy", "h:mm:ss AM/PM", kEnglish},        // 34: en-ca
    {".", ",", "/", "/", "yyyy年mmmmdd日 dddd", kLongTime, kTraditionalChinese},  // 35: zh-tw
};

// Keeps the order of the names, on which their lookup by number rests. Each piece is copied into a
// string of its own.
std::vector<std::string> SplitNames(const char* names) {
  std::vector<std::string> list;
  for (const StringRef name : StringRef(names).Split('|')) list.push_back(name.ToStdString());
  return list;
}

// The values are given by position, so their order must be that of the fields in `LocaleData`. The
// four name lists likewise follow `MonthDayNames`: long before short, months before days.
LocaleData Load(const Locale& locale) {
  const NameLists& names = locale.names;
  return {
      locale.decimal_separator,
      locale.group_separator,
      locale.date_separator,
      locale.day_month_separator,
      locale.long_date,
      locale.long_time,
      {SplitNames(names.months), SplitNames(names.months_short), SplitNames(names.days), SplitNames(names.days_short)}};
}

}  // namespace

// The language's number is used as the row index without a check; `GetBuiltInLocaleData` deals
// with one that has no row.
uint32_t LocaleIndexFromName(StringRef name) { return static_cast<uint32_t>(LanguageFromLocale(name)); }

// The reference points into a static list that is not changed after it is built, so it stays good
// until the program ends and callers need no copy.
const LocaleData& GetBuiltInLocaleData(uint32_t index) {
  // Built by the first call, for all 36 rows in table order. Should several threads come at once,
  // one builds the list and the others wait for it.
  static const std::vector<LocaleData> kLoaded = [] {
    std::vector<LocaleData> loaded;
    std::transform(std::begin(kLocales), std::end(kLocales), std::back_inserter(loaded), Load);
    return loaded;
  }();
  // 35 is the last index with a row; 36 and above get row 0.
  return kLoaded[index < kLoaded.size() ? index : 0];
}

}  // namespace qox::Common
