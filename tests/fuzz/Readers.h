// Readers of whole files, for the stages of FilterChain.h. Each takes all bytes and does with them what a program
// would.
#pragma once

#include <string>

#include "layout/document/FlowDocument.h"

void PlayRecords(const std::string& records);  // of a drawing, not packed
void ReadMail(const std::string& file);        // of any program, as a page for browsers
void RunScripts(const std::string& script);
// "== word/document.xml", its XML, and so on with all files of a package
void ReadOfficeParts(const std::string& text);
void ReadStored(const std::string& json);     // a flow document, which is written and read again
void ReadSchemaTree(const std::string& xml);  // as a tree that is written and read again
void UseTemplate(const std::string& text);    // the data as JSON, an empty line, a text in Markdown with tags
void VerifySignatures(const std::string& file);

void MakeFirstPages(const qox::Layout::FlowDocument& document);
