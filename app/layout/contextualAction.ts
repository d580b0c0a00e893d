import type { FieldPair, RelationProps } from '../navigation/navigationParameters.ts';

/** One choice of the sheet that opens when an action asks back. */
export interface ChildAction {
  /** The action's id, and what tells the choice apart: "delete.confirm". */
  readonly id: string;
  readonly label: string;
  readonly icon: string;
  readonly name?: string;
  readonly value?: string;
  readonly type?: 'regular';
  readonly children?: ChildActions;
}

export interface ChildActions {
  /** The question. */
  readonly text?: string;
  readonly childActions: readonly ChildAction[];
  /** Only the choices are offered, not the action itself. */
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

/** What an action works on, when that is not the record itself. */
export interface ActionContext {
  readonly target?: {
    /** A child of the record. */
    readonly isChild?: boolean;
    /** The object type of which a record is created. */
    readonly name?: string;
    readonly props?: RelationProps;
  };
  /** How the record fills the one that is created. */
  readonly fieldMapping?: readonly FieldPair[];
  /** The object type from which an interaction is wrapped up. */
  readonly source?: string;
}

const deletions: readonly string[] = ['delete', 'apptRecurDelete', 'apptSeriesDelete'];
const edits: readonly string[] = ['edit', 'apptRecurEdit', 'apptSeriesEdit'];

/** Appointments that recur have actions of their own to be deleted and edited by. */
export const isDeletion = (name: string): boolean => deletions.includes(name);
export const isEdit = (name: string): boolean => edits.includes(name);

/** Something that people can do with a record. */
export interface ContextualAction {
  readonly name: string;
  readonly icon: string | undefined;
  readonly label: string;
  /** The code that the app acts by. */
  readonly value: string | undefined;
  readonly type: ActionType;
  readonly children?: ChildActions;
  readonly context?: ActionContext;
  /** An expression: the action is shown for records for which it is true. */
  readonly rendered?: string;
}
