/*
 * Tests files as filters: reading, writing, appending and changing direction, then the helpers for
 * whole files, copying a filter into a file, and storage on disk. Buffers of four bytes make
 * positions in the file and in the filter differ, which is where seeks, limits and counts could go
 * wrong. The results are read back from the folder, so a missing flush would show.
 */
#include "io/streams/StdFile.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/DiskFilterStorage.h"
#include "io/streams/MappedFile.h"
#include "io/streams/test/SmallWindows.h"
#include "io/streams/test/TempFolder.h"

namespace qox::Filters {

TEST(StdFile, WritesWhereItStands) {
  TempFolder folder;
  const UString path = folder.File("größe", "0123456789");
  StdFile file(path, StdFile::e_rw_mode, 4);
  FilterWriter writer(file);
  writer.WriteString("abc");
  // "abc" is still in the buffer of four and must be written at 0 before the position moves to 7.
  writer.Seek(7, Filter::e_begin);  // before the buffer was full
  writer.WriteString("xyz+");
  EXPECT_EQ(writer.Tell(), 11);
  // The end is at 11 by now, so '!' replaces the '+' at 10.
  writer.Seek(-1, Filter::e_end);
  writer.WriteString("!");
  EXPECT_THROW(writer.Seek(-1, Filter::e_begin), Common::Exception);
  writer.Flush();
  EXPECT_EQ(folder.Contents("größe"), "abc3456xyz!");

  file.Seek(2, Filter::e_begin);
  EXPECT_EQ(Rest(*file.CreateInputIterator()), "c3456xyz!");
  file.SetReadMode(true);
  // The iterator's reading has not moved this filter, which still stands at 2.
  EXPECT_EQ(Rest(file), "c3456xyz!");
  file.SetReadMode(false);
  Write(file, "end");
  // "end" reached from 11 to 14; cutting at 12 leaves its 'e' and brings the position back.
  EXPECT_EQ(file.Truncate(12), 12u);
  EXPECT_EQ(file.Tell(), 12);
  EXPECT_EQ(folder.Contents("größe"), "abc3456xyz!e");
}

TEST(StdFile, AppendsBehindWhatIsThere) {
  TempFolder folder;
  const UString path = folder.File("a", "old");
  StdFile file(path, StdFile::e_append_mode);
  // What is in the file already counts as written.
  EXPECT_EQ(file.Count(), 3u);
  EXPECT_EQ(file.Tell(), 3);
  // In append mode the text goes to the end in spite of this seek.
  file.Seek(0, Filter::e_begin);
  Write(file, " new");
  EXPECT_EQ(file.Tell(), 7);
  EXPECT_EQ(folder.Contents("a"), "old new");
}

TEST(StdFile, StreamLengthCountsOnce) {
  TempFolder folder;
  StdFile file(folder.File("a", "0123456789"), StdFile::e_read_mode, 4);
  file.SetStreamLength(7);
  // Loads "0123" into the buffer before the next limit is set. That limit counts from position 1
  // and includes the bytes already loaded, so "12" comes out.
  file.Size();
  file.Consume(1);
  file.SetStreamLength(2);
  EXPECT_EQ(Rest(file), "12");
  file.SetStreamLength(4);
  EXPECT_EQ(Rest(file), "3456");
}

TEST(StdFile, FailuresAreErrors) {
  TempFolder folder;
  EXPECT_THROW(StdFile(folder.Path("missing"), StdFile::e_read_mode), Common::Exception);
  // Mode rw needs a file that exists; it doesn't create one.
  EXPECT_THROW(StdFile(folder.Path("missing"), StdFile::e_rw_mode), Common::Exception);
  // On Linux this device can be opened, but writing to it fails for lack of space. The failure may
  // come as late as the flush and must not get lost there.
  StdFile full(UString(u"/dev/full"), StdFile::e_write_mode);
  EXPECT_THROW(Write(full, "lost"), Common::Exception);
  // This helper reports failure by its result instead of throwing.
  EXPECT_FALSE(WriteBufferToFile(UString(u"/dev/full"), reinterpret_cast<const unsigned char*>("x"), 1));
  StdFile written(folder.Path("new"), StdFile::e_write_mode);
  EXPECT_THROW(written.SetReadMode(true), Common::Exception);
}

TEST(StdFile, SharesACallersStream) {
  std::FILE* stream = std::tmpfile();
  std::fputs("0123456789", stream);
  {
    StdFile file(stream, UString());
    // The stream stood at 10 after fputs, yet the filter writes from the start of the file.
    Write(file, "abc");
  }
  char text[11] = {};
  // The stream is still open after the filter is gone; closing it is left to the caller.
  std::rewind(stream);
  EXPECT_EQ(std::fread(text, 1, 10, stream), 10u);
  EXPECT_STREQ(text, "abc3456789");
  std::fclose(stream);
}

TEST(WholeFiles, AreReadWrittenAndCompared) {
  TempFolder folder;
  std::vector<unsigned char> bytes;
  EXPECT_FALSE(FileIntoBuffer(folder.Path("a"), bytes));
  CreateZeroFilledFile(folder.Path("a"), 70000);
  EXPECT_TRUE(FileIntoBuffer(folder.Path("a"), bytes));
  EXPECT_EQ(bytes, std::vector<unsigned char>(70000));

  // Two spellings of one path are the same file.
  EXPECT_TRUE(PathCompare(folder.Path("a"), folder.Path("./a")));
  // A file that doesn't exist isn't equal even to itself, while two empty paths are.
  EXPECT_FALSE(PathCompare(folder.Path("b"), folder.Path("b")));
  EXPECT_TRUE(PathCompare(UString(), UString()));
  EXPECT_FALSE(PathCompare(UString(), folder.Path("a")));
}

TEST(WriteToFile, StartsAtThePositionAndKeepsIt) {
  TempFolder folder;
  StdFile source(folder.File("a", "0123456789"), StdFile::e_read_mode, 4);
  source.Seek(6, Filter::e_begin);
  source.WriteToFile(folder.Path("b"), false);
  // Appends "6789" a second time, which works because the first call put the source back to 6.
  source.WriteToFile(folder.Path("b"), true);
  EXPECT_EQ(folder.Contents("b"), "67896789");
  EXPECT_EQ(source.Tell(), 6);

  // A source that can't go back can still be written out once; the old contents of "b" are
  // replaced.
  SmallSource unseekable("abc", 2);
  unseekable.WriteToFile(folder.Path("b"), false);
  EXPECT_EQ(folder.Contents("b"), "abc");
  std::string out;
  EXPECT_THROW(SmallSink(out, 4).WriteToFile(folder.Path("b"), false), Common::Exception);
  EXPECT_THROW(source.WriteToFile(UString(u"/dev/full"), false), Common::Exception);
}

TEST(WriteToFile, OntoTheFileThatIsRead) {
  TempFolder folder;
  const std::string text(100000, 'x');
  MappedFile source(folder.File("a", text + "end"));
  // The target is the file being read, so emptying it before the reading is done would lose the
  // text.
  source.WriteToFile(folder.Path("a"), false);
  EXPECT_EQ(folder.Contents("a"), text + "end");

  StdFile own(folder.Path("a"), StdFile::e_read_mode);
  own.Seek(99990, Filter::e_begin);
  // Appends the 10 + 3 bytes from 99990 to the old end. The file grows meanwhile, and the new
  // bytes must not be read in again.
  own.WriteToFile(folder.Path("a"), true);
  EXPECT_EQ(folder.Contents("a"), text + "end" + std::string(10, 'x') + "end");
  // No helper file may be left in the folder.
  EXPECT_EQ(folder.NumFiles(), 1u);
}

TEST(DiskFilterStorage, GivesBackWhatWasStored) {
  TempFolder folder;
  // The folders in this path don't exist yet; storing has to create them.
  DiskFilterStorage store(folder.Path("new/folder/a.temp"));
  EXPECT_EQ(store.OpenForReading(), nullptr);
  for (const char* text : {"0123", "456789"}) {
    SmallSource source(text, 3);
    // Calls to Store before the first reading add to each other, and each returns the length of
    // its own piece.
    EXPECT_EQ(store.Store(source), std::strlen(text));
  }
  EXPECT_EQ(Rest(*store.OpenForReading()), "0123456789");
  SmallSource source("again", 3);
  // After the contents were opened for reading, the next Store starts afresh instead of appending.
  store.Store(source);
  EXPECT_EQ(Rest(*store.OpenForReading()), "again");
}

}  // namespace qox::Filters
