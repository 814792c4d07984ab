#pragma once

// The names of what a Matroska film (a WebM is one) consists of, as far as the game reads or writes it.
namespace Code::Matroska {

constexpr int File = 0x1a45dfa3, Format = 0x4282, Segment = 0x18538067, Info = 0x1549a966, NanosecondsOfOne = 0x2ad7b1,
              Length = 0x4489;
constexpr int Tracks = 0x1654ae6b, Track = 0xae, TrackNumber = 0xd7, TrackId = 0x73c5, TrackType = 0x83, Kind = 0x86,
              Head = 0x63a2, Packing = 0x6d80, NanosecondsOfPicture = 0x23e383;
constexpr int Shape = 0xe0, Width = 0xb0, Height = 0xba, Colours = 0x55b0,
              Mixing = 0x55b1, Range = 0x55b9, Brightness = 0x55ba, Primaries = 0x55bb;
constexpr int Cluster = 0x1f43b675, Time = 0xe7, Group = 0xa0, Block = 0xa1, SimpleBlock = 0xa3;

} // namespace Code::Matroska
