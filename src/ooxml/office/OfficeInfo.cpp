/*
 * Fills the document info with title, author, subject and keywords from the core properties.
 */
#include "ooxml/office/OfficeInfo.h"

#include "io/opc/CoreProperties.h"

namespace qox::OOXML {

Layout::DocumentInfo ReadDocumentInfo(const opc::Package& package) {
  const opc::CoreProperties properties = opc::ReadCoreProperties(package);
  std::string keywords;
  // "tax" and "law" become "tax, law"; without keywords the text stays empty.
  for (const std::string& keyword : properties.keywords) keywords += (keywords.empty() ? "" : ", ") + keyword;
  return {properties.title, properties.author, properties.subject, std::move(keywords)};
}

}  // namespace qox::OOXML
