/** What an element has made of a row of its data provider. */
export type MadeItem = Readonly<Record<string, unknown>>;

const isItem = (value: unknown): value is MadeItem => typeof value === 'object' && value !== null;

export const toMadeItems = (value: unknown): readonly MadeItem[] => (Array.isArray(value) ? value.filter(isItem) : []);

/** Items without a template inherit their fields, so that copying them by spreading would lose those. */
export const pickFields = (item: MadeItem, fields: readonly string[]): MadeItem =>
  Object.fromEntries(fields.flatMap((field) => (item[field] === undefined ? [] : [[field, item[field]]])));
