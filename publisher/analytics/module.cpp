#include "publisher/analytics/module.h"

#include "publisher/analytics/analytics.h"

namespace analytics {

bool Module::CheckAndEnable() {
	const bool isAllowed = analytics.IsMeasuring() || key == CrashModuleKey;
	const bool shouldRun = analytics.IsEnabled() && isAllowed && isWanted && analytics.strategy->Find(key);
	if (isEnabled.exchange(shouldRun) == shouldRun) return false;
	shouldRun ? OnEnable() : OnDisable();
	return true;
}

bool Module::NeedsStrategy() const {
	const auto common = analytics.strategy.Get();
	const ModuleStrategy* mine = common->Find(key);
	return mine && (!HasStrategy() || (mine->needDetail && common->enforceQuery));
}

} // namespace analytics
