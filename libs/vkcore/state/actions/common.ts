/*
 * Builds the actions that report connection, demo and download states or discard stored state. The
 * functions only return plain objects, so nothing changes until a caller dispatches the result.
 */
import type { AppDefStatus, AppSettingsStatus } from '../../model/downloadStatus.ts';
import { ActionTypes } from '../actionTypes.ts';

/**
 * True means offline, the reverse of the server flag below: `publishReachable` sends false here
 * and true there.
 */
export const networkStateUpdate = (isOffline: boolean) =>
  ({ type: ActionTypes.COMMON_NETWORK_STATE_UPDATE, isOffline }) as const;

export const serverReachableStateUpdate = (isServerReachable: boolean) =>
  ({ type: ActionTypes.COMMON_SERVER_REACHABLE_STATE_UPDATE, isServerReachable }) as const;

export const demoModeStateUpdate = (isInDemoMode: boolean) =>
  ({ type: ActionTypes.COMMON_DEMO_MODE_STATE_UPDATE, isInDemoMode }) as const;

export const appDefStatusUpdate = (status: AppDefStatus) => ({ type: ActionTypes.APP_DEF_STATUS, status }) as const;

export const appSettingsStatusUpdate = (status: AppSettingsStatus) =>
  ({ type: ActionTypes.APP_SETTINGS_STATUS, status }) as const;

export const resetObjectState = () => ({ type: ActionTypes.RESET_OBJECT_STATE }) as const;

export const releaseReads = (keys: readonly string[]) => ({ type: ActionTypes.RELEASE_READS, keys }) as const;
