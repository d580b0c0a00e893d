import type * as navigationActions from './navigationActions.ts';
import type * as recordActions from './recordActions.ts';
import type * as routerStates from './routerStates.ts';
import type * as userActions from './userActions.ts';

/** Every fixed text, limit and pattern of the app, one file a topic. A page loads only those that it names. */
export * as Constants from './constants.ts';
export { type VKErrorCode, VKErrors } from './errors.ts';

type ValueOf<Table> = Table[keyof Table];

/** The screens at the end go by their name alone. */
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
