/** Values by a key that screens or services choose. */
export type Keyed<T> = Readonly<Record<string, T>>;

/**
 * Computes a value's next state for an action. Returns the same value if the action changes nothing.
 *
 * The functions below use `NoInfer<Action>` in their results, so that TypeScript infers an action's payload only from
 * the change itself, never from the table of handlers around it.
 */
export type Change<Value, Action> = (current: Value | undefined, action: Action) => Value;

/**
 * Returns a copy with these values, or the same record if nothing differs. Objects always count as different, because
 * rows are edited in place and passed again.
 */
export function change<T extends object>(record: T, values: Partial<T>): T {
  for (const name in values) {
    const value = values[name];
    if (typeof value === 'object' || !Object.is(value, record[name])) return { ...record, ...values };
  }
  return record;
}

/**
 * Progress of a fetch.
 * - asked: no answer yet. The entry's data and error are from an earlier request.
 * - device: the device has answered, the server hasn't yet.
 * - final: there won't be another answer.
 * - failed: there won't be another answer, because the fetch has failed.
 */
export type FetchStage = 'asked' | 'device' | 'final' | 'failed';

/** Returns the stage that an action sets, to be spread into the entry. Empty if the action doesn't change the stage. */
export const stageIn = (action: unknown): { readonly stage?: FetchStage } =>
  typeof action === 'object' && action !== null && 'stage' in action ? { stage: action.stage as FetchStage } : {};

/** Sets the values that an action contains. Creates the record if it's missing. */
export const patch =
  <T extends object, Action>(valuesOf: (action: Action) => T): Change<T, NoInfer<Action>> =>
  (current, action) => {
    const values = { ...valuesOf(action), ...stageIn(action) };
    return current ? change(current, values) : values;
  };

/** Changes the value under a key. The action has that key in the property with the given name. */
export const atKey =
  <Name extends string, Value, Action>(name: Name, changeValue: Change<Value, Action>) =>
  (current: Keyed<Value> | undefined, action: NoInfer<Action> & Readonly<Record<Name, string>>): Keyed<Value> => {
    const key: string = action[name];
    const before = current?.[key];
    const after = changeValue(before, action);
    return current && after === before ? current : { ...current, [key]: after };
  };

/** Creates handlers for a slice with one entry per key. */
export const byKey =
  <Entry extends object>() =>
  <Action>(valuesOf: (action: Action) => Entry) =>
    atKey('key', patch(valuesOf));

/** Changes one property of a record. `empty` is the initial record. */
export const inMember =
  <T extends object>(empty: T) =>
  <Name extends keyof T, Action>(
    name: Name,
    changeValue: (current: T[Name] | undefined, action: Action) => T[Name],
  ): Change<T, NoInfer<Action>> =>
  (record = empty, action) => {
    const before = record[name];
    const after = changeValue(before, action);
    return after === before ? record : { ...record, [name]: after };
  };
