/** Moves some entries, in this order, before the one at index `to`, or to the end. */
export function moveEntries<Entry>(entries: readonly Entry[], moved: readonly number[], to: number): readonly Entry[] {
  const stays = (_entry: Entry, index: number) => !moved.includes(index);
  return [
    ...entries.slice(0, to).filter(stays),
    ...moved.flatMap((index) => entries.slice(index, index + 1)),
    ...entries.slice(to).filter((entry, index) => stays(entry, to + index)),
  ];
}
