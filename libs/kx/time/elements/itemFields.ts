/** Item that the widget base created from a row of a data provider, with or without a template. */
export type TemplateItem = Readonly<Record<string, unknown>>;

export const isTemplateItem = (value: unknown): value is TemplateItem => typeof value === 'object' && value !== null;

export const toTemplateItems = (value: unknown): readonly TemplateItem[] =>
  Array.isArray(value) ? value.filter(isTemplateItem) : [];

/** Reads the fields one by one, because spreading an item would lose inherited fields. */
export const pickFields = (item: TemplateItem, fields: readonly string[]): TemplateItem =>
  Object.fromEntries(fields.flatMap((field) => (item[field] === undefined ? [] : [[field, item[field]]])));
