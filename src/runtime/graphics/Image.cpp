/*
 * Turns PNG and JPEG bytes into RGBA images and back by means of libpng and libjpeg. Decoding
 * picks the format by signature, reads the header, checks the size, and only then allocates the
 * pixels and reads the rows into them. A job object holds the library's state, the buffers and the
 * error text for each conversion, and its destructor frees them on success and on failure. The
 * functions that set a jump mark return false on an error, and their callers turn that into an
 * exception. Both formats store the top row first, so rows are taken in reverse to keep row 0 at
 * the bottom.
 */
#include "runtime/graphics/Image.h"

#include <csetjmp>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <memory>

#include <jerror.h>
#include <jpeglib.h>
#include <png.h>

#include "runtime/core/Errors.h"

// Both libraries report errors by a long jump, which skips destructors. Each function that sets a mark therefore keeps
// everything that needs one in its caller, and throws only after the jump has landed.

namespace runtime {
namespace {

/// No file packs more pixels into a byte than this: a few hostile bytes cannot ask for much memory.
constexpr uint64_t kMostPixelsPerByte = 8 * 1032;  // one bit each, deflated at best

// Runs before the pixels are allocated. The sides are tested first, which keeps the product within
// 64 bits. The division rounds down: a file of 100 bytes may claim up to 833855 pixels, since
// 833856 / 8256 is 101.
void CheckSize(uint64_t width, uint64_t height, uint64_t maxSize, std::size_t fileSize) {
    if (width < 1 || height < 1 || width > maxSize || height > maxSize ||
        width * height / kMostPixelsPerByte > fileSize) {
        throw ParseError("An image of " + std::to_string(width) + " by " + std::to_string(height) +
                         " pixels cannot be read!");
    }
}

// PNG -----------------------------------------------------------------------------------------------------------

struct PngJob {
    // Both pointers stay null if creation fails, which the destroy functions accept.
    png_structp png = nullptr;
    png_infop info = nullptr;
    std::span<const uint8_t> input;
    std::vector<uint8_t> output;
    Image image;
    // Selects the destroy function, so it must be set before the write struct is created.
    bool writes = false;
    std::string error;
    std::vector<png_bytep> rows;

    ~PngJob() {
        if (writes) {
            png_destroy_write_struct(&png, &info);
        } else {
            png_destroy_read_struct(&png, &info, nullptr);
        }
    }

    // The job is the error pointer given at creation. The text is copied before the jump, because
    // it may lie in a stack frame that the jump abandons.
    static void Fail(png_structp png, png_const_charp text) {
        auto* job = static_cast<PngJob*>(png_get_error_ptr(png));
        job->error = text;
        png_longjmp(png, 1);
    }
    // Warnings are dropped, and the work goes on.
    static void Ignore(png_structp, png_const_charp) {}
    // libpng expects exactly `count` bytes. `png_error` does not return, so the copy runs only if
    // enough input is left.
    static void Read(png_structp png, png_bytep to, std::size_t count) {
        auto* job = static_cast<PngJob*>(png_get_io_ptr(png));
        if (count > job->input.size()) {
            png_error(png, "the file ends early");
        }
        std::memcpy(to, job->input.data(), count);
        job->input = job->input.subspan(count);
    }
    static void Write(png_structp png, png_bytep from, std::size_t count) {
        auto* job = static_cast<PngJob*>(png_get_io_ptr(png));
        job->output.insert(job->output.end(), from, from + count);
    }

    /// From the bottom row up.
    void TakeRows() {
        // With a height of 3, `rows[0]` points to image row 2 and `rows[2]` to row 0. The pointers
        // refer to the pixels of `image`, which must not be replaced or resized afterwards.
        rows.resize(image.height);
        for (int32_t y = 0; y < image.height; ++y) {
            rows[y] = image.At(0, image.height - 1 - y);
        }
    }
};

// Stops before the pixel data, so that the caller can check the size first.
bool ReadPngHead(PngJob& job) {
    // A jump lands here with a value other than 0. Each function sets its own mark, because a mark
    // is no longer valid once the function that set it has returned.
    if (setjmp(png_jmpbuf(job.png))) {
        return false;
    }
    png_set_read_fn(job.png, &job, &PngJob::Read);
    png_set_user_limits(job.png, kMaxImageSize, kMaxImageSize);
    // Limits the memory for a single chunk to 8 MiB.
    png_set_chunk_malloc_max(job.png, 8 << 20);
    png_read_info(job.png, job.info);
    return true;
}

// Whatever the file holds, the transformations must end in four channels of 8 bits, because the
// row pointers leave room for exactly `width * 4` bytes each.
bool ReadPngRows(PngJob& job) {
    if (setjmp(png_jmpbuf(job.png))) {
        return false;
    }
    png_set_expand(job.png);  // palettes, few bits, a transparent colour: all become plain
    png_set_scale_16(job.png);
    png_set_gray_to_rgb(job.png);
    // Applies only where no alpha channel exists by then, and makes those pixels opaque.
    png_set_add_alpha(job.png, 0xFF, PNG_FILLER_AFTER);
    png_set_interlace_handling(job.png);
    // Makes the transformations take effect, so they must all be requested before this.
    png_read_update_info(job.png, job.info);
    png_read_image(job.png, job.rows.data());
    // Reads on to the end of the file, so damage after the pixels also fails the decoding.
    png_read_end(job.png, nullptr);
    return true;
}

Image DecodePng(std::span<const uint8_t> bytes, int32_t maxSize) {
    PngJob job;
    job.input = bytes;
    job.png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &job, &PngJob::Fail, &PngJob::Ignore);
    job.info = job.png != nullptr ? png_create_info_struct(job.png) : nullptr;
    if (job.info == nullptr || !ReadPngHead(job)) {
        throw ParseError("Broken PNG image: " + job.error);
    }
    const uint32_t width = png_get_image_width(job.png, job.info);
    const uint32_t height = png_get_image_height(job.png, job.info);
    CheckSize(width, height, maxSize, bytes.size());
    // Asked before the rows are read, because the transformations give each image an alpha
    // channel. A palette or a single transparent colour counts as alpha through its tRNS chunk.
    const bool hasAlpha = (png_get_color_type(job.png, job.info) & PNG_COLOR_MASK_ALPHA) != 0 ||
                          png_get_valid(job.png, job.info, PNG_INFO_tRNS) != 0;
    job.image = Image(static_cast<int32_t>(width), static_cast<int32_t>(height));
    job.image.hasAlpha = hasAlpha;
    job.TakeRows();
    if (!ReadPngRows(job)) {
        throw ParseError("Broken PNG image: " + job.error);
    }
    // A member is not moved implicitly on return; without the move the pixels would be copied.
    return std::move(job.image);
}

bool WritePng(PngJob& job) {
    if (setjmp(png_jmpbuf(job.png))) {
        return false;
    }
    png_set_write_fn(job.png, &job, &PngJob::Write, nullptr);
    png_set_IHDR(job.png, job.info, job.image.width, job.image.height, 8,
                 job.image.hasAlpha ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(job.png, job.info);
    // The rows have 4 bytes for each pixel, but an RGB file takes 3. When writing, the filler
    // setting drops the fourth byte. It follows `png_write_info`, after which the library knows
    // the colour type.
    if (!job.image.hasAlpha) {
        png_set_filler(job.png, 0, PNG_FILLER_AFTER);
    }
    png_write_image(job.png, job.rows.data());
    png_write_end(job.png, nullptr);
    return true;
}

// JPEG ----------------------------------------------------------------------------------------------------------

struct JpegError {
    jpeg_error_mgr manager;  // first: the library hands back its address
    std::jmp_buf mark;
    char text[JMSG_LENGTH_MAX] = {};

    // Must run before the library's create function, which can already fail. The library keeps a
    // pointer into this object, so the object must stay where it is.
    void Install(jpeg_common_struct& job) {
        job.err = jpeg_std_error(&manager);
        // The library's own handler would end the process.
        manager.error_exit = [](j_common_ptr info) {
            auto* self = reinterpret_cast<JpegError*>(info->err);
            info->err->format_message(info, self->text);
            std::longjmp(self->mark, 1);
        };
        manager.emit_message = [](j_common_ptr info, int level) {
            // To the library, missing and broken data is worth a warning only; it then makes something up.
            const int code = info->err->msg_code;
            // Warnings have level -1. These three mean that the data ends early, is interrupted by
            // a marker or has an invalid code. Other warnings and trace messages are dropped
            // without output.
            if (level < 0 && (code == JWRN_JPEG_EOF || code == JWRN_HIT_MARKER || code == JWRN_HUFF_BAD_CODE)) {
                info->err->error_exit(info);
            }
        };
    }
};

struct JpegReader {
    // Zeroed, so that destroying it is harmless even if creation failed early.
    jpeg_decompress_struct info{};
    JpegError error;
    Image image;
    ~JpegReader() { jpeg_destroy_decompress(&info); }
};

bool ReadJpegHead(JpegReader& job, std::span<const uint8_t> bytes) {
    if (setjmp(job.error.mark)) {
        return false;
    }
    jpeg_create_decompress(&job.info);
    // 256 MiB. The memory manager exists only after `jpeg_create_decompress`.
    job.info.mem->max_memory_to_use = 256 << 20;
    jpeg_mem_src(&job.info, bytes.data(), bytes.size());
    jpeg_read_header(&job.info, TRUE);
    return true;
}

bool ReadJpegRows(JpegReader& job) {
    if (setjmp(job.error.mark)) {
        return false;
    }
    // Four bytes for each pixel, as `Image` stores them. It must be set between reading the
    // header, which chooses a default, and starting the decompression.
    job.info.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&job.info);
    while (job.info.output_scanline < job.info.output_height) {
        // With a height of 3, scanline 0 goes to image row 2. Reading a line advances
        // `output_scanline`, which ends the loop.
        JSAMPROW row = job.image.At(0, job.image.height - 1 - static_cast<int32_t>(job.info.output_scanline));
        jpeg_read_scanlines(&job.info, &row, 1);
    }
    jpeg_finish_decompress(&job.info);
    return true;
}

Image DecodeJpeg(std::span<const uint8_t> bytes, int32_t maxSize) {
    JpegReader job;
    // The cast relies on the fields that libjpeg's compress and decompress structs share at their
    // start.
    job.error.Install(reinterpret_cast<jpeg_common_struct&>(job.info));
    if (!ReadJpegHead(job, bytes)) {
        throw ParseError(std::string("Broken JPEG image: ") + job.error.text);
    }
    CheckSize(job.info.image_width, job.info.image_height, maxSize, bytes.size());
    job.image = Image(static_cast<int32_t>(job.info.image_width), static_cast<int32_t>(job.info.image_height));
    job.image.hasAlpha = false;
    if (!ReadJpegRows(job)) {
        throw ParseError(std::string("Broken JPEG image: ") + job.error.text);
    }
    return std::move(job.image);
}

// `jpeg_mem_dest` allocates the output with malloc, hence the `free`.
struct JpegWriter {
    jpeg_compress_struct info{};
    JpegError error;
    unsigned char* output = nullptr;
    unsigned long size = 0;
    ~JpegWriter() {
        jpeg_destroy_compress(&info);
        std::free(output);
    }
};

bool WriteJpeg(JpegWriter& job, const Image& image, int quality) {
    if (setjmp(job.error.mark)) {
        return false;
    }
    jpeg_create_compress(&job.info);
    jpeg_mem_dest(&job.info, &job.output, &job.size);
    job.info.image_width = image.width;
    job.info.image_height = image.height;
    job.info.input_components = 4;
    // The fourth byte is skipped, so alpha is lost. The colour space must be set before
    // `jpeg_set_defaults`, which derives the file's settings from it.
    job.info.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&job.info);
    // The library clamps the quality to 1 to 100.
    jpeg_set_quality(&job.info, quality, TRUE);
    jpeg_start_compress(&job.info, TRUE);
    while (job.info.next_scanline < job.info.image_height) {
        // The library's signature lacks const, but it only reads the row.
        auto* row = const_cast<JSAMPROW>(image.At(0, image.height - 1 - static_cast<int32_t>(job.info.next_scanline)));
        jpeg_write_scanlines(&job.info, &row, 1);
    }
    // Writes what is still buffered and sets the final `output` and `size`.
    jpeg_finish_compress(&job.info);
    return true;
}

// The fields are public and can disagree. An image of 2 by 3 must have 24 bytes, or the row
// pointers would leave the vector.
void CheckPixelCount(const Image& image) {
    if (image.width < 1 || image.height < 1 ||
        image.pixels.size() != static_cast<std::size_t>(image.width) * image.height * 4) {
        throw ArgumentError("The image has no pixels, or not as many as its size says!");
    }
}

}  // namespace

// The lengths are tested first, so that short or empty input is never read past its end and ends
// in the exception.
Image DecodeImage(std::span<const uint8_t> bytes, int32_t maxSize) {
    if (bytes.size() >= 8 && png_sig_cmp(bytes.data(), 0, 8) == 0) {
        return DecodePng(bytes, maxSize);
    }
    if (bytes.size() >= 3 && bytes[0] == 0xFF && bytes[1] == 0xD8 && bytes[2] == 0xFF) {
        return DecodeJpeg(bytes, maxSize);
    }
    throw ParseError("This is neither a PNG nor a JPEG image!");
}

std::vector<uint8_t> EncodePng(const Image& image) {
    CheckPixelCount(image);
    PngJob job;
    job.writes = true;
    job.png = png_create_write_struct(PNG_LIBPNG_VER_STRING, &job, &PngJob::Fail, &PngJob::Ignore);
    job.info = job.png != nullptr ? png_create_info_struct(job.png) : nullptr;
    // A copy, because libpng takes row pointers that are not const.
    job.image = image;
    job.TakeRows();
    if (job.info == nullptr || !WritePng(job)) {
        throw Error("A PNG image could not be written: " + job.error);
    }
    return std::move(job.output);
}

std::vector<uint8_t> EncodeJpeg(const Image& image, int quality) {
    CheckPixelCount(image);
    JpegWriter job;
    job.error.Install(reinterpret_cast<jpeg_common_struct&>(job.info));
    if (!WriteJpeg(job, image, quality)) {
        throw Error(std::string("A JPEG image could not be written: ") + job.error.text);
    }
    // Copies the bytes before the destructor of `job` frees them.
    return {job.output, job.output + job.size};
}

}  // namespace runtime
