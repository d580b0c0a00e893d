import type { ChildAction, ChildActions, ContextualAction } from '../../../layout/contextualAction.ts';
import type { FilledField } from '../../../layout/layoutField.ts';

/** An action of the record, or a choice that an action offers. */
export type OfferedAction = ContextualAction | ChildAction;

export const editAction = { name: 'edit', value: 'EDIT', type: 'regular' } as const;

export type HeaderAction = (OfferedAction | typeof editAction) & {
  /**
   * Only set if the user has picked a choice. `HeaderAction.value` is then the code of the action that offered the
   * choice.
   */
  readonly childActionSelected?: { readonly id: string; readonly value: string };
};

export interface PrimaryActionSelectionDetail {
  readonly action: HeaderAction;
  readonly itemKey: FilledField | undefined;
}

export interface HeaderActions {
  readonly showEdit: boolean;
  /** Choices for editing a recurring appointment. */
  readonly editChoices: ChildActions | undefined;
  readonly filteredActions: readonly ContextualAction[];
}

const editsSeries = ({ name }: ContextualAction) => name === 'apptRecurEdit' || name === 'apptSeriesEdit';

/** Separates editing, which has its own button, from the actions in the menu. */
export function splitActions(actions: readonly ContextualAction[]): HeaderActions {
  const filteredActions = actions.filter((action) => action.name !== 'edit' && !editsSeries(action));
  return {
    showEdit: filteredActions.length < actions.length,
    editChoices: actions.findLast(editsSeries)?.children,
    filteredActions,
  };
}

/**
 * Splits the id of a choice: "apptRecurEdit.series" is the choice SERIES of the action APPTRECUREDIT. Returns a copy,
 * so that the layout's action doesn't change.
 */
export function toHeaderAction(picked: OfferedAction): HeaderAction {
  if (!('id' in picked)) return picked;
  const [value, choice] = picked.id.toUpperCase().split('.');
  if (value === undefined || choice === undefined) return picked;
  return { ...picked, value, childActionSelected: { id: picked.id, value: choice } };
}
