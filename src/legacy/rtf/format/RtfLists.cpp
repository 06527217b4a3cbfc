/*
 * Reads the lists of an RTF document and the overrides through which paragraphs refer to them.
 * Groups lie in one another, from the list over its levels to their texts, and each inner one is
 * read by a function of its own before the outer loop goes on. Words that say nothing about the
 * numbering itself are looked up among the general ones and change the text or paragraph format of
 * the level.
 */
#include <algorithm>

#include "legacy/rtf/format/RtfHeader.h"
#include "legacy/rtf/format/RtfWords.h"
#include "legacy/rtf/read/RtfText.h"

namespace qox::Legacy {

namespace {

// Levels are numbered from 0 to 8, which also sets the bytes that may stand for one in a level's
// text.
constexpr size_t kMostLevels = 9;

void ApplyFormat(RtfLevel& level, const RtfToken& token) {
  const RtfWord* word = FindRtfWord(token.text);
  if (!word) return;
  if (word->target == RtfTarget::text) word->Apply(level.text_format, token);
  if (word->target == RtfTarget::paragraph) word->Apply(level.paragraph_format, token);
  // Font and tab place are actions, not fields of a format, so they are stored by hand. The tab
  // keeps only its place and is a left one without leader.
  if (word->target == RtfTarget::action && word->GetAction() == RtfAction::font)
    level.text_format.Set(rtf::Text::font, token.number);
  if (word->target == RtfTarget::action && word->GetAction() == RtfAction::tab_place)
    level.paragraph_format.tabs.push_back({token.number});
}

// The length in one byte, then the text, in which bytes below 9 stand for the numbers of levels, and a semicolon.
std::string ReadLevelText(RtfReader& reader, uint32_t code_page) {
  RtfText text(code_page);
  std::string all;
  bool has_length = false;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    // Only the first byte is the length. Tokens of other kinds don't use up the mark, because the
    // exchange runs for bytes alone.
    const bool is_length = token->kind == RtfToken::byte && !std::exchange(has_length, true);
    if (is_length) continue;
    // The text so far is taken first to keep the order. Bytes 3, 0 and 1 with a point between the
    // last two, then a semicolon, give "%1.%2": the 3 is the length, and the semicolon goes below.
    if (token->kind == RtfToken::byte && token->number < static_cast<int>(kMostLevels))
      all += text.Take() + '%' + static_cast<char>('1' + token->number);
    else
      text.Add(*token, 1);
  }
  all += text.Take();
  if (all.ends_with(';')) all.pop_back();
  return all;
}

// The level's text stays unset if the file has none, and GetLevelText then makes one. Of two words
// for the same field, such as levelnfc and levelnfcn, the later one holds.
RtfLevel ReadLevel(RtfReader& reader, uint32_t code_page) {
  RtfLevel level;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->kind != RtfToken::word) continue;
    const StringRef word = token->text;
    if (word == "levelstartat")
      level.start = token->number;
    else if (word == "levelnfc" || word == "levelnfcn")
      level.format = token->number;
    else if (word == "leveljc" || word == "leveljcn")
      level.alignment = token->number;
    else if (word == "levelfollow")
      level.follow = token->number;
    else if (word == "levelprev")
      level.has_previous = token->number != 0;
    else if (word == "levellegal")
      level.is_legal = token->GetNumber(1) == 1;
    else if (word == "levelnorestart")
      level.never_restarts = token->GetNumber(1) == 1;
    else if (word == "lvltentative")
      level.is_tentative = true;
    else if (word == "leveltext")
      level.text = ReadLevelText(reader, code_page);
    else if (word == "levelnumbers")
      reader.SkipGroup();
    else
      ApplyFormat(level, *token);
  }
  return level;
}

RtfListOverride::Level ReadChangedLevel(RtfReader& reader, uint32_t code_page) {
  RtfListOverride::Level level;
  int32_t start = 0;
  bool has_start = false;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->Is("levelstartat")) start = token->number;
    if (token->Is("listoverridestartat")) has_start = true;
    if (token->Is("listlevel")) level.level = ReadLevel(reader, code_page);
  }
  // The start is kept aside until the group ends, since the word that makes it count may come
  // before or behind it. A level that is replaced as a whole brings its own start.
  if (has_start && !level.level) level.start = start;
  return level;
}

}  // namespace

void RtfHeader::ReadLists(RtfReader& reader) {
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->Is("listpicture")) reader.SkipGroup();
    if (token->Is("list")) lists.emplace_back();
    // Words before the first list have nothing to belong to.
    if (lists.empty()) continue;
    RtfList& list = lists.back();
    if (token->Is("listid")) list.id = token->number;
    if (token->Is("listsimple")) list.is_simple = token->GetNumber(1) == 1;
    if (token->Is("listhybrid")) list.is_hybrid = true;
    if (token->Is("listlevel")) {
      // The level is read even if the list is full, so that the reader gets past its group; a
      // tenth one is then dropped.
      RtfLevel level = ReadLevel(reader, code_page);
      if (list.levels.size() < kMostLevels) list.levels.push_back(std::move(level));
    }
    if (token->Is("listname")) {
      list.name = ReadRtfText(reader, code_page);
      if (list.name.ends_with(';')) list.name.pop_back();
    }
  }
}

void RtfHeader::ReadListOverrides(RtfReader& reader) {
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->Is("listoverride")) overrides.emplace_back();
    if (overrides.empty()) continue;
    RtfListOverride& change = overrides.back();
    if (token->Is("listid")) change.list = token->number;
    if (token->Is("ls")) change.number = token->number;
    if (token->Is("lfolevel")) {
      // The position in this list is the number of the level, so one that changes nothing is kept
      // as well. Without it the next ones would move up.
      RtfListOverride::Level level = ReadChangedLevel(reader, code_page);
      if (change.levels.size() < kMostLevels) change.levels.push_back(std::move(level));
    }
  }
}

}  // namespace qox::Legacy
