import type * as navigationActions from './navigationActions.ts';
import type * as recordActions from './recordActions.ts';
import type * as routerStates from './routerStates.ts';
import type * as userActions from './userActions.ts';

/**
 * All constants, limits and patterns of the app, with one file for each topic. Pages only load the constants that they
 * use. For that, read them as `Constants.NAME`, or import them by name from `constants.ts`: if any file destructures this
 * object, the login loads all of them.
 */
export * as Constants from './constants.ts';
export { type VKErrorCode, VKErrors } from './errors.ts';

type ValueOf<Table> = Table[keyof Table];

/** The screens at the end have no constant. */
export type RouterState =
  | ValueOf<typeof routerStates>
  | 'activityStreamList'
  | 'aroundMe'
  | 'biReportList'
  | 'devSettings'
  | 'home'
  | 'notifyPicker';
export type RecordAction = ValueOf<typeof recordActions>;
export type NavigationAction = ValueOf<typeof navigationActions>;
export type UserActionId = ValueOf<typeof userActions>;
