/** A row of a data provider, in the form that fields use. */
export interface ItemContext<Data = unknown, Key = unknown> {
  readonly key: Key;
  readonly data: Data;
  readonly metadata: { readonly key: Key };
}

/** Whether the row has been fetched. Until then, only its key is known. */
export const isFetched = ({ data }: ItemContext): boolean => data !== undefined;

/** Name of the attribute that contains a row's text, or a function that returns the text. */
export type ItemText = string | number | ((item: ItemContext) => unknown);

const isTextOrNumber = (value: unknown) => typeof value === 'string' || typeof value === 'number';

/**
 * Returns the text of a row. Without `itemText`, it's the row itself if that is a text or number, otherwise the key.
 */
export function textOf(item: ItemContext, itemText: ItemText | null | undefined): string {
  const { data, key } = item;
  const text = findText(item, itemText);
  if (text !== undefined && text !== null) return String(text);
  // The key tells the user more than an empty text.
  return data === undefined || itemText === undefined || itemText === null ? String(key) : '';
}

function findText(item: ItemContext, itemText: ItemText | null | undefined): unknown {
  const { data } = item;
  // `itemText` functions read the data of the row, which may still be loading.
  if (typeof itemText === 'function') return data === undefined ? undefined : itemText(item);
  if (itemText === undefined || itemText === null) return isTextOrNumber(data) ? data : undefined;
  return typeof data === 'object' && data !== null ? Reflect.get(data, itemText) : undefined;
}

const separators: Readonly<Record<string, string>> = { ar: '، ', fa: '، ', ur: '، ', ja: '、', zh: '、' };

/** Joins texts with the separator of the language. */
export function joinTexts(texts: readonly string[], locale: string): string {
  return texts.join(separators[locale.slice(0, 2)] ?? ', ');
}
