import { actions, services, state } from 'vkcore';
import { isAppReady } from '../navigation/arrival.ts';
import { handleOutBound, type OutboundAction } from '../navigation/outboundHandler.ts';
import { Constants } from '../vocabulary/index.ts';
import { ApplicationCacheService } from './applicationCacheService.ts';

/** The user is back in the app. */
export function resumeApplication(): void {
  const { dispatch } = state.store;
  dispatch(actions.networkStateUpdate(services.DeviceInfoProvider.getInstance().isOffline()));
  // There is nobody yet to ask the server for.
  if (!isAppReady()) return;
  void dispatch(actions.checkForLogSync());
  void dispatch(actions.fetchNotifications());
  const key = Constants.NAVIGATION_ACTION_APP_PAUSE_ACTION;
  const left = ApplicationCacheService.getInstance().getAndDelete<OutboundAction>(key);
  if (left) handleOutBound(left);
}
