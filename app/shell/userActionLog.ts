import { actions, model, state } from 'vkcore';
import type { UserActionId } from '../vocabulary/index.ts';

/** Ids that contain the user's answer, and ids that only one part of the app uses. */
type OtherId =
  | `${string}_appointment_invite`
  | `recommendations_${string}`
  | `navigation_action_recommendations_${string}`
  | 'activityStream'
  | 'navigation-action-primary-key-summary';

/** Adds a gesture of the user to the log that the company can read. */
export function logGesture(
  id: UserActionId | model.UserActionType | OtherId,
  objectName?: string,
  properties: Readonly<Record<string, unknown>> = {},
): void {
  const action = model.UserAction.builder(id).setObjectName(objectName);
  for (const [name, value] of Object.entries(properties)) action.setProperty(name, value);
  state.store.dispatch(actions.logUserAction(action.build()));
}
