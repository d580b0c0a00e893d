import type { ValueItem } from '../kxselectbase/valueItem.ts';

/** Name of the member that contains a row's text, or a function that returns the text. */
export type ItemText = string | ((item: ValueItem) => string);

const isMissing = (value: unknown) => value === null || value === undefined || value === false;

export function getItemText(item: ValueItem, itemText: ItemText): string {
  const { data } = item;
  if (isMissing(data)) return '';
  const text: unknown =
    typeof itemText === 'function'
      ? itemText(item)
      : typeof data === 'object' && data !== null && Reflect.get(data, itemText);
  return isMissing(text) ? '' : String(text);
}
