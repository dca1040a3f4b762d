#pragma once

// How a request ended: the codes of answers, and below 0 those of requests that got none.
namespace ResultCode {
enum {
	ServerFailed = 0,
	Success = 1,
	Unreadable = 2,
	BadSignature = 3,
	UnknownSession = 4,
	BadRequest = 5,
	Busy = 6,
	Refused = 7, // also: not found, or too little to pay with
	None = 12,   // what it is about does not exist
	Gone = 13,
	ClientOld = 14,
	StartOver = 17,
	FloorClosed = 18,
	RequirementMissing = 19,
	NotEnoughStamina = 20,
	GaveUp = -100,
	NoNetwork = -101,
	Repeated = -102,
	NotLoggedIn = -103,
};
}
