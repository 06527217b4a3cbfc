/*
 * Fills a table with two framed rows that stand in for the contents of a dialog sheet: the text
 * found on the dialog, then a notice that the rest isn't supported. BuildDialogNotice adds the
 * only column, has AddRow make both rows from the same style, and returns the size they were
 * given. The notice comes from FindNotice, which matches the locale of the workbook's options
 * against a table of translations and falls back to English.
 */
#include "ooxml/sheet/pages/DialogNotice.h"

#include "base/format/DataFormatterLocales.h"
#include "layout/elements/Paragraph.h"
#include "ooxml/sheet/objects/OldDrawing.h"

namespace qox::Sheets {

namespace {

using Layout::Direction;

// The heights add up to 3600, which BuildDialogNotice returns together with the width of 5760.
constexpr Layout::Unit kWidth = 5760, kTitleHeight = 720, kNoticeHeight = 2880;
constexpr uint32_t kTitleColor = 0xFFBFCDDB, kNoticeColor = 0xFFF0F0F0;
constexpr Layout::Border kLine{.thickness = 30, .color = 0xFF000000};

struct Notice {
  uint32_t locale;  // a number that LocaleIndexFromName gives
  StringRef text;
};
constexpr StringRef kEnglishNotice = "Processing of dialog sheet contents is not supported.";
// FindNotice searches from the front for an equal number, so the order is free, and with a
// repeated number the first entry would win. Numbers that are left out, such as 5 and 16, get the
// English text. Some texts stand here twice, as with 7 and 26, so a new wording has to go into
// both.
constexpr Notice kNotices[] = {{1, "لا يتم دعم معالجة محتويات ورقة الحوار"},
                               {2, "不支持处理对话框工作表内容。"},
                               {3, "Behandling af dialogarkindhold understøttes ikke."},
                               {4, "Verwerking van dialoogvensterbladinhoud wordt niet ondersteund."},
                               {6, "Valintaikkunalehtien sisällön käsittelyä ei tueta."},
                               {7, "Le traitement du contenu de la feuille de dialogue n'est pas pris en charge."},
                               {8, "Die Verarbeitung von Dialogblattinhalten wird nicht unterstützt."},
                               {9, "עיבוד תוכן גיליון דיאלוג אינו נתמך"},
                               {10, "संवाद शीट सामग्री की प्रक्रिया का समर्थन नहीं है।"},
                               {11, "A párbeszédpanel-tartalmak feldolgozása nem támogatott."},
                               {12, "Pemrosesan konten lembar dialog tidak didukung."},
                               {13, "L'elaborazione del contenuto del foglio di dialogo non è supportata."},
                               {14, "ダイアログシートの内容の処理はサポートされていません。"},
                               {15, "대화 상자 시트 내용 처리는 지원되지 않습니다."},
                               {17, "Behandling av innholdet i dialogarket støttes ikke."},
                               {18, "Behandling av innhaldet i dialogarket er ikkje støtta."},
                               {19, "Przetwarzanie zawartości arkusza dialogowego nie jest obsługiwane."},
                               {20, "O processamento do conteúdo da folha de diálogo não é suportado."},
                               {21, "Обработка содержимого листа диалога не поддерживается."},
                               {22, "No se admite el procesamiento del contenido de la hoja de diálogo."},
                               {23, "No es dóna suport al processament del contingut del full de diàleg."},
                               {24, "Bearbetning av dialogbladsinnehåll stöds inte."},
                               {26, "Le traitement du contenu de la feuille de dialogue n'est pas pris en charge."},
                               {27, "Die Verarbeitung von Dialogblattinhalten wird nicht unterstützt."},
                               {28, "L'elaborazione del contenuto del foglio di dialogo non è supportata."},
                               {30, "ไม่รองรับการประมวลผลเนื้อหาของแผ่นงานกล่องโต้ตอบ."},
                               {31, "Không hỗ trợ xử lý nội dung của trang bảng thoại."},
                               {35, "不支援處理對話框工作表內容。"}};

// An index without an entry is no error: the search then ends at the end of the array, which must
// not be read, and the English text is taken instead.
std::string FindNotice(StringRef locale) {
  const auto* notice = std::ranges::find(kNotices, Common::LocaleIndexFromName(locale), &Notice::locale);
  return (notice == std::end(kNotices) ? kEnglishNotice : notice->text).ToStdString();
}

// The paragraph and its run share the one style object, so a later change to it would show in both
// rows.
void AddRow(std::string text, const std::shared_ptr<Layout::Style>& style, Layout::Unit height, uint32_t color,
            Layout::Table& into) {
  auto& row = into.Add<Layout::TableRow>();
  row.height = height;
  auto& cell = row.Add<Layout::TableCell>();
  cell.background = color;
  // The line and the padding go on every side, so the title and the notice each stand in a full
  // frame.
  for (const Direction side : {Direction::left, Direction::up, Direction::right, Direction::down}) {
    cell.border.Own()[side] = kLine;
    cell.padding[side] = 80;
  }
  cell.Add<Layout::Paragraph>(style).Add<Layout::TextRun>(std::move(text), style);
}

}  // namespace

Layout::Vec BuildDialogNotice(const Workbook& workbook, const Worksheet& sheet,
                              const std::shared_ptr<Layout::Style>& style, Layout::Table& table) {
  // The table needs its column before the layout can place the one cell of each row. Widths are
  // given in points, unlike the heights, which stay in units.
  table.widths.push_back({Layout::ColumnWidth::fixed, Layout::ToPoints(kWidth)});
  AddRow(FindDialogText(sheet), style, kTitleHeight, kTitleColor, table);
  AddRow(FindNotice(workbook.GetOptions().locale), style, kNoticeHeight, kNoticeColor, table);
  // Computed from the constants and not measured, so it must be kept in step with the rows added
  // above.
  return {kWidth, kTitleHeight + kNoticeHeight};
}

}  // namespace qox::Sheets
