import type { ShownRecord } from '../record.ts';

const datedCollections: readonly string[] = ['Note', 'Attachment', 'Attachments'];

/**
 * Sorts notes and attachments by date, with the newest first. Those that the server doesn't know yet come first. The
 * items of other collections keep the server's order.
 */
export function newestFirst<Item extends ShownRecord>(childName: string, items: readonly Item[]): readonly Item[] {
  if (!datedCollections.includes(childName)) return items;
  const timeOf = ({ currentValues }: Item) => Date.parse(String(currentValues.CreationDate)) || Number.MAX_VALUE;
  return items.toSorted((one, other) => timeOf(other) - timeOf(one));
}
