/** As the widget base has made it from a row of a data provider, by a template or without one. */
export type MadeItem = Readonly<Record<string, unknown>>;

export const isMadeItem = (value: unknown): value is MadeItem => typeof value === 'object' && value !== null;

export const toMadeItems = (value: unknown): readonly MadeItem[] =>
  Array.isArray(value) ? value.filter(isMadeItem) : [];

/** Items without a template inherit their fields, so that copying them by spreading would lose those. */
export const pickFields = (item: MadeItem, fields: readonly string[]): MadeItem =>
  Object.fromEntries(fields.flatMap((field) => (item[field] === undefined ? [] : [[field, item[field]]])));
