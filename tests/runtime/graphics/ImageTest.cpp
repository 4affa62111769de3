/*
 * Checks that pictures survive being encoded and decoded again, and that damaged files end in an
 * error. Corners draws a gradient picture, the encoders turn it into PNG or JPEG bytes, and
 * DecodeImage reads them back for comparison. The failure tests start from such bytes too, then
 * shorten them or overwrite some.
 */
#include "runtime/graphics/Image.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "runtime/core/Errors.h"

using namespace runtime;

namespace {

/// Each corner differs, so that no turn or mirroring goes unseen.
Image Corners(int32_t width, int32_t height, bool hasAlpha) {
    Image picture(width, height);
    picture.hasAlpha = hasAlpha;
    for (int32_t y = 0; y < height; ++y) {
        for (int32_t x = 0; x < width; ++x) {
            uint8_t* pixel = picture.At(x, y);
            // Both sides must be at least 2, or this divides by zero. At 13 wide, x = 6 gives 6 *
            // 255 / 12 = 127.
            pixel[0] = static_cast<uint8_t>(x * 255 / (width - 1));
            pixel[1] = static_cast<uint8_t>(y * 255 / (height - 1));
            pixel[2] = 40;
            pixel[3] = hasAlpha ? static_cast<uint8_t>(255 - x) : 255;
        }
    }
    return picture;
}

}  // namespace

TEST(Image, PngKeepsEveryPixel) {
    for (const bool hasAlpha : {true, false}) {
        const Image picture = Corners(13, 7, hasAlpha);
        const Image read = DecodeImage(EncodePng(picture));
        EXPECT_EQ(read.width, 13);
        EXPECT_EQ(read.height, 7);
        EXPECT_EQ(read.hasAlpha, hasAlpha);
        EXPECT_EQ(read.pixels, picture.pixels);
    }
}

TEST(Image, JpegKeepsThePictureNearly) {
    const Image picture = Corners(64, 48, false);
    const Image read = DecodeImage(EncodeJpeg(picture, 95));
    ASSERT_EQ(read.pixels.size(), picture.pixels.size());
    EXPECT_FALSE(read.hasAlpha);
    for (std::size_t i = 0; i < read.pixels.size(); ++i) {
        // JPEG is lossy, so each byte may be off by up to 12.
        ASSERT_NEAR(read.pixels[i], picture.pixels[i], 12) << i;
    }
}

TEST(Image, BrokenFilesEndInParseError) {
    EXPECT_THROW(DecodeImage({}), ParseError);
    EXPECT_THROW(DecodeImage(std::vector<uint8_t>(100, 7)), ParseError);

    const Image picture = Corners(40, 40, true);
    for (const std::vector<uint8_t>& file : {EncodePng(picture), EncodeJpeg(picture)}) {
        // The last 12 bytes of a PNG are its end chunk, so each cut also loses picture data or its
        // checksum.
        for (std::size_t length = 0; length + 12 < file.size(); length += 5) {
            EXPECT_THROW(DecodeImage(std::span(file).first(length)), ParseError) << length;
        }
        // Whatever is wrong, it reads or it throws; the sanitizers watch.
        std::minstd_rand random(1);
        for (int i = 0; i < 400; ++i) {
            std::vector<uint8_t> broken = file;
            // The new byte may equal the old one or hit something harmless, so a successful read
            // is accepted.
            broken[random() % broken.size()] = static_cast<uint8_t>(random());
            try {
                DecodeImage(broken);
            } catch (const ParseError&) {
            }
        }
    }
}

TEST(Image, FewBytesCannotAskForMuchMemory) {
    // A sound JPEG whose head claims 16000 by 16000 pixels.
    std::vector<uint8_t> file = EncodeJpeg(Corners(8, 8, false));
    for (std::size_t i = 0; i + 9 < file.size(); ++i) {
        if (file[i] == 0xFF && file[i + 1] == 0xC0) {
            // After the marker come two length bytes and one for precision, then height and width,
            // high byte first: 0x3E80 is 16000.
            file[i + 5] = file[i + 7] = 0x3E;
            file[i + 6] = file[i + 8] = 0x80;
        }
    }
    EXPECT_THROW(DecodeImage(file), ParseError);
}
