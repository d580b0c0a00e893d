/** Item that the widget base created from a row of a data provider, with or without a template. */
export type MadeItem = Readonly<Record<string, unknown>>;

export const isMadeItem = (value: unknown): value is MadeItem => typeof value === 'object' && value !== null;

export const toMadeItems = (value: unknown): readonly MadeItem[] =>
  Array.isArray(value) ? value.filter(isMadeItem) : [];

/** Items without a template inherit their fields, which copying by spreading would lose. */
export const pickFields = (item: MadeItem, fields: readonly string[]): MadeItem =>
  Object.fromEntries(fields.flatMap((field) => (item[field] === undefined ? [] : [[field, item[field]]])));
