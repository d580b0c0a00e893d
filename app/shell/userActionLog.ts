import { actions, model, state } from 'vkcore';
import type { UserActionId } from '../vocabulary/index.ts';

/** Notes a gesture of the user, for the log that the company reads. */
export function logGesture(
  id: UserActionId | model.UserActionType,
  objectName?: string,
  properties: Readonly<Record<string, unknown>> = {},
): void {
  const action = model.UserAction.builder(id).setObjectName(objectName);
  for (const [name, value] of Object.entries(properties)) action.setProperty(name, value);
  state.store.dispatch(actions.logUserAction(action.build()));
}
