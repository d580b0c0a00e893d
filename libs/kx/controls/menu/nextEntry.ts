/**
 * Returns the entry that a key leads to. After the last entry comes the first. Undefined for other keys, or if there
 * are no entries.
 */
export function nextEntry<Entry>(
  entries: readonly Entry[],
  current: Entry | undefined,
  key: string,
): Entry | undefined {
  const index = current === undefined ? -1 : entries.indexOf(current);
  switch (key) {
    case 'ArrowDown':
      return entries[(index + 1) % entries.length];
    case 'ArrowUp':
      return entries.at(index < 0 ? -1 : index - 1);
    case 'Home':
      return entries[0];
    case 'End':
      return entries.at(-1);
    default:
      return undefined;
  }
}
