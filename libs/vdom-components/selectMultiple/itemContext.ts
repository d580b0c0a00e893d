/** A row of a provider, as fields know it. */
export interface ItemContext<Data = unknown, Key = unknown> {
  readonly key: Key;
  readonly data: Data;
  readonly metadata: { readonly key: Key };
}

/** Whether the row was read. Until then, its key alone stands for it. */
export const isKnown = ({ data }: ItemContext): boolean => data !== undefined;

/** The field of the row that holds its text, or what makes the text. */
export type ItemText = string | number | ((item: ItemContext) => unknown);

const isPlain = (value: unknown) => typeof value === 'string' || typeof value === 'number';

/** Without `itemText`, rows that are texts themselves speak for themselves, and others by their key. */
export function textOf(item: ItemContext, itemText: ItemText | null | undefined): string {
  const { data, key } = item;
  const text = findText(item, itemText);
  if (text !== undefined && text !== null) return String(text);
  // A key tells the user more than nothing would.
  return data === undefined || itemText === undefined || itemText === null ? String(key) : '';
}

function findText(item: ItemContext, itemText: ItemText | null | undefined): unknown {
  const { data } = item;
  // The functions of pages read the row, which may still be on its way.
  if (typeof itemText === 'function') return data === undefined ? undefined : itemText(item);
  if (itemText === undefined || itemText === null) return isPlain(data) ? data : undefined;
  return typeof data === 'object' && data !== null ? Reflect.get(data, itemText) : undefined;
}

const commas: Readonly<Record<string, string>> = { ar: '، ', fa: '، ', ur: '، ', ja: '、', zh: '、' };

/** Texts one after the other, as the language parts them. */
export function joinTexts(texts: readonly string[], locale: string): string {
  return texts.join(commas[locale.slice(0, 2)] ?? ', ');
}
