import { Constants } from '../constants/index.ts';
import type { DataSource } from '../data/manager/dataProviderChooser.ts';
import { CollectionOfRows } from '../model/collectionOfRows.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';
import { readDeviceThenServer } from './answers.ts';
import { phaseAt } from './phases.ts';

/** Always empty: the company's notifications arrive only by push, and no service lists them. */
const findNotifications = async (source: DataSource): Promise<CollectionOfRows> =>
  Object.assign(new CollectionOfRows(), { querySuccessful: true, source });

/** Fetches the company's notifications for the user. Resolves when the device has answered. */
export const fetchNotifications = (): FunctionAction<Promise<void>> =>
  readDeviceThenServer({
    phases: { local: phaseAt('FETCH_NOTIFICATIONS', {}), remote: phaseAt('FETCH_NOTIFICATIONS_REMOTE', {}) },
    readLocal: () => findNotifications(Constants.DATA_FETCH_SOURCE_LOCAL),
    prepareRemote: async () => () => findNotifications(Constants.DATA_FETCH_SOURCE_REMOTE),
  });

/** Reports that a push notification has arrived. `isForeground` is true if the app was in the foreground. */
export const receivedNotification = (data: unknown, isForeground: boolean) =>
  ({ type: ActionTypes.NOTIFICATION_RECEIVED, data, isForeground }) as const;
