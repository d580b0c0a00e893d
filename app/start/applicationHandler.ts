import { actions, state, util } from 'vkcore';
import { isAppReady } from '../navigation/arrival.ts';
import { exitPageWhenPaused } from '../navigation/shareUtils.ts';
import { offerContact } from '../recordActions/interruptedContact.ts';
import { refreshAppointmentLocalNotifications } from '../reminders/appointmentNotificationUtils.ts';

/** Called when the user returns to the app. */
export function resumeApplication(): void {
  util.LogMonitor.getInstance().resume();
  const { dispatch } = state.store;
  dispatch(actions.networkStateUpdate(util.Utility.isOffline()));
  // Until a user has signed in, there is no data to fetch.
  if (!isAppReady()) return;
  void dispatch(actions.checkForLogSync());
  void dispatch(actions.fetchNotifications());
  void refreshAppointmentLocalNotifications();
  offerContact();
}

export function pauseApplication(): void {
  util.LogMonitor.getInstance().pause();
  exitPageWhenPaused();
}
