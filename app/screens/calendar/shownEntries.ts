/** The parts of a calendar entry that identify it. */
interface PlacedEntry {
  readonly day: string;
  readonly row: { getPrimaryKeyValue(): unknown } | undefined;
}

/** Range of the entries that have cards. */
interface ShownEntries {
  readonly first: number;
  readonly end: number;
}

export const idOf = ({ day, row }: PlacedEntry): string => `appointment-${day}-${row?.getPrimaryKeyValue() ?? ''}`;

/** Returns the range of the same entries after a change. If one was removed, the next one replaces it. */
export function findSameRange(
  { first, end }: ShownEntries,
  before: readonly PlacedEntry[],
  entries: readonly PlacedEntry[],
): ShownEntries {
  const findDay = (wanted: string) => entries.findIndex(({ day }) => day >= wanted);
  const find = (entry: PlacedEntry | undefined) => {
    if (!entry) return 0;
    const at = entries.findIndex((each) => idOf(each) === idOf(entry));
    return at < 0 ? findDay(entry.day) : at;
  };
  const [top, bottom] = [before[first], before[end - 1]];
  // The user may be looking at the heading of the first day, so new entries directly below it must be included.
  const beginsDay = top && before[first - 1]?.day !== top.day;
  const [from, to] = [beginsDay ? findDay(top.day) : find(top), find(bottom)];
  const start = from < 0 ? Math.max(0, entries.length - 1) : from;
  return { first: start, end: to < 0 ? entries.length : Math.min(Math.max(start, to) + 1, entries.length) };
}
