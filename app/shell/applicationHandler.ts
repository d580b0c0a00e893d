/*
 * Pauses and resumes log monitoring along with the app; a resume also updates the network state
 * and, once the app is ready, starts several refreshes and handles an outbound action waiting in
 * the application cache.
 */
import { actions, services, state, util } from 'vkcore';
import { isAppReady } from '../navigation/arrival.ts';
import { handleOutBound, type OutboundAction } from '../navigation/outboundHandler.ts';
import { refreshAppointmentLocalNotifications } from '../reminders/appointmentNotificationUtils.ts';
import { Constants } from '../vocabulary/index.ts';
import { ApplicationCacheService } from './applicationCacheService.ts';

/** The user is back in the app. */
export function resumeApplication(): void {
  util.LogMonitor.getInstance().resume();
  const { dispatch } = state.store;
  dispatch(actions.networkStateUpdate(services.DeviceInfoProvider.getInstance().isOffline()));
  // There is nobody yet to ask the server for.
  if (!isAppReady()) return;
  void dispatch(actions.checkForLogSync());
  void dispatch(actions.fetchNotifications());
  void refreshAppointmentLocalNotifications();
  const key = Constants.NAVIGATION_ACTION_APP_PAUSE_ACTION;
  // Taking the action out of the cache keeps the next resume from handling it again.
  const left = ApplicationCacheService.getInstance().getAndDelete<OutboundAction>(key);
  if (left) handleOutBound(left);
}

export function pauseApplication(): void {
  util.LogMonitor.getInstance().pause();
}
