import { Constants } from '../constants/index.ts';
import type { DataSource } from '../data/manager/dataProviderChooser.ts';
import { CollectionOfRows } from '../model/collectionOfRows.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';
import { readInTurn } from './answers.ts';
import { phaseAt } from './phases.ts';

/** What the company tells its users in the app comes by push alone: no service lists it. */
const findNotifications = async (source: DataSource): Promise<CollectionOfRows> =>
  Object.assign(new CollectionOfRows(), { querySuccessful: true, source });

/** Fetches what the company tells the user. Resolves when the device has answered. */
export const fetchNotifications = (): FunctionAction<Promise<void>> =>
  readInTurn({
    phases: { local: phaseAt('FETCH_NOTIFICATIONS', {}), remote: phaseAt('FETCH_NOTIFICATIONS_REMOTE', {}) },
    readLocal: () => findNotifications(Constants.DATA_FETCH_SOURCE_LOCAL),
    prepareRemote: async () => () => findNotifications(Constants.DATA_FETCH_SOURCE_REMOTE),
  });

/** A push notification came, while the app was in front or not. */
export const receivedNotification = (data: unknown, isForeground: boolean) =>
  ({ type: ActionTypes.NOTIFICATION_RECEIVED, data, isForeground }) as const;
