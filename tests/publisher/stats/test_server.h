/*
 * Decodes an upload as the server would: RC4 first, then gzip if the encoding names it.
 */
#pragma once

#include "platform/digest.h"
#include "platform/gzip.h"
#include "platform/json.h"

#include <gtest/gtest.h>
#include <string>

// The server's side of the protocol.

inline Bytes TestKey() { return ToBytes("vantrel-statistics-rc4-key-00001"); }

// The events of one upload.
inline Json ReadUpload(ByteView body, const std::string& encoding) {
	Bytes clear = Rc4(body, TestKey());
	if (encoding != "rc4") {
		EXPECT_EQ(encoding, "rc4,gzip");
		std::size_t length = 0;
		// The length comes with its highest byte first: 0 0 1 0 is 256.
		for (int i = 0; i < 4; ++i) length = length << 8 | std::size_t(clear.at(i));
		clear = *Gunzip(ByteView(clear).subspan(4));
		EXPECT_EQ(clear.size(), length);
	}
	return ParseJson(AsText(clear)).value_or(Json());
}
