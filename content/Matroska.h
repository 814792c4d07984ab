#pragma once

// The names of what a Matroska film (a WebM is one) consists of, as far as the game reads or writes it.
namespace Code::Matroska {

constexpr int File = 0x1a45dfa3, Format = 0x4282, Segment = 0x18538067, Info = 0x1549a966, NanosecondsOfOne = 0x2ad7b1,
              Length = 0x4489;
constexpr int Tracks = 0x1654ae6b, Track = 0xae, TrackNumber = 0xd7, TrackId = 0x73c5, TrackType = 0x83, Kind = 0x86,
              Head = 0x63a2, Packing = 0x6d80, NanosecondsOfPicture = 0x23e383;
// What is cut off of a film's beginning stands there for its decoder alone. For how long, in nanoseconds.
constexpr int Unseen = 0x56bb;
// Players don't go by the size in which pictures are to be seen, nor by how many degrees they are to be turned: the
// game does.
constexpr int Shape = 0xe0, Width = 0xb0, Height = 0xba, SeenWidth = 0x54b0, SeenHeight = 0x54ba, Turn = 0x7675,
              Colours = 0x55b0, Mixing = 0x55b1, Range = 0x55b9, Brightness = 0x55ba, Primaries = 0x55bb;
constexpr int Cluster = 0x1f43b675, Time = 0xe7, Group = 0xa0, Block = 0xa1, SimpleBlock = 0xa3,
              MillisecondsOfBlock = 0x9b, FormerBlock = 0xfb;
constexpr int Index = 0x1c53bb6b, Entry = 0xbb, EntryTime = 0xb3, EntryPlace = 0xb7, EntryTrack = 0xf7,
              EntryCluster = 0xf1;

} // namespace Code::Matroska
