/*
 * Tests the streams on files, a pipe and memory, then compression through them, and finally the
 * reports of failed checks. The helpers turn a stream into a list of pieces, or run data through
 * one compression function into a receiver, so the tests compare plain values. Several
 * expectations pin down where file and buffer streams differ: at the end of the data, at carriage
 * returns and at NUL bytes.
 */
#include <unistd.h>
#include <zlib.h>

#include <cstring>
#include <optional>
#include <random>

#include "../Checkx.h"
#include "../Compression.h"
#include "Support.h"

namespace Common {
namespace {

Texts readToEnd(InputStream&& stream, ReadMode mode) {
    Texts pieces;
    // The limit of ten pieces stops a stream that doesn't report its end.
    for (String piece; !stream.atEnd() && pieces.size() < 10;) {
        stream.setReadMode(mode).read(piece);
        pieces.push_back(plain(piece));
    }
    return pieces;
}

std::string noise(size_t size) {
    // The fixed seed gives the same bytes on each run, NUL among them.
    std::mt19937 random(1);
    std::string text(size, '\0');
    std::ranges::generate(text, [&] { return static_cast<char>(random()); });
    return text;
}

TEST(Streams, ReadFilesAndBuffersInPieces) {
    // A file's end shows only after a read past it, so "a\n" gives a further empty piece, while
    // the buffer has ended by then. With "a\0b\nc\0d\ne" the buffer gives "a\0b" as its first line
    // and keeps only "c" of what follows.
    struct {
        std::string text;
        ReadMode mode;
        Texts fromFile, fromBuffer;
    } const cases[] = {
        {"ab\nc", byLine, {"ab", "c"}, {"ab", "c"}},
        {"a\n", byLine, {"a", ""}, {"a"}},
        {"a\r\nb", byLine, {"a", "b"}, {"a\r", "b"}},
        {"a\n\rb\rc", byLine, {"a", "bc"}, {"a", "b\rc"}},
        {"a\0b\nc\0d\ne"s, byLine, {"ab", "cd", "e"}, {"a\0b"s, "c"}},
        {"\n\n", byLine, {"", "", ""}, {"", ""}},
        {"", byLine, {""}, {}},
        {"a\0\xff"s, byChar, {"a", "", "\xff", ""}, {"a"}},
    };
    Folder const folder;
    for (auto const& c : cases) {
        folder.write("file", c.text);
        EXPECT_EQ(c.fromFile, readToEnd(InputStreamFromFile((folder / "file").c_str()), c.mode));
        EXPECT_EQ(c.fromBuffer, readToEnd(InputStreamFromBuffer(bytes(c.text)), c.mode));
    }
}

TEST(Streams, ReadTheRestOfAFile) {
    Folder const folder;
    folder.write("file", "ab\0c"s);
    String text;
    EXPECT_TRUE(folder.path("file").readFile(text));
    EXPECT_EQ("ab\0c"s, plain(text));

    InputStreamFromFile stream((folder / "file").c_str());
    stream.readChar(text);
    stream.read(text);
    EXPECT_EQ("b\0c"s, plain(text));
    stream.read(text);
    EXPECT_EQ("", plain(text));
    // Reading the whole rest stops at the last byte without trying to go past it, so the end isn't
    // reported, even after a second read that found nothing.
    EXPECT_FALSE(stream.atEnd());
}

TEST(Streams, WhatCannotBeReadWholeLeavesTheTarget) {
    Folder const folder;
    folder.write("huge", "");
    // One byte more than a String holds.
    std::filesystem::resize_file(folder / "huge", INT32_MAX);
    int ends[2];
    ASSERT_EQ(0, pipe(ends));
    // With a byte waiting, a stray read from the pipe would return and change the text instead of
    // blocking the test.
    ASSERT_EQ(1, write(ends[1], "x", 1));

    for (std::string const& path :
         {folder / "missing", folder / "", folder / "huge", "/proc/self/fd/" + std::to_string(ends[0])}) {
        SCOPED_TRACE(path);
        String text("old");
        EXPECT_FALSE(bytes(path).readFile(text));
        InputStreamFromFile stream(path.c_str());
        EXPECT_EQ(!path.ends_with("missing"), stream.isOpen());
        // The refused read ends the stream, which is why `readLine` leaves the target alone as
        // well.
        EXPECT_TRUE(stream.read(text).atEnd());
        stream.readLine(text);
        EXPECT_EQ("old", plain(text));
    }
    close(ends[0]);
    close(ends[1]);
}

TEST(Streams, ABufferJoinsWritesAcrossChunkEnds) {
    std::string const text = noise(3 * 8192);
    for (int const chunkSize : {0, 1, 7}) {
        // The text's 24576 bytes are a multiple of every piece length, so no write reads past its
        // end.
        for (int const piece : {3, 4096, 8192, 12288}) {
            OutputStreamToBuffer stream(chunkSize);
            for (size_t done = 0; done < text.size(); done += piece) {
                // Reached with every piece length but 8192. What is written afterwards has to land
                // behind the text already joined.
                if (done == 12288) {
                    stream.flush();
                }
                stream.write(text.data() + done, piece);
            }
            EXPECT_TRUE(text == plain(stream.text())) << chunkSize << ", " << piece;
            // The second call finds no chunks and must return the same text again.
            EXPECT_TRUE(text == plain(stream.text()));
        }
    }
}

TEST(Streams, AnObjectThatIsBothBufferStreamsReadsWhatItWrote) {
    // The virtual base gives the object one `buffer`, so the reading side sees what the writing
    // side has flushed into it.
    struct Queue : InputStreamFromBuffer, OutputStreamToBuffer {
        Queue() : InputStreamFromBuffer("one\ntw"), OutputStreamToBuffer(2) {}
    };
    auto* const queue = new Queue;
    SharedPtr<DataBuffer> const holder(queue);
    queue->writeText("o\n").writeText("three");
    // `std::move` merely lets the object bind to the parameter; nothing is moved out, and the
    // queue goes on being used below. The line "two" is put together from the constructor's text
    // and the first write.
    EXPECT_EQ((Texts{"one", "two", "three"}), readToEnd(std::move(*queue), byLine));
    queue->writeText("four");
    String text;
    queue->readAll(text);
    EXPECT_EQ("four", plain(text));
}

TEST(Streams, WriteToFilesAndTheConsole) {
    Folder const folder;
    folder.write("file", "old");
    // The length counts, not the NUL: "a\0b" replaces the old text and 'c' is left out.
    OutputStreamToFile((folder / "file").c_str(), false).write("a\0bc", 3);
    OutputStreamToFile appending((folder / "file").c_str(), true);
    appending.writeText("d");
    EXPECT_EQ("a\0bd"s, folder.read("file"));
    EXPECT_FALSE(OutputStreamToFile((folder / "no/file").c_str(), false).writeText("x").isOpen());

    testing::internal::CaptureStdout();
    OutputStreamToLog().writeText("dropped");
    // The length 2 is ignored, and the percent signs come out as they are because the text isn't
    // used as a format.
    OutputStreamToConsole().write("100%s%n", 2);
    EXPECT_EQ("100%s%n", testing::internal::GetCapturedStdout());
}

/// Reads up to the NUL, as the console stream does.
struct Receiver : OutputStreamToLog {
    void write(char const* data, int const& length) override {
        // `strlen` needs a NUL behind the data, so this also requires the compression functions to
        // close what they write.
        EXPECT_LE(strlen(data), static_cast<size_t>(length));
        received.append(data, length);
    }
    std::string received;
};

/// Nothing when it fails; then nothing may have been written.
std::optional<std::string> through(decltype(decompress)& function, std::string const& data) {
    auto* const receiver = new Receiver;
    // `output` owns the receiver, so the raw pointer stays valid until the function returns.
    SharedPtr<OutputStream> const output(receiver);
    SharedPtr<InputStream> const input(new InputStreamFromBuffer(bytes(data)));
    // Taken byte by byte, the buffer would lose what follows a NUL, so the functions must get all
    // the data whatever mode the stream was left in.
    input->setReadMode(byChar);
    if (function(input, output)) {
        return receiver->received;
    }
    EXPECT_EQ(0u, receiver->received.size());
    return std::nullopt;
}

TEST(Compression, RoundTripsUpToTheLimit) {
    constexpr size_t limit = 33554432;
    for (std::string const& data : {""s, noise(200000), std::string(limit, 'x')}) {
        std::string const packed = through(compress, data).value();
        // These two bytes open every gzip file.
        EXPECT_EQ("\x1f\x8b", packed.substr(0, 2));
        EXPECT_TRUE(data == through(decompress, packed)) << data.size();
    }
    // Compressing one byte more than the limit still works; it is the unpacking that refuses.
    EXPECT_FALSE(through(decompress, through(compress, std::string(limit + 1, 'x')).value()));
}

TEST(Compression, ReadsZlibDataAndRefusesCutData) {
    Bytef packed[64];
    uLongf size = sizeof packed;
    // The leading colons pick zlib's own function over the one in this namespace. Its output has a
    // zlib header instead of a gzip one.
    ASSERT_EQ(Z_OK, ::compress(packed, &size, reinterpret_cast<Bytef const*>("hello"), 5));
    EXPECT_EQ("hello", through(decompress, std::string(packed, packed + size)));
    // The missing byte belongs to the checksum at the end, so the text itself is complete and must
    // be refused all the same.
    EXPECT_FALSE(through(decompress, std::string(packed, packed + size - 1)));
    EXPECT_FALSE(through(decompress, "neither format"));
    EXPECT_FALSE(through(decompress, ""));
}

TEST(CheckxDeathTest, ReportsToEveryStreamAndAborts) {
    Folder const folder;
    addCheckxStream(SharedPtr<OutputStream>(new OutputStreamToFile((folder / "cleared").c_str(), true)));
    clearCheckxStreams();
    SharedPtr<OutputStream> const stream(new OutputStreamToFile((folder / "report").c_str(), true));
    addCheckxStream(stream);
    // A stream added twice gets each report twice, which the doubled expectations below rely on.
    addCheckxStream(stream);

    CHECKX(1 < 2, "holds");
    disableCheckx();
    EXPECT_FALSE(checkxFailed("a", "b", "c", 1));
    enableCheckx();
    EXPECT_EQ("", folder.read("report"));

    // The death happens in a child process, but the file keeps the report the child wrote there,
    // so the parent can read it afterwards.
    EXPECT_DEATH(checkxFailed("a > b", "100%s", "x.cpp", 12), "x.cpp:12: .*`a > b, 100%s'");
    std::string const report = "CHECKX: Expression a > b, 100%s failed in file x.cpp line number 12\n";
    EXPECT_EQ(report + report, folder.read("report"));
    // The quoted text is cut to 511 characters: "2 < 1, " takes 7 and leaves 504 for the message.
    // The line in the file is cut to 511 as a whole.
    EXPECT_DEATH(CHECKX(2 < 1, std::string(600, 'm').c_str()), "StreamTest.cpp.*`2 < 1, m{504}'");
    EXPECT_EQ(2 * (report.size() + 511), folder.read("report").size());
    EXPECT_EQ("", folder.read("cleared"));
    clearCheckxStreams();
}

}  // namespace
}  // namespace Common
