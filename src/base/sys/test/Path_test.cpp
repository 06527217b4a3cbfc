/*
 * Checks the operations on path text with tables of inputs and expected results: joining,
 * splitting, replacing parts and normalizing. The results that are path buffers go through Text,
 * which also checks the zero behind their last character.
 */
#include "base/sys/Path.h"

#include <gtest/gtest.h>

namespace qox {
namespace {

std::string Text(const PathBuffer& path) {
  EXPECT_EQ(path.data()[path.size()], 0);  // usable as a C string
  return path.GetStringRef().ToStdString();
}

// Join and Replace take a and b as inputs and expect result. Split has the one input a and expects
// b and result as its two parts.
struct Case {
  const char* a;
  const char* b;
  const char* result;
};

TEST(Path, Join) {
  // Separators of either kind at the seam become a single slash, and an empty side adds none.
  for (const Case& c : {Case{"a", "b", "a/b"},
                        {"a//", "b", "a/b"},
                        {"a\\", "/b", "a/b"},
                        {"/", "b", "/b"},
                        {"", "x", "x"},
                        {"a", "", "a"},
                        {"a", "b/", "a/b/"},
                        {"a", "/", "a/"}})
    EXPECT_EQ(Text(JoinPath(c.a, c.b)), c.result) << c.a << " + " << c.b;
}

TEST(Path, Split) {
  // Dots at the very start of the path begin no extension, so ".bashrc" stays whole, but after a
  // folder they can: "a/.b" gives "a/" and ".b". A dot at the end begins none either.
  for (const Case& c : {Case{"a.txt", "a", ".txt"},
                        {"a.b.c", "a.b", ".c"},
                        {".a.b", ".a", ".b"},
                        {"a/..b", "a/.", ".b"},
                        {"a/.b", "a/", ".b"},
                        {"a.", "a.", ""},
                        {"dir.d/file", "dir.d/file", ""},
                        {"", "", ""},
                        {"dir.x\\f", "dir.x\\f", ""},
                        {".bashrc", ".bashrc", ""},
                        {"..b", "..b", ""}}) {
    const auto [stem, extension] = SplitFileExtension(c.a);
    EXPECT_TRUE(stem == c.b && extension == c.result) << c.a;
  }
  // The folder part keeps its slash and is "./" where the path has none. Only a forward slash
  // divides here, while the extension cases above also stop at a backslash.
  for (const Case& c : {Case{"a/b/c", "a/b/", "c"},
                        {"/a", "/", "a"},
                        {"a/", "a/", "."},
                        {"a", "./", "a"},
                        {"a\\b", "./", "a\\b"},
                        {"", "./", ""}}) {
    const auto [folder, name] = SplitLastPathComponent(c.a);
    EXPECT_TRUE(folder == c.b && name == c.result) << c.a;
  }
}

TEST(Path, Replace) {
  // The new extension may come with or without its dot. "a." has no extension to replace, so a dot
  // and the new one are added: "a..x".
  for (const Case& c : {Case{"a.txt", "pdf", "a.pdf"},
                        {"a.txt", ".pdf", "a.pdf"},
                        {"a.txt", "", "a"},
                        {".bashrc", "x", ".bashrc.x"},
                        {"a.", "x", "a..x"},
                        {"", "x", ".x"}}) {
    PathBuffer path{StringRef(c.a)};
    ReplaceExtension(path, c.b);
    EXPECT_EQ(Text(path), c.result) << c.a;
  }
  // An empty name removes the last component together with its slash, and a path without a folder
  // becomes ".". An empty path stays empty.
  for (const Case& c : {Case{"a/b", "c", "a/c"},
                        {"a", "c", "./c"},
                        {"a/b/", "c", "a/b/c"},
                        {"a/b", "", "a"},
                        {"a", "", "."},
                        {"", "c", ""}}) {
    PathBuffer path{StringRef(c.a)};
    ReplaceFileName(path, c.b);
    EXPECT_EQ(Text(path), c.result) << c.a;
  }
}

TEST(Path, Normalize) {
  // A ".." takes away the name before it: in "a/../../b" the first one cancels "a" and the second
  // has nothing left to cancel, which gives "../b". Double slashes shrink to one except at the
  // start.
  const char* cases[][2] = {{"/a/./b", "/a/b"},
                            {"a/b/../c", "a/c"},
                            {"a/b/..", "a"},
                            {"a/..", ""},
                            {"a/../../b", "../b"},
                            {"/a/..", "/"},
                            {"a../..", "a../.."},
                            {"a/.hidden/b", "a/.hidden/b"},
                            {"a/..b/c", "a/..b/c"},
                            {"x/../a/./a", "a/a"},
                            {"//a/./a", "//a/a"},
                            {"C:\\dir\\.\\file.txt", "C:/dir/file.txt"},
                            {"a/b/./", "a/b/"},
                            {"./a", "./a"},
                            {"../a", "../a"},
                            {"/../a", "/../a"},
                            {"./../a", "a"},
                            {"a//b", "a/b"},
                            {"\\\\srv\\share", "//srv/share"},
                            {"a/.", "a/"},
                            {".", "./"},
                            {"", "./"}};
  for (const auto& [path, normal] : cases) EXPECT_EQ(Text(BuildNormalizedPath(path)), normal) << path;
  // BuildNormalizedPath turns the empty path into "./", but NormalizePath keeps it empty.
  EXPECT_EQ(Text(NormalizePath("")), "");
  EXPECT_EQ(Text(PathFromUTF16(u"\u00e4\\b")), "\u00e4/b");
  PathBuffer path{StringRef("a/.")};
  RemoveDotSegments(path);
  // BuildNormalizedPath gives "a/" for the same input.
  EXPECT_EQ(Text(path), "a");
}

}  // namespace
}  // namespace qox
