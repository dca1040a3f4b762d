#pragma once

#include "platform/fake.h"
#include "tests/net/test_client.h"

// The game's services on a machine of their own, without network.
class Services : public testing::Test {
protected:
	FakePlatform platform;
	Engine engine{platform, Display::None};
	TestDialogs dialogs;
	PublisherService publisher{platform};
	GameServices services{platform, dialogs};
};
