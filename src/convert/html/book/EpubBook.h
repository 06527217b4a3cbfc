// A document as a book for e-readers, EPUB 3 with pages that keep their layout:
//
//   mimetype
//   META-INF/container.xml           names the package document
//   OEBPS/cover.xhtml ...            the pages, see HtmlPages.h
//   OEBPS/images/cover.jpg
//   OEBPS/nav.xhtml                  contents and page numbers
//   OEBPS/package.opf                what the book is, its files, their order
//
// All pages are as large as most of them.
#pragma once

#include "convert/html/pages/HtmlOptions.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::HTML {

struct BookOptions {
  bool is_folder = false;     // the files lie in one; else they are one file
  bool reuses_cover = false;  // the first page is a picture
};

BookOptions ReadBookOptions(const SDF::Obj* dictionary);  // null: the usual ones

// The document stays as it is. A file gets the ending ".epub", and when it can't be written, an old one stays.
void WriteBook(const PDF::PDFDoc& doc, const UString& path, const HtmlOptions& options, const BookOptions& book);

}  // namespace qox::HTML
