/** The parts of a calendar entry that identify it. */
interface IdentifiedEntry {
  readonly day: string;
  readonly row: { getPrimaryKeyValue(): unknown } | undefined;
}

/** Range of the entries that have cards. */
interface EntryRange {
  readonly first: number;
  readonly end: number;
}

export const idOf = ({ day, row }: IdentifiedEntry): string => `appointment-${day}-${row?.getPrimaryKeyValue() ?? ''}`;

/** Returns the new range of the same entries after a change. If an entry was removed, uses the next one. */
export function findSameRange(
  { first, end }: EntryRange,
  before: readonly IdentifiedEntry[],
  entries: readonly IdentifiedEntry[],
): EntryRange {
  const findDay = (earliestDay: string) => entries.findIndex(({ day }) => day >= earliestDay);
  const find = (entry: IdentifiedEntry | undefined) => {
    if (!entry) return 0;
    const index = entries.findIndex((each) => idOf(each) === idOf(entry));
    return index < 0 ? findDay(entry.day) : index;
  };
  const [firstEntry, lastEntry] = [before[first], before[end - 1]];
  // The user may be looking at the heading of the first day, so new entries directly below it must be included.
  const startsDay = firstEntry && before[first - 1]?.day !== firstEntry.day;
  const [newFirst, newLast] = [startsDay ? findDay(firstEntry.day) : find(firstEntry), find(lastEntry)];
  const start = newFirst < 0 ? Math.max(0, entries.length - 1) : newFirst;
  return { first: start, end: newLast < 0 ? entries.length : Math.min(Math.max(start, newLast) + 1, entries.length) };
}
