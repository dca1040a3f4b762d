#include "platform/image.h"

#include <gtest/gtest.h>

namespace {

// 3 x 2, every pixel another red.
Image Sample() {
	Image image{3, 2};
	for (int i = 0; i < 6; ++i) image.pixels.insert(image.pixels.end(), {std::uint8_t(i * 40), 0, 0, 255});
	return image;
}

std::string Reds(const Image& image) {
	std::string text;
	for (std::size_t i = 0; i < image.pixels.size(); i += 4) text += char('0' + image.pixels[i] / 40);
	return text;
}

} // namespace

TEST(Image, SurvivesBothFormats) {
	Image image = Sample();
	image.pixels[3] = 7; // half gone
	const Bytes png = EncodePng(image);
	EXPECT_EQ(DecodeImage(png)->pixels, image.pixels);
	EXPECT_FALSE(DecodeImage(ByteView(png).first(png.size() / 2)));

	const Bytes jpeg = EncodeJpeg(Scaled(Sample(), 30, 20), 0.9);
	const auto read = DecodeImage(jpeg);
	ASSERT_TRUE(read);
	EXPECT_EQ(read->width * 100 + read->height, 3020);
	EXPECT_LT(EncodeJpeg(*read, 0.1).size(), jpeg.size());
	EXPECT_FALSE(DecodeImage(ByteView(jpeg).first(20)));
	EXPECT_FALSE(DecodeImage(AsBytes("no picture at all")));
}

TEST(Image, ReadsTheCamerasOrientation) {
	Bytes jpeg = EncodeJpeg(Sample(), 1);
	const Bytes notes =
		ToBytes(std::string_view("\xff\xe1\0\x22"
								 "Exif\0\0MM\0*\0\0\0\x8\0\x1\x1\x12\0\x3\0\0\0\x1\0\x6\0\0\0\0\0\0",
			36));
	jpeg.insert(jpeg.begin() + 2, notes.begin(), notes.end());
	EXPECT_EQ(DecodeImage(jpeg)->orientation, 6);
}

TEST(Image, TurnsCutsAndScales) {
	const char* upright[] = {"012345", "210543", "543210", "345012", "031425", "304152", "524130", "251403"};
	Image image = Sample();
	for (image.orientation = 1; image.orientation <= 8; ++image.orientation) {
		EXPECT_EQ(Reds(Upright(image)), upright[image.orientation - 1]) << image.orientation;
		EXPECT_EQ(Upright(image).width, image.orientation < 5 ? 3 : 2);
	}
	EXPECT_EQ(Reds(Cropped(Sample(), 1, 0, 9, 1)), "12");

	// A transparent neighbour leaves no dark rim.
	const Image half{2, 1, {200, 100, 0, 255, 0, 0, 0, 0}};
	EXPECT_EQ(Scaled(half, 1, 1).pixels, (std::vector<std::uint8_t>{200, 100, 0, 128}));
}
