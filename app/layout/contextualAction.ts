import type { FieldPair, RelationProps } from '../shell/navigationParameters.ts';

/** One of the choices that an action offers in a sheet before it runs. */
export interface ChildAction {
  /** The action's id and a suffix, such as "delete.confirm". */
  readonly id: string;
  readonly label: string;
  readonly icon: string;
  readonly name?: string;
  readonly value?: string;
  readonly type?: 'regular';
  readonly children?: ChildActions;
  /** True if the choice deletes something for good. Menus show it in red. */
  readonly isDangerous?: true;
}

export interface ChildActions {
  /** The question that the choices answer. */
  readonly text?: string;
  readonly childActions: readonly ChildAction[];
  /** True if only the choices are offered, not the action itself. */
  readonly hiddenParent?: true;
}

export type ActionType =
  | 'regular'
  | 'confirm'
  | 'apptRecurEdit'
  | 'apptSeriesEdit'
  | 'notifyRunningLate'
  | 'apptRecurDelete'
  | 'apptSeriesDelete';

/** Describes what an action works on, if that isn't the record itself. */
export interface ActionContext {
  readonly target?: {
    /** True if the target is a child item of the record. */
    readonly isChild?: boolean;
    /** Type of the record to create. */
    readonly name?: string;
    readonly props?: RelationProps;
  };
  /** Fields whose values are copied from the record to the new one. */
  readonly fieldMapping?: readonly FieldPair[];
  /** Type of the record from which the user wraps up an interaction. */
  readonly source?: string;
}

const deletions: readonly string[] = ['delete', 'apptRecurDelete', 'apptSeriesDelete'];
const edits: readonly string[] = ['edit', 'apptRecurEdit', 'apptSeriesEdit'];

/** Recurring appointments have their own actions for deleting and editing. */
export const isDeletion = (name: string): boolean => deletions.includes(name);
export const isEdit = (name: string): boolean => edits.includes(name);

/** Action that users can take on a record. */
export interface ContextualAction {
  readonly name: string;
  readonly icon: string | undefined;
  readonly label: string;
  /** Code by which the app recognizes the action. */
  readonly value: string | undefined;
  readonly type: ActionType;
  readonly children?: ChildActions;
  readonly context?: ActionContext;
  /** Expression that must be true for a record to offer the action. */
  readonly rendered?: string;
}
