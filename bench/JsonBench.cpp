/*
 * Measures reading and writing slides as JSON: the bare simdjson parser, then Json::Read into
 * SlideDto records, then Json::Write back. MakeSlides prepares the input before the timed loops,
 * so building it isn't counted.
 */
#include "story/model/SlideDto.h"

#include <benchmark/benchmark.h>

using namespace Code;

namespace {

// 3,000 slides, 2.5 MB, no two of them with the same words.
QByteArray MakeSlides()
{
    // The line breaks of the raw string fall inside a JSON string, where they aren't allowed, so
    // they become spaces. Each %1 is replaced by the slide's id, from 101000 to 103999.
    const QString slide = uR"({"id": %1, "speaker_name": "Вера", "text": "Фонарь %1 качнулся, и тень «смотрителя» легла
на воду. Он ждал ровно %1 ударов сердца, а потом всё-таки обернулся: за спиной никого не было, только мокрый след на
камнях и запах чужого вечера, который кто-то забыл погасить.", "background": "/img/bg/canal_night.webp",
"background_node": [{"id": 11, "name": "Канал", "type": 1, "order": 1, "nodes": [{"id": 12, "type": 3, "order": 1,
"z": 10, "image": "/img/bg/canal_night_lamps.webp"}]}], "main_background_pos": 3, "music": "/audio/music/canal.mp3",
"audio_volume": {"music": 85, "sound": 100}, "show_in_wardrobe": "all", "childs": [{"id": %1}]})"_qs.replace('\n', ' ');
    QStringList slides;
    for (int i = 0; i < 3000; ++i)
        slides << QString(slide).replace("%1", QString::number(101000 + i));
    return ('[' + slides.join(',') + ']').toUtf8();
}

// The floor for the next two.
void BareParser(benchmark::State& state)
{
    const auto bytes = MakeSlides();
    for (auto _ : state) {
        // A new parser in each round, so the memory it allocates for itself is part of the time.
        simdjson::dom::parser parser;
        benchmark::DoNotOptimize(parser.parse(bytes.data(), bytes.size()).error());
    }
    state.SetBytesProcessed(state.iterations() * bytes.size());
}
BENCHMARK(BareParser)->Unit(benchmark::kMillisecond);

// At most four times the bare parser.
void BytesToRecords(benchmark::State& state)
{
    const auto bytes = MakeSlides();
    for (auto _ : state) {
        auto slides = Json::Read<std::vector<SlideDto>>(bytes);
        // The records are destroyed while the clock stands still, so that only making them is
        // measured.
        state.PauseTiming();
        slides.reset();
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * bytes.size());
}
BENCHMARK(BytesToRecords)->Unit(benchmark::kMillisecond);

void RecordsToBytes(benchmark::State& state)
{
    // Read once, before the loop, so the time is that of writing alone.
    const auto slides = Json::Read<std::vector<SlideDto>>(MakeSlides());
    for (auto _ : state)
        benchmark::DoNotOptimize(Json::Write(*slides));
}
BENCHMARK(RecordsToBytes)->Unit(benchmark::kMillisecond);

} // namespace
