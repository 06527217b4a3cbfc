// Takes the parts of a package one after the other, wherever they go.
//
//   parts.Write("Documents/1/Pages/1.fpage", markup);
//   export_image(parts.Begin("Documents/1/Resources/Images/1.png"));
//   parts.End();
#pragma once

#include <memory>
#include <string>

#include "base/text/UString.h"
#include "io/packages/ZIPEncode.h"
#include "io/streams/FilterRW.h"

namespace qox::PDF {

class PartWriter {
public:
  virtual ~PartWriter() = default;
  virtual Filters::FilterWriter& Begin(const std::string& name) = 0;  // without a "/" in front
  virtual void End() = 0;
  virtual void RemoveLast() = 0;  // the part that has just ended
  virtual void Finish() = 0;      // when all are written

  void Write(const std::string& name, StringRef content);
};

// A ZIP file. Pictures and packages are packed as they are, so they are stored, and so is "mimetype", as books want it.
// With a password, see ZIPEncode.
class ZipParts final : public PartWriter {
public:
  explicit ZipParts(Filters::Filter& output, const std::string& password = {})
      : m_output(output), m_zip(&output), m_writer(m_zip) {
    m_zip.m_password = password;
  }
  Filters::FilterWriter& Begin(const std::string& name) override;
  void End() override;
  void RemoveLast() override { m_zip.RemoveLastEntry(); }
  void Finish() override;

private:
  Filters::Filter& m_output;
  Filters::zipencode::ZIPEncode m_zip;
  Filters::FilterWriter m_writer;
};

// A file for each in a folder, which is made when it is missing. Unless told otherwise, all but pictures and fonts are
// deflated, as they would be in a ZIP file: without the header of zlib.
class FolderParts final : public PartWriter {
public:
  explicit FolderParts(const UString& folder, bool deflates = true)
      : m_folder(folder.ConvertToUtf8()), m_deflates(deflates) {}
  Filters::FilterWriter& Begin(const std::string& name) override;
  void End() override;
  void RemoveLast() override;
  void Finish() override {}

private:
  std::string m_folder, m_path;
  bool m_deflates;
  std::unique_ptr<Filters::Filter> m_file;
  Filters::FilterWriter m_writer;
};

}  // namespace qox::PDF
