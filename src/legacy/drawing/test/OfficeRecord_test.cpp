/*
 * Checks how drawing records, shape options and pictures are read, on records put together here
 * byte by byte. Join and MakeRecord make the bytes, RecordTree reads them, and ShapeOptions and
 * ReadBlip work on the first record in it. Numbers go in as the machine stores them, so the tests
 * need one that puts the lowest byte first.
 */
#include "legacy/drawing/OfficeRecord.h"

#include <gtest/gtest.h>

#include "legacy/drawing/Blip.h"
#include "legacy/drawing/ShapeOptions.h"

namespace qox::Legacy {
namespace {

using Data = std::vector<unsigned char>;

template <class... Numbers>
Data Join(Numbers... numbers) {
  // The type of an argument decides its width: 1 takes four bytes, uint16_t{1} two and 'a' one.
  Data data;
  const auto add = [&data](auto number) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(&number);
    data.insert(data.end(), bytes, bytes + sizeof number);
  };
  (add(numbers), ...);
  return data;
}

Data MakeRecord(uint16_t type, uint16_t instance, uint16_t version, std::initializer_list<Data> parts) {
  Data body;
  for (const Data& part : parts) body.insert(body.end(), part.begin(), part.end());
  // The header has 8 bytes: instance above 4 bits of version, the type, then the size of the body
  // alone. Instance 1 and version 2 give 0x12.
  Data record = Join(static_cast<uint16_t>(instance << 4 | version), type, static_cast<uint32_t>(body.size()));
  record.insert(record.end(), body.begin(), body.end());
  return record;
}

Data MakeOption(uint16_t head, uint32_t value) { return Join(head, value); }

TEST(OfficeRecord, ATreeOfViews) {
  const Data shape = MakeRecord(RecordType::shape, 1, 2, {Join(1024u, 0xA00u)});
  const Data group = MakeRecord(RecordType::group_container, 0, 15,
                                {MakeRecord(RecordType::shape_container, 0, 15, {shape}),
                                 MakeRecord(RecordType::shape_container, 0, 15, {shape, shape})});
  const RecordTree tree(group);
  const OfficeRecord* container = tree.GetRoot().Child(RecordType::group_container);
  ASSERT_TRUE(container);
  size_t shapes = 0;
  for (const OfficeRecord& child : container->Children(RecordType::shape_container))
    for (const OfficeRecord& inner : child.Children()) shapes += inner.Read().Read<uint32_t>() == 1024;
  EXPECT_EQ(shapes, 3u);
  EXPECT_EQ(container->first_child->first_child->Ancestor(RecordType::group_container), container);
  // Cut off at each shorter length, the data must still be read without a crash; nothing else is
  // expected.
  for (size_t size = 0; size < group.size(); ++size) RecordTree(Bytes(group).first(size));
}

TEST(ShapeOptions, TheFirstRecordWins) {
  // Two vertices whose stated size leaves out their header; behind them a text
  const Data vertices =
      Join(uint16_t{2}, uint16_t{2}, uint16_t{0xFFF0}, int16_t{10}, int16_t{20}, int16_t{-1}, int16_t{0});
  // 0x8000 marks an option whose value is a size; the data stand behind all options, in their
  // order. The vertices state 8 bytes but have 6 of header besides, and their 0xFFF0 stands for
  // elements of 4 bytes.
  const Data container =
      MakeRecord(RecordType::shape_container, 0, 15,
                 {MakeRecord(RecordType::tertiary_options, 2, 3, {MakeOption(385, 7), MakeOption(500, 9)}),
                  MakeRecord(RecordType::options, 4, 3,
                             {MakeOption(385, 0xFF), MakeOption(0x8000 | 325, 8), MakeOption(0x8000 | 896, 4),
                              MakeOption(511, 0x00080000 | 0x00020002), vertices, Join(u'a', u'\0')})});
  const RecordTree tree(container);
  const ShapeOptions options(*tree.GetRoot().first_child);
  // 385 is in both records; the one in the plain options counts although it stands behind.
  EXPECT_EQ(options.Get(385), 0xFFu);
  EXPECT_EQ(options.Get(500, 0), 9u);
  EXPECT_EQ(options.Get(501), std::nullopt);
  EXPECT_EQ(ReadPoints(options.GetData(325)), (std::vector<Point>{{10, 20}, {-1, 0}}));
  EXPECT_EQ(options.GetText(896), "a");
  // 511 has the flags in its lower half and, in the upper, whether they are said. 510 is bit 1, on
  // in both; 508 is bit 3, said but off; 507 is bit 4, not said.
  EXPECT_EQ(options.GetFlag(510), true);
  EXPECT_EQ(options.GetFlag(508), false);
  EXPECT_EQ(options.GetFlag(507), std::nullopt);
}

TEST(Blip, BecomesAWholeFile) {
  const Data id(16), two_ids(32);
  const Data bitmap = Join(40u, 1, 1, uint16_t{1}, uint16_t{8}, 0u, 4u, 0u, 0u, 2u, 0u, 0u, 0u, 0u);
  const auto read = [](const Data& record) {
    const auto kept = std::make_shared<const Data>(record);
    return ReadBlip(*RecordTree(*kept).GetRoot().first_child, kept);
  };
  const Blip dib = read(MakeRecord(0xF01F, 0x7A9, 0, {two_ids, Data(1), bitmap}));
  EXPECT_EQ(dib.ending, "bmp");
  EXPECT_TRUE(dib.file.AsText().StartsWith("BM"));
  // Where the pixels begin: behind 14 bytes of file header, 40 of the bitmap's own and two colours
  // of 4.
  EXPECT_EQ(ByteReader(dib.file.bytes, 10).Read<uint32_t>(), 14u + 40 + 2 * 4);
  const Data sizes = Join(3u, 0, 0, 0, 0, 100 * 914400, 914400, 3u, uint8_t{0xFE}, uint8_t{0xFE}, 'a', 'b', 'c');
  const Blip wmf = read(MakeRecord(0xF01B, 0x216, 0, {id, sizes}));
  ASSERT_EQ(wmf.file.bytes.size(), 25u);
  ByteReader header(wmf.file.bytes, 10);
  const auto width = header.Read<int16_t>(), height = header.Read<int16_t>();
  // The picture is 100 inches by 1. Its sides are 16-bit numbers, so an inch can have 327 units at
  // most, and the height of one inch equals the units of an inch read next.
  EXPECT_EQ(width, 100 * height);
  EXPECT_EQ(header.Read<uint16_t>(), height);
}

}  // namespace
}  // namespace qox::Legacy
