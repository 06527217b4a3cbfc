/*
 * Numbers the lists of files older than Word 97: each distinct kOlderList operand gets a number,
 * first from the styles and then from the paragraphs.
 */
#include "legacy/word/format/FormatSource.h"

#include "legacy/word/format/ParagraphFormat.h"

namespace qox::Legacy {

FormatSource::FormatSource(const OldWordFile& file) : file(file), styles(file), fonts(ReadFonts(file)) {
  if (file.GetInfo().IsWord97()) return;
  const auto add = [this](Bytes modifiers) {
    Modifier modifier;
    // A description seen before keeps its first number, so the numbers have no gaps.
    for (Modifiers list(modifiers, this->file.GetForm()); list.Next(modifier);)
      if (modifier.code == kOlderList)
        older_lists.try_emplace(AsText(modifier.operand).ToStdString(), static_cast<int>(older_lists.size()) + 1);
  };
  for (size_t i = 0; i < styles.GetCount(); ++i)
    if (const OldStyle* style = styles.Find(i)) add(style->paragraph_format.value_or(Bytes()));
  for (const OldWordFile::Paragraph& paragraph : file.GetParagraphs()) add(paragraph.modifiers.own);
}

}  // namespace qox::Legacy
