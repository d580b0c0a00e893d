import type { model } from 'vkcore';
import { type ContextualAction, isDeletion, isEdit } from '../layout/contextualAction.ts';
import { isTrueFor } from '../layout/layoutSource.ts';
import { ACTION_QUALIFY_LEAD, ACTION_RETIRE_LEAD, ACTION_UNQUALIFY_LEAD } from '../vocabulary/constants.ts';
import { Constants } from '../vocabulary/index.ts';
import { isCallPending } from './pendingCalls.ts';
import type { Values } from './record.ts';

/** Methods of the server that decide what becomes of a lead. */
const leadDecisions: readonly string[] = ['convertLeadToOpty', 'rejectLead'];
const leadStatusChanges: readonly unknown[] = [ACTION_QUALIFY_LEAD, ACTION_UNQUALIFY_LEAD, ACTION_RETIRE_LEAD];

export const isRowUpdatable = (row: model.Row): boolean => row.get('UpdateFlag') !== false;

/** Returns the actions that the user may take on a record, or on an item of one of its child collections. */
export function getContextualActionsToBeRendered(
  actions: readonly ContextualAction[] | undefined,
  row: model.Row,
  childValues?: Values,
): ContextualAction[] {
  if (!actions?.length) return [];
  const isTrue = isTrueFor(row, childValues);
  const isBarred = ({ name, context }: ContextualAction) =>
    (!isRowUpdatable(row) && (isEdit(name) || context?.target?.isChild || childValues !== undefined)) ||
    (row.get('DeleteFlag') === false && isDeletion(name) && !childValues);
  // Calling a method again before the first call is sent would, for example, convert a lead twice.
  const isRepeated = ({ name, value }: ContextualAction) =>
    value === Constants.ACTION_CUSTOM && !childValues && isCallPending(row, name);
  // A status change would be sent after the pending decision, and overwrite it: a converted lead would be open again.
  const isDecided = !childValues && leadDecisions.some((method) => isCallPending(row, method));
  const isTooLate = ({ name, value }: ContextualAction) =>
    isDecided && (leadDecisions.includes(name) || leadStatusChanges.includes(value));
  return actions.filter(
    (action) =>
      !isBarred(action) && !isRepeated(action) && !isTooLate(action) && (!action.rendered || isTrue(action.rendered)),
  );
}

/** Returns whether users can add items to a child collection, and the index of the "create" action. */
export function getCreateEnabledForChild(
  actions: readonly ContextualAction[] | undefined,
  row: model.Row,
): readonly [isEnabled: boolean, index: number] {
  const index = actions?.findIndex(({ name }) => name === 'create') ?? -1;
  const create = actions?.[index];
  const isShown = create !== undefined && getContextualActionsToBeRendered([create], row).length > 0;
  return [isShown && isRowUpdatable(row), index];
}
