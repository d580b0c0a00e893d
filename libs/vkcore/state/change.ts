/** Records by a key that screens or services choose. */
export type Keyed<T> = Readonly<Record<string, T>>;

/**
 * What becomes of a value by an action: the very same value when the action changes nothing.
 *
 * The makers below say `NoInfer<Action>` in what they give, so that an action's payload is told by the effect alone and
 * never by the table of handlers around it.
 */
export type Change<Value, Action> = (held: Value | undefined, action: Action) => Value;

/**
 * A copy with these values, or the very same record when it has them all. An object always counts as new: rows are
 * edited in place and given again.
 */
export function change<T extends object>(record: T, values: Partial<T>): T {
  for (const name in values) {
    const value = values[name];
    if (typeof value === 'object' || !Object.is(value, record[name])) return { ...record, ...values };
  }
  return record;
}

/**
 * How far a fetch is.
 * - asked: nobody has answered. Data and error in its entry are those of an earlier request.
 * - device: the device has answered, and the server is still to.
 * - final: nobody else will answer.
 */
export type FetchStage = 'asked' | 'device' | 'final' | 'failed';

/** The stage that an action of a fetch brings its entry to, for spreading into the entry. Empty when it stays. */
export const stageIn = (action: unknown): { readonly stage?: FetchStage } =>
  typeof action === 'object' && action !== null && 'stage' in action ? { stage: action.stage as FetchStage } : {};

/** Sets values that an action tells. A record that is missing begins with them. */
export const patch =
  <T extends object, Action>(valuesOf: (action: Action) => T): Change<T, NoInfer<Action>> =>
  (held, action) => {
    const values = { ...valuesOf(action), ...stageIn(action) };
    return held ? change(held, values) : values;
  };

/** Changes the value under the key that the action has in a member of this name. */
export const atKey =
  <Name extends string, Value, Action>(name: Name, changeValue: Change<Value, Action>) =>
  (held: Keyed<Value> | undefined, action: NoInfer<Action> & Readonly<Record<Name, string>>): Keyed<Value> => {
    const key: string = action[name];
    const before = held?.[key];
    const after = changeValue(before, action);
    return held && after === before ? held : { ...held, [key]: after };
  };

/** Handlers of a slice that keeps one entry a key. */
export const byKey =
  <Entry extends object>() =>
  <Action>(valuesOf: (action: Action) => Entry) =>
    atKey('key', patch(valuesOf));

/** Changes one member of a record, which begins as the given one. */
export const inMember =
  <T extends object>(empty: T) =>
  <Name extends keyof T, Action>(
    name: Name,
    changeValue: (held: T[Name] | undefined, action: Action) => T[Name],
  ): Change<T, NoInfer<Action>> =>
  (held = empty, action) => {
    const before = held[name];
    const after = changeValue(before, action);
    return after === before ? held : { ...held, [name]: after };
  };
