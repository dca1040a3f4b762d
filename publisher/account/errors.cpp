#include "publisher/account/errors.h"

#include "platform/http.h"

#include <algorithm>

namespace account {

namespace {

constexpr struct {
	int ret;
	std::string_view msg;
} errors[] = {
	{Unknown, "未知错误"},
	{Done, "操作成功"},
	{CancelledByUser, "用户取消"},
	{LogInAgain, "请重新登录"},
	{NotPermitted, "应用没有操作权限"},
	{NoConnection, "网络异常或没有网络"},
	{BadAddress, "URL格式或协议错误"},
	{Unreadable, "解析数据出错"},
	{BadParameters, "传入参数有误"},
	{TimedOut, "连接超时"},
	{NotSecure, "安全问题"},
	{FileFailed, "文件读写错误"},
	{ServerFailed, "服务器端错误"},
	{PageFailed, "页面错误"},
	{PictureTooLarge, "设置头像图片过大, 需要小于(3264 * 2448)"},
	{NotSupported, "不支持的接口"},
};

struct Range {
	int first, last, code;
};

constexpr Range serverCodes[] = {
	{0, 0, Done},
	{100014, 100015, LogInAgain},
	{100023, 100027, LogInAgain},
	{100030, 100030, LogInAgain},
	{100031, 100031, NotPermitted},
};

constexpr Range platformCodes[] = {
	{-3007, -3000, FileFailed},
	{-2000, -2000, NotSecure},
	{-1206, -1200, NotSecure},
	{-1103, -1100, FileFailed},
	{-1021, -1021, FileFailed},
	{-1020, -1018, NoConnection},
	{-1017, -1015, Unreadable},
	{-1014, -1014, ServerFailed},
	{-1013, -1012, NotSecure},
	{-1011, -1010, ServerFailed},
	{-1009, -1009, NoConnection},
	{-1008, -1008, FileFailed},
	{-1007, -1007, ServerFailed},
	{-1006, -1003, NoConnection},
	{-1002, -1002, BadAddress},
	{-1001, -1001, TimedOut},
	{-1000, -1000, BadAddress},
};

template <std::size_t count> int Find(const Range (&ranges)[count], int code, int otherwise) {
	for (const Range& range : ranges) {
		if (code >= range.first && code <= range.last) return range.code;
	}
	return otherwise;
}

} // namespace

OpenError ErrorFor(int code, std::string extraInfo) {
	const auto known = std::ranges::find_if(errors, [&](const auto& error) { return error.ret == code; });
	const auto& [ret, msg] = known == std::end(errors) ? errors[0] : *known;
	return {ret, msg, std::move(extraInfo)};
}

OpenError ErrorForServer(int ret, std::string extraInfo) {
	return ErrorFor(Find(serverCodes, ret, BadParameters), std::move(extraInfo));
}

OpenError ErrorForPlatform(const Error& error) {
	const bool isKnown = error.domain == httpErrorDomain;
	return ErrorFor(isKnown ? Find(platformCodes, error.code, Unknown) : Unknown, error.text);
}

APIResponse ResponseFor(int code, int retCode) {
	const OpenError error = ErrorFor(code);
	APIResponse response;
	response.retCode = retCode;
	response.detailRetCode = error.ret;
	response.errorMsg = error.msg;
	return response;
}

void Explain(APIResponse& response) {
	if (!response.jsonResponse.is_object()) return;
	const auto ret = response.jsonResponse.find("ret");
	if (ret == response.jsonResponse.end() || !ret->is_number()) return;
	const std::int64_t code = JsonInteger(response.jsonResponse, "ret");
	const OpenError error = ErrorForServer(code == int(code) ? int(code) : -1);
	response.detailRetCode = error.ret;
	response.errorMsg = error.msg;
}

} // namespace account
