/*
 * Sends small gradient pictures through JPEGCompress and back through DCTDecode, and compares the
 * samples within a tolerance because JPEG loses detail. The compressed string in between is
 * searched, cut or replaced to check markers, header fields and what happens to damaged data.
 * Sources and sinks get small windows, so that the data arrive and leave in pieces. Where the
 * decoder is scaled, the order is Initialize, then Halve, then the rows.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/images/test/SampleRaster.h"

namespace qox::Filters {
namespace {

constexpr int kWidth = 37, kHeight = 21;

std::string Compress(int components, int quality, double resolution = 0, bool progressive = false) {
  const int kind = components == 1 ? JPEG::e_gray : components == 3 ? JPEG::e_rgb : JPEG::e_cmyk;
  return CompressRows(Gradient(kWidth, kHeight, components), [&](Filter& output, FilterReader& source) {
    JPEG::JPEGCompress(output, source, kHeight, kWidth, kWidth * components, kind, quality, resolution, progressive);
  });
}

std::string Decompress(const std::string& data, int color_transform = -1, size_t window = 4096) {
  DCTDecode decoder(std::make_unique<SmallSource>(data, window), color_transform);
  return Rest(decoder);
}

// An empty result means that no Common::Exception came. Exceptions of other types leave this
// function.
std::string MessageOf(const std::function<void()>& call) {
  try {
    call();
  } catch (const Common::Exception& e) {
    return e.GetMessage();
  }
  return "";
}

}  // namespace

TEST(Jpeg, KeepsThePicture) {
  for (int components : {1, 3, 4}) {
    for (bool progressive : {false, true}) {
      const std::string data = Compress(components, 100, 0, progressive);
      // FF C2 opens the frame of a progressive JPEG. Coded data have a zero behind an FF byte, so
      // the pair doesn't turn up there by chance.
      EXPECT_EQ(progressive, data.find("\xFF\xC2") != std::string::npos);
      // A window of 1 splits every two-byte marker between two fills.
      for (size_t window : {1, 7, 4096}) {
        EXPECT_LE(Distance(Decompress(data, -1, window), Gradient(kWidth, kHeight, components)), 12) << components;
      }
    }
  }
}

TEST(Jpeg, NotesTheResolution) {
  // Byte 13 is the density unit of the JFIF header, and two big-endian densities follow. Unit 1
  // means dots per inch, and 96.7 is cut to 0x60 = 96. Without a resolution the unit is 0, and 1:1
  // tells just the shape of a pixel.
  EXPECT_EQ(Compress(1, -1, 96.7).substr(13, 5), std::string("\1\0\x60\0\x60", 5));
  EXPECT_EQ(Compress(1, -1).substr(13, 5), std::string("\0\0\1\0\1", 5));
}

TEST(Jpeg, ColorTransformDecidesWhereTheDataDoNot) {
  const std::string gray(kWidth * kHeight * 3, 100);
  const std::string data = CompressRows(gray, [](Filter& output, FilterReader& source) {
    JPEG::JPEGCompress(output, source, kHeight, kWidth, kWidth * 3, JPEG::e_rgb, 100);
  });
  EXPECT_EQ(Decompress(data).substr(0, 3), "ddd");
  // Gray 100 is stored as Y = 100 and Cb = Cr = 128. With 0 these values come out unconverted.
  EXPECT_EQ(Decompress(data, 0).substr(0, 3), "d\x80\x80");
  EXPECT_EQ(Decompress(Compress(4, 100), 1), Decompress(Compress(4, 100), 0));  // this one has an Adobe marker
}

TEST(Jpeg, TellsTheComponentsBeforeTheFirstRow) {
  // The seven letters before the image have to be skipped.
  DCTDecode decoder(std::make_unique<SmallSource>("garbage" + Compress(1, 50), 4096));
  decoder.Initialize();
  EXPECT_EQ(decoder.GetNumComponents(), 1);
  EXPECT_EQ(decoder.GetWidth(), kWidth);
  // Initialize must not use up a row: the whole picture still follows.
  EXPECT_EQ(Rest(decoder).size(), kWidth * kHeight);
  EXPECT_EQ(decoder.Size(), 0);
}

TEST(Jpeg, ComesSmaller) {
  const std::string data = Compress(1, 100), whole = Decompress(data);
  for (int times = 1; times <= 3; ++times) {
    // Sizes round up: with times = 3 the 37 x 21 picture becomes 5 x 3.
    const int size = 1 << times, width = (kWidth + size - 1) / size, height = (kHeight + size - 1) / size;
    DCTDecode decoder(std::make_unique<SmallSource>(data, 4096));
    decoder.Initialize();
    decoder.Halve(times);
    EXPECT_EQ(decoder.GetWidth(), width);
    const std::string small = Rest(decoder);
    ASSERT_EQ(small.size(), width * height);
    // Rounding down leaves out the boxes at the edges that the picture fills only in part.
    for (int y = 0; y < kHeight / size; ++y) {
      for (int x = 0; x < kWidth / size; ++x) {
        int sum = 0;
        for (int i = 0; i < size * size; ++i)
          sum += static_cast<uint8_t>(whole[(y * size + i / size) * kWidth + x * size + i % size]);
        EXPECT_NEAR(static_cast<uint8_t>(small[y * width + x]), sum / (size * size), 12) << times;
      }
    }
  }
}

TEST(Jpeg, DamagedData) {
  const std::string data = Compress(3, 90);
  EXPECT_EQ(Decompress(data.substr(0, data.size() - 50)).size(), kWidth * kHeight * 3);  // the rest is made up
  // The message names the last byte of the text, 'e' = 0x65, and an 0xff that the text doesn't
  // hold.
  EXPECT_EQ(MessageOf([] { Decompress("no image"); }), "Not a JPEG file: starts with 0x65 0xff");
}

TEST(Jpeg, ExceptionsOfFiltersPassThrough) {
  struct BrokenSource : SmallSource {
    using SmallSource::SmallSource;
    // Three calls pass, the fourth throws. The type must reach the caller unchanged, not wrapped
    // in a Common::Exception.
    size_t Process() override { return ++m_fills < 4 ? SmallSource::Process() : throw std::domain_error("cut"); }
    int m_fills = 0;
  };
  DCTDecode decoder(std::make_unique<BrokenSource>(Compress(3, 90), 200));
  EXPECT_THROW(Rest(decoder), std::domain_error);
  EXPECT_EQ(decoder.Size(), 0);

  struct BrokenSink : SmallSink {
    using SmallSink::SmallSink;
    size_t Process() override { throw std::domain_error("cut"); }
  };
  std::string written;
  BrokenSink output(written, 100);
  SmallSource samples(Gradient(kWidth, kHeight, 1), 100);
  FilterReader source(samples);
  EXPECT_THROW(JPEG::JPEGCompress(output, source, kHeight, kWidth, kWidth, JPEG::e_gray), std::domain_error);
}

TEST(Jpeg, WhatCannotBeCompressed) {
  const auto compress = [](int width, int kind, size_t capacity) {
    return MessageOf([=] {
      std::string written;
      SmallSink output(written, 64, capacity);
      SmallSource samples("", 1);
      FilterReader source(samples);
      JPEG::JPEGCompress(output, source, 8, width, width, kind);
    });
  };
  const std::string message = "An error encountered during JPEG compression";
  // The source is empty here, yet the lack of samples is no error.
  EXPECT_EQ(compress(8, JPEG::e_gray, 5000), "");
  EXPECT_EQ(compress(8, 3, 5000), message);
  EXPECT_EQ(compress(0, JPEG::e_gray, 5000), message);
  EXPECT_EQ(compress(8, JPEG::e_gray, 128), message);  // a sink that takes no more
}

}  // namespace qox::Filters
