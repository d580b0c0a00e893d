import { actions, model, state } from 'vkcore';
import type { UserActionId } from '../vocabulary/index.ts';

/** Ids that hold the answer which the user gave, and those of the parts of the app that have their own. */
type OtherId =
  | `${string}_appointment_invite`
  | `recommendations_${string}`
  | `navigation_action_recommendations_${string}`
  | 'activityStream'
  | 'navigation-action-primary-key-summary';

/** Notes a gesture of the user, for the log that the company reads. */
export function logGesture(
  id: UserActionId | model.UserActionType | OtherId,
  objectName?: string,
  properties: Readonly<Record<string, unknown>> = {},
): void {
  const action = model.UserAction.builder(id).setObjectName(objectName);
  for (const [name, value] of Object.entries(properties)) action.setProperty(name, value);
  state.store.dispatch(actions.logUserAction(action.build()));
}
