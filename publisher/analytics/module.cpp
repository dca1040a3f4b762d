#include "publisher/analytics/module.h"

#include "publisher/analytics/analytics.h"

namespace analytics {

bool Module::CheckAndEnable() {
	const bool shouldRun = analytics.IsEnabled() && isWanted && analytics.strategy->modules.contains(key);
	if (isEnabled.exchange(shouldRun) == shouldRun) return false;
	shouldRun ? OnEnable() : OnDisable();
	return true;
}

bool Module::NeedsStrategy() const {
	const auto common = analytics.strategy.Get();
	const auto mine = common->modules.find(key);
	if (mine == common->modules.end()) return false;
	return !HasStrategy() || (mine->second.needDetail && common->enforceQuery);
}

} // namespace analytics
