import type { ChildAction, ContextualAction } from '../../../layout/contextualAction.ts';
import type { FilledField } from '../../../layout/layoutField.ts';

/** An action of the record, or a choice of one that asks back. */
export type Offered = ContextualAction | ChildAction;

export const plainEdit = { name: 'edit', value: 'EDIT', type: 'regular' } as const;

export type HeaderAction = (Offered | typeof plainEdit) & {
  /** Of a choice. The action's `value` is then the code of the action that asked. */
  readonly childActionSelected?: { readonly id: string; readonly value: string };
};

export interface PrimaryActionSelectionDetail {
  readonly action: HeaderAction;
  readonly itemKey: FilledField | undefined;
}

export interface HeaderActions {
  readonly showEdit: boolean;
  /** What to edit of an appointment that recurs. */
  readonly editActions: readonly ChildAction[];
  readonly filteredActions: readonly ContextualAction[];
}

const editsSeries = ({ name }: ContextualAction) => name === 'apptRecurEdit' || name === 'apptSeriesEdit';

/** Editing has a button of its own; all else goes into the menu. */
export function sortActions(actions: readonly ContextualAction[]): HeaderActions {
  const filteredActions = actions.filter((action) => action.name !== 'edit' && !editsSeries(action));
  return {
    showEdit: filteredActions.length < actions.length,
    editActions: actions.findLast(editsSeries)?.children?.childActions ?? [],
    filteredActions,
  };
}

/** "apptRecurEdit.series" is the choice SERIES of APPTRECUREDIT. The layout's own action stays as it is. */
export function toHeaderAction(picked: Offered): HeaderAction {
  if (!('id' in picked)) return picked;
  const [value, choice] = picked.id.toUpperCase().split('.');
  if (value === undefined || choice === undefined) return picked;
  return { ...picked, value, childActionSelected: { id: picked.id, value: choice } };
}
