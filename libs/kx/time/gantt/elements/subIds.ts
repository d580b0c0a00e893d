/*
 * Translates between the locator objects that name a part of a gantt and strings such as
 * `taskbar[2][0]`. A locator with another `subId` has no string.
 */
import type { SubIdLocator } from '../../../widget/baseComponent.ts';

type Locator = SubIdLocator & Readonly<Record<string, unknown>>;

/** How tests of applications name the parts of a gantt, and how its component does. */
export function locatorToSubId({ subId, rowIndex, index }: Locator): string | undefined {
  switch (subId) {
    case 'kx-gantt-taskbar':
      return `taskbar[${rowIndex}][${index}]`;
    case 'kx-gantt-row-label':
      return `rowLabel[${index}]`;
    case 'kx-gantt-dependency':
      return `dependency[${index}]`;
    case 'kx-gantt-tooltip':
      return 'tooltip';
    default:
      return undefined;
  }
}

/**
 * Doesn't parse the numbers itself: the caller passes those of the string in their order, so
 * `taskbar[2][0]` comes with `[2, 0]`. An unknown string gives a locator with an empty `subId`,
 * not undefined.
 */
export function subIdToLocator(subId: string, [first, second]: readonly number[]): Locator {
  if (subId.startsWith('taskbar')) return { subId: 'kx-gantt-taskbar', rowIndex: first, index: second };
  if (subId.startsWith('rowLabel')) return { subId: 'kx-gantt-row-label', index: first };
  if (subId.startsWith('dependency')) return { subId: 'kx-gantt-dependency', index: first };
  return subId === 'tooltip' ? { subId: 'kx-gantt-tooltip' } : { subId: '' };
}
