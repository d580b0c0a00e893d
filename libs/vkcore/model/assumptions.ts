import { Hook } from '../runtime/hook.ts';
import { type Change, findChangedPaths, getNewValue, isChildChange } from '../util/changes.ts';
import type { RecordValues } from '../util/values.ts';
import type { QueryParamJson } from './definitionJson.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';
import type { Row } from './row.ts';

/** A value on which a user's change relies, such as the price of a deal that they mark as won. */
export interface Assumption {
  /** Name of an attribute, or of a list that must not have new items of another user, such as notes. */
  readonly name: string;
  /** Whether another user's newer value makes no difference, such as another status of an open record. */
  readonly isHarmless?: (value: unknown, knownValue: unknown) => boolean;
  /** Attributes that explain the value to users, such as the name of the record whose key it is. */
  readonly descriptions?: readonly string[];
}

type RecordType = Pick<ResourceTypeDefinition, 'resource' | 'attributes' | 'children'>;

/**
 * Returns the values that users consider before a change. If another user has changed these in the meantime, the change
 * may be wrong, so the user is asked again. `name` is that of an attribute, a child collection, an attribute of its
 * items ("collection.attribute"), or a method of the server. `newValue` and `oldValue` are those of the attribute.
 * Without `oldValue`, returns what any change to it may rely on.
 */
export const findAssumptions = new Hook<
  (type: RecordType, name: string, newValue?: unknown, oldValue?: unknown) => readonly Assumption[]
>(() => []);

/**
 * Returns whose value is kept without a question if two users have changed an attribute. Undefined if this user has to
 * decide. `own` and `other` contain at least what each of them has changed, and `before` the values from which they
 * started.
 */
export const findWinner = new Hook<
  (name: string, own: RecordValues, other: RecordValues, before: RecordValues) => 'own' | 'other' | undefined
>(() => undefined);

/**
 * Whether a change is pointless if another user has deleted the record, so that it's dropped without a question.
 * Completing a deleted task loses nothing that the user has entered. `names` are those of the changed attributes and
 * lists, and of the attributes of their items, such as "Note.NoteTxt".
 */
export const isPointlessAlone = new Hook<(type: string, names: readonly string[]) => boolean>(() => false);

/**
 * Returns the condition under which a new record makes no sense, such as an appointment if another user has lost its
 * deal in the meantime. It applies to a record to which the new one refers. Undefined if there's none.
 */
export const findObstacle = new Hook<(type: string, referredType: string) => QueryParamJson | undefined>(
  () => undefined,
);

/** Records of one type that match the conditions. */
export interface RecordSearch {
  readonly resource: string;
  readonly conditions: readonly QueryParamJson[];
}

/**
 * Returns searches for records that speak against a write if another user has added or changed them, such as the
 * appointments of a deal that the user marks as lost. `method` is set if the user calls a method of the server.
 */
export const findPlans = new Hook<(row: Row, values: RecordValues, method?: string) => readonly RecordSearch[]>(
  () => [],
);

/** Returns the assumptions of a change to an attribute or a child collection. */
export function findAssumptionsOfChange(
  type: RecordType,
  name: string,
  change: Change,
  oldValue?: unknown,
): readonly Assumption[] {
  if (!isChildChange(change))
    return change.isUndo ? [] : findAssumptions.current(type, name, getNewValue(change), oldValue);
  const isUndone = change.children.every((item) => item.type === 'deleted' && item.isUndo);
  if (isUndone) return [];
  return findChangedPaths(name, change).flatMap((path) => findAssumptions.current(type, path));
}
